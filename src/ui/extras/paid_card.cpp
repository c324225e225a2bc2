/*
 * Builds the same face twice in one place, in color and as a tinted copy above it, and cuts the
 * copy's clip shorter as points are paid. show_evolution and show_card both go through _show,
 * which makes the faces and sets the payment back to nothing, and end in _place, which lays
 * everything out by the control's size. show_points follows them: it moves the color's edge and
 * lets new stones spring into the rail. A card must be shown before the first drawing, since the
 * plate and the splinters read the faction from _shown.
 */
#include "ui/extras/paid_card.h"

#include <cmath>

#include "cardkit/livery.h"
#include "cardkit/stones.h"
#include "core/i18n.h"
#include "ui/board/slot_view.h"
#include "ui/cards/card_halo.h"
#include "ui/cards/card_view.h"
#include "ui/hud/essence_row.h"
#include "ui/scenery/country.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float LARGE = 2.1f, SMALL = 1.16f;  // of the card's widget
constexpr Color INK{0.34f, 0.33f, 0.72f};     // over the card's own colors
constexpr float SOCKET_STEP = 74, SOCKET = 25, RAIL_WIDTH = 410;
constexpr float USUAL_HEIGHT = 716, CLOSE_ROOM = 84;      // for the dialog's button in the corner
constexpr float PHONE_TALL = 0.66f, PHONE_BESIDE = 0.7f;  // scale on phones, above and beside the choices
constexpr float OVERHANG = 40;                            // stones reach beyond the card's box
constexpr Vec2 FACE = CardView::SIZE;

float zoom_if(bool tall) { return !TouchKit::is_phone() ? 1 : tall ? PHONE_TALL : PHONE_BESIDE; }

std::unique_ptr<CardView> face_of(CardRef card, const ShownStats& stats, CardRef module,
                                  CardPlace place = CardPlace::alone) {
  auto face = std::make_unique<CardView>();
  // Without a sway, since ink and color must lie exactly over each other
  face->setup(card, {.interactive = false, .place = place, .art_only = true, .face_sway = 0}, stats, module);
  face->set_pointer_below(Pointer::ignore);
  face->pointer = Pointer::ignore;
  return face;
}

// The card as the route makes it: with the unit's keywords, and no further evolutions.
CardRef evolved_card(CardRef card, const KeywordList& keywords) {
  Json names = Json::array();
  for (Keyword keyword : keywords) names.push_back(text_of(keyword));
  return card_with(card_with(card, "evolutions", Json::array()), "keywords", names);
}

void draw_arrow(Canvas& canvas) {
  constexpr int COUNT = 4;
  constexpr float STEP = 13, HALF = 24, DEEP = 15;
  for (int i = 0; i < COUNT; ++i) {
    const float x = STEP * static_cast<float>(i), share = static_cast<float>(i) / (COUNT - 1);
    const Polygon tip = {{x, -HALF}, {x + DEEP, 0}, {x, HALF}};
    canvas.polyline(tip, Livery::CUT, 8);
    canvas.polyline(tip, Livery::GOLD.mixed(Livery::HAIRLINE, share).with_alpha(0.55f + 0.45f * share), 4);
  }
}

}  // namespace

PaidCard::PaidCard() {
  name = "PaidCard";
  pointer = Pointer::ignore;
  clip = Clip::rect;
  const auto part = [this](Node& in) {
    auto& made = in.add<Control>();
    made.pointer = Pointer::ignore;
    return &made;
  };
  // Added from back to front: the ink has to lie over the colored face, which is complete from the
  // start, and the edge over both.
  _ground = &add<Country>();
  _rail = part(*this);
  _rail->on_draw.connect([this](Canvas& canvas) { _draw_rail(canvas); });
  _before = part(*this);
  _arrow = part(*this);
  _arrow->on_draw.connect(draw_arrow);
  _card = part(*this);
  _card->set_size(FACE);
  _card->set_pivot(FACE / 2);
  _light = part(*_card);
  _light->on_draw.connect([this](Canvas& canvas) { _draw_splinters(canvas); });
  _colored = part(*_card);
  _ink = part(*_card);
  _ink->clip = Clip::rect;
  _edge = part(*_card);
  _edge->on_draw.connect([this](Canvas& canvas) { _draw_edge(canvas); });
  _route = &adopt(UITheme::text_label("", 20, UITheme::TEXT, 700));
  _route->pointer = Pointer::ignore;
  _route->set_align(Align::center, Align::center);
  _route->on_needs_changed.connect([this] { _place(); });
  _plate = part(*_route);
  _plate->cover();
  // In front of its parent, the plate would cover the route's name.
  _plate->behind_parent = true;
  _plate->on_draw.connect([this](Canvas& canvas) { _draw_plate(canvas); });
}

// ----- What it shows

void PaidCard::show_evolution(const BattleUnit& unit, const EvolutionOption& option) {
  _before->clear();
  const SlotView::Face now = SlotView::lab_of({{.unit = unit.display_copy()}});
  _before->adopt(face_of(unit.def, now.stats, unit.equipment, CardPlace::board));
  _before->show();
  _arrow->show();

  const Route& route = *option.route;
  ShownStats stats = now.stats;
  // The preview's numbers replace the unit's present ones. Texts and colors that came with the
  // present ones are cleared, or they would stay beside the new numbers.
  stats.atk = option.preview.atk, stats.hp = option.preview.hp, stats.shield = option.preview.shield;
  stats.atk_text = stats.hp_text = "";
  stats.atk_color = stats.hp_color = std::nullopt;
  stats.evolution = &route;
  _show(evolved_card(unit.def, option.preview.keywords), stats, unit.equipment);

  _route->set_text("★ " + I18n::card_name(route.name));
  _route->show();
  // Comes last, since _place reads whether _before is visible and how much room the name needs.
  _place();
}

void PaidCard::show_card(CardRef card, const ShownStats& stats, CardRef module) {
  for (Control* part : {_before, _arrow, static_cast<Control*>(_route)}) part->hide();
  _show(card, stats, module);
  _place();
}

void PaidCard::_show(CardRef card, const ShownStats& stats, CardRef module) {
  if (!_shown || _shown->name != card->name) _ground->show_card(card);
  _shown = card;
  // Before the faces are cleared, since the halo is a child of the colored one.
  _glow(false);
  _colored->clear();
  _ink->clear();
  _colored->adopt(face_of(card, stats, module, CardPlace::list));
  CardView& ink = _ink->adopt(face_of(card, stats, module, CardPlace::list));
  ink.set_position({OVERHANG, OVERHANG});
  ink.tint = INK;
  _points.clear();
  _settled = 0;
  // A tween that is still running would go on writing the old card's share over the 0 set next.
  if (_coloring) _coloring->stop();
  _set_colored(0);
  for (Control* part : {_light, _plate}) part->redraw();
}

void PaidCard::turn() {
  constexpr double TIME = 0.35;
  if (!Fx::flights_on() || !in_tree()) return;
  tween(*_card).each(TIME, [this](float t) {
    // At the quarters of the time the width is 1, 0.71, 0.02, 0.71 and 1. The absolute value keeps
    // the face from being mirrored, and the floor keeps its width above zero.
    _card->display().scale = {std::max(std::abs(std::cos(PI * t)), 0.02f), 1};
  });
}

// ----- Places

void PaidCard::set_tall(bool on, float width) {
  _tall = on;
  set_minimum({on ? 0 : width, on ? TALL_HEIGHT * zoom_if(on) : 0});
  _ground->fades_to = on ? Edge::bottom : Edge::right;
  _ground->display().scale = {on ? 1.0f : -1.0f, 1};  // beside the choices it fades to the left
  _place();
}

void PaidCard::_place() {
  const bool pair = _before->visible();
  const float width = size().x, zoom = zoom_if(_tall);
  const float missing = std::max(WIDTH - width, 0.0f);  // beside the choices
  // In the tall form a pair's large card stands right of the center, to leave room for the earlier
  // unit on its left. Beside the choices, a width of 600 is 100 short: a single card moves from
  // 400 to 350, a pair's large card from 506 to 406.
  const float alone_x = _tall ? width / 2 : 400 - missing / 2,
              beside_x = _tall ? width / 2 + 120 * zoom : 506 - missing;
  // Spare height is halved: at zoom 1 and a height of 816, card_y is 324 + 50 = 374. With too
  // little height it stays at 324.
  const float large_x = pair ? beside_x : alone_x,
              card_y = 324 * zoom + std::max(size().y - USUAL_HEIGHT * zoom, 0.0f) / 2;
  const auto stand = [zoom](Control& card, Vec2 center, float scale) {
    card.set_pivot(FACE / 2);
    card.set_scale(Vec2{scale, scale} * zoom);
    card.set_rect({center - FACE / 2, FACE});
  };
  stand(*_card, {large_x, card_y}, LARGE);
  stand(*_before, {large_x - 322 * zoom, card_y + 36 * zoom}, SMALL);
  for (Control* part : {_arrow, _rail}) part->set_scale({zoom, zoom});
  _arrow->set_position({large_x - 228 * zoom, card_y + 32 * zoom});
  _rail->set_position({large_x, card_y + 241 * zoom});
  const Vec2 plate = _route->minimum_size() + Vec2(56, 8);
  // In a width of 700, a plate of 300 around x = 506 would end at 656; it is pushed left to end at
  // 616, clear of the corner.
  const float right = std::min(large_x + plate.x / 2, width - CLOSE_ROOM);
  _route->set_rect({{right - plate.x, card_y - 251 * zoom - plate.y / 2}, plate});
  _ground->set_rect({{}, size()});
  const float middle = width > 0 ? large_x / width : 0.5f;
  // Beside the choices the ground is mirrored, so its middle must be too: 506 of 700 is 0.72 and
  // is given as 0.28.
  _ground->middle = {_tall ? middle : 1 - middle, 0.43f};
  _ground->redraw();
}

// ----- Ink and color

void PaidCard::show_points(const GainColors& paid, int price) {
  constexpr double SPRING = 0.22;
  // Stones that were there before don't move: going from 2 paid to 3, _settled is 2 and only the
  // third springs in. Going back from 3 to 2, none does.
  _settled = paid.size() > _points.size() ? _points.size() : paid.size();
  _points = paid;
  _price = price;
  _color_to(price > 0 ? static_cast<float>(paid.size()) / static_cast<float>(price) : 1);
  _rail->redraw();
  if (_settled == _points.size() || !Fx::flights_on() || !in_tree()) return void(_spring = 1);
  if (_springing) _springing->stop();
  _springing = make_tween(*this);
  _springing->each(SPRING, 0, 1, [this](float t) { _spring = t, _rail->redraw(); });
}

// Starts from the share reached so far, so a payment during a run goes on without a jump. With
// flights off or outside the tree, the share is set at once.
void PaidCard::_color_to(float share) {
  constexpr double RISES = 0.3, SINKS = 0.2;
  if (_coloring) _coloring->stop();
  if (!Fx::flights_on() || !in_tree()) return _set_colored(share);
  _coloring = make_tween(*this);
  _coloring->each(share > _colored_share ? RISES : SINKS, _colored_share, share,
                  [this](float now) { _set_colored(now); });
}

// From the foot up.
void PaidCard::_set_colored(float share) {
  _colored_share = share;
  const float height = FACE.y * (1 - share);
  _ink->set_visible(share < 1);
  // The clip ends at the color's edge: at a share of 0.25 it covers the upper three quarters and
  // the overhang above. Only at 0 does it also reach below the foot, so that stones there are ink
  // as well.
  _ink->set_rect({{-OVERHANG, -OVERHANG}, {FACE.x + 2 * OVERHANG, height + OVERHANG + (share > 0 ? 0 : OVERHANG)}});
  _edge->set_visible(share > 0 && share < 1);
  _edge->set_position({0, height});
  _glow(share >= 1);
}

// Light in the color of its faction, and splinters of it.
void PaidCard::_glow(bool on) {
  _light->set_visible(on);
  // Each new share calls this, so a halo that exists is kept and no second one is added. Turning
  // it on needs the face that _show has adopted.
  if (on == _halo.alive()) return;
  if (!on) {
    _halo->free_later();
    _halo = nullptr;
    return;
  }
  CardView& card = *_colored->all<CardView>().front();
  Control& halo = card.add<CardHalo>(*card.frame(), UITheme::faction_color(text_of(card.def->faction)));
  halo.move_to(0);
  _halo = halo;
}

void PaidCard::_draw_splinters(Canvas& canvas) const {
  constexpr int COUNT = 34;
  const Color light = UITheme::faction_color(text_of(_shown->faction)).lightened(0.6f);
  // The fixed seed gives the same splinters at each redraw. Each takes five numbers in this order,
  // so one more call of share() would change all that follow.
  Rng rng(7);
  const auto share = [&rng] { return static_cast<float>(rng.real()); };
  for (int i = 0; i < COUNT; ++i) {
    const float angle = 6.2832f * (static_cast<float>(i) + share()) / COUNT;
    const Vec2 away{std::cos(angle), std::sin(angle)}, aside{-away.y, away.x};
    const Vec2 from = FACE / 2 + away * Vec2(FACE.x * 0.56f, FACE.y * 0.5f) + away * (share() * 16);
    const float length = 2 + 5 * share(), half = 0.4f + 0.7f * share();
    canvas.polygon({from, from + away * (length / 2) + aside * half, from + away * length,
                    from + away * (length / 2) - aside * half},
                   light.with_alpha(0.35f + 0.5f * share()));
  }
}

void PaidCard::_draw_plate(Canvas& canvas) const {
  // _place makes the label 56 wider than its text, 28 on either side, so these points of 16 stay
  // clear of the letters.
  constexpr float POINT = 16;
  const Livery& livery = Livery::of(text_of(_shown->faction));
  const Vec2 end = _route->size();
  const Polygon outline = {{POINT, 0},     {end.x - POINT, 0}, {end.x, end.y / 2}, {end.x - POINT, end.y},
                           {POINT, end.y}, {0, end.y / 2}};
  canvas.polygon(outline, livery.enamel.darkened(0.45f));
  canvas.polyline(outline, Livery::CUT, 5, true);
  canvas.polyline(outline, livery.metal, 2, true);
}

void PaidCard::_draw_edge(Canvas& canvas) const {
  constexpr Color LIGHT = Color::hex("ffdf82");
  const Color gone = LIGHT.with_alpha(0);
  // The four triangles of a band share the bright point in the middle and fade out toward the
  // card's sides and at `half` above and below.
  const auto band = [&](float half, float alpha) {
    const Color full = LIGHT.with_alpha(alpha);
    for (const float side : {-1.0f, 1.0f})
      for (const float end : {0.0f, FACE.x})
        canvas.triangles({{{FACE.x / 2, 0}, {}, full}, {{end, 0}, {}, gone}, {{FACE.x / 2, side * half}, {}, gone}},
                         nullptr, Blend::add);
  };
  band(9, 0.7f);
  band(2, 1);
}

// ----- The rail; its middle is the control's place

void PaidCard::_draw_rail(Canvas& canvas) const {
  if (_price == 0) return;
  const Color bright = Livery::HAIRLINE, gone = bright.with_alpha(0);
  const float half = RAIL_WIDTH / 2;
  for (const float side : {-1.0f, 1.0f})
    canvas.polygon({{0, -1}, {side * half, -1}, {side * half, 2}, {0, 2}}, {bright, gone, gone, bright});
  // Up to 5 sockets keep the full step of 74; 6 move closer, to 410 / 6 = 68.3, to fit the rail.
  // They are centered: 3 stand at -74, 0 and 74.
  const float step = std::min(SOCKET_STEP, 2 * half / static_cast<float>(_price));
  for (int i = 0; i < _price; ++i) {
    const bool paid = i < static_cast<int>(_points.size());
    const float grown = i < static_cast<int>(_settled) ? 1 : _spring;
    _draw_socket(canvas, {(static_cast<float>(i) - static_cast<float>(_price - 1) / 2) * step, 32},
                 paid ? _points[i] : EssenceKind::none, grown);
  }
}

void PaidCard::_draw_socket(Canvas& canvas, Vec2 at, EssenceKind stone, float grown) const {
  constexpr float GLOW = 62, STONE = 14;
  static const Polygon DIAMOND = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
  const EssenceRow::Gemstone& look = EssenceRow::look_of(stone);
  const bool filled = stone != EssenceKind::none;
  if (filled) {
    // The glow starts 1.8 times as wide but invisible, and shrinks to its size while its alpha
    // rises to 0.55.
    const float flash = 1 + 0.8f * (1 - grown);
    canvas.picture(Fx::dot(), {at - Vec2{GLOW, GLOW} * flash, Vec2{GLOW, GLOW} * 2 * flash},
                   look.color.with_alpha(0.55f * grown), Blend::add);
  }
  {
    Facets facets(canvas);
    facets.fill(placed(DIAMOND, at, SOCKET * 1.12f), at, Livery::CUT);
    facets.bevel(placed(DIAMOND, at, SOCKET), placed(DIAMOND, at, SOCKET * 0.74f), Livery::gold(), 1);
    facets.fill(placed(DIAMOND, at, SOCKET * 0.74f), at, Livery::NIGHT);
    // back_out passes 1 before it settles, so the stone is briefly larger than 14; the dark floor
    // around it reaches 18.5.
    if (filled)
      Stones::bare(facets, Stones::essence_outline(look.shape), at, STONE * ease(Curve::back_out, grown), look.color);
  }
  Polygon rim = placed(DIAMOND, at, SOCKET);
  canvas.polyline(rim, Livery::HAIRLINE.with_alpha(0.8f), 1, true);
}

}  // namespace qm
