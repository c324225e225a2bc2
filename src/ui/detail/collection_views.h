// One item of the collection as every list shows it: its card in color when the player owns it, else in ink only, with
// copies or price, mastery and news.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "scene/widgets.h"

namespace qm {

class CollectionViews {
 public:
  static constexpr float TILE_SCALE = 1.25f, TOUCH_TILE_SCALE = 1.75f;  // of a card in a tile
  static float tile_scale();

  static bool owned(const std::string& item);  // also when all its copies are invested

  // A tile; `key` holds all that it shows (LazyGrid). A ring marks the tile picked last.
  static std::unique_ptr<Control> tile(const std::string& item, bool selected, std::function<void()> picked);
  static std::string tile_key(const std::string& item);
  static void set_selected(Control& tile, bool on);

  // Its parts, for other lists
  static std::unique_ptr<Control> news_badge(const std::string& item);                // null when there is no news
  static constexpr double TEAR = 0.15;                                                // seconds
  static void tear_off(Control& news_badge);                                          // the player has seen it
  static std::unique_ptr<Control> scaled_card(const std::string& item, float scale);  // a still picture of it
};

}  // namespace qm
