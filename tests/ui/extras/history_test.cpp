#include "ui/battle/battle_log.h"
#include "ui/cards/card_cell.h"
#include "ui/extras/around.h"
#include "ui/extras/history_board.h"
#include "ui/extras/history_modal.h"

namespace qm {
namespace {

constexpr int NONE = -1;

class HistoryTest : public Around {
 protected:
  void told(int turn, EventKind kind, const char* text = "", int player = -1, std::optional<int> to = std::nullopt,
            std::optional<int> amount = std::nullopt) {
    log.push_back({turn, kind, text, player, to, amount});
  }
  void played(int seat, const char* card, int turn, int slot, int target_side, OrderKind kind = OrderKind::unit) {
    match().players[seat].played.push_back({CardDB::card_named(card), kind, turn, slot, target_side});
  }
  BattleState& match() { return *battle().state(); }
  void open_empty() {
    open_played();
    for (PlayerState& player : match().players) player.played.clear(), player.revealed.clear();
  }
  std::vector<int> turns(int last_turn = -1) {
    std::vector<int> found;
    for (const HistoryRow& row : MatchHistory::build(match(), log, 0, {}, last_turn)) found.push_back(row.turn);
    return found;
  }
  HistoryModal& modal() { return *widget<HistoryModal>(); }
  std::vector<HistoryEntry> log;
};

TEST_F(HistoryTest, APlayIsMarkedWhereItWent) {
  open_empty();
  played(0, "Field Medic", 1, 4, 1);  // units stand on their caster's side, whatever their record says
  played(0, "Rally Cry", 1, 3, 0, OrderKind::spell);
  played(1, "Trial by Steel", 1, 6, 0, OrderKind::spell);
  played(1, "Trial by Steel", 1, 6, 0, OrderKind::spell);
  played(1, "Field Medic", 1, 6, 1);
  match().players[0].revealed.push_back({0, CardDB::card_named("Last Stand"), 1});
  const std::map<int, TurnBoard> boards{{1, TurnBoard::of(match())}};

  for (const int viewer : {0, 1}) {
    const HistoryRow row = MatchHistory::build(match(), {}, viewer, boards).at(0);
    const std::vector<HistoryPlay>& first = row.sides[viewer].cards;
    const std::vector<HistoryPlay>& second = row.sides[1 - viewer].cards;
    ASSERT_EQ(std::pair(first.size(), second.size()), std::pair(size_t{3}, size_t{3}));
    EXPECT_EQ(std::tuple(first[0].lane, first[0].pos, first[0].pos_key), std::tuple(1, 1, "battle.center"));
    EXPECT_EQ(first[0].side, HistoryPlay::Side::own);
    EXPECT_EQ(std::pair(first[1].lane, first[1].side), std::pair(NONE, HistoryPlay::Side::none));
    EXPECT_EQ(std::tuple(second[0].lane, second[0].pos, second[0].side), std::tuple(2, 0, HistoryPlay::Side::foe));

    const HistoryPicture& board = *row.board;
    using Marks = std::vector<PlayKind>;
    EXPECT_EQ(board.cells[viewer][4].marks, Marks{PlayKind::unit});
    EXPECT_EQ(board.cells[viewer][6].marks, Marks{PlayKind::spell}) << "each kind once";
    EXPECT_EQ(board.cells[1 - viewer][6].marks, Marks{PlayKind::unit});
    ASSERT_EQ(board.chips.size(), 2u);
    EXPECT_EQ(std::pair(board.chips[1].play.kind, board.chips[1].side), std::pair(PlayKind::reprisal, viewer));
  }
}

TEST_F(HistoryTest, LinesAndLossesBelongToTheirTurn) {
  open_empty();
  told(0, EventKind::deploy, "before the first turn");
  told(2, EventKind::reveal, "The orders are revealed.");
  told(2, EventKind::clash, "no line");
  told(2, EventKind::base_hit, "", 0, 1, 4);
  told(2, EventKind::fatigue, "", 1, std::nullopt, 2);
  told(2, EventKind::death, "", 0);
  told(2, EventKind::life_lost, "A life is lost.", 1);
  told(3, EventKind::turn, "only planned");
  EXPECT_EQ(turns(), std::vector<int>{2});
  const HistoryRow row = MatchHistory::build(match(), log, 0).at(0);
  EXPECT_EQ(row.lines.size(), 2u);
  EXPECT_EQ(HistoryModal::outcome_text(row.sides[0]), "Units lost: 1");
  EXPECT_EQ(HistoryModal::outcome_text(row.sides[1]), "Base health lost: 6  ·  Lives lost: 1");
  EXPECT_FALSE(row.board);
}

TEST_F(HistoryTest, APlaybackIsNotTakenAway) {
  open_empty();
  for (const int turn : {1, 2, 3}) played(0, "Field Medic", turn, 0, 0);
  EXPECT_EQ(turns(), (std::vector{3, 2, 1}));
  EXPECT_EQ(turns(2), (std::vector{2, 1}));
  EXPECT_EQ(turns(0), std::vector<int>{});

  for (const bool alternating : {false, true}) {
    MatchConfig::quick_start = true;
    open({.turn_mode = alternating});
    for (int i = 0; i < 3; ++i) {
      wait();
      const int turn = match().turn;
      deal({"Field Medic"});
      play_something();
      wait();
      stage.click(*ui().lock_button);
      while (battle().busy()) {
        battle().log().open_history();
        const int told = alternating ? battle().log().entries.back().turn : match().turn;
        for (const HistoryRow& row : modal().history) ASSERT_LT(row.turn, told) << "turn " << turn;
        if (!alternating && match().turn == 1) ASSERT_TRUE(modal().history.empty());
        stage.frame(0.25);
      }
      modal().close_view();
      stage.settle();
    }
    battle().log().open_history();
    ASSERT_FALSE(modal().history.empty());
    EXPECT_EQ(modal().history.front().board.has_value(), !alternating);
  }
}

TEST_F(HistoryTest, ATurnCanBeReadByKeys) {
  open_empty();
  played(0, "Field Medic", 7, 4, 0);
  battle().log().entries = {{7, EventKind::reveal, "The orders are revealed.", -1, {}, {}}};
  battle().log().boards[7] = TurnBoard::of(match());
  press(Key('h'));
  ASSERT_TRUE(screen().is_modal_open());
  ASSERT_EQ(modal().turn_blocks.size(), 1u);
  EXPECT_FALSE(modal().empty->visible());
  EXPECT_EQ(modal().thumbs.size(), 1u);
  EXPECT_TRUE(modal().boards[0]->tile(0, 4)->highlighted());
  EXPECT_FALSE(modal().detail_views[0]->visible());
  ASSERT_TRUE(modal().detail_buttons[0]->has_focus());
  press(Key::enter);
  EXPECT_TRUE(modal().detail_views[0]->visible());
  EXPECT_GT(modal().detail_views[0]->size().y, 20);

  modal().thumbs[0]->grab_focus();
  press(Key::enter);
  EXPECT_TRUE(extras().detail->is_open());
  press(Key::escape);
  EXPECT_FALSE(extras().detail->is_open());
  EXPECT_TRUE(modal().is_open());
  int slot = 0;
  while (!match().players[0].field[slot]) ++slot;
  stage.click(*modal().boards[0]->tile(0, slot));
  EXPECT_TRUE(extras().detail->is_open());
  press(Key::escape);
  press(Key::escape);
  EXPECT_FALSE(screen().is_modal_open());
}

TEST_F(HistoryTest, NarrowLanesSayLess) {
  HistoryPicture picture;
  picture.layout = BoardLayout::layout_of("steps", {3, 2, 1});
  picture.lanes = {LaneEffect::breach, LaneEffect::breach, LaneEffect::breach};
  HistoryBoard board(picture);
  std::vector<std::string> names;
  for (const Label* label : board.lane_labels) names.push_back(label->text());
  EXPECT_EQ(names, (std::vector<std::string>{"1 · Breach", "Location 2", "3"}));
  EXPECT_EQ(
      HistoryModal::target_text({.lane = 2, .pos = 0, .pos_key = "battle.unique", .side = HistoryPlay::Side::foe}),
      "Enemy side: Location 3");
  EXPECT_EQ(HistoryModal::target_text({.kind = PlayKind::reprisal, .life = 0}), "Reprisal of life 1");
  EXPECT_TRUE(HistoryBoard(std::nullopt).no_board_label);
}

}  // namespace
}  // namespace qm
