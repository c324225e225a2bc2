// Textures on the side of the graphics card: made when they are first drawn, dropped with their owner. Colours are
// stored premultiplied, so that edges and small versions have no dark fringe.
#pragma once

#include "scene/picture.h"

namespace qm {

class GlTextures {
 public:
  // Call these while a GL context is current.
  static unsigned of(const Texture& texture);                 // its GL name, made when there is none yet
  static bool is_solid(const Texture& texture);               // no pixel lets anything through
  static unsigned make(int width, int height, bool mipmaps);  // empty, for drawing into
  static void adopt(const Texture& texture, unsigned name);   // this is its GL texture from now on
  static void collect();                                      // deletes what was dropped; once a frame
  static void context_gone();                                 // files are read again when they are next drawn

  static void drop(const Texture& texture);  // at any time
};

}  // namespace qm
