/*
 * Sets out one kind of pack on a counter, with its texts and the buttons that buy one or open an
 * owned one. The constructor builds everything without places; resized() lays it out from
 * _pack_rect(), which draw() uses too, so that the shadow stays under the pack. _set_up_stage()
 * decides once between the flat and the 3D pack, and rest() and resized() follow that choice
 * through _stage. refresh() brings texts, buttons and the packs behind up to date with what the
 * player has.
 */
#include "ui/packs/pack_tile.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/pack_finishes.h"
#include "core/player/progression_data.h"
#include "scene/tween.h"
#include "ui/effects/impact_art.h"
#include "ui/packs/pack_art.h"
#include "ui/packs/pack_stage_3d.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Vec2 LEAST{560, 520};
constexpr float RATIO = 0.64f;                     // of a pack's width to its height
// The packs stand 36 above the rail, and that strip of counter top is where their reflection
// shows.
constexpr float FOOT = 112, RAIL = 76;             // above the tile's lower edge
constexpr float FRAMED = 0.9f;                     // share of the stage's height that its pack takes
constexpr float EDGE = 24, TEXTS = 300, GAP = 38;  // beside the pack, from the right

}  // namespace

PackTile::PackTile(std::string kind_, std::function<void(bool)> open) : kind(std::move(kind_)) {
  constexpr float LEAST_TEXTS = 260, BUTTON = 66;
  constexpr Color DARKER{0.72f, 0.72f, 0.78f};
  name = "PackTile_" + kind;
  pointer = Pointer::pass;
  set_minimum(LEAST);
  expand();
  const std::string finish = PackFinishes::kind_default(kind);
  // The size is provisional; resized() gives the light its real one.
  _light = &adopt(ImpactArt::radial_glow(PackFinishes::entry(finish, kind).accent, {100, 100}));
  _light->set_alpha(0.5f);
  _light->blend = Blend::add;
  _mirror = &add<Control>();
  // The reflection is as tall as the pack itself, so it has to be cut off at the strip's edge.
  _mirror->clip = Clip::rect;
  _mirror->set_alpha(0.42f);
  _reflection = &_mirror->add<PackView>(kind, finish);
  for (int i = MOST_BEHIND - 1; i >= 0; --i) {  // the farthest first
    _behind[i] = &add<PackView>(kind, finish);
    const float dark = 1 - 0.1f * static_cast<float>(i);
    _behind[i]->tint = DARKER * Color(dark, dark, dark);
  }
  _pack = &add<PackView>(kind, finish);
  for (PackView* view : {_pack, _reflection}) view->words->set_letters(PackWords::SMALL);
  _set_up_stage(finish);

  _texts = &add<Column>(14.0f);
  _texts->set_align(Align::end);
  Label& heading = _texts->adopt(UITheme::title_label(PackView::name_of(kind), 40, UITheme::ACCENT));
  heading.set_wrap(Wrap::words);
  _texts->add<Separator>();
  Label& about = _texts->adopt(UITheme::text_label(PackView::about(kind), 19, UITheme::TEXT));
  about.set_wrap(Wrap::words);
  about.set_minimum({LEAST_TEXTS, 64});  // two lines, so that both headings stand level
  // This handler and the two below each hold a copy of `open`. Its argument is false for buying
  // and true for opening a pack that is already owned.
  buy = &_texts->adopt(UITheme::button("", UITheme::BUTTON_PRIMARY, [open] { open(false); }));
  buy->set_icon(PanelArt::icon("icon_gold"), TouchKit::scaled(26));
  stock = &_texts->adopt(UITheme::button("", UITheme::BUTTON_SECONDARY, [open] { open(true); }));
  buy->name = "Buy", stock->name = "OpenOwned";
  for (Button* button : {buy, stock}) {
    button->set_minimum({LEAST_TEXTS, BUTTON});
    button->override_font_size("font_size", 23);
  }
  // An invisible button over the pack that does the same as `stock`, so a press on the picture
  // works too.
  _pack_itself = &add<Button>("", [open] { open(true); });
  _pack_itself->focus_mode = FocusMode::none;  // keys use the button
  for (const std::string_view state : {"normal", "hover", "pressed", "disabled"})
    _pack_itself->override_style(state, std::make_shared<EmptyStyle>());
  // Leaves all buttons disabled until the owner calls refresh() with true.
  refresh(false);
}

// A 3D pack sways in place of the flat one, and the counter mirrors its picture.
void PackTile::_set_up_stage(const std::string& finish) {
  if (!PackStage3D::available()) return;
  auto& stage = add<PackStage3D>();
  // On failure _stage stays null, and the tile goes on with the flat pack that is already there.
  if (!stage.setup(kind, false, finish)) return stage.free_later();
  _stage = &stage;
  stage.set_framing(FRAMED);
  stage.follow_pointer(true);
  // Shows the texture that the stage draws into, so the reflection sways along without a second 3D
  // scene.
  _mirrored = &_mirror->add<PictureBox>(stage.view.texture(), PictureBox::Mode::stretch);
  _pack->hide(), _reflection->hide();
}

int PackTile::_price() const {
  return static_cast<int>(get_int(get_record(ProgressionData::config("packs"), kind), "price"));
}

void PackTile::refresh(bool may_open) {
  const int owned = Economy::packs(kind), price = _price();
  buy->set_text(tr("collection.buy_n_gold", price));
  buy->set_disabled(!may_open || Economy::gold() < price);
  stock->set_text(tr("collection.open_unopened_n", owned));
  for (Button* button : {stock, _pack_itself}) button->set_disabled(!may_open || owned <= 0);
  // The nearest come first: with two owned packs, entries 0 and 1 show. The front pack stays
  // visible even when none is owned.
  for (int i = 0; i < MOST_BEHIND; ++i) _behind[i]->set_visible(i < owned);
}

void PackTile::rest(int place) {
  constexpr double PASSES = 1.1, PAUSE = 4, APART = 2;
  constexpr float FALLS = 30;
  if (!Fx::flights_on()) return;
  Control& pack = _stage ? static_cast<Control&>(*_stage) : *_pack;
  // Shifts just the picture, not the layout, so a resize during the fall does no harm. The pack is
  // raised at once, and the tile at place 2 starts falling after 0.16 s.
  pack.display().pixels = {0, -FALLS};
  tween(pack).to(0.28, shift_of(pack), Vec2()).curve(Curve::cubic_in).delay(0.08 * place);
  if (_stage) return;  // a 3D pack has its own passing light
  // Each round takes 5.1 s, and the tiles start 2 s apart, so that the sheen wanders from one to
  // the next.
  after(APART * place, [this] {
    tween(*_pack).each(PASSES, 0, 1, [this](float at) { _pack->set_sheen(at < 1 ? at : -1); }).wait(PAUSE).loops();
  });
}

Rect PackTile::_pack_rect() const {
  constexpr float ABOVE = 34, LEFT = 64, LARGEST = 500;
  const float beside = GAP + TEXTS + EDGE;
  // The tightest of three limits wins. In a tile of 900 by 700 they are 500, 474 and about 355, so
  // the pack is 355 wide and 554 high, with its top edge at 34.
  const float width = std::min({LARGEST, size().x - beside - LEFT, (size().y - FOOT - ABOVE) * RATIO});
  return {size().x - beside - width, size().y - FOOT - width / RATIO, width, width / RATIO};
}

void PackTile::resized() {
  constexpr float LEAN = -1.7f * 3.14159265f / 180, STEP = 5, MIRRORED = FOOT - RAIL, ABOVE_FOOT = 36;
  const Rect pack = _pack_rect();
  _pack->set_rect(pack), _pack_itself->set_rect(pack);
  for (int i = 0; i < MOST_BEHIND; ++i) {
    const auto back = static_cast<float>(i + 1);
    const Vec2 box = pack.size * (_stage ? 0.965f : 1);  // smaller, so that they never show below a swaying pack
    // Each pack further back lies 5 more to the left and 5 higher, and is turned a little more.
    _behind[i]->set_rect({pack.position + Vec2(-STEP, -STEP) * back, box});
    _behind[i]->set_rotation(LEAN * back);
  }
  _light->set_rect({pack.center() - Vec2(0.62f, 0.42f) * pack.size.y, Vec2(1.24f, 0.84f) * pack.size.y});
  _mirror->set_rect({pack.left(), pack.bottom(), pack.size.x, MIRRORED});
  // At full pack size and flipped about its own middle, the reflection has the pack's foot at the
  // top of the strip, where it meets the real one.
  _reflection->set_rect({0, 0, pack.size.x, pack.size.y});
  _reflection->set_pivot({pack.size.x / 2, pack.size.y / 2});
  _reflection->set_scale({1, -1});
  if (_stage) {
    // The stage is larger than the pack, to leave room for swaying. As set_framing() gives the
    // pack 0.9 of the height, a pack 540 high needs a stage of 600 to come out at 540.
    const Vec2 room{pack.size.x * 1.24f, pack.size.y / FRAMED};
    _stage->set_rect({pack.center() - room / 2, room});
    // Centred on the pack's place in the strip's own units, so it overhangs: for 540 and 600 it
    // starts at -30.
    _mirrored->set_rect({(pack.size - room) / 2, room});
    _mirrored->set_pivot(room / 2);
    _mirrored->set_scale({1, -1});
  }
  _texts->set_rect({pack.right() + GAP, 0, TEXTS, pack.bottom() - ABOVE_FOOT});
}

// The counter: its top mirrors the packs, its front has a rail of gold.
void PackTile::draw(Canvas& canvas) {
  constexpr Color TOP = Color::hex("2a2247"), BACK = Color::hex("0b0918");
  constexpr float DEPTH = 70;
  const float wide = size().x, rail = size().y - RAIL;
  const auto band = [&](float from, float to, Color above, Color below) {
    // The corners run from top left clockwise, so the first two colours belong to the upper edge
    // and the last two to the lower one.
    canvas.polygon({{0, from}, {wide, from}, {wide, to}, {0, to}}, {above, above, below, below});
  };
  band(rail - DEPTH, rail, BACK.with_alpha(0), TOP.with_alpha(0.95f));
  band(rail, size().y, BACK.lightened(0.04f), BACK.darkened(0.4f));
  const Rect pack = _pack_rect();
  // With a dark colour and normal blending, the lamp's soft spot becomes the shadow at the foot of
  // the pack.
  draw_lamp(canvas, {pack.center().x, pack.bottom() + 8}, {1.3f * pack.size.x, 56}, BACK.darkened(0.7f), Blend::normal);
  // A light line over a dark one gives the rail its raised edge.
  canvas.rect({0, rail, wide, 2}, Palette::PALE_GOLD.lightened(0.5f));
  canvas.rect({0, rail + 2, wide, 2}, Palette::PALE_GOLD.darkened(0.35f));
}

}  // namespace qm
