// The curved arrows with which the player aims. Each lives under a key and follows its controls and the pointer.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "scene/control.h"

namespace qm {

class ArrowLayer : public Control {
 public:
  ArrowLayer();
  void set_arrow(const std::string& key, Control& from, Control& to, Color color);
  // `snap` answers the rectangle on the stage to which the head sticks; an empty one: none.
  void set_arrow_to_pointer(const std::string& key, Control& from, Color color, std::function<Rect()> snap = nullptr);
  void clear_arrow(std::string_view key);
  void clear_all();
  bool has_arrow(std::string_view key) const;
  std::optional<Vec2> pointer_override;  // a finger that carries something

  // Where the line from a rectangle's middle to a point leaves it, or the point when it lies inside
  static Vec2 edge_point(const Rect& rect, Vec2 toward);
  static Vec2 bezier(Vec2 from, Vec2 control, Vec2 to, float t);

  void draw(Canvas& canvas) override;
  void update(double dt) override;

 private:
  struct Arrow {
    std::string key;
    Ref<Control> from, to;
    bool to_pointer = false;
    std::function<Rect()> snap;
    Color color;
  };
  Arrow& _arrow(const std::string& key);
  static void _draw_arrow(Canvas& canvas, Vec2 from, Vec2 to, Color color, double time);
  std::vector<Arrow> _arrows;
  double _time = 0;
};

}  // namespace qm
