// The curved arrows with which the player aims. Each has a key and follows its controls or the pointer.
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
  // `snap` returns the stage rectangle that the head sticks to; while it is empty, the head follows the pointer.
  void set_arrow_to_pointer(const std::string& key, Control& from, Color color, std::function<Rect()> snap = nullptr);
  void clear_arrow(std::string_view key);
  void clear_all();
  bool has_arrow(std::string_view key) const;
  std::optional<Vec2> pointer_override;  // a dragging finger, used in place of the pointer

  // Where the line from the rectangle's center to `toward` crosses its edge; `toward` itself when it is inside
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
