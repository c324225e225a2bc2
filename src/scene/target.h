// A texture that can be drawn into. Its first row is the top of the picture: in clip space y points down.
#pragma once

#include "scene/picture.h"

namespace qm {

class Target : public Texture {
 public:
  Target(Vec2 pixels, bool mipmaps, int samples);
  ~Target() override;
  bool premultiplied() const override { return true; }

  void reshape(Vec2 pixels, bool mipmaps, int samples);  // a change of any value clears the content
  // Drawing, with a current GL context
  void begin(bool depth);  // starts drawing into the whole target, with a depth buffer if wanted
  void finish();           // the picture is ready for use
  void bind_for_reading() const;
  Image read(const Rect& part) const;
  Image read() const { return read({{}, _size}); }
  static void context_gone();

 private:
  void _make();
  void _free();
  int _samples = 0;
  bool _with_depth = false;
  unsigned _frame = 0, _smooth_frame = 0;
};

}  // namespace qm
