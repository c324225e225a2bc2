// Pictures of whole card faces for long lists on touch devices and in the browser. The art server lists each one under
// a key made of everything that the face shows.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/geometry.h"
#include "core/catalogue/card_def.h"
#include "core/player/card_look.h"

namespace qm {

class CardThumbs {
 public:
  static constexpr std::string_view PREFIX = "thumb:";
  static constexpr float SCALE = 2;
  static bool forced;  // also on other devices

  static bool wanted();  // lists show thumbnails
  static std::string key(CardRef card, const std::optional<Look>& look = std::nullopt);
  static Vec2 picture_size();  // in pixels; the face with its margins
};

}  // namespace qm
