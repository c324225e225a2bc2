// What the great views of a card's art have to know of a picture: where it is cut off, and where its figure stands. Its
// file is read once for that; the answers are kept.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "core/catalogue/card_def.h"
#include "scene/picture.h"

namespace qm {

struct ArtFacts {
  std::array<bool, 4> opaque{true, true, true, true};  // left, bottom, right, top: the picture ends there with a cut
  Rect figure;                                         // shares of the picture; empty: it is a whole ground
  // Whether something is cut off at its left and right edge, at heights from the top to the bottom: 0 or 1
  static constexpr int HEIGHTS = 8;
  std::array<std::array<float, HEIGHTS + 1>, 2> cut{};

  static constexpr float EDGE_OPAQUE = 0.1f;  // share of its samples that makes an edge opaque
  static constexpr int EDGE_STEP = 4;
  static ArtFacts read(const Image& image);
  static const ArtFacts& of(const std::string& file);

  // What has to be seen of a picture that was made for the game, in shares of it: a head, or the whole subject
  static constexpr std::string_view FACES = "data/art_ia_faces.json";
  static std::optional<Rect> face_of(CardRef card);
};

}  // namespace qm
