// Large letters of cut metal for the great moments: gold for what is won, steel for what is lost.
#pragma once

#include <string>

#include "scene/widgets.h"

namespace qm {

class MetalText : public Control {
 public:
  enum class Metal { gold, steel };

  MetalText(std::string text, float size, Metal metal = Metal::gold);
  void fit_width(float most);  // a longer text shrinks until it fits
  const std::string& text() const { return _text; }
  float baseline() const;  // below its upper edge
  void draw(Canvas& canvas) override;

 private:
  class Fill;
  TextStyle _style(Color color, float outline) const;
  TextLayout _layout(const TextStyle& style) const;
  void _measure();

  const std::string _text;
  const float _wished;
  float _size;
  const Metal _metal;
  Fill* _fill;
};

}  // namespace qm
