// Lets the player control the match with keys or a gamepad. It asks a BattleNav what a press means, carries that out
// through the operations that drags and clicks use, and outlines its current target. It shows only while the last input
// came from keys or gamepad and no dialog is open.
#pragma once

#include <vector>

#include "scene/control.h"
#include "ui/battle/battle.h"
#include "ui/extras/battle_nav.h"
#include "ui/hud/battle_host.h"
#include "ui/toolkit/first_moment.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/nav_repeat.h"

namespace qm {

class BattleCursor : public Control {
 public:
  static constexpr int LAYER = 90;  // above the board, below dialogs
  static constexpr std::string_view GROUP = "battle_cursor";
  static constexpr double PULSE_SPEED = 4;  // radians a second
  static constexpr int LOCK_STOP = 2;       // index of the lock button in `_stops`

  explicit BattleCursor(Battle& battle);
  BattleNav nav;
  bool is_shown() const;
  Rect target_rect() const;  // on the stage; empty when there is none
  std::string caption() const;

  void entered() override;
  void left() override;
  void late_input(InputEvent& event) override;
  void update(double dt) override;
  void draw(Canvas& canvas) override;

 private:
  // Keeping `nav` up to date
  void _answer_nav();
  void _sync();
  void _count_stops();
  void _share_focus();
  const Button* _coach_button() const;
  DragData _carried(BattleNav::Mode mode, int carried) const;
  enum class Target { none, slot, base };
  Target _target(bool own, int slot, const DragData& what) const;
  bool _can_evolve(int slot) const;

  // Handling presses
  bool _hear(const InputEvent& event);
  void _tap(const InputEvent& event);
  void _move(double dt);
  void _do(const NavAction& action, bool confirmed);
  std::string _why_nowhere() const;  // why a hand card can't be played, or a unit can't attack there
  void _open_slot(int slot, bool own, bool confirmed);
  void _press_stop(int stop);
  enum class LockKey { none, locks, skips_turn, skips_news };
  LockKey _lock_key() const;  // what it does now
  void _lock();
  void _undo();

  // Carrying
  void _begin_carry();
  void _drop(int slot, bool own);
  void _take_back(int order);
  void _end_carry(bool dropped);
  bool _carried_card_was_played() const;

  // Showing
  void _show_changed(bool shown);
  void _refresh();
  void _hover(int card);
  InputHub::Hints _hints() const;
  std::string _slot_caption() const;
  std::string _pile_caption() const;
  std::string _stop_caption() const;
  CardPile* _pile(int index) const;
  Color _color() const;
  Polygon _card_outline(const Rect& box) const;

  Battle& _battle;
  NavRepeat _repeat;
  std::vector<Control*> _stops;  // the HUD's buttons that the cursor visits
  Control* _skip = nullptr;      // the coach's button among them, while its bubble leaves the keys to the match
  bool _was_shown = false;
  bool _tapped = false;                         // since the last frame
  bool _wait_for_release = false;               // ignores held directions until all are released
  FirstMoment _locked, _skipped;                // by the lock key
  bool _was_busy = false, _hand_rests = false;  // no hand card is lifted during playback, until the cursor moves
  int _shown_hover = -1;
  struct Table {  // what changes when the carried card is played
    int seat = 0;
    size_t plays = 0;
    CardRef carried = nullptr;  // null: an order or an attack
    bool operator==(const Table&) const = default;
  };
  Table _table() const;
  Table _before;  // when the carry began
};

}  // namespace qm
