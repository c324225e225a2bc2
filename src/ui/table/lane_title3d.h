// The name and rule of a lane, written on the 3D table between the rows. The texts are rendered once into a picture.
#pragma once

#include <string>

#include "scene/control.h"
#include "ui/table/table_eye.h"

namespace qm {

class LaneTitle3D : public Control {
 public:
  static constexpr float HEADER_PIXEL = 0.0046f;  // table units for one pixel of text
  static constexpr int HEADER_TITLE_SIZE = 34, HEADER_RULE_SIZE = 22, HEADER_MIN_TITLE = 22, HEADER_MIN_RULE = 16;
  static constexpr float HEADER_HALF_HEIGHT = Board3DLayout::ROW_GAP / 2 - 0.05f;  // of the title, and of the rule

  LaneTitle3D(const TableEye& eye, Vec3 middle, float width);
  const float width;  // where texts wrap, in table units
  std::string title, rule;
  void set_title(std::string text, Color tint);
  void set_rule(std::string text);
  void set_lit(bool on);      // under the pointer
  void set_focused(bool on);  // something happens in its lane
  void framed() { _stale = true, redraw(); }
  Rect bounds() const { return _eye.bounds(placed_at(_middle), {width, HEADER_HALF_HEIGHT * 1.5f}); }  // on the view

  struct Block {
    Vec2 size;  // units
    int font = 0;
  };
  Block title_block() const { return _block(title, HEADER_TITLE_SIZE, HEADER_MIN_TITLE, TITLE_WEIGHT); }
  Block rule_block() const { return _block(rule, HEADER_RULE_SIZE, HEADER_MIN_RULE, RULE_WEIGHT); }

  void draw(Canvas& canvas) override;

 private:
  static constexpr int TITLE_WEIGHT = 800, RULE_WEIGHT = 600;
  Block _block(const std::string& text, int most, int least, int weight) const;
  void _compose();

  const TableEye& _eye;
  const Vec3 _middle;
  Color _color{0.75f, 0.9f, 1, 0.95f}, _rule_color{0.75f, 0.9f, 1, 0.9f};
  bool _lit = false, _focused = false, _stale = true;
  TextureRef _picture;
  Vec2 _size;  // of the picture, in units
};

}  // namespace qm
