/*
 * Works out the size and place of cards shown at the window's edge, and builds them. Sizes start
 * from `base_size`, grow in `enlarged` and are held to a share of the window's height. `place`
 * then puts the card on the side that `on_right_for` chose. Nothing is stored here, and the caller
 * owns the controls it gets from `face` and `holder`.
 */
#include "ui/shows/edge_cards.h"

#include <algorithm>

#include "scene/stage.h"
#include "ui/cards/card_view.h"
#include "ui/effects/pentagon_glow.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

constexpr Vec2 DESIGN_SIZE{184, 271};

float EdgeCards::zoom() { return Screen::portrait_zoom(Stage::get().size(), Screen::DESIGN_WIDTH); }

Vec2 EdgeCards::base_size() {
  constexpr float ON_PHONE = 1.2f;  // so that the rules can be read
  return DESIGN_SIZE * (TouchKit::is_phone() ? ON_PHONE : TouchKit::spell_boost() * zoom());
}

// Width and height shrink together. From a base of 184 by 271, `card_size(400)` wants a height of
// 365.85 but may have 280, which gives about 190 by 280.
Vec2 EdgeCards::enlarged(float factor, float most_share, float height) {
  const Vec2 size = base_size() * factor;
  const float most = height > 0 ? height * most_share : size.y;
  return size.y > most ? size * (most / size.y) : size;
}

Vec2 EdgeCards::card_size(float height) { return enlarged(1.35f, 0.7f, height); }

bool EdgeCards::on_right_for(const Rect& screen, const Rect& scene) {
  // An empty scene, or one exactly in the middle, leaves the card on the left.
  return !scene.empty() && scene.center().x < screen.center().x;
}

Rect EdgeCards::place(const Rect& screen, Vec2 size, bool on_right, const Rect& scene, float inward) {
  constexpr float LOWER = 0.14f;  // where the window is narrow, a card in its middle would lie over the rival's units
  const float away = MARGIN * base_size().x / DESIGN_SIZE.x + inward;
  float top = screen.center().y - size.y / 2;
  if (screen.size.y > screen.size.x) {
    top += LOWER * screen.size.y;
    const bool below = scene.center().y < screen.center().y;
    if (!scene.empty()) top = below ? std::max(top, scene.bottom()) : std::min(top, scene.top() - size.y);
    // Comes last, so staying in the window counts more than clearing the scene. The inner `max`
    // keeps the range valid for a card taller than the window, which then starts at the top.
    top = std::clamp(top, screen.top(), std::max(screen.bottom() - size.y, screen.top()));
  }
  return {{on_right ? screen.right() - size.x - away : screen.left() + away, top}, size};
}

std::unique_ptr<Control> EdgeCards::face(CardRef card, Vec2 size, CardRef module, const std::optional<Look>& look) {
  auto face = CardView::ghost_of(card, {.place = CardPlace::shown, .look = look}, {}, module);
  const float scale = size.x / CardView::SIZE.x;
  face->set_scale({scale, scale});
  return face;
}

std::unique_ptr<Control> EdgeCards::holder(CardRef card, Vec2 size, CardRef module, const std::optional<Look>& look) {
  auto holder = std::make_unique<Control>();
  holder->pointer = Pointer::ignore;
  holder->set_size(size);
  holder->set_pivot(size / 2);
  holder->adopt(face(card, size, module, look));
  return holder;
}

void EdgeCards::light(Control& holder, bool own) {
  constexpr float BRIGHT = 1.6f;
  // Index 0 puts the glow below the card. `RevealCard::_put_on_module` relies on the card being
  // the last child.
  PentagonGlow& glow = holder.adopt(std::make_unique<PentagonGlow>(), 0);
  glow.pointer = Pointer::ignore;
  glow.cover();
  glow.snap_to(own ? UITheme::PLAYER : UITheme::ENEMY, BRIGHT);
}

}  // namespace qm
