#include "ui/detail/art_side.h"

#include "cardkit/livery.h"
#include "core/i18n.h"
#include "core/player/progression_data.h"
#include "scene/particles.h"
#include "scene/tween.h"
#include "ui/cards/card_ink.h"
#include "ui/cards/rail.h"
#include "ui/detail/info_parts.h"
#include "ui/scenery/country.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"

namespace qm {

namespace {

constexpr float WIDTH = 490, COUNTRY_WIDTH = 590;  // beside the texts
constexpr float TALL_HEIGHT = 740;                 // above them
constexpr float RAIL_WIDTH = 384, RAIL_Y = 552;
constexpr float DROP = 24;  // a card comes down this far onto its rail
constexpr double DROP_TIME = 0.28, FLASH_TIME = 0.35, COLOUR_TIME = 0.7;
constexpr const char* INKED = "/inked";  // ends the key of a card that is missing

// A metal bar whose ends fade.
// The light that runs over the rail.
void draw_flash(Canvas& canvas, float light) {
  const Color bright(1, 0.95f, 0.8f, 0.8f * light), gone = bright.with_alpha(0);
  const float left = (ArtSide::ART_SIZE.x - RAIL_WIDTH) / 2, middle = ArtSide::ART_SIZE.x / 2, top = RAIL_Y - 2;
  for (const float end : {left, left + RAIL_WIDTH})
    canvas.polygon({{end, top}, {middle, top}, {middle, top + 9}, {end, top + 9}}, {gone, bright, bright, gone});
}

// The card's own, on what lies behind it.
void draw_shadow(Canvas& canvas) {
  constexpr Vec2 OFFSET{16, 26};
  constexpr float SOFT = 18;
  constexpr int LAYERS = 14;
  const Vec2 face = CardView::SIZE * ArtSide::poster_factor();
  Polygon outline = CardFrame::pentagon(face);
  for (Vec2& point : outline) point = point + (ArtSide::ART_SIZE - face) / 2 + OFFSET;
  for (int i = 0; i < LAYERS; ++i)
    for (const Polygon& layer : shapes::grown(outline, SOFT * (1 - 2 * static_cast<float>(i) / (LAYERS - 1))))
      canvas.polygon(layer, Color(0, 0, 0, 0.055f));
}

}  // namespace

ArtSide::ArtSide() {
  set_minimum({WIDTH, 0});
  pointer = Pointer::pass;
  country = &add<Country>();
  Column& column = add<Column>(InfoParts::GAP);
  column.cover({0, 0, 0, 36});
  column.set_align(Align::center);

  _box = &column.add<Control>();
  _box->name = "Art";
  _box->set_minimum(ART_SIZE);
  _box->fit(Fit::center, Fit::begin);
  _box->pointer = Pointer::pass;
  _box->on_draw.connect([this](Canvas& canvas) {
    draw_shadow(canvas);
    draw_rail(canvas, {(ART_SIZE.x - RAIL_WIDTH) / 2, RAIL_Y}, RAIL_WIDTH, {.fade = RAIL_WIDTH / 2, .shadow = 0.5f});
    draw_flash(canvas, _flash);
  });

  Label& hint = InfoParts::wrapped(column, tr("card_detail.drag_to_turn"), 15, InfoParts::NOTE);
  hint.set_align(Align::center);
  hint.override_number("outline_size", 4);
  hint.override_color("outline_color", Livery::NIGHT);
  Row& buttons = column.add<Row>(10);
  buttons.set_align(Align::center);
  view_button = &InfoParts::button(buttons, "", [this] { toggle_view(); });
  view_button->name = "View";
  _name_button();
  set_tall(false);
}

void ArtSide::set_tall(bool on) {
  set_minimum({WIDTH, on ? TALL_HEIGHT : 0});
  country->fades_to = on ? Edge::bottom : Edge::right;
  country->set_anchors(0, 0, on ? 1 : 0, 1);
  country->set_offsets(0, 0, on ? 0 : COUNTRY_WIDTH, on ? 40 : 0);
  country->middle = {on ? 0.5f : WIDTH / 2 / COUNTRY_WIDTH, 0.43f};
  country->redraw();
}

// ---- The card ----

void ArtSide::show_card(Shown shown) {
  _shown = std::move(shown);
  const CardRef card = _shown.card->equipment ? CardView::equipment_card(_shown.card) : _shown.card;
  _box->clear();
  _card = &_box->add<CardView>();
  _card->name = "LargeCard";
  _card->inspect = true;
  _card->inspect_detail = details_view;
  _card->hover_glow = false;
  _card->look = _shown.look;
  _card->setup(card, {.interactive = false}, _shown.stats, _shown.module);
  const bool inked = _shown.missing && !_shown.look;  // a look that is tried on comes to life
  if (inked) ink_card(*_card, InkedPart::all, InkedSize::large);
  _card->set_position((ART_SIZE - CardView::SIZE) / 2);
  _card->set_pivot(CardView::SIZE / 2);
  _card->set_scale({poster_factor(), poster_factor()});
  _card->inspect_toggled.connect(*this, [this](bool detail) {
    details_view = detail;
    _name_button();
  });

  const std::string key = card->name + "/" + CardSkins::variant_for(card, _shown.look) + (inked ? INKED : "");
  const std::string before = std::exchange(_motion_key, key);
  if (before == key) return;
  country->set_inked(inked);
  country->show_card(card);
  _show_sparks(inked ? no_card() : card);
  before == key + INKED ? _take_colour() : _arrive();
}

// The card has just been won: colour climbs from the rail to its top.
void ArtSide::_take_colour() {
  if (!Fx::flights_on() || !in_tree()) return;
  tween(*_card).each(COLOUR_TIME, 1, 0,
                     [card = _card](float left) { ink_card(*card, InkedPart::all, InkedSize::large, left); });
}

void ArtSide::_arrive() {
  country->arrive();
  if (!Fx::flights_on() || !in_tree()) return;
  tween(*_card).from_to(DROP_TIME, shift_of(*_card), {0, -DROP}, {0, 0}).curve(Curve::cubic_out);
  tween(*_box).wait(DROP_TIME / 2).each(FLASH_TIME, 1, 0, [this](float light) {  // the rail takes its weight
    _flash = light;
    _box->redraw();
  });
}

// Sparks rise around the rarest cards.
void ArtSide::_show_sparks(CardRef card) {
  if (_sparks) _sparks->free_later();
  const std::string item = card->equipment ? ProgressionData::module_item(card->name) : ProgressionData::item_of(card);
  if (ProgressionData::rarity_of(item) != "legendary" || !Fx::flights_on()) return;
  constexpr Color LIGHT = Color::hex("ffe2a0");
  Particles& sparks = add<Particles>(ParticleLook{.amount = 46,
                                                  .lifetime = 7,
                                                  .one_shot = false,
                                                  .run_ahead = 7,
                                                  .box = {210, 230},
                                                  .spread = 0.25f,
                                                  .speed_min = 12,
                                                  .speed_max = 26,
                                                  .size_min = 3,
                                                  .size_max = 8,
                                                  .color_over_life = {{0, LIGHT.with_alpha(0)},
                                                                      {0.3f, LIGHT},
                                                                      {0.7f, LIGHT.with_alpha(0.8f)},
                                                                      {1, LIGHT.with_alpha(0)}},
                                                  .texture = Fx::dot(),
                                                  .blend = Blend::add});
  sparks.move_to(country->index() + 1);
  sparks.pin({0.5f, 0.5f}, {0, 40, 0, 0});
  _sparks = sparks;
}

Rect ArtSide::card_rect() const {
  const Vec2 face = CardView::SIZE * poster_factor();
  return _card ? _box->global_transform().bounds({(ART_SIZE - face) / 2, face}) : Rect();
}

// ---- Its two faces ----

void ArtSide::toggle_view() {
  details_view = !details_view;
  if (_card) _card->set_detail(details_view);
  _name_button();
}

void ArtSide::_name_button() {
  view_button->set_text(tr(details_view ? "card_detail.show_art" : "card_detail.show_details"));
}

}  // namespace qm
