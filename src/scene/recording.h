// What a canvas recorded: its calls in order, with their points in shared lists. mesh.h turns them into triangles.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "scene/canvas.h"
#include "scene/mesh.h"

namespace qm {

// A box with border, round corners and shadow, as FlatStyle describes it.
struct BoxLook {
  Color fill{0, 0, 0, 0}, border_color{0, 0, 0, 0}, shadow_color{0, 0, 0, 0};
  Sides border, radius;
  float shadow_size = 0;
  Vec2 shadow_offset;
  bool operator==(const BoxLook&) const = default;
};

struct Canvas::Recording {
  enum class Kind : uint8_t { rect, box, disc, arc, stroke, polygon, triangles, picture, text };
  struct Op {
    Kind kind;
    Blend blend = Blend::normal;
    bool closed = false, round_caps = false;
    bool plain = false;  // a polygon without uv; they are computed from its bounds
    int transform = -1;  // of `transforms`; -1: none
    Rect rect, source;   // source: of a picture, in shares of it
    Color color{1, 1, 1};
    float width = 0;                // of a line; radius of a disc or arc
    float from = 0, to = 0;         // angles of an arc
    uint32_t first = 0, count = 0;  // of the list that the kind reads; for an arc `count` is its number of pieces
    TextureRef texture;
  };
  struct Text {
    TextLayout layout;
    TextStyle style;
    Vec2 at;
  };

  std::vector<Op> ops;
  std::vector<Vec2> points;      // of strokes
  std::vector<Vertex> vertices;  // of polygons (outline) and triangles
  std::vector<BoxLook> boxes;
  std::vector<Text> texts;
  std::vector<Transform2D> transforms;

  Blend blend = Blend::normal;  // for the next calls
  int transform = -1;
  // Changes with every call, and is unique among all recordings, so a new control in an old one's place is noticed.
  uint64_t version = ++last_version;
  static inline uint64_t last_version = 0;

  Op& add(Kind kind);
  void box(const Rect& rect, const BoxLook& look, Color tint = {1, 1, 1});
  void finish();  // restores the version when the drawing is the same as before

  uint64_t finished_look = 0, finished_version = 0;

  // The renderer's side
  Mesh mesh;
  Transform2D last_drawn;  // its place in the last frame
  uint64_t last_frame = 0;
  std::optional<MaterialRef> material;  // that it was last drawn with; null: none. Unset: never drawn
  uint64_t state = 0, state_since = 0;  // what it looked like, and since which frame
  bool kept = false;                    // it is in a kept picture, see still.h
};

}  // namespace qm
