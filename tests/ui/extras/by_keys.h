// A match that is played by keys or by a gamepad alone.
#pragma once

#include "ui/battle/turn_playback.h"
#include "ui/extras/around.h"
#include "ui/extras/battle_cursor.h"
#include "ui/hud/match_banner.h"
#include "ui/toolkit/game_input.h"

namespace qm {

struct Sign {
  std::string_view action;
  Key key;
  PadButton button;
  bool shift = false;
};
inline constexpr Sign SIGNS[] = {
    {GameInput::LEFT, Key::left, PadButton::left},
    {GameInput::RIGHT, Key::right, PadButton::right},
    {GameInput::UP, Key::up, PadButton::up},
    {GameInput::DOWN, Key::down, PadButton::down},
    {GameInput::CONFIRM, Key::enter, PadButton::a},
    {GameInput::CANCEL, Key::escape, PadButton::b},
    {GameInput::DETAIL, Key('i'), PadButton::x},
    {GameInput::UNDO, Key::backspace, PadButton::y},
    {GameInput::LOCK, Key('l'), PadButton::start},
    {GameInput::HISTORY, Key('h'), PadButton::back},
    {GameInput::NEXT_ZONE, Key::tab, PadButton::right_shoulder},
    {GameInput::PREV_ZONE, Key::tab, PadButton::left_shoulder, true},
};

// Plays by keys or by a gamepad alone; the pointer never moves.
class CursorTest : public Around {
 protected:
  using Zone = BattleNav::Zone;
  bool by_pad = false;

  void act(const Sign& sign, bool rest = true) {  // rest: a moment in which nothing is held
    InputEvent made = event(by_pad ? InputEvent::Type::pad_button : InputEvent::Type::key);
    made.key = made.position_key = sign.key;
    made.shift = sign.shift;
    made.pad_button = sign.button;
    stage.input(made);
    stage.frame(0.02);
    made.pressed = false;
    stage.input(made);
    if (rest) stage.frame(0.02);
  }
  void act(std::string_view action) {
    for (const Sign& sign : SIGNS)
      if (sign.action == action) return act(sign);
    FAIL() << action;
  }

  BattleCursor& cursor() {
    if (!_cursor) _cursor = widget<BattleCursor>();
    return *_cursor;
  }
  BattleNav& nav() { return cursor().nav; }
  void go(Zone zone, int index) {
    for (int i = 0; i < BattleNav::ZONE_COUNT && nav().zone != zone; ++i) act(GameInput::NEXT_ZONE);
    for (int i = 0; i < 2 * MAX_SLOTS && nav().index != index; ++i)
      act(nav().index < index ? GameInput::RIGHT : GameInput::LEFT);
    ASSERT_EQ(std::pair(nav().zone, nav().index), std::pair(zone, index));
  }
  void keep_hand() {
    act(GameInput::DOWN);  // the first press may do no more than show where the focus is
    if (!ui().setup_screen->button->has_focus()) act(GameInput::DOWN);
    ASSERT_TRUE(ui().setup_screen->button->has_focus());
    act(GameInput::CONFIRM);
    stage.run_for(0.5);
    ASSERT_FALSE(ui().setup_screen->visible());
  }
  size_t plays() { return battle().me().orders.size() + battle().me().played.size(); }
  // Plays a card of the hand on the first place that the cursor offers.
  void play_card(int index) {
    const size_t before = plays();
    go(Zone::HAND, index);
    act(GameInput::CONFIRM);
    ASSERT_TRUE(nav().is_carrying()) << ui().toast->text();
    act(GameInput::CONFIRM);
    EXPECT_EQ(plays(), before + 1) << ui().toast->text();
    EXPECT_FALSE(nav().is_carrying());
    wait();
  }
  void play_all() {
    for (int i = 0; i < 10 && !battle().is_over(); ++i) {
      int card = 0;
      const int hand = static_cast<int>(battle().me().hand.size());
      while (card < hand && !battle().hand().can_play(card)) ++card;
      if (card == hand) return;
      ASSERT_NO_FATAL_FAILURE(play_card(card));
    }
  }
  void end_turn() {
    stage.frame(0.5);  // who presses while the turn is announced means the one before
    for (int i = 0; i < 20 && ui().banner->is_showing(); ++i) stage.frame(0.25);
    act(GameInput::LOCK);
    ASSERT_TRUE(battle().busy());
    stage.run_for(0.5);  // a second press at once would mean the lock
    if (battle().playback().can_skip()) {
      by_pad ? act(GameInput::LOCK) : press(Key::space);
      EXPECT_FALSE(battle().playback().can_skip()) << "it is skipped";
      ++skipped;
    }
    wait();
  }
  void start_again() {
    ASSERT_TRUE(battle().is_over());
    stage.run_for(1);
    ASSERT_TRUE(ui().result->is_open());
    const InputHub::Source used = InputHub::source();
    for (const auto source : {InputHub::Source::pointer, used}) {  // the result opened for a mouse
      InputHub::force_source(source);
      if (source != used) ui().result->fit();
      stage.run_for(0.1);
    }
    EXPECT_LE(ui().result->panel->global_rect().bottom(), stage.size().y - InputHub::bar_room());
    const BattleView* first = &screen();
    ASSERT_TRUE(ui().result->primary->has_focus());
    act(GameInput::CONFIRM);
    stage.run_for(1);
    EXPECT_NE(&screen(), first);
    EXPECT_EQ(battle().state()->turn, 1);
  }
  int skipped = 0;

 private:
  Ref<BattleCursor> _cursor;  // of the match on screen: looking for it each time takes longer than playing
};

}  // namespace qm
