/*
 * Lays the menu's entries out as a hand of cards on a table, with a fan of cards and a star wheel
 * above. _place() works from the bottom up: the hand's size and top decide where the table begins,
 * and the fan gets what is left below the title. Pointer and focus changes all end in
 * _check_raised(), which compares each entry with its wanted state and moves only those that
 * differ. The candles are painted by code over the hall's picture, so their coordinates are the
 * picture's own, converted at each drawing.
 */
#include "ui/menu/menu_cards.h"

#include <algorithm>
#include <cmath>

#include "core/catalogue/characters.h"
#include "scene/tween.h"
#include "ui/cards/card_view.h"
#include "ui/menu/entry_card.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_hall.h"
#include "ui/menu/menu_layouts.h"
#include "ui/menu/star_wheel.h"
#include "ui/scenery/card_ground.h"
#include "ui/scenery/flame.h"
#include "ui/scenery/lamp.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// For each place away from the middle a card turns 5 degrees, given in radians. It sinks by 6
// times the square of that distance, so two places out means 10 degrees and 24 lower.
constexpr float TURN = 5 * 3.14159265f / 180, SINKS = 6, PLAY_SCALE = 1.12f, LIFT = 36;
constexpr float APART = 0.9f, LINE_GAP = 34, FAN_GAP = 16;
// The first two are the room kept free beside the hand, both sides together. TABLE_AT is a share
// of the width: 6% on each side leaves the table 88%.
constexpr float SIDES = 160, PHONE_SIDES = 84, FOOT = 64, TABLE_FOOT = 56, TABLE_EDGE = 40, TABLE_AT = 0.06f;
constexpr double RISE_TIME = 0.18;
constexpr int RAISED_LAYER = 5;

constexpr std::pair<std::string_view, std::string_view> PICTURES[] = {
    {"ProfileButton", "Mirror Phantom"}, {"DeckEditorButton", "Close Ranks"}, {"GlossaryButton", "Arcane Archivist"},
    {"PlayButton", "Trial by Steel"},    {"ShopButton", "Harbor Broker"},     {"MissionsButton", "Rally Banner"},
    {"QuitButton", "Candle Thief"}};

// The collection's picture comes from Characters, so it is answered before the table. Entries in
// neither place, such as the developer ones, share the last card.
CardRef picture_of(std::string_view entry) {
  if (entry == "CollectionButton") return Characters::reprisal("war_chest");
  for (const auto& [name, card] : PICTURES)
    if (name == entry) return CardDB::card_named(card);
  return CardDB::card_named("Standing Orders");
}

float beside_hand(Vec2 area) { return TouchKit::is_phone() && area.y > area.x ? PHONE_SIDES : SIDES; }

}  // namespace

MenuCards::MenuCards(MainMenu& menu) : MenuLook(menu) {
  _hall = &MenuHall::add_to(menu, "reading", Color::hex("0a0620").with_alpha(0.7f));
  _wheel = &add<StarWheel>();
  _candles = &add<Control>();
  _candles->pointer = Pointer::ignore;
  _candles->on_draw.connect([this](Canvas& canvas) { _draw_candles(canvas); });
  _fan = MenuLayouts::add_fan(menu, *this);
  _add_table();
  _hand = &add<Control>();
  _hand->name = "MenuHand";
  _hand->pointer = Pointer::ignore;
  std::vector<Button*> buttons = menu.entries();
  // Play must be among the visible entries here: erase() may not be given the end of the list.
  buttons.erase(std::find(buttons.begin(), buttons.end(), menu.play_button));
  // The index has to agree with the one that _lines() works out. Of 8 entries 7 remain, so Play
  // goes to 7 / 2 = 3, and _lines() finds (8 - 1) / 2 = 3; of 7 entries it is 3 both times.
  buttons.insert(buttons.begin() + static_cast<long>(buttons.size() / 2), menu.play_button);
  _entries.reserve(buttons.size());
  for (Button* button : buttons) _add_entry(*button);
}

void MenuCards::_add_table() {
  const Vec2 margin = TouchKit::scaled_size({32, 26});
  _table =
      &add<Panel>(PanelArt::style("modal", PanelArt::look_for(UITheme::ACCENT), "normal", Sides(margin.x, margin.y)));
  _table->name = "MenuTable";
  _table->pointer = Pointer::ignore;
  _table->on_draw.connect([this](Canvas& canvas) {
    // Asks for the size at each drawing, so the ground follows the rect that _place() sets later.
    CardGround::draw_in_frame(canvas, _table->size(), Color::hex("38238c"), Color::hex("0b0624"),
                              Color::hex("b79cf0").with_alpha(0.13f));
  });
}

// ---- Entries ----

void MenuCards::_add_entry(Button& button) {
  MenuLayouts::adopt(button, *_hand);
  MenuLayouts::bare(button);
  auto& face = button.add<EntryCard>(picture_of(button.name), button.text(), &button == _menu.play_button);
  _entries.push_back({&button, &face});
  // Pointer and focus can be on the same card, so leaving with one must not drop it while the
  // other remains. All four signals therefore run the same full check.
  for (Signal<>* change :
       {&button.on_pointer_entered, &button.on_pointer_left, &button.on_focus_gained, &button.on_focus_lost})
    change->connect(*this, [this] { _check_raised(); });
  button.on_down.connect([&face] { face.tint = {0.86f, 0.86f, 0.92f}; });
  button.on_up.connect([&face] { face.tint = {1, 1, 1}; });
}

void MenuCards::_check_raised() {
  const auto wanted = [](const Entry& entry) { return entry.button->hovered() || entry.button->has_focus(); };
  const bool none = std::none_of(_entries.begin(), _entries.end(), wanted);
  // Hovered and focused cards can be up together. As soon as one is wanted, Play drops unless it
  // is wanted itself.
  for (Entry& entry : _entries) _raise(entry, wanted(entry) || (none && entry.button == _menu.play_button));
}

// Only the drawing moves up. The card's layout rect stays under the pointer, or the card would drop again at once.
void MenuCards::_raise(Entry& entry, bool on) {
  Button& card = *entry.button;
  // Before the first placing the cards have no size. Returning without noting the state lets the
  // check at the end of _place() raise Play then.
  if (on == entry.raised || card.size().x < 1) return;
  entry.raised = on;
  entry.face->raise(on);
  // Neighbours overlap, so a raised card has to be drawn above them.
  card.set_layer(on ? RAISED_LAYER : 0);
  card.display().pivot = {0.5f, 1};
  const Vec2 lift(0, on ? -TouchKit::scaled(LIFT) : 0);
  // Cancels the card's tilt, so that it stands upright while raised: a card turned by 10 degrees
  // is drawn turned back by 10.
  const float turn = on ? -card.rotation() : 0;
  if (Fx::tweens_on())
    tween(card)
        .to(RISE_TIME, shift_of(card), lift)
        .curve(Curve::back_out)
        .with()
        .to(RISE_TIME, turn_of(card), turn)
        .curve(Curve::back_out);
  else
    shift_of(card).set(lift), turn_of(card).set(turn);
}

// The flames breathe, in steps of less than a pixel.
void MenuCards::_opens() {
  constexpr double BREATH = 3;
  constexpr float STEPS = 15;
  const auto breathe = [this](float step) {
    // Whole steps only: at 7.4 the breath is 7 / 15, about 0.47. The candles are redrawn only when
    // this changes, not at every frame. At the end it is 1, where the sine is the same as at 0, so
    // the loop doesn't jump.
    const float breath = std::floor(step) / STEPS;
    if (breath != std::exchange(_breath, breath)) _candles->redraw();
  };
  tween(*_candles).each(BREATH, 0, STEPS, breathe).loops();
  start(_prepare_colors());
}

// Composes the colored faces one by one after the opening, so that the first raise doesn't have to wait for its face.
Task<> MenuCards::_prepare_colors() {
  constexpr double ALL_THERE = 0.8, APART = 0.05;
  co_await seconds(ALL_THERE);
  for (size_t i = 0; i < _entries.size(); ++i) {
    _entries[i].face->prepare();
    // The pause spreads the work over several frames. This APART is a time and hides the file's
    // constant of that name, which is a share of a card's width.
    co_await seconds(APART);
  }
}

// ---- Placing ----

void MenuCards::_place() {
  const Vec2 area = MenuLayouts::apply_zoom(_menu, *this);
  // The hand has to be placed first, because the table, the fan and the wheel all follow from its
  // top.
  const float table_top = _place_hand(area) - TouchKit::scaled(TABLE_EDGE);
  _table->set_rect(
      {area.x * TABLE_AT, table_top, area.x * (1 - 2 * TABLE_AT), area.y - table_top - TouchKit::scaled(TABLE_FOOT)});
  const float top = MenuLayouts::title_bottom(_menu, *this);
  MenuLayouts::place_fan(_fan, area.x, top, table_top - FAN_GAP);
  // The wheel is centered on the holder of the fan's middle card. Without a fan it goes halfway
  // between title and table.
  float middle =
      _fan.empty() ? (top + table_top) / 2 : _fan[_fan.size() / 2]->parent()->as_control()->rect().center().y;
  if (_hall->tall()) middle = std::max(middle, top + StarWheel::RADIUS);  // there is room for it below the title
  _wheel->set_position(Vec2(area.x / 2, middle) - Vec2(StarWheel::RADIUS, StarWheel::RADIUS));
  _candles->set_size(area);
  _candles->redraw();
  _check_raised();
}

// The lines point into _entries, so they are good only until an entry is added. At least one entry
// is needed, or the size minus one would wrap around.
std::vector<MenuCards::Line> MenuCards::_lines(bool tall) {
  std::vector<Line> lines(tall ? 2 : 1);
  const size_t play = (_entries.size() - 1) / 2;
  // With 8 entries Play is at 3: places 2 to 4 form the first line, and 0, 1, 5, 6 and 7 the
  // second. Adding 1 to i avoids taking 1 from an unsigned zero.
  for (size_t i = 0; i < _entries.size(); ++i)
    lines[tall && (i + 1 < play || i > play + 1) ? 1 : 0].push_back(&_entries[i]);
  // Up to three entries all fit around Play. The empty second line must go, as _place_hand() sizes
  // the cards by the last one.
  if (lines.back().empty()) lines.pop_back();
  return lines;
}

float MenuCards::_place_hand(Vec2 area) {
  const std::vector<Line> lines = _lines(area.y > area.x);
  const float count = static_cast<float>(lines.back().size()), middle = (count - 1) / 2,
              room = area.x - beside_hand(area);
  Vec2 card = TouchKit::scaled_size(CARD_SIZE);
  // A single line takes the smallest of three limits: the normal size, 34% of the height, and the
  // width. For 8 cards the width must hold 0.82 * 8 + 0.5 = 7.06 cards. Two lines go by the width
  // alone, so cards may also grow: 5 in the last line span 0.9 * 4 + 1 = 4.6 cards.
  if (lines.size() == 1)
    card = card * std::min({1.0f, area.y * 0.34f / card.y, room / (card.x * (0.82f * count + 0.5f))});
  else
    card = card * (room / (card.x * (APART * (count - 1) + 1)));
  // The outermost cards sink most, and the base makes up for it. With 8 in the line they are 3.5
  // from the middle and sink 12.25 * 6 = 73.5, which puts their unturned lower edge just at the
  // foot margin.
  const float base = area.y - card.y - middle * middle * SINKS - TouchKit::scaled(FOOT);
  float top = base;
  // Goes from the last line up to the first, so that the top ends as that of the uppermost line,
  // which is returned.
  for (size_t i = lines.size(); i-- > 0; top -= i > 0 ? card.y + LINE_GAP : 0) _place_line(lines[i], card, area, top);
  _link_focus(lines);
  return top;
}

void MenuCards::_place_line(const Line& line, Vec2 card, Vec2 area, float top) {
  const float count = static_cast<float>(line.size()), middle = (count - 1) / 2;
  // Cards move closer together when 0.9 of a width doesn't fit. Eight cards limited by the width
  // get (7.06 - 1) / 7, about 0.87. The maximum avoids dividing by zero for a single card.
  const float step = std::min(card.x * APART, (area.x - beside_hand(area) - card.x) / std::max(1.0f, count - 1));
  for (size_t i = 0; i < line.size(); ++i) {
    Button& button = *line[i]->button;
    const float off = static_cast<float>(i) - middle;
    const Vec2 size = card * (&button == _menu.play_button ? PLAY_SCALE : 1.0f);
    // Play is 12% larger. Its extra height is taken off the top position, so that its lower edge
    // stays in line with the others.
    button.set_rect({{area.x / 2 + off * step - size.x / 2, top + off * off * SINKS - (size.y - card.y)}, size});
    // Cards turn around the middle of their lower edge, the same point that _raise() uses for the
    // drawing.
    button.set_pivot({size.x / 2, size.y});
    button.set_rotation(off * TURN);
    line[i]->face->paint();
  }
}

void MenuCards::_link_focus(const std::vector<Line>& lines) {
  std::vector<FocusGrid::Items> rows;
  for (const Line& line : lines) {
    // The rows are the lines as placed, so the keys move the way the cards lie.
    rows.emplace_back();
    for (const Entry* entry : line) rows.back().push_back(entry->button);
  }
  FocusGrid::grid(rows);
}

void MenuCards::_draw_candles(Canvas& canvas) const {
  struct Wicks {
    Vec2 feet[3];
    float height;
  };
  constexpr Wicks WIDE{{{80, 510}, {133, 505}, {186, 512}}, 36}, TALL{{{67, 824}, {108, 820}, {149, 826}}, 28};
  const Wicks& wicks = _hall->tall() ? TALL : WIDE;
  // The hall measures in the menu's units, while this control is drawn scaled. Dividing by its
  // scale keeps the flames on the painted wicks at any zoom.
  const float zoom = _hall->zoom() / scale().x, across = (_hall->tall() ? MenuHall::TALL : MenuHall::WIDE).x;
  for (const Vec2 foot : wicks.feet)
    for (const float x : {foot.x, across - foot.x}) {
      const Vec2 at = _hall->at({x, foot.y}) / scale().x;
      // The height swings by 4% either way. Adding x shifts the phase, so that the flames don't
      // move in step.
      const float height = wicks.height * zoom * (1 + 0.04f * std::sin(6.2831853f * _breath + x));
      // The glow is five flame heights wide, centered halfway up the flame, and drawn first so
      // that the flame lies over it.
      draw_lamp(canvas, at - Vec2(0, height / 2), Vec2(5, 5) * height, Color::hex("ffb070").with_alpha(0.3f));
      draw_flame(canvas, at, height);
    }
}

}  // namespace qm
