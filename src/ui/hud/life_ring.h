// The lives of one seat as a ring around its character: lost lives are crossed out, later ones locked, and the current
// one is filled by the base health that is left. Each seam between two lives holds the reprisal that the life's loss
// reveals. A lost life runs out first, then its arc breaks, and only then the next one fills.
#pragma once

#include <vector>

#include "core/battle/player_state.h"
#include "core/catalogue/limits.h"
#include "scene/tween.h"
#include "scene/widgets.h"

namespace qm {

class CharacterAvatar;
class MasteryEmblem;
class ReprisalIcon;

class LifeRing : public Control {
 public:
  static constexpr Vec2 SIZE{142, 142}, EMBLEM{52, 52};
  static constexpr float RADIUS = 55, BAND = 13, AVATAR = 90, GAP = 0.035f, MIN_SPAN = 0.42f;
  static constexpr double DRAIN = 0.45;
  static constexpr double RUN_OUT = 0.2, HOLD = 0.2, BREAK = 0.3, FILL = 0.4;  // seconds, when a life is lost
  static constexpr Color TRACK{0.07f, 0.08f, 0.12f}, LOCKED{0.42f, 0.47f, 0.58f}, SPENT{0.28f, 0.08f, 0.1f},
      TRAIL{1, 0.45f, 0.4f};

  LifeRing(Color accent, bool mirrored = false);
  const bool mirrored;

  void render(const PlayerState& player, bool own, bool animate);
  // For phones: scaled to `share`, with only the number on it, large. 0: the usual ring.
  void set_large(float share);
  void take_blow(int damage);  // takes the damage off now; a later render shows the resulting state
  double pace = 1;             // multiplies the time that losing a life takes
  float ratio() const;         // of the current life
  float fill(int life) const;  // 0 for a lost life, 1 for a later one
  float trail() const { return _trail; }
  Vec2 icon_point(int life) const;  // of its reprisal, on the stage; else the ring's middle
  CardRef inspectable() const;      // a known reprisal, unused ones first; the empty card when none is known

  int segment_count() const { return static_cast<int>(_lives.size()); }
  float span(int life) const { return _spans[life]; }
  std::string label_of(int life) const;
  bool is_spent(int life) const { return life < _taken; }
  int icon_count() const { return static_cast<int>(_icons.size()); }
  ReprisalIcon* icon(int life) const { return _icons[life]; }
  int mastery_level_shown() const { return _emblem_level; }  // 0: no emblem

  CharacterAvatar* avatar = nullptr;
  Label* value_label = nullptr;
  Signal<CardRef> reprisal_pressed;
  Signal<ReprisalIcon&> icon_added;  // the panel treats drops on the icon as drops on the base

  void draw(Canvas& canvas) override;

 private:
  void _lay_out();
  void _show(int taken, float share);
  void _drain(float from);
  void _lose_life(int taken, float share);
  void _draw_break(Canvas& canvas) const;
  void _place_icons(const PlayerState& player, bool own);
  void _place_emblem(bool own);
  void _draw_life(Canvas& canvas, int life, float from, float to) const;
  float _angle(float turn) const;

  Color _accent;
  std::vector<int> _lives{MAX_LIFE, MAX_LIFE};
  std::vector<float> _spans;
  std::vector<Label*> _labels;
  std::vector<ReprisalIcon*> _icons;
  int _taken = 0, _hp = MAX_LIFE, _emblem_level = 0;
  bool _large = false;
  std::string _character;
  MasteryEmblem* _emblem = nullptr;
  float _trail = 0;
  // What is drawn, which lags behind while a life is being lost: the crossed-out lives, and the share left of the next
  int _shown_taken = 0;
  float _shown_share = 1;
  float _broken = 1;  // how far the arc of the last lost life has fallen apart
  TweenRef _draining, _losing;
};

}  // namespace qm
