// A skin's manifest as one layout shows it: the elements in their places, the frame's style, the art window. Made once
// for each skin and layout and shared.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/geometry.h"
#include "base/json.h"

namespace qm {

struct FaceElement {
  std::string id, type;  // gem, stones, bars, text, ring, rank; others draw nothing
  Rect box;              // in units (CardGeometry)
  bool visible = true;
  Json record;  // the manifest's record with the layout's overrides
};

struct ArtWindow {
  bool on = false;
  float y = 0, h = 0;  // shares of the card's height, from the top
};

// Where a layer of art is placed, in shares of the card
struct LayerPlace {
  bool tile = false, on = false;  // off: it fills the card
  Vec2 offset, scale{1, 1};
  static LayerPlace of(const Json& layer);
};

class FaceLayout {
 public:
  static constexpr std::string_view DETAIL = "Detail", FULL_ART = "Full art";
  // The full art on small cards, with fewer and larger things on it
  static constexpr std::string_view ON_BOARD = "On board", IN_HAND = "In hand", IN_WIDE_HAND = "In wide hand",
                                    IN_LIST = "In list";
  // The detail face with larger print
  static constexpr std::string_view HELD = "Held", SHOWN = "Shown";
  static constexpr float GRID = 10;  // manifests write places in tenths of a unit

  FaceLayout(const Json& manifest, std::string_view layout);
  // `skin` is the manifest's key: equal keys mean equal manifests.
  static std::shared_ptr<const FaceLayout> of(const std::string& skin, const Json& manifest, const std::string& layout);
  static void forget();

  int index_of(std::string_view id) const;  // -1: none
  const FaceElement* element(std::string_view id) const;

  std::vector<FaceElement> elements;  // from back to front, hidden ones too
  Json frame_style;
  ArtWindow window;
  bool full_art = false, show_gems = true;
  bool plate = true;      // behind the name in full art
  float night_from = 84;  // height at which the picture begins to darken behind the name
};
using FaceLayoutRef = std::shared_ptr<const FaceLayout>;

}  // namespace qm
