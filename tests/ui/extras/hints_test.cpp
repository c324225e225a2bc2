// Every press that the hint bar names does what the bar says, at each moment of a match.
#include <map>

#include "core/i18n.h"
#include "ui/battle/aiming.h"
#include "ui/extras/by_keys.h"

namespace qm {
namespace {

using Zone = BattleNav::Zone;
using Presses = std::initializer_list<std::string_view>;

class HintsTest : public CursorTest, public testing::WithParamInterface<bool> {
 protected:
  HintsTest() { by_pad = GetParam(); }

  // A turn of planning with one card, after some presses
  void plan(const char* card, Presses presses = {}) {
    open_played({.turn = 4, .with_orders = false});
    deal({card});
    act(GameInput::UP);  // wakes the cursor
    go(Zone::HAND, 0);
    for (std::string_view press : presses) act(press);
  }
  void alternate(Presses presses) {
    open({.turn_mode = true});
    wait();
    BattleState& match = *battle().state();
    for (const int seat : {0, 1})
      match.players[seat].field[4] = match.preview_unit_of(CardDB::card_named("Field Medic"), seat, 4);
    match.players[0].field[4]->attacks_left = 1;
    while (ui().banner->is_showing()) stage.frame(0.25);
    act(GameInput::UP);
    go(Zone::OWN_BOARD, 4);
    for (std::string_view press : presses) act(press);
  }
  void play_turn() {
    plan("Field Medic", {GameInput::LOCK});
    stage.run_for(0.5);  // a second press at once would mean the lock
    ASSERT_TRUE(battle().playback().can_skip());
  }

  static std::string place_of(const Control* control) {
    return control ? std::to_string(control->global_rect().center().x + control->global_rect().center().y) : "";
  }
  std::string seen() {
    std::string all = std::to_string(static_cast<int>(nav().zone)) + " " + std::to_string(nav().index);
    for (const bool state : {nav().is_carrying(), battle().busy(), screen().is_modal_open()}) all += state ? '+' : '-';
    return all + std::to_string(plays()) + ui().toast->text() + ui().setup_screen->button->text() +
           place_of(stage.focused());
  }
  bool does(std::string_view action, const std::string& label) {
    const std::string before = seen();
    const bool carried = nav().is_carrying();
    const size_t played = plays(), orders = battle().me().orders.size();
    const Zone zone = nav().zone;
    if (action == GameInput::UP) {  // stands for all directions
      for (std::string_view way : {GameInput::UP, GameInput::DOWN, GameInput::LEFT, GameInput::RIGHT})
        if (seen() == before) act(way);
      return seen() != before;
    }
    act(action);
    const bool put_down = carried && !nav().is_carrying();
    const std::map<std::string, bool> done = {
        {tr("hints.details"), screen().is_modal_open()},
        {tr("hints.history"), screen().is_modal_open()},
        {tr("hints.zones"), zone != nav().zone},
        {tr("hints.undo"), battle().me().orders.size() < orders},
        {tr("hints.lock"), battle().busy()},
        {tr("battle.end_turn"), battle().busy()},
        {tr("hints.skip"), !battle().playback().can_skip() && !ui().banner->is_showing()},
        {tr("hints.drop"), put_down},
        {tr("hints.put_back"), put_down},
        {tr("hints.cast"), put_down && plays() == played + 1},
        {tr("hints.attack"), put_down && !battle().attacks().can_attack_from(4)},
    };
    const auto told = done.find(label);
    return told == done.end() ? seen() != before : told->second;
  }
};

TEST_P(HintsTest, SayWhatEachPressDoesNow) {
  MatchConfig::quick_start = true;
  using enum BattleNav::Zone;
  constexpr std::string_view UP = GameInput::UP, DOWN = GameInput::DOWN, CONFIRM = GameInput::CONFIRM;
  struct {
    const char* moment;
    std::function<void()> begin;
    const char* hints;  // those that only this moment has, or lacks
  } const moments[] = {
      {"a card of the hand", [&] { plan("Field Medic"); }, "(X) Details   (Start) Lock in"},
      {"a slot", [&] { plan("Field Medic", {UP}); }, "(X) Details   (Start) Lock in"},
      {"a pile",
       [&] {
         plan("Field Medic", {UP, UP, UP});
       },
       "(A) Select   (Start) Lock in"},
      {"a panel", [&] { plan("Field Medic", {GameInput::PREV_ZONE}); }, "(A) Select   (Start) Lock in"},
      {"a planned order",
       [&] {
         plan("Field Medic", {CONFIRM, CONFIRM});
       },
       "(X) Details   (Y) Undo   (Start) Lock in"},
      {"a carried unit", [&] { plan("Field Medic", {CONFIRM}); }, "(D-pad) Move   (A) Place   (B) Put back"},
      {"a carried spell", [&] { plan("Rally Cry", {CONFIRM}); }, "(A) Cast   (B) Put back"},
      {"a spell with a target",
       [&] {
         plan("Mend");
         BattleState& match = *battle().state();
         match.players[0].field[4] = match.preview_unit_of(CardDB::card_named("Field Medic"), 0, 4);
         act(CONFIRM);
       },
       "(A) Cast   (B) Put back"},
      {"an order",
       [&] {
         plan("Field Medic", {CONFIRM, CONFIRM, CONFIRM});
       },
       "(B) Put back   (RB) Next area"},
      {"an order over the hand",
       [&] {
         plan("Field Medic", {CONFIRM, CONFIRM, CONFIRM, DOWN});
       },
       "(A) Place"},
      {"a turn that plays", [&] { play_turn(); }, "(X) Details   (Start) Skip"},
      {"a turn that is announced",
       [&] {
         plan("Field Medic");
         ui().banner->announce("Turn 2", "turn");
       },
       "(Start) Skip"},
      {"alternating turns", [&] { alternate({}); }, "(X) Details   (Start) End turn"},
      {"an attack",
       [&] {
         alternate({CONFIRM, UP});
       },
       "(A) Attack   (B) Put back"},
      {"a question", [&] { plan("Field Medic", {GameInput::CANCEL}); }, "(D-pad) Move   (A) Select   (B) Back"},
      {"a device that changes hands",
       [&] {
         open({.kind = NextMatch::Kind::hotseat});
         stage.run_for(0.5);
         act(DOWN);
       },
       "(A) Select"},
      {"the opening hand",
       [&] {
         MatchConfig::quick_start = false;
         open();
         ui().setup_screen->cards().front()->grab_focus();
       },
       "(A) Select   (X) Details   (B) Back"},
  };
  for (const auto& [moment, begin, expected] : moments) {
    SCOPED_TRACE(moment);
    begin();
    const InputHub::Hints hints = InputHub::hints();
    EXPECT_NE(InputHub::hints_text(hints, true).find(expected), std::string::npos) << InputHub::hints_text(hints, true);
    for (const auto& [action, label] : hints) {
      begin();
      EXPECT_TRUE(does(action, label)) << action << ": " << label;
    }
  }
}

INSTANTIATE_TEST_SUITE_P(By, HintsTest, testing::Bool(), [](const auto& info) { return info.param ? "pad" : "keys"; });

}  // namespace
}  // namespace qm
