// Shows the keywords and states of a card over its face: an effect in the keyword's color, a badge, and layers that
// play only at a moment, when essence or a counter is gained or spent, or when the state is lost.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "scene/control.h"

namespace qm {

struct KeywordEffectLayer {
  std::string type;  // an effect
  std::string when;  // "gain", "spend" or "lost"; empty: always
  TextureRef image;
  Json options;  // further members: "color", "strength"
};

struct KeywordEffect {
  std::string id;
  std::string effect = "none";  // none, dome, mist, embers, drain, streaks, spikes, ring; others draw nothing
  std::string color;            // hex
  TextureRef icon;
  bool show_badge = false;
  bool moment_only = false;
  std::vector<KeywordEffectLayer> layers;
};

class KeywordLayer : public Control {
 public:
  KeywordLayer();

  // What it shows
  void set_looks(std::vector<KeywordEffect> looks);
  const std::vector<KeywordEffect>& looks() const { return _looks; }
  std::vector<std::string> shown_ids() const;
  void set_motion(bool on);
  bool motion() const { return _motion; }

  // Moments
  static constexpr double FLASH_SECONDS = 0.9, SHATTER_SECONDS = 0.7;
  bool flash(std::string_view id, double seconds = FLASH_SECONDS,
             std::string_view moment = "gain");  // false: no such look
  bool has_lost_moment(std::string_view id) const;
  void shatter(std::string_view id);
  size_t moments() const { return _moments.size(); }  // that are playing

  // Placement on the card
  float badge_height = 0.1f;                       // as a share of the card's height
  Vec2 badge_middle(int place) const;              // in its own pixels
  float frame_width = 0;                           // in units; the dome begins inside it
  void set_outline(Polygon outline);               // in its own pixels; effects keep to it
  void set_effect_zones(std::vector<Rect> zones);  // shares of the card that effects spare: its gems
  void set_clear_rects(std::vector<Rect> rects);   // the same, in its own pixels
  const Polygon& outline() const { return _outline; }
  const std::vector<Rect>& effect_zones() const { return _zones; }
  const std::vector<Rect>& clear_rects() const { return _clear; }

  void update(double dt) override;
  void draw(Canvas& canvas) override;

 private:
  class Effect;
  struct Moment {
    KeywordEffect look;
    std::string when;
    double at = 0, seconds = 0;
    bool shatters = false;
  };
  void _changed();
  bool _moves() const;
  const KeywordEffect* _look(std::string_view id) const;
  float _flash_of(std::string_view id) const;  // 0 to 1: how much its badge stands out now

  std::vector<KeywordEffect> _looks;
  std::vector<Moment> _moments;  // that are playing
  Polygon _outline;
  std::vector<Rect> _zones, _clear;
  bool _motion = true;
  double _time = 0, _drawn_at = 0;
};

}  // namespace qm
