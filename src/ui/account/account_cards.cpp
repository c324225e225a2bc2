#include "ui/account/account_cards.h"

#include <algorithm>

#include "cardkit/livery.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/card_holder.h"
#include "ui/menu/menu_deck_view.h"
#include "ui/menu/menu_layouts.h"
#include "ui/scenery/country.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float WIDTH = 1174, HEIGHT = 388, CHARACTER = 222;
constexpr float COUNTRY_LEFT = 110;
constexpr Vec2 COUNTRY_BEYOND{300, 110};
constexpr int BACKS = 3;

// In a wide window they leave the forms their room.
float zoom_for(float width) { return std::min(width / WIDTH, 1.0f); }

// The deck behind its character
void draw_backs(Control& character, Canvas& canvas) {
  for (int i = BACKS; i > 0; --i) {
    Polygon back = CardFrame::pentagon(character.size());
    for (Vec2& point : back) point = point + Vec2(0.034f, -0.004f) * character.size().x * static_cast<float>(i);
    canvas.polygon(back, Livery::GOLD.darkened(0.5f + 0.08f * static_cast<float>(i)));
    canvas.polyline(back, Livery::CUT, 1.5f, true);
  }
}

}  // namespace

AccountCards::AccountCards() {
  constexpr Place PLACES[] = {{-234, 186}, {232, 186}, {-438, 168}, {438, 168}};  // the costliest stand nearest
  name = "AccountCards";
  _country = &add<Country>();
  const auto show = [this](CardRef card, const Place& place) -> CardHolder& {
    auto& holder = add<CardHolder>(1.0f);
    if (TouchKit::is_phone())
      holder.show_picture(card);
    else
      holder.show_card(shown_card(card)).set_detail(false);
    _cards.emplace_back(&holder, place);
    return holder;
  };
  const Cards cards = MenuLayouts::showcase_cards(static_cast<int>(std::size(PLACES)));
  for (size_t i = 0; i < cards.size(); ++i) show(cards[i], PLACES[i]);
  const CardRef character = Characters::card(MenuDeckView::active_deck().loadout.character);
  if (!character->empty()) {
    CardHolder& holder = show(character, {0, CHARACTER});
    holder.on_draw.connect([&holder](Canvas& canvas) { draw_backs(holder, canvas); });
    _country->show_card(character);
  }
  set_pointer_below(Pointer::ignore);
}

float AccountCards::content_height(float width) const { return HEIGHT * zoom_for(width); }

void AccountCards::_place() {
  const float zoom = zoom_for(size().x);
  // The country fades out on the left, behind the player's name. Its other edges lie beyond the window and the panel.
  const Vec2 country = size() + COUNTRY_BEYOND * zoom;
  _country->set_rect({{-COUNTRY_LEFT * zoom, 0}, country});
  _country->set_pivot(country / 2);
  _country->set_scale({-1, 1});
  for (const auto& [holder, place] : _cards) {
    const float scale = place.width * zoom / CardView::SIZE.x;
    const Vec2 box = CardView::SIZE * scale;
    holder->set_card_scale(scale);
    holder->set_rect({{size().x / 2 + place.x * zoom - box.x / 2, size().y - box.y}, box});
  }
}

}  // namespace qm
