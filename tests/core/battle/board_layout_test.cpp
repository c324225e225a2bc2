/*
 * Checks how slots map to locations, how a named or recorded board turns into a layout, and how
 * board files are validated and loaded. The fixture builds board records and writes them under the
 * user's boards folder, which load_data then reads, so a test must write its files before that
 * call. Validation is tried both through load_data, where a problem starts with the file name, and
 * through validate_board, where it does not.
 */
#include "core/battle/board_layout.h"

#include "base/json.h"
#include "support/fixture.h"

namespace qm {

class BoardLayoutTest : public Fixture {
 protected:
  void write_board(const std::string& file, const Json& board) { write_user_file("boards/" + file, write_json(board)); }
  static Json board(const std::string& id, const Json& slots) {
    // The record is valid apart from the id and slots passed in, so a test that spoils one of them
    // sees just that problem.
    return {
        {"format", "quillmark.board"}, {"version", 1.0}, {"id", id}, {"name", {{"en", "A board"}}}, {"slots", slots}};
  }
};

TEST_F(BoardLayoutTest, SlotsAndLocations) {
  const Layout& classic = *BoardLayout::classic();
  // Slots 0 to 8 stand three to a location: slot 3 opens location 1, and -1 and 9 belong to none.
  for (const auto& [slot, lane] : {std::pair(0, 0), {2, 0}, {3, 1}, {8, 2}, {9, -1}, {-1, -1}})
    EXPECT_EQ(classic.lane(slot), lane) << slot;
  // A location that does not exist starts one past the last slot and has a count of 0, so a loop
  // over its slots does nothing.
  EXPECT_EQ(BoardLayout::first_slot(classic, 5), 9);
  EXPECT_EQ(BoardLayout::slots_of(classic, 5).count, 0);

  const Layout& flank = *BoardLayout::get_layout("narrow_flank");
  const struct {
    int slot;
    const char* key;
    bool edge;
  } places[] = {{0, "battle.unique", false}, {1, "battle.left", true},    {2, "battle.center", false},
                {3, "battle.right", true},   {4, "battle.unique", false}, {9, "battle.center", false}};
  for (const auto& place : places) {
    EXPECT_EQ(BoardLayout::position_key(flank, place.slot), place.key);
    EXPECT_EQ(flank.edge(place.slot), place.edge) << place.slot;
  }
}

TEST_F(BoardLayoutTest, AnythingUnknownIsTheClassicBoard) {
  const LayoutRef classic = BoardLayout::classic();
  EXPECT_EQ(BoardLayout::get_layout("atlantis"), classic);
  EXPECT_EQ(BoardLayout::resolve(7), classic);
  EXPECT_EQ(BoardLayout::resolve("duo"), BoardLayout::get_layout("duo"));
  EXPECT_EQ(BoardLayout::resolve(classic->record()), classic);
  // A size of 1e300 must be turned down before it is used as a number of slots. A whole number
  // written as 2.0 is accepted: 2 + 2 gives size 4.
  EXPECT_EQ(BoardLayout::resolve({{"id", "vast"}, {"slots", {7, 1e300}}}), classic);
  EXPECT_EQ(BoardLayout::resolve({{"id", "own"}, {"slots", {2, 2.0}}})->size, 4);
}

TEST_F(BoardLayoutTest, BoardsFromFiles) {
  write_board("bridge.json", board("bridge", {2, 4.0}));
  write_board("duo.json", board("duo", {2, 2}));
  write_board("other.json", board("name", {2, 2}));
  write_board("big.json", board("big", {4, 4, 5}));
  BoardLayout::load_data(user_path("boards"));
  EXPECT_EQ(BoardLayout::all_ids().back(), "bridge");
  EXPECT_EQ(BoardLayout::get_layout("bridge")->size, 6);
  EXPECT_EQ(BoardLayout::display_name("bridge"), "A board");
  // Problems follow the order of the file names, not the order of writing. The sizes 4 + 4 + 5
  // make 13, one more than allowed.
  EXPECT_EQ(BoardLayout::problems, (std::vector<std::string>{"big.json: slots: at most 12 slots in all",
                                                             "duo.json: id: a built-in board has this id",
                                                             "other.json: id: must be the name of the file"}));
}

TEST_F(BoardLayoutTest, ProblemsOfABoard) {
  const auto problems = [](Json data) { return BoardLayout::validate_board(data); };
  EXPECT_EQ(problems(3), std::vector<std::string>{"the file must hold an object"});
  EXPECT_TRUE(problems(board("fine", {3})).empty());
  const std::pair<const char*, Json> faults[] = {
      {"slots: 1 to 3 locations", board("aa", {1, 1, 1, 1})},
      {"slots: each location holds 1 to 7 slots", board("aa", {0, 3})},
      {"slots: at most 12 slots in all", board("aa", {7, 7})},
      {"id: lowercase letters, digits and _, starting with a letter (2 to 24)", board("A", {3})}};
  // One fault gives exactly one message, even for the id "A", which is both uppercase and too
  // short.
  for (const auto& [text, data] : faults) EXPECT_EQ(problems(data), std::vector<std::string>{text});
  Json strange = board("aa", {3});
  strange["name"] = {{"es", "Sin nombre"}};
  strange["colour"] = "red";
  EXPECT_EQ(problems(strange),
            (std::vector<std::string>{"name: needs at least the English name", "colour: unknown field"}));
}

}  // namespace qm
