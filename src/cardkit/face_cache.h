// Caches composed card faces. Cards that look the same share one picture, which is composed when it is first drawn.
// When the cache is full, the least recently used pictures go.
#pragma once

#include <memory>
#include <string>
#include <tuple>
#include <vector>

#include "base/json.h"
#include "base/platform.h"
#include "cardkit/face_layout.h"
#include "scene/picture.h"

namespace qm {

// All that a composed picture depends on.
struct FaceLook {
  std::shared_ptr<const Json> manifest;  // null: nothing to show
  std::string skin;                      // key of the manifest: its folder, and a digest if this card changed it
  std::string folder;                    // holds the pictures that the manifest names by file
  std::string layout{FaceLayout::DETAIL}, title, rarity;
  Json info = Json::object();
  std::vector<std::string> art;  // the file of each layer's picture; empty: none, or not there yet
  bool back = false;             // a card back
  bool name = true, gems = true;
};

// A part of a face that is composed on its own so that it can move: a layer of the art, or everything above the art.
struct FacePart {
  static constexpr int ALL = -1, COVER = -2, GROUND = -3;
  int layer = ALL;
  bool cut = false;   // the layer ends where the frame begins
  bool matt = false;  // without the light of its finish, which moves and is added at draw time
  bool operator<(const FacePart& other) const {
    return std::tie(layer, cut, matt) < std::tie(other.layer, other.cut, other.matt);
  }
};

// The left and right end of what a face shows at one height, in shares of its picture. A third of the picture is empty,
// and drawing that would cost as much as the rest.
struct FaceRow {
  float y, left, right;
};

struct Face {
  TextureRef picture;                // the card with its margins
  std::vector<FaceRow> rows;         // from the top down; the edges between two rows are straight
  bool for_now = false;              // a picture of another size, or none yet: ask again in the next frame
  std::vector<TextureRef> art = {};  // what a web page has loaded of it so far, until the face is composed
};
using FaceRef = std::shared_ptr<const Face>;

class FaceCache {
 public:
  static size_t most_bytes() { return size_t{has_feature("web") ? 80u : 224u} << 20; }

  // Null without a manifest. `card_width` is in pixels of the screen: a face in its own size is sharp and cheap to
  // draw. While a picture of another size can stand in, at most one face is composed in a frame, and none in a busy
  // moment.
  static FaceRef get(const FaceLook& look, float card_width, FacePart part = {}, bool mipmaps = false);
  static bool has(const FaceLook& look, FacePart part = {});  // in any size
  static std::string key(const FaceLook& look);
  // Pixels that a card of this width covers, with its margins. Pictures of small cards have twice the resolution, or
  // their thin lines would break up.
  static Vec2 shown_size(float card_width);
  static constexpr float SMALL = 110;

  static void clear();
  static size_t bytes();
  static size_t composed();  // number of faces composed since the start
};

}  // namespace qm
