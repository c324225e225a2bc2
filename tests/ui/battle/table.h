// A match on the battle screen without a display, played with pointer and buttons like a player does.
#pragma once

#include "core/catalogue/card_db.h"
#include "core/player/match_config.h"
#include "core/presentation/presentation_breakpoints.h"
#include "net/played_match.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/hand_drawing.h"
#include "ui/battle/match_setup.h"
#include "ui/battle/result_overlay.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/board/battle_board.h"
#include "ui/board/drop_zones.h"
#include "ui/board/hand_fan.h"
#include "ui/cards/card_view.h"
#include "ui/hud/setup_screen.h"
#include "ui/toolkit/play.h"

namespace qm {

class Table : public PlayTest {
 protected:
  explicit Table(bool motion = false) : PlayTest(motion) { ScreenNav::add_screen<BattleView>(); }
  ~Table() override { PresentationBreakpoints::forced.clear(); }

  void hold_phone(Vec2 pixels) {
    force_touch_device(true);
    stage.device.scale = 2.5f;
    PresentationBreakpoints::forced = PresentationBreakpoints::of(pixels, 2.5);
    stage.set_pixels(pixels);
  }

  void open(NextMatch match = {}) {
    NextMatch::set(std::move(match));
    ScreenNav::show(std::make_unique<BattleView>());
    stage.run_for(0.1);
  }
  // A match some turns in, in its planning.
  void open_played(const PlayedMatch& match = {.with_orders = false}) {
    open({.kind = NextMatch::Kind::sandbox, .session = match.play()});
  }
  // Another own hand, and mana for all of it
  void deal(const std::vector<const char*>& names) {
    PlayerState& me = battle().state()->players[battle().local];
    me.hand.clear();
    for (const char* name : names) me.hand.push_back(CardDB::card_named(name));
    me.mana = me.max_mana = 30;
    battle().drawing().refresh();
    stage.settle();
  }
  BattleView& screen() { return *static_cast<BattleView*>(ScreenNav::current()); }
  Battle& battle() { return screen().battle(); }
  const BattleWidgets& ui() { return battle().ui; }

  // Time passes until the player can act again, or the match is over.
  void wait() {
    constexpr double STEP = 0.25;
    const auto waits = [this] { return battle().busy() || !battle().state() || ui().hand_box->held_count() > 0; };
    for (int i = 0; i < 4000 && waits(); ++i) stage.frame(STEP);
    ASSERT_FALSE(waits()) << "the playback never ended";
    stage.settle();
  }
  void keep_hands() {
    for (int i = 0; i < 4 && ui().setup_screen->visible(); ++i) {
      stage.click(*ui().setup_screen->button);
      stage.run_for(0.1);
    }
  }

  // Takes a card of the hand where its neighbours don't cover it.
  Vec2 grip(int index) {
    const Rect card = ui().hand_box->drawn_rect(index);
    return {card.left() + card.size.x * 0.15f, card.center().y};
  }
  virtual void play(int index, Control& target) {
    stage.drag(grip(index), Fx::rect_of(target).center());
    stage.settle();
  }
  // Drags the first card that can be played onto the first place that takes it.
  bool play_something() {
    for (int card = 0; card < static_cast<int>(battle().me().hand.size()); ++card) {
      if (!battle().hand().can_play(card)) continue;
      if (Battle::is_global(battle().hand_card(card))) return play(card, *ui().board), true;
      for (const bool own : {true, false})
        for (int slot = 0; slot < battle().slot_count(); ++slot)
          if (battle().hand().valid_at(card, slot, own)) return play(card, *battle().views_of(own)[slot]), true;
    }
    return false;
  }
};

}  // namespace qm
