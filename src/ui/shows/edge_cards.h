// Places the large cards of a playback at the window's edge away from what they act on, so that they never cover it.
// Played and revealed cards share these rules.
#pragma once

#include <memory>
#include <optional>

#include "core/catalogue/card_def.h"
#include "core/player/card_look.h"
#include "scene/control.h"

namespace qm {

struct EdgeCards {
  static constexpr float MARGIN = 16;  // to the edge of the window; it grows with the card, whose gems hang into it

  // Sizes. `height` is that of the window and limits them; 0: no limit.
  static float zoom();                                                 // enlarges text in tall windows
  static Vec2 base_size();                                             // before any effect enlarges it
  static Vec2 enlarged(float factor, float most_share, float height);  // at most this share of the height
  static Vec2 card_size(float height = 0);                             // at the edge

  // `scene`: what the card acts on and must not cover; may be empty. In tall windows the card goes above or below it,
  // not beside it.
  static bool on_right_for(const Rect& screen, const Rect& scene);
  static Rect place(const Rect& screen, Vec2 size, bool on_right, const Rect& scene, float inward = 0);

  // A card for display only, in the given size; in a holder it scales about its middle.
  static std::unique_ptr<Control> face(CardRef card, Vec2 size, CardRef module = nullptr,
                                       const std::optional<Look>& look = std::nullopt);
  static std::unique_ptr<Control> holder(CardRef card, Vec2 size, CardRef module = nullptr,
                                         const std::optional<Look>& look = std::nullopt);
  static void light(Control& holder, bool own);  // in the color of the player who played it
};

}  // namespace qm
