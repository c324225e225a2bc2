// Where everything on the battle screen lies on a phone. Upright, lanes are honeycombs and all that is pressed is under
// the thumb; across, both players' panels stand beside the board. Places are pixels of a phone whose short side has
// 1080, as the designs have them; longer or shorter ones change the board alone.
#pragma once

#include "ui/battle/battle.h"

namespace qm {

class PhoneLayout {
 public:
  explicit PhoneLayout(Battle& battle) : _battle(battle) {}
  // Returns whether this is a phone. Then everything is placed, except that the cells have no size yet. `foot`: height
  // kept free below an upright phone's screen.
  bool follow(Vec2 screen, float foot);
  void share_buttons() const;  // the skip button replaces the history button while a turn can be skipped
  void share_goals() const;    // the notice that the rival is away replaces the objectives
  Vec2 board_room() const { return _room; }
  void show_message() const;   // the toast: upright it is the second line of the lock button
  void fit_lock_text() const;  // makes room for a long second line
  static bool upright(Vec2 screen) { return screen.y > screen.x; }

 private:
  void _place_upright();
  void _place_across();
  void _enter();
  void _leave();
  void _shape_rows(bool phone) const;
  void _shape_toolbar(bool phone) const;
  void _shape_lock(bool phone) const;
  std::vector<Rect> _corners(const std::vector<const Order*>& orders) const;
  std::vector<Rect> _stack(const std::vector<const Order*>& orders) const;
  Vec2 _seam(Vec2 from, Vec2 to) const;
  void _put_goals(const Rect& pixels) const;
  void _place_message() const;
  void _rows(const Sides& around, float hand);

  Battle& _battle;
  bool _active = false, _upright = false;
  float _foot = 0;  // in units
  Vec2 _size;       // of the window without the foot, in pixels
  Vec2 _room;       // for the board, in units
};

}  // namespace qm
