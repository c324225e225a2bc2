/*
 * Builds a menu look in which one lit case shows cards in turn between two dark ones, with the
 * menu's own buttons in a panel beside or below it. The constructor makes stage and panel and
 * fills the cases; ready() then starts a timer that runs _wait_for_next, _change and _show in a
 * circle. _index and the view waiting in _next carry the state from one turn to the following.
 * _place derives the sizes of panel, title and stage from the window, and _place_stage those of
 * the cases from the stage.
 */
#include "ui/menu/menu_showcase.h"

#include <algorithm>

#include "cardkit/livery.h"
#include "core/i18n.h"
#include "scene/tween.h"
#include "ui/cards/card_holder.h"
#include "ui/cards/card_ink.h"
#include "ui/detail/card_detail.h"
#include "ui/menu/display_case.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_deck_view.h"
#include "ui/menu/menu_hall.h"
#include "ui/menu/menu_layouts.h"
#include "ui/scenery/card_ground.h"
#include "ui/scenery/lamp_glow.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Vec2 PLAY_SIZE{330, 76}, ENTRY_SIZE{160, 54};
constexpr float TALL_ENTRIES = 1.6f, PHONE_ENTRIES = 1.35f;
constexpr float HALL_MARGIN = 28, HALL_TITLE_TOP = 64, HALL_PHONE_TOP = 22, TITLE_HEIGHT = 120,
                HALL_SUBTITLE_HEIGHT = 36, HEADING_GAP = 12;
constexpr int ABOVE_CARDS = 4;
constexpr float CAPTION_ROOM = 60, CAPTION_GAP = 16, CAPTION_HEIGHT = 30;
constexpr Color DARK{0.1f, 0.14f, 0.2f};        // a case whose light is out
constexpr Color MOONLIGHT{0.7f, 1.45f, 1.05f};  // turns violet inks into those of the hall
constexpr double OUT_TIME = 0.2, BACK_TIME = 0.25;

float title_top() { return TouchKit::is_phone() ? HALL_PHONE_TOP : TouchKit::scaled(HALL_TITLE_TOP); }
// Where the panel's entries or the stage may begin below title and subtitle. If scaled() changes
// nothing, that is 64 + 120 + 36 + 12 = 232, and on a phone 22 + 168 = 190.
float heading() { return title_top() + TouchKit::scaled(TITLE_HEIGHT + HALL_SUBTITLE_HEIGHT) + HEADING_GAP; }

// A pen's nib that stands on `foot`
void draw_nib(Canvas& canvas, Vec2 foot, float height, Color color) {
  // y grows downwards. With a height of 100 and the foot at (0, 0) the tip is at (0, -100) and the
  // shoulders are at (21, -60) and (-21, -60).
  const Vec2 top = foot - Vec2(0, height), side(height * 0.21f, -height * 0.6f);
  canvas.polygon({top, foot + side, foot, foot + Vec2(-side.x, side.y)}, color);
  canvas.disc(foot - Vec2(0, height * 0.5f), height * 0.066f, Livery::NIGHT.with_alpha(0.8f));
  canvas.line(foot - Vec2(0, height * 0.46f), foot - Vec2(0, height * 0.1f), Livery::NIGHT.with_alpha(0.8f),
              height * 0.05f);
}

// A plate of dark bronze behind a line of text
void draw_plate(Canvas& canvas, const Rect& box) {
  const float tip = box.size.y / 2;
  // The tip keeps the length it has in the outer box, so inner outlines run along the outer one. A
  // box of 100 x 30 has its upper corners at 15 and 85, and 3 further in at 18 and 82. A negative
  // value gives a larger outline, here the dark rim.
  const auto outline = [&](float inward) {
    const Rect inner = box.grown(-inward);
    return Polygon{{inner.left() + tip, inner.top()},    {inner.right() - tip, inner.top()},
                   {inner.right(), inner.center().y},    {inner.right() - tip, inner.bottom()},
                   {inner.left() + tip, inner.bottom()}, {inner.left(), inner.center().y}};
  };
  canvas.polygon(outline(-2), Livery::CUT);
  Facets facets(canvas);
  facets.bevel(outline(0), outline(3), Livery::gold(), 1);
  facets.fill(outline(3), box.center(), Color::hex("2a1a0c"));
}

}  // namespace

// The stage comes before _show(0), which writes into the cases made there. Without cards _show
// leaves the lit case empty and hides the other two.
MenuShowcase::MenuShowcase(MainMenu& menu) : MenuLook(menu), _cards(MenuLayouts::showcase_cards(SHOWN_CARDS)) {
  MenuHall::add_to(menu, "museum", Color::hex("040a18").with_alpha(0.5f)).tint = {0.76f, 0.76f, 0.8f};
  _add_stage();
  _add_panel();
  _show(0);
}

void MenuShowcase::ready() {
  MenuLook::ready();
  _follow(*_panel);
  _wait_for_next();
}

// ---- Entries ----

void MenuShowcase::_add_panel() {
  // A copy of its own, because _place writes the upper padding into this style. Without copy()
  // that could reach other panels with the same style.
  _frame =
      PanelArt::style("panel", PanelArt::look_for(UITheme::ACCENT), "normal", TouchKit::scaled(HALL_MARGIN))->copy();
  _panel = &add<Panel>(_frame);
  _panel->name = "MenuSidePanel";
  _panel->on_draw.connect([this](Canvas& canvas) {
    const Vec2 size = _panel->size();
    CardGround::draw_in_frame(canvas, size, Color::hex("27343f"), Color::hex("060a18"),
                              Color::hex("9fc4d8").with_alpha(0.09f));
    draw_nib(canvas, {size.x / 2, size.y - 4}, std::min(size.x, size.y) * 0.62f,
             Color::hex("c8dce8").with_alpha(0.09f));
  });
  auto& column = _panel->add<Column>(TouchKit::scaled_whole(12));
  column.set_align(Align::center);
  Button& play = *_menu.play_button;
  MenuLayouts::adopt(play, column);
  light_up(play);
  column.add<Spacer>(Vec2(0, TouchKit::scaled(10)));
  auto& grid = column.add<Grid>(2, TouchKit::scaled(8), TouchKit::scaled(10));
  // The order in which focus moves: Play first, then the others as the menu lists them, although
  // they stand in two columns.
  FocusGrid::Items ring = {&play};
  for (Button* entry : _menu.entries()) {
    if (entry == &play) continue;
    MenuLayouts::adopt(*entry, grid);
    entry->expand(true, false);
    ring.push_back(entry);
  }
  FocusGrid::column(ring);
  _size_entries(1);
}

// The factor stretches height and text but not width. With 1.6 an entry of 160 x 54 becomes 160 x
// 86.4, and its text grows from 19 to 30.4.
void MenuShowcase::_size_entries(float factor) {
  for (Button* entry : _menu.entries()) {
    const bool play = entry == _menu.play_button;
    MenuLayouts::style_entry(*entry, (play ? PLAY_SIZE : ENTRY_SIZE) * Vec2(1, factor), (play ? 30 : 19) * factor,
                             play ? UITheme::BUTTON_PRIMARY : UITheme::BUTTON_GHOST);
    entry->fit(Fit::fill, Fit::center);
    if (!play) entry->override_color("font_color", UITheme::TEXT);
  }
}

// ---- Cards ----

void MenuShowcase::_add_stage() {
  _stage = &add<Control>();
  _stage->name = "MenuShowcase";
  _stage->pointer = Pointer::ignore;
  _before = &_stage->add<DisplayCase>(false);
  _after = &_stage->add<DisplayCase>(false);
  _case = &_stage->add<DisplayCase>(true);
  _caption = &_stage->adopt(UITheme::text_label(tr("menu.layout_active_deck_s", MenuDeckView::active_deck().name),
                                                TouchKit::scaled_whole(22), UITheme::ACCENT, 700));
  _caption->name = "MenuShowcaseCaption";
  _caption->pointer = Pointer::ignore;
  _caption->set_layer(ABOVE_CARDS);  // the lower tip of a raised card ends behind the caption's plate
  _caption->set_align(Align::center, Align::center);
  _caption->set_clip_text(true);
  _caption->set_mark(TouchHub::FONT_SCALED, true);
  auto& plate = _caption->add<Control>();
  plate.pointer = Pointer::ignore;
  // The plate is a child of the label and would otherwise cover the text. Its drawing callback may
  // hold a reference to it, as the callback belongs to the plate itself.
  plate.behind_parent = true;
  plate.cover();
  plate.on_draw.connect([&plate](Canvas& canvas) { draw_plate(canvas, {{}, plate.size()}); });
}

// Wraps around at both ends: of 8 cards, -1 gives (-1 + 8) % 8 = 7, and 8 gives 0. The index must
// not be below -count, and there must be at least one card, else the remainder divides by zero.
CardRef MenuShowcase::_card(int index) const {
  const int count = static_cast<int>(_cards.size());
  return _cards[static_cast<size_t>((index + count) % count)];
}

std::unique_ptr<CardView> MenuShowcase::_view_of(CardRef card) const {
  return MenuLayouts::card_of(_menu, card, false);
}

// Puts a card into the lit case and prepares the one after it. The waiting view was made for
// _index + 1, so once _next is set a caller must pass just that index; with another one the view
// would not match the card given to show_card.
void MenuShowcase::_show(int index) {
  const int count = static_cast<int>(_cards.size());
  for (DisplayCase* neighbour : {_before, _after}) neighbour->set_visible(count > 1);
  if (count == 0) return;
  _index = index % count;
  std::unique_ptr<CardView> shown;
  // detach() hands over the ownership of the view, which goes on into show_card. _next still
  // points to it until a new view is put there below. With a single card _next is never set, and
  // the view is built on the spot.
  if (_next) shown.reset(static_cast<CardView*>(_next->detach().release()));
  if (!shown) shown = _view_of(_card(_index));
  shown->set_position({});
  _case->show_card(_card(_index), std::move(shown));
  _case->set_studs(count, _index);
  if (count == 1) return;
  // Child 0 is drawn first and so lies behind the visible card.
  _next = &_case->holder->adopt(_view_of(_card(_index + 1)), 0);
  _tuck_next();
  // With two cards both neighbours show the same one: at index 0, _card(-1) and _card(1) are both
  // card 1.
  for (const auto& [neighbour, card] : {std::pair(_before, _card(_index - 1)), std::pair(_after, _card(_index + 1))}) {
    auto view = pictured_card(card);
    view->set_pointer_below(Pointer::ignore);
    ink_card(*view);
    tint_inks(*view, MOONLIGHT);
    neighbour->show_card(card, std::move(view));
  }
}

// Centres the waiting card at 80 % of the holder's size, so that no edge looks out. In a holder of
// 200 x 300 it takes 160 x 240 at (20, 30). The pivot must be the upper left corner for this
// position to be right. It depends on the holder's size, so _place_stage calls it again.
void MenuShowcase::_tuck_next() {
  constexpr float TUCKED = 0.8f;  // of the size of the card before it
  if (!_next) return;
  const Vec2 room = _case->holder->size(), scale = room / CardView::SIZE * TUCKED;
  _next->set_pivot({});
  _next->set_scale(scale);
  _next->set_position(room * (1 - TUCKED) / 2);
}

void MenuShowcase::_wait_for_next() {
  if (_cards.size() < 2 || !Fx::motion_on()) return;
  after(SHOWCASE_SECONDS, [this] {
    if (!_case->hovered()) _change();  // else the player is reading the card
    _wait_for_next();
  });
}

// The light goes out, and comes back on the next card.
void MenuShowcase::_change() {
  // The cards are exchanged between the two fades, when the case is darkest. Without tweens they
  // change at once.
  if (!Fx::tweens_on()) return _show(_index + 1);
  Control& inside = *_case->inside;
  tween(inside)
      .to(OUT_TIME, tint_of(inside), DARK)
      .call([this] { _show(_index + 1); })
      .to(BACK_TIME, tint_of(inside), Color(1, 1, 1));
}

// ---- Placing ----

void MenuShowcase::_place() {
  const Vec2 area = MenuLayouts::apply_zoom(_menu, *this, false);
  const float zoom = scale().x;
  const bool portrait = area.y > area.x, phone = TouchKit::is_phone();
  // With scaled() changing nothing, a window 1280 wide gives a panel of 384, one of 1920 is held
  // at 420 and one of 900 at 300.
  const float width = portrait ? area.x : std::clamp(area.x * 0.3f, TouchKit::scaled(300), TouchKit::scaled(420));
  _place_title(zoom, width);
  _size_entries(!portrait ? 1 : phone ? PHONE_ENTRIES : TALL_ENTRIES);  // tall windows leave the panel room to spare
  // Beside the stage the panel reaches up behind the title, so its entries must begin below the
  // heading. This and the size of the entries must be set before minimum_height is asked, which
  // depends on both.
  _frame->content.top = portrait ? TouchKit::scaled(HALL_MARGIN) : heading();
  _frame->changed();
  // On a phone the panel gets the height it needs, elsewhere half the window. Of 1200 the upper
  // 600 remain, and with a heading of 232 the stage is 368 high.
  const float low = phone ? _panel->minimum_height(area.x) : area.y / 2,
              high = area.y - low;  // heights of the panel and of the stage above it
  _panel->set_rect(portrait ? Rect(0, high, area.x, low) : Rect(0, 0, width, area.y));
  _stage->set_rect(portrait ? Rect(0, heading(), area.x, high - heading()) : Rect(width, 0, area.x - width, area.y));
  _place_stage();
  // The news belong to the menu, which isn't zoomed, so the stage's rectangle is converted to its
  // units.
  MenuLayouts::place_news(_menu, {_stage->position() * zoom, _stage->size() * zoom}, zoom);
}

void MenuShowcase::_place_title(float zoom, float width) {
  float top = title_top() * zoom;
  for (const auto& [part, height] : {std::pair(static_cast<Control*>(_menu.title), TITLE_HEIGHT),
                                     std::pair(static_cast<Control*>(_menu.subtitle), HALL_SUBTITLE_HEIGHT)}) {
    part->set_anchors(0, 0, 0, 0);
    part->set_pivot({});
    part->set_scale({zoom, zoom});
    // Title and subtitle also lie outside the zoomed look. The offsets hold the height before
    // scaling, while the next top moves on by the scaled one: at zoom 0.5, a top of 64 and a
    // height of 120 become 32, and the subtitle begins at 92.
    part->set_offsets(0, top, width, top + TouchKit::scaled(height));
    top += TouchKit::scaled(height) * zoom;
  }
  _menu.subtitle->override_font_size("font_size", TouchKit::scaled_whole(20));
}

// The lit case is as large as its card needs, if there is room. The dark cases beside it are hidden where they don't
// fit.
void MenuShowcase::_place_stage() {
  constexpr float WIDE_SHARE = 0.62f, TALL_SHARE = 0.82f, LEAST = 0.5f, MOST = 2.6f, ASIDE = 545, ASLEEP_FOOT = 96;
  const Vec2 stage = _stage->size();
  // Beside the panel the stage is as high as the whole look; above it, it is shorter.
  const bool portrait = stage.y < size().y;
  const float room = stage.y - CAPTION_ROOM, wanted = portrait ? room * TALL_SHARE : size().y * WIDE_SHARE;
  // The limit from the room comes last and may go below LEAST: the lit case has to fit with 16 to
  // spare.
  const float scale = std::min(std::clamp(wanted / CardView::SIZE.y, LEAST, MOST),
                               DisplayCase::CARD_SCALE * (room - 16) / DisplayCase::LIT_SIZE.y);
  const float unit = scale / DisplayCase::CARD_SCALE, card = CardView::SIZE.y * scale;
  // Centres the card in the room, unless the case would then stand out at the top. For room 600
  // and card 400 the middle gives 500, but a case 560 high needs 568. The last 7 units are taken
  // off again for the caption.
  const float foot = std::max((room + card) / 2, DisplayCase::LIT_SIZE.y * unit + 8) + 7 * unit;
  _case->place({stage.x / 2, foot}, unit);
  _tuck_next();
  for (const auto& [neighbour, side] : {std::pair(_before, -1.0f), std::pair(_after, 1.0f)}) {
    // With a stage 1000 wide and unit 0.8 the dark cases have their middles at 64 and 936. One is
    // shown if half its width and a margin of 14 fit between there and the edge.
    const float x = stage.x / 2 + ASIDE * side * unit, reach = DisplayCase::ASLEEP_SIZE.x * unit / 2 + 14;
    neighbour->place({x, foot - ASLEEP_FOOT * unit}, unit);
    neighbour->set_visible(_cards.size() > 1 && x - reach > 0 && x + reach < stage.x);
  }
  const float text = _caption->theme_font()->measure(_caption->text(), _caption->theme_font_size()).x;
  // A long deck name is cut off by the label's clipping once the plate is as wide as the lit case.
  // Gap and height make 46, which fits into the 60 kept free below the room.
  const float plate = std::min(text + 200 * unit, DisplayCase::LIT_SIZE.x * unit);
  _caption->set_rect({(stage.x - plate) / 2, foot - 7 * unit + CAPTION_GAP, plate, CAPTION_HEIGHT});
}

}  // namespace qm
