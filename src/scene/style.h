// How a box looks: styles are shared between controls, so copy one before changing it, unless the change is meant for
// all its users.
#pragma once

#include <memory>
#include <utility>

#include "base/color.h"
#include "base/geometry.h"
#include "scene/picture.h"

namespace qm {

class Canvas;

class Style {
 public:
  virtual ~Style() = default;
  virtual void draw(Canvas& canvas, const Rect& rect) const = 0;
  virtual std::shared_ptr<Style> copy() const = 0;

  Sides content;  // room between the box and what it holds
  Vec2 minimum_size() const { return content.total(); }
  // Call this after changing a style in place: controls that got it from their theme or overrides draw and lay out
  // anew.
  void changed() { ++version, ++changes; }
  uint32_t version = 0;
  static inline uint64_t changes = 0;  // of all styles
};
using StyleRef = std::shared_ptr<Style>;

class FlatStyle : public Style {
 public:
  Color fill{0, 0, 0, 0};
  bool draw_center = true;
  Color border_color{0, 0, 0, 0};
  Sides border;
  Sides radius;  // left top, right top, right bottom, left bottom
  Color shadow_color{0, 0, 0, 0};
  float shadow_size = 0;
  Vec2 shadow_offset;
  Sides expand;  // drawn beyond the box
  void draw(Canvas& canvas, const Rect& rect) const override;
  std::shared_ptr<Style> copy() const override { return std::make_shared<FlatStyle>(*this); }
};

// A picture in nine parts: corners keep their size, edges and middle stretch.
class PictureStyle : public Style {
 public:
  TextureRef texture;
  Sides border;             // in pixels of the box
  float picture_scale = 1;  // pixels of the picture for one of the box
  Sides reach;              // drawn beyond the box
  Color tint{1, 1, 1};
  bool draw_center = true;
  void draw(Canvas& canvas, const Rect& rect) const override;
  std::shared_ptr<Style> copy() const override { return std::make_shared<PictureStyle>(*this); }
};

class LineStyle : public Style {
 public:
  Color color;
  float width = 1;
  bool vertical = false;
  void draw(Canvas& canvas, const Rect& rect) const override;
  std::shared_ptr<Style> copy() const override { return std::make_shared<LineStyle>(*this); }
};

class EmptyStyle : public Style {
 public:
  void draw(Canvas&, const Rect&) const override {}
  std::shared_ptr<Style> copy() const override { return std::make_shared<EmptyStyle>(*this); }
};

}  // namespace qm
