// Composed faces. Whatever shows the same card in the same way shares one picture, which is composed when it is first
// drawn; those unused longest go when the cache is full.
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
  std::string skin;                      // stands for the manifest: its folder, and a digest when it was changed
  std::string folder;                    // for the pictures that it names by file
  std::string layout{FaceLayout::DETAIL}, title, rarity;
  Json info = Json::object();
  std::vector<std::string> art;  // the file of each layer's picture; empty: none, or not there yet
  bool back = false;             // a card back
  bool name = true, gems = true;
};

// What is drawn on its own, so that it can move: a layer of the art, or everything that lies over it.
struct FacePart {
  static constexpr int ALL = -1, COVER = -2, GROUND = -3;
  int layer = ALL;
  bool cut = false;   // a layer that ends where the frame begins
  bool matt = false;  // without the light of its finish, which moves and is added as it is drawn
  bool operator<(const FacePart& other) const {
    return std::tie(layer, cut, matt) < std::tie(other.layer, other.cut, other.matt);
  }
};

// Where a face has something to show: a third of its picture is empty, and drawing that would cost as much as the rest.
// All in shares of the picture.
struct FaceRow {
  float y, left, right;
};

struct Face {
  TextureRef picture;         // the card with its margins
  std::vector<FaceRow> rows;  // from the top down; between two of them the edges are straight
  bool for_now = false;       // of another size than asked for, or not there yet: ask again in the next frame
};
using FaceRef = std::shared_ptr<const Face>;

class FaceCache {
 public:
  static size_t most_bytes() { return size_t{has_feature("web") ? 80u : 224u} << 20; }

  // Null without a manifest. `card_width` is in pixels of the screen: at its own size a face is sharp and cheap to
  // draw. A picture of another size stands in for a frame or some: one is composed in a frame, and none in a busy
  // moment.
  static FaceRef get(const FaceLook& look, float card_width, FacePart part = {}, bool mipmaps = false);
  static std::string key(const FaceLook& look);
  // What the card then covers, with its margins. Small cards have twice as many pixels, or their thin lines would break
  // up.
  static Vec2 shown_size(float card_width);
  static constexpr float SMALL = 110;

  static void clear();
  static size_t bytes();
  static size_t composed();  // since the start
};

}  // namespace qm
