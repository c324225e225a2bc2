// Where everything on the battle screen lies on a phone. Upright, lanes are honeycombs and all that is pressed is under
// the thumb; across, both players' panels stand beside the board. Places are pixels of a phone whose short side has
// 1080, as the designs have them; longer or shorter ones change the board alone.
#pragma once

#include "ui/battle/battle.h"

namespace qm {

class PhoneLayout {
 public:
  explicit PhoneLayout(Battle& battle) : _battle(battle) {}
  // Whether this is a phone: then everything but the size of the cells is settled. Upright its foot can be kept free.
  bool follow(Vec2 screen, float foot);
  void share_buttons() const;  // there is room for two: while a turn can be skipped, that takes the history's place
  void share_goals() const;    // word of a rival who is away stands in place of the objectives
  Vec2 board_room() const { return _room; }
  void show_below_lock(const std::string& message) const;  // upright: its second line, or two more
  void fit_lock_text() const;                              // to its width and that line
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
  void _rows(const Sides& around, float hand);

  Battle& _battle;
  bool _active = false, _upright = false;
  float _foot = 0;  // in units
  Vec2 _size;       // of the window without it, in pixels
  Vec2 _room;       // for the board, in units
};

}  // namespace qm
