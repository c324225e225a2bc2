#include "ui/online/rival_scene.h"

#include <algorithm>

#include "base/random.h"
#include "cardkit/livery.h"
#include "core/catalogue/characters.h"
#include "scene/tween.h"
#include "ui/cards/card_figure.h"
#include "ui/cards/rail.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"

namespace qm {

namespace {

constexpr CardFigure::Inks FIGURE_INK{Color::hex("05040c"), Color::hex("17142e"), Color::hex("2f2c56"),
                                      Color::hex("4c4b84"), Color::hex("8286c4")};
constexpr CardFigure::Inks COUNTRY_INK{Color::hex("05040d"), Color::hex("120f21"), Color::hex("1f1c3b"),
                                       Color::hex("2e2e57"), Color::hex("424575")};
constexpr Color DARK{0.5f, 0.5f, 0.54f}, LIT{1, 1, 1}, OWN{0.88f, 0.88f, 0.88f};
constexpr double RISE = 0.6, CHANGE_AFTER = 3, CHANGE = 0.4;

// Where half a scene stands: widths, and the figure's place from the outer edge.
struct Places {
  float country, figure, figure_x, figure_y;
};
constexpr Places WIDE{880, 690, -46, 0}, TALL{480, 463, -55, 96};
constexpr float TALL_HEIGHT = 690, TALL_TOP = 92;

}  // namespace

RivalScene::RivalScene(CardRef own) : _own_card(own) {
  name = "RivalScene";
  pointer = Pointer::ignore;
  _view = &add<Control>();
  _view->pointer = Pointer::ignore;
  _view->clip = Clip::rect;
  _own = _add(own, true);
  _shade = &_view->add<PictureBox>(linear_gradient({{0, {0.03f, 0.025f, 0.06f, 0}}, {1, {0.03f, 0.025f, 0.06f, 0.9f}}}),
                                   PictureBox::Mode::stretch);
  _shade->pointer = Pointer::ignore;
  _change_rival();
}

RivalScene::Half RivalScene::_add(CardRef character, bool own) {
  Half half;
  half.country = &_view->add<CardFigure>(character, CardFigure::Layer::ground);
  half.figure = &_view->add<CardFigure>(character);
  for (CardFigure* layer : {half.country, half.figure}) {
    if (own) {
      layer->tint = OWN;
      continue;
    }
    layer->set_inks(layer == half.figure ? FIGURE_INK : COUNTRY_INK);
    layer->tint = _searching ? LIT : DARK;
  }
  return half;
}

// Any other character: never a hint at the real one.
void RivalScene::_change_rival() {
  std::vector<CardRef> others;
  for (const Character& character : Characters::characters())
    if (character.card != _own_card && character.card != _rival_card) others.push_back(character.card);
  if (!others.empty()) _show_rival(others[Rng::random().range(0, static_cast<int>(others.size()) - 1)]);
}

void RivalScene::_show_rival(CardRef character) {
  _rival_card = character;
  const Half before = _rival;
  _rival = _add(character, false);
  _rival.country->move_to(_own.country->index() + 1);
  _rival.figure->move_to(_shade->index());
  _place();
  for (const auto& [gone, came] :
       {std::pair{before.country, _rival.country}, std::pair{before.figure, _rival.figure}}) {
    if (!gone) continue;
    if (!Fx::flights_on()) {
      gone->free_later();
      continue;
    }
    tween(*came).from_to(CHANGE, alpha_of(*came), 0.0f, 1.0f);
    tween(*gone).to(CHANGE, alpha_of(*gone), 0.0f).call([gone = gone] { gone->free_later(); });
  }
}

void RivalScene::search(bool on) {
  if (std::exchange(_searching, on) == on) return;
  _since_change = 0;
  updates(on && Fx::flights_on());
  for (CardFigure* layer : {_rival.country, _rival.figure}) {
    if (!layer) continue;
    if (Fx::tweens_on())
      tween(*layer).to(RISE, tint_of(*layer), on ? LIT : DARK);
    else
      layer->tint = on ? LIT : DARK;
  }
}

void RivalScene::update(double dt) {
  _since_change += dt;
  if (_since_change < CHANGE_AFTER) return;
  _since_change = 0;
  _change_rival();
}

void RivalScene::_place() {
  const Vec2 room = size();
  const float top = _tall() ? TALL_TOP : 0, height = _tall() ? TALL_HEIGHT : std::max(room.y - LEDGE, 1.0f);
  _view->set_rect({{0, top}, {room.x, height}});
  _shade->set_visible(!_tall());
  _shade->set_rect({{0, height * 0.39f}, {room.x, height * 0.61f}});
  _place_half(_own, true);
  _place_half(_rival, false);
}

void RivalScene::_place_half(const Half& half, bool own) const {
  if (!half.figure) return;
  const Places& places = _tall() ? TALL : WIDE;
  const float width = size().x;
  const auto put = [&](CardFigure& layer, float wide, float x, float y) {
    layer.set_width(wide);
    layer.set_position({own ? x : width - x - wide, y});
    layer.set_pivot(layer.size() / 2);
    layer.set_scale({own ? 1.0f : -1.0f, 1});
  };
  half.country->fade({0, _tall() ? 0.06f : 0, 0.54f, _tall() ? 0.5f : 0});
  half.figure->fade({0, 0, 0.13f, _tall() ? 0.45f : 0});
  put(*half.country, places.country, 0, _tall() ? 0 : -120);
  put(*half.figure, places.figure, places.figure_x, places.figure_y - (_tall() ? TALL_TOP : 0));
}

void RivalScene::draw(Canvas& canvas) {
  if (_tall()) return;
  constexpr Color GROUND = Color::hex("0c0a1c"), WAVE = Color::hex("242046");
  constexpr float WAVE_GAP = 22, WAVE_LENGTH = 150, RISE_OF_WAVE = 4;
  const float y = size().y - LEDGE;
  canvas.rect({{0, y}, {size().x, LEDGE}}, GROUND);
  for (float at = y + WAVE_GAP; at < size().y; at += WAVE_GAP) {
    Polygon wave;
    for (float x = 0; x <= size().x; x += WAVE_LENGTH / 8)
      wave.push_back({x, at + RISE_OF_WAVE * std::sin((x + at * 3) / WAVE_LENGTH * 6.2831853f)});
    canvas.polyline(wave, WAVE.with_alpha(0.55f), 1.5f);
  }
  draw_rail(canvas, {0, y}, size().x, {.shadow = 0, .edge = FIGURE_INK[0]});
}

}  // namespace qm
