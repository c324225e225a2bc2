// Facts about a picture of card art, for views that show it large: where it is cut off, and where its figure is. Each
// file is read once and the answers are cached.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "base/task.h"
#include "core/catalogue/card_def.h"
#include "scene/picture.h"

namespace qm {

struct ArtFacts {
  std::array<bool, 4> opaque{true, true, true, true};  // left, bottom, right, top: the picture is cut off there
  Rect figure;                                         // shares of the picture; empty: it is a background
  // For the left and right edge, at heights from the top to the bottom: 1 where something is cut off, else 0
  static constexpr int HEIGHTS = 8;
  std::array<std::array<float, HEIGHTS + 1>, 2> cut{};

  static constexpr float EDGE_OPAQUE = 0.1f;  // share of its samples that makes an edge opaque
  static constexpr int EDGE_STEP = 4;
  static ArtFacts read(const Image& image);
  static const ArtFacts& of(const std::string& file);
  static Task<> read_ahead(CardRef card);  // both layers of its art, one in each frame

  // The part that must stay visible of a picture made for the game, in shares of it: a head, or the whole subject
  static constexpr std::string_view FACES = "data/art_ia_faces.json";
  static std::optional<Rect> face_of(CardRef card);
};

}  // namespace qm
