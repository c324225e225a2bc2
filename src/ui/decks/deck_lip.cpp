#include "ui/decks/deck_lip.h"

#include <algorithm>

#include "cardkit/livery.h"
#include "core/player/deck_store.h"
#include "scene/tween.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"

namespace qm {

namespace {

constexpr float SIDE = 74;  // from the tray's corners to the first and the last stud
constexpr float STUD = 9, GROUND = 11.5f, HOLE = 6.6f, HALO = 13;
constexpr double SPRING_TIME = 0.22, LIGHT_STEP = 0.015, GLEAM_TIME = 0.6;

// Four facets: upper left, upper right, lower left, lower right.
void draw_diamond(Facets& facets, Vec2 at, float half, const std::array<Color, 4>& colors) {
  const Vec2 top{at.x, at.y - half}, right{at.x + half, at.y}, foot{at.x, at.y + half}, left{at.x - half, at.y};
  facets.fill({left, top, at}, colors[0]);
  facets.fill({top, right, at}, colors[1]);
  facets.fill({foot, left, at}, colors[2]);
  facets.fill({right, foot, at}, colors[3]);
}
void draw_diamond(Facets& facets, Vec2 at, float half, Color color) {
  draw_diamond(facets, at, half, {color, color, color, color});
}

// The light falls on its far wall.
void draw_socket(Facets& facets, Vec2 at) {
  draw_diamond(facets, at, GROUND, Livery::CUT);
  draw_diamond(facets, at, STUD, {Color::hex("241a14"), Color::hex("4a3618"), Color::hex("8a6a30"), Palette::OLD_GOLD});
  draw_diamond(facets, at, HOLE, Color::hex("0b0917"));
}

void draw_stud(Facets& facets, Vec2 at, float size, Faction faction) {
  const Livery& livery = Livery::of(text_of(faction));
  facets.disc(at, HALO * size, livery.metal.with_alpha(0.16f));
  draw_diamond(facets, at, GROUND * size, Livery::CUT);
  const Ramp& ramp = livery.ramp;
  draw_diamond(facets, at, STUD * size, {ramp.at(1), ramp.at(0.5f), ramp.at(0), ramp.at(-0.5f)});
}

}  // namespace

void DeckLip::show_cards(const Cards& deck) {
  std::vector<Faction> studs;
  for (CardRef card : deck) studs.push_back(card->faction);
  std::sort(studs.begin(), studs.end());
  studs.resize(std::min(studs.size(), static_cast<size_t>(DeckStore::DECK_SIZE)));
  if (studs == _studs) return;
  const bool one_more = studs.size() == _studs.size() + 1;
  _new_stud = one_more
                  ? static_cast<int>(std::mismatch(_studs.begin(), _studs.end(), studs.begin()).second - studs.begin())
                  : -1;
  _studs = std::move(studs);
  if (one_more) _animate(SPRING_TIME, _spring = 0, 1);
  if (one_more && _studs.size() == DeckStore::DECK_SIZE) _animate(GLEAM_TIME, _gleam = 0, 1);
  _on.redraw();
}

void DeckLip::light_up() { _animate(LIGHT_STEP * DeckStore::DECK_SIZE, _lit = 0, 1); }

void DeckLip::_animate(double seconds, float& value, float target) {
  if (!Fx::flights_on()) return void(value = target);
  tween(_on).each(seconds, value, target, [this, &value](float now) {
    value = now;
    _on.redraw();
  });
}

// The new stud overshoots before it sits.
float DeckLip::_size_of(int stud) const {
  if (static_cast<float>(stud) >= _lit * DeckStore::DECK_SIZE) return 0;
  if (stud != _new_stud) return 1;
  return _spring < 0.6f ? 1.25f * _spring / 0.6f : 1.25f - 0.25f * (_spring - 0.6f) / 0.4f;
}

void DeckLip::draw(Canvas& canvas) const {
  Facets facets(canvas);
  const float width = _on.size().x, step = (width - 2 * SIDE) / (DeckStore::DECK_SIZE - 1);
  for (int i = 0; i < DeckStore::DECK_SIZE; ++i) {
    const Vec2 at{SIDE + step * static_cast<float>(i), 0};
    const float size = i < static_cast<int>(_studs.size()) ? _size_of(i) : 0;
    if (size < 1) draw_socket(facets, at);
    if (size > 0) draw_stud(facets, at, size, _studs[i]);
  }
  if (_gleam >= 1) return;
  const Vec2 at{_gleam * width, 0};
  facets.glow(shapes::ellipse({at - Vec2(90, 12), {180, 24}}), at, Color::hex("fff0c8").with_alpha(0.7f));
}

}  // namespace qm
