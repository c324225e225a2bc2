// The screen that plays one match, from the first hand to the last life. It only brings its parts together (battle.h
// names them all) and is the door for those outside: the tutorial, tools and tests.
#pragma once

#include <string>

#include "core/battle/event.h"
#include "ui/battle/battle.h"
#include "ui/toolkit/screen.h"

namespace qm {

class BattleView : public Screen {
 public:
  static constexpr std::string_view SCENE = NextMatch::SCENE;

  BattleView();
  ~BattleView() override;
  Battle& battle() { return *_battle; }
  static inline void (*fill_extras)(BattleExtras& extras) =
      nullptr;  // gives each match its real parts; none: empty ones

  // What happens in the match, as it is shown
  Signal<int> playback_started, playback_ended;                         // the turn
  Signal<EventKind> event_started;                                      // its kind
  Signal<EventKind, std::string_view, std::string_view> preset_played;  // with the preset and the spell effect
  Signal<int, int, int, int, int> strike_landed;  // from player and slot, to player and slot, amount
  Signal<int, int> unit_removed;                  // player, slot
  Signal<> mulligan_shown, mulligan_done, order_programmed, locked_in;

  // The control that a coach points at: "hand", "slot", "mana", "lock", "board", "lives", "rival_lives", "objectives"
  Control* coach_target(std::string_view name);
  bool is_modal_open() const;

  // For tools that drive the screen from outside
  bool is_playing() const;
  void sync_after_tool();
  void preview_event(const Event& event);
  void open_own_pile();
  void open_hand_detail(int hand_index);
  void refresh_presentation();
  static bool intro_enabled();

  void entered() override;
  void left() override;
  void update(double dt) override;
  void resized() override;
  void late_input(InputEvent& event) override;

 private:
  std::unique_ptr<Battle> _battle;
};

}  // namespace qm
