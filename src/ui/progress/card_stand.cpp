#include "ui/progress/card_stand.h"

#include <algorithm>

#include "scene/tween.h"
#include "ui/cards/card_view.h"
#include "ui/cards/rail.h"
#include "ui/cards/shelf_cell.h"
#include "ui/progress/land.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"

namespace qm {

namespace {

constexpr float CLOSER = 1.1f;                   // while it is lit
constexpr float BESIDE = 52, PHONE_BESIDE = 26;  // left and right together, for the card's stones

}  // namespace

CardStand::CardStand(CardRef card, std::unique_ptr<Control> shown, float largest) : _largest(largest) {
  pointer = Pointer::pass;
  _land = &add<Land>(card);
  _land->cover({0, 0, 0, FOOT});
  _shown = &adopt(std::move(shown));
  _shown->display().pivot = {0.5f, 1};
}

void CardStand::follow(Control& pressed) {
  const auto look = [this, &pressed] { set_lit(pressed.hovered() || pressed.has_focus()); };
  for (Signal<>* change :
       {&pressed.on_pointer_entered, &pressed.on_pointer_left, &pressed.on_focus_gained, &pressed.on_focus_lost})
    change->connect(*this, look);
}

void CardStand::set_lit(bool on) {
  const Vec2 zoom = on ? Vec2(CLOSER, CLOSER) : Vec2(1, 1);
  _land->set_lit(on);
  if (UIMotion::enabled() && in_tree())
    tween(*_shown).to(0.2, zoom_of(*_shown), zoom).curve(Curve::cubic_out);
  else
    _shown->display().scale = zoom;
}

void CardStand::set_ends(bool left, bool right) { _land->open_left = left, _land->open_right = right; }

void CardStand::hide_land() { _land->hide(); }

void CardStand::resized() {
  const Vec2 room = (size() - Vec2(TouchKit::is_phone() ? PHONE_BESIDE : BESIDE, HEAD + FOOT)) / CLOSER;
  const float fits = std::min({room.x / CardView::SIZE.x, room.y / CardView::SIZE.y, _largest});
  const Vec2 card = CardView::SIZE * std::max(fits, 0.1f);
  _shown->set_anchors(0, 0, 0, 0);
  _shown->set_rect({{(size().x - card.x) / 2, size().y - FOOT - card.y + 4}, card});
}

void CardStand::draw(Canvas& canvas) { draw_rail(canvas, {0, size().y - FOOT}, size().x); }

}  // namespace qm
