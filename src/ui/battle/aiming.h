// What the screen shows while a card is dragged: the aimed spell at the edge with an arrow to the pointer, which snaps
// to valid targets, the lane under it, the finger's place. Also the clicks that open details.
#pragma once

#include "ui/battle/battle.h"

namespace qm {

class Aiming {
 public:
  static constexpr Color ARROW_CAST{0.8f, 0.6f, 1};
  static constexpr int64_t AIM_GRACE_MSEC = 300;
  static constexpr float AIM_CARD_MARGIN = 20, BASE_DROP_PAD = 14, TAKEN_ALPHA = 0.35f;
  static constexpr int AIM_CARD_LAYER = 80;
  static constexpr const char* ARROW = "drag";

  explicit Aiming(Battle& battle);  // fills in its operations of the host

  // A drag of a hand card
  void begin_drag(CardView& card);
  void end_drag();
  CardView* snap_back(CardRef card, Vec2 from, const Rect& home);
  Rect aim_snap_rect() const;
  std::string refusal() const;                    // why the dragged card cannot be played where the pointer is
  void keep_up();                                 // each frame
  int aimed_card() const { return _hand_index; }  // -1: none

  // Under a finger
  void touch_drag_started(int hand_index);
  void touch_drag_moved(Vec2 finger);

  // Clicks
  void slot_clicked(int slot, bool own = true);
  void lane_clicked(int lane);
  void hand_card_pressed(int hand_index);
  void inspect_reprisal(CardRef card);
  void open_pile(bool own, std::string_view tab);  // a tab of PileModal
  void open_lives(bool own);

 private:
  void _dropped();
  void _show_aim_card(const CardView& card);
  void _light_lane();
  Vec2 _pointer() const;
  PlayerState _seen(bool own) const;  // at the moment that the screen shows

  Battle& _battle;
  Ref<Control> _aim_card, _taken;       // the aimed copy; the card in the hand, dimmed meanwhile
  int _dragged = -1, _hand_index = -1;  // the card that is dragged, and the same while it is aimed
  int _lane = -1, _touch_card = -1;
  int64_t _since = 0;
};

// Attacks of the alternating mode: a unit of the player is dragged onto its target.
class AttackDrags {
 public:
  explicit AttackDrags(Battle& battle);  // fills in its operations of the host
  bool can_attack_from(int slot) const;
  bool can_attack_target(int slot, int target) const;  // -1: the rival's base
  std::string refusal(int slot, int target) const;     // why it can't; empty without a unit, or when it can
  std::any begin(int slot, Vec2 at);
  void end();
  void attack_with(int slot, int target);
  void show_cues();  // lights the units that can attack
  void keep_up();    // each frame

 private:
  void _dropped();

  Battle& _battle;
  int _slot = -1;
};

}  // namespace qm
