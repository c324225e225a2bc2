// Where the large cards of a playback stand: at that edge of the window which lies away from what they act on, so that
// they never cover it. Played and revealed cards share these rules.
#pragma once

#include <memory>
#include <optional>

#include "core/catalogue/card_def.h"
#include "core/player/card_look.h"
#include "scene/control.h"

namespace qm {

struct EdgeCards {
  static constexpr float MARGIN = 16;  // to the edge of the window

  // Sizes. A height of the window limits them; 0: it doesn't.
  static float zoom();                                                 // in a tall window all that is read is larger
  static Vec2 base_size();                                             // before any effect enlarges it
  static Vec2 enlarged(float factor, float most_share, float height);  // at most this share of the height
  static Vec2 card_size(float height = 0);                             // at the edge

  // `scene`: what the card acts on, which it leaves free; empty: nothing in particular. In a tall window there is no
  // room beside that, but below or above.
  static bool on_right_for(const Rect& screen, const Rect& scene);
  static Rect place(const Rect& screen, Vec2 size, bool on_right, const Rect& scene, float inward = 0);

  // A card to look at, as large as asked for; in a holder it scales around its middle.
  static std::unique_ptr<Control> face(CardRef card, Vec2 size, CardRef module = nullptr,
                                       const std::optional<Look>& look = std::nullopt);
  static std::unique_ptr<Control> holder(CardRef card, Vec2 size, CardRef module = nullptr,
                                         const std::optional<Look>& look = std::nullopt);
  static void light(Control& holder, bool own);  // in the colour of whoever played it
};

}  // namespace qm
