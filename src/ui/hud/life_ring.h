// The lives of one seat as a ring around its character: lost ones crossed out, those ahead locked, the current one
// filled by the base health that is left. On each seam between two lives sits the reprisal that its loss reveals.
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
  static constexpr Color TRACK{0.07f, 0.08f, 0.12f}, LOCKED{0.42f, 0.47f, 0.58f}, SPENT{0.28f, 0.08f, 0.1f},
      TRAIL{1, 0.45f, 0.4f};

  LifeRing(Color accent, bool mirrored = false);
  const bool mirrored;

  void render(const PlayerState& player, bool own, bool animate);
  float ratio() const;         // of the current life
  float fill(int life) const;  // 0 for a lost one, 1 for one ahead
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
  Signal<ReprisalIcon&> icon_added;  // the panel lets drops on it count as drops on the base

  void draw(Canvas& canvas) override;

 private:
  void _lay_out();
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
  std::string _character;
  MasteryEmblem* _emblem = nullptr;
  float _trail = 0;
  TweenRef _draining;
};

}  // namespace qm
