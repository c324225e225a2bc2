// Textures on the side of the graphics card: made when they are first drawn, dropped with their owner.
//
// With software drawing, new memory is expensive: the system hands it out page by page, which takes longer than filling
// it. So a dropped texture is used again for the next one of its size.
#pragma once

#include "scene/picture.h"

namespace qm {

class GlTextures {
 public:
  // Call these while a GL context is current.
  static unsigned of(const Texture& texture);                 // its GL name, made when there is none yet
  static bool read_on(const Texture& texture);                // reads while this frame has time; true: complete
  static bool is_late(const Texture& texture);                // in a web page: it will be there in a later frame
  static bool is_solid(const Texture& texture);               // every pixel is opaque
  static unsigned make(int width, int height, bool mipmaps);  // empty, for drawing into
  static void adopt(const Texture& texture, unsigned name);   // the texture owns the name from now on
  static bool has(const Texture& texture) { return texture._gl != 0; }
  static void collect();       // deletes what was dropped; once a frame
  static void context_gone();  // files are read again when they are next drawn

  static void drop(const Texture& texture);  // also without a GL context
  static void drop(unsigned name);           // the same for one that no texture has adopted

 private:
  static bool _read(const Texture& texture, double seconds);
  static bool _take_from_page(const Texture& texture);
  static void _begin_frame();
};

}  // namespace qm
