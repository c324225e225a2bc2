// A frame of cut metal: a picture in nine parts. On a low box its corners and its reach shrink, or they would swallow
// the box; where the screen shows it larger than it was drawn, a finer picture takes its place.
#pragma once

#include "scene/style.h"

namespace qm {

class FrameStyle : public PictureStyle {
 public:
  float low_below = 0;    // height from which on the frame has its full strength; 0: always
  TextureRef finer;       // the same picture with more pixels; may be null
  float finer_scale = 1;  // its pixels for one of `texture`
  void draw(Canvas& canvas, const Rect& rect) const override;
  std::shared_ptr<Style> copy() const override { return std::make_shared<FrameStyle>(*this); }
};

}  // namespace qm
