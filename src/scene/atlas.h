// Texture atlas for what nearly every frame needs, so that texts and boxes can share draw calls: glyphs at their size
// on screen, the corners of boxes, and a white spot for plain shapes.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "base/geometry.h"
#include "scene/font_face.h"
#include "scene/recording.h"

namespace qm {

class Atlas {
 public:
  static constexpr int SIDE = 2048;  // of a page
  struct Patch {
    int page = -1;     // -1: nothing to draw
    Vec2 from, to;     // texture coordinates of its corners
    Vec2 shift, size;  // in pixels; `shift` leads from the pen or the box's corner to the patch
  };

  // `quarter` shifts the glyph to the right, in quarters of a pixel.
  const Patch& glyph(const Font::Face& face, uint32_t index, float pixels, float outline, int quarter);

  // A nine-patch: its middle row and column can be stretched. Measured in pixels.
  struct Box : Patch {
    Vec2 cut_from, cut_to;  // where the middle begins and ends, from the patch's corner
    bool hollow = false;    // nothing shows in the middle
  };
  const Box& box(const BoxLook& look, Vec2 size);

  Vec2 white() const { return _white; }  // on page 0
  uint64_t age() const { return _age; }  // grows when the atlas was cleared, which makes all earlier patches invalid

  // Call it once a frame, before any look-up. It clears the atlas when there are too many pages.
  void begin_frame();

  // A part of a page that the graphics card doesn't have yet.
  struct Upload {
    int page, x, y, width, height;
    std::vector<uint8_t> rgba;  // premultiplied
  };
  std::vector<Upload> take_uploads() { return std::move(_uploads); }
  int pages() const { return static_cast<int>(_pages.size()); }

  Atlas() { _clear(); }

 private:
  struct Shelf {
    int top, height, used;
  };
  struct Page {
    std::vector<Shelf> shelves;
    int used = 0;
  };
  void _clear();
  Patch _store(int width, int height, std::vector<uint8_t> rgba);
  Box _make_box(const BoxLook& look, Vec2 size);

  std::vector<Page> _pages;
  std::vector<Upload> _uploads;
  std::unordered_map<uint64_t, Patch> _glyphs;
  struct BoxEntry {
    BoxLook look;
    Vec2 size;
    Box box;
  };
  std::unordered_multimap<uint64_t, BoxEntry> _boxes;
  Vec2 _white;
  uint64_t _age = 0;
};

}  // namespace qm
