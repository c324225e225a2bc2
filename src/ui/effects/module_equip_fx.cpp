/*
 * Flies a small copy of a module's card to a point on the stage and shrinks and fades it there.
 * play() puts a holder into the layer and chains the whole flight on one tween: either out from
 * behind the unit's card, a rest beside it and then the flight, or straight from a given
 * rectangle. The last step frees the holder and then calls `on_land`, which also runs when no
 * flight can be shown.
 */
#include "ui/effects/module_equip_fx.h"

#include "scene/tween.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr double START_DELAY = 0.05;  // of a flight that begins where the card lay
constexpr float GAP = 0.12f;          // beside the unit's card, in widths of the module's
constexpr float ENTER_SCALE = 0.85f;
constexpr double FADE_AFTER = 0.55;  // share of the flight

}  // namespace

// The module's center is turned into a share of the card's width and height, so the point fits a
// card drawn at any size.
Vec2 ModuleEquipFx::badge_point(const Rect& card) {
  return card.position + card.size * CardGeometry::unit_to_share(CardFaceLab::module_center(true));
}

std::unique_ptr<Control> ModuleEquipFx::card_holder(CardRef module, Vec2 size) {
  auto holder = std::make_unique<Control>();
  holder->pointer = Pointer::ignore;
  holder->set_size(size);
  const bool phone = TouchKit::is_phone();  // its rules would be too small there
  CardView& card = holder->adopt(
      CardView::ghost_of(CardView::equipment_card(module), {.place = CardPlace::list, .art_only = phone}));
  // The card keeps its own layout size and is scaled by width alone, so `size` should have the
  // proportions of CardView::SIZE.
  const float scale = size.x / CardView::SIZE.x;
  card.set_scale({scale, scale});
  return holder;
}

// 0.3 + 0.55 + 0.38 = 1.23 s with the rest beside the card, 0.05 + 0.38 = 0.43 s without.
double ModuleEquipFx::duration(bool beside) { return beside ? OUT_TIME + HOLD + FLY_TIME : START_DELAY + FLY_TIME; }

Control* ModuleEquipFx::play(Control& layer, CardRef module, Flight flight) {
  if (!Fx::flights_on() || !layer.in_tree()) {
    // Runs before play() returns, so the caller must be ready for it by then.
    if (flight.on_land) flight.on_land();
    return nullptr;
  }
  const bool beside = flight.from.empty();
  const Vec2 size = beside ? flight.host.size * SIDE_SCALE : flight.from.size;
  Control& card = layer.adopt(card_holder(module, size));
  card.set_layer(LAYER_Z);
  const double pace = flight.pace;
  // Takes a center on the stage and gives the holder's top left corner in the layer.
  const auto at = [&](Vec2 center) { return layer.to_local(center) - size / 2; };
  Tween& way = tween(card);
  if (beside) {
    // For a unit's card 200 wide the module is 144 wide: 100 + 144 * 0.62 = 189.28 between the
    // centers, which leaves a gap of 17.28.
    const float away = flight.host.size.x / 2 + size.x * (0.5f + GAP);
    const Vec2 rest = at(flight.host.center() + Vec2(away * static_cast<float>(flight.side), 0));
    way.from_to(OUT_TIME * pace, position_of(card), at(flight.host.center()), rest).curve(Curve::back_out);
    way.with().from_to(OUT_TIME * pace, zoom_of(card), {ENTER_SCALE, ENTER_SCALE}, {1, 1}).curve(Curve::back_out);
    way.with().from_to(OUT_TIME * pace * 0.6, alpha_of(card), 0.0f, 1.0f);
    way.wait(HOLD * pace);
  } else {
    card.set_position(at(flight.from.center()));
    way.wait(START_DELAY * pace);
  }
  way.to(FLY_TIME * pace, position_of(card), at(flight.target)).curve(Curve::cubic_in);
  way.with().to(FLY_TIME * pace, zoom_of(card), {LAND_SCALE, LAND_SCALE}).curve(Curve::cubic_in);
  // The fade waits 0.209 s and takes 0.171 s at pace 1, so it ends together with the flight of
  // 0.38 s.
  way.with().to(FLY_TIME * pace * (1 - FADE_AFTER), alpha_of(card), 0.0f).delay(FLY_TIME * pace * FADE_AFTER);
  way.call([&card, landed = std::move(flight.on_land)] {
    card.free_later();
    if (landed) landed();
  });
  return &card;
}

void ModuleEquipFx::fade_out(Control& card, double pace) {
  // Without a fade the card still has to go, so it is freed either way.
  if (!Fx::flights_on() || !card.in_tree()) return card.free_later();
  tween(card)
      .to(FADE_TIME * pace, alpha_of(card), 0.0f)
      .curve(Curve::quad_in)
      .with()
      .to(FADE_TIME * pace, zoom_of(card), {0.85f, 0.85f})
      .curve(Curve::quad_in)
      .call([&card] { card.free_later(); });
}

}  // namespace qm
