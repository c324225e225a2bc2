// Broad ribbons from a pending or played card to its targets. Ribbons and glowing areas are grouped by key.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/catalogue/card_def.h"
#include "scene/control.h"

namespace qm {

class ArrowRibbon : public Control {
 public:
  static constexpr int STEPS = 32, DOTS = 4, RIBBON_LAYER = 42;
  static constexpr float HALF_WIDTH = 16, TAIL_WIDTH = 3, HEAD = 30, BEND = 0.22f;
  static constexpr double GROW_TIME = 0.38, RING_TIME = 0.5;
  static constexpr Color DEBUFF{0.72f, 0.4f, 1};
  struct Flow {
    std::string_view category;
    float pattern, flow, pulse;  // pattern 0 hurts, 1 helps, 2 hinders
  };
  static constexpr Flow STYLES[] = {{"damage", 0, 1.6f, 1.4f}, {"attack", 0, 1.4f, 1.2f}, {"burn", 0, 1.8f, 1.5f},
                                    {"heal", 1, 0.8f, 0.8f},   {"health", 1, 0.8f, 0.8f}, {"shield", 1, 1, 0.9f},
                                    {"buff", 1, 1, 0.9f},      {"debuff", 2, 1.2f, 1},    {"stun", 2, 1.4f, 1.1f},
                                    {"silence", 2, 1, 0.9f},   {"poison", 2, 1, 0.9f}};
  static constexpr Flow DEFAULT_STYLE = {"", 0, 1.2f, 1};

  ArrowRibbon();
  int cast(const std::string& key, Control& from, const std::vector<Control*>& targets, std::string_view category);
  void glow_area(const std::string& key, const Rect& on_stage, Color color, double pace);
  void clear_key(std::string_view key);
  void clear_all();
  // The stage point that a ribbon passes halfway; unset: ribbons just bend upward
  std::function<Vec2(Vec2 from, Vec2 to)> seam;

  int ribbon_count() const;
  int glow_count() const;
  Rect glow_rect(int index) const;
  struct Ends {
    Vec2 from, to;
  };
  std::vector<Ends> ribbon_ends(std::string_view key) const;  // on the stage; only of ribbons that can be placed now

  static std::string_view category_of_card(CardRef card);
  static Color colour_for(std::string_view category);
  static const Flow& style_for(std::string_view category);
  static std::vector<float> bends(int count);
  static Vec2 control_point(Vec2 from, Vec2 to, float bend);
  static Polygon path_points(Vec2 from, Vec2 to, float bend, int steps = STEPS);
  static Polygon path_points(Vec2 from, Vec2 control, Vec2 to, int steps = STEPS);
  static Polygon head_polygon(Vec2 tip, Vec2 direction, float size);

 private:
  class Ribbon;
  struct Glow {
    std::string key;
    Ref<Control> node;
    Rect rect;
  };
  std::vector<Ref<Ribbon>> _ribbons;
  std::vector<Glow> _glows;
};

}  // namespace qm
