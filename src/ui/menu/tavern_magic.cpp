/*
 * Keeps five card backs afloat as child controls and draws the glows, the pool and the sparks
 * around them. Everything that moves is worked out from `_time` alone: update() takes the stage's
 * time, places the cards and asks for a redraw, and draw() finds the same spots again for the
 * glows. Without motion there are no updates, and resized() still places the cards, at time 0. The
 * first time in a game the cards are prepared and faded in one by one.
 */
#include "ui/menu/tavern_magic.h"

#include <cmath>

#include "cardkit/kit_card_view.h"
#include "core/player/match_config.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/cards/card_back_view.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

struct TableCard {
  std::string_view back;  // empty for the player's own
  Color glow;
};
constexpr TableCard TABLE[TavernMagic::CARDS] = {{"arcane", {0.55f, 0.3f, 0.85f}},
                                                 {"riptide", {0.2f, 0.55f, 0.9f}},
                                                 {"", {0.95f, 0.75f, 0.35f}},
                                                 {"gilded", {0.9f, 0.6f, 0.15f}},
                                                 {"crimson", {0.85f, 0.22f, 0.18f}}};
constexpr Color POOL{1, 0.72f, 0.28f}, SPARK{1, 0.84f, 0.45f};

// One white glow for all cards, drawn once and tinted for each.
const TextureRef& glow() {
  static const TextureRef PICTURE =
      radial_gradient({{0, {1, 1, 1, 0.55f}}, {0.5f, {1, 1, 1, 0.45f}}, {1, {1, 1, 1, 0}}});
  return PICTURE;
}

bool laid_out_before = false;  // since the game started; the faces stay cached

float part_after_point(double value) { return static_cast<float>(value - std::floor(value)); }

}  // namespace

TavernMagic::TavernMagic() {
  name = "TavernMagic";
  pointer = Pointer::ignore;
  for (int i = 0; i < CARDS; ++i) {
    _cards[i] = &add<CardBackView>();
    _cards[i]->setup(TABLE[i].back.empty() ? MatchConfig::saved_card_back() : std::string(TABLE[i].back));
  }
  // Without updates `_time` stays 0, which gives a still picture with cards and sparks in their
  // places.
  updates(Fx::motion_on());
  if (Fx::tweens_on() && !laid_out_before) start(_lay_out_cards());
}

// One after the other: each picture takes a moment to read and to paint, and the menu should be there at once.
Task<> TavernMagic::_lay_out_cards() {
  for (CardBackView* card : _cards) card->hide();
  co_await next_frame();
  for (CardBackView* card : _cards) {
    co_await next_frame();
    // Without such a view there is nothing to prepare, and the card appears at once.
    KitCardView* const view = card->lab_view();
    while (view && !view->prepare_pictures(Texture::Pace::in_steps)) co_await next_frame();
    // Made transparent before the next frame, so the card is not seen at full strength before it
    // fades in.
    card->show();
    card->set_alpha(0);
    tween(*card).to(0.3, alpha_of(*card), 1.0f).curve(Curve::sine_out);
  }
  // Set after the last card, so a run that was not finished does not count.
  laid_out_before = true;
}

Vec2 TavernMagic::_card_size() const {
  const float width = size().x * 0.17f;
  return {width, width * CardGeometry::CARD_SIZE.y / CardGeometry::CARD_SIZE.x};
}

// Cards fan out from number 2. In a width of 1000 a card is 170 wide, and card 0 has its middle at
// 500 - 2 * 173.4 = 153, turned by -0.26 radians and lower by 26% of its height. The lift adds up
// to 4% either way, with a different phase for each card.
TavernMagic::Spot TavernMagic::_spot(int card) const {
  const Vec2 box = _card_size();
  const float from_middle = static_cast<float>(card) - 2;
  const auto lift = static_cast<float>(std::sin(_time * 1.1 + card * 1.3)) * box.y * 0.04f;
  return {{size().x / 2 + from_middle * box.x * 1.02f, size().y * 0.44f + std::abs(from_middle) * box.y * 0.13f + lift},
          from_middle * 0.13f};
}

void TavernMagic::_place() {
  const Vec2 box = _card_size();
  for (int i = 0; i < CARDS; ++i) {
    const Spot spot = _spot(i);
    _cards[i]->set_rect({spot.middle - box / 2, box});
    // Turns the card around its middle, as draw() does with the glow; otherwise the two would
    // drift apart on the tilted cards.
    _cards[i]->set_pivot(box / 2);
    _cards[i]->set_rotation(spot.turn);
  }
}

void TavernMagic::update(double) {
  _time = Stage::get().time();  // so that nothing jumps when the menu takes the gate's place
  _place();
  redraw();
}

void TavernMagic::draw(Canvas& canvas) {
  const float reach = size().x * 0.49f;
  // The round glow is pressed flat and centred on the lower border, so its upper half is what lies
  // within the control.
  canvas.picture(glow(), {size().x / 2 - reach, size().y - reach * 0.34f, 2 * reach, 2 * reach * 0.34f}, POOL);
  const Vec2 halo = _card_size() * 1.8f;
  for (int i = 0; i < CARDS; ++i) {
    const Spot spot = _spot(i);
    canvas.transform(Transform2D::moved(spot.middle) * Transform2D::rotated(spot.turn));
    canvas.picture(glow(), {halo * -0.5f, halo}, TABLE[i].glow);
  }
  // Back from the last card's place, or the sparks would be moved and turned with it.
  canvas.transform({});
  _draw_sparks(canvas);
}

void TavernMagic::_draw_sparks(Canvas& canvas) const {
  std::vector<Vertex> corners;
  // Sparks have no state: the number gives each its column, speed, size and start. Spark 1 has the
  // seed 7.31, so it starts 31% up, at 66% of the width, and rises by about 4.6% of the height a
  // second.
  for (int i = 0; i < SPARKS; ++i) {
    const double seed = 7.31 * i;
    const float rise = part_after_point(_time * (0.04 + 0.02 * part_after_point(seed)) + seed);
    const Vec2 at(size().x * (0.1f + 0.8f * part_after_point(0.37 * seed)), size().y * (1 - rise));
    const float radius = Fx::dot_scale(2 + static_cast<float>(std::fmod(seed, 2))) * Fx::DOT_SIZE;
    // Fades to nothing at the top, which hides the jump back to the bottom.
    const Color color = SPARK.with_alpha(0.55f * (1 - rise));
    const Vertex quad[] = {{at + Vec2(-radius, -radius), {0, 0}, color},
                           {at + Vec2(radius, -radius), {1, 0}, color},
                           {at + Vec2(radius, radius), {1, 1}, color},
                           {at + Vec2(-radius, radius), {0, 1}, color}};
    for (const int corner : {0, 1, 2, 0, 2, 3}) corners.push_back(quad[corner]);
  }
  canvas.triangles(corners, Fx::dot());
}

}  // namespace qm
