// Small pictures that nearly every frame needs, side by side on large ones, so that texts and boxes are drawn together:
// glyphs at their size on screen, the corners of boxes, a white spot for plain shapes.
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
    Vec2 from, to;     // its corners in shares of the page
    Vec2 shift, size;  // in pixels; shift: of its corner from the pen or the box
  };

  // `quarter`: parts of a pixel by which the glyph stands further right.
  const Patch& glyph(const Font::Face& face, uint32_t index, float pixels, float outline, int quarter);

  // A box whose middle row and column can be stretched. Measures in pixels.
  struct Box : Patch {
    Vec2 cut_from, cut_to;  // where the middle begins and ends, from the patch's corner
    bool hollow = false;    // nothing shows in the middle
  };
  const Box& box(const BoxLook& look, Vec2 size);

  Vec2 white() const { return _white; }  // on page 0
  uint64_t age() const { return _age; }  // grows when all patches have moved

  // Once a frame, before anything is asked for: starts anew when there are too many pages.
  void begin_frame();

  // What the graphics card has not seen yet.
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
