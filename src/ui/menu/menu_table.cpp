/*
 * Builds a menu look like a table: the entries are six-sided stones around Play, with a logo, the
 * player's profile, a hand of cards and the loadout about them. The constructor moves the menu's
 * buttons into the look and links them for focus. _place then shares out the window and calls
 * _place_stones and place_hand, which also tell the cloth what to draw beneath. _tiles and the
 * result of places() run in the same order; positions, presses and focus links all rely on this.
 */
#include "ui/menu/menu_table.h"

#include <algorithm>
#include <cmath>

#include "core/i18n.h"
#include "core/player/economy.h"
#include "scene/tween.h"
#include "ui/cards/card_holder.h"
#include "ui/choices/menu_badges.h"
#include "ui/detail/card_eyes.h"
#include "ui/menu/hex_stone.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_deck_view.h"
#include "ui/menu/menu_hall.h"
#include "ui/menu/menu_layouts.h"
#include "ui/menu/menu_loadout.h"
#include "ui/menu/table_cloth.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float EDGE = 24;
constexpr std::string_view TEXT_MARK = "table_text";  // an entry's text before it was split

// The light over the stones
class Shine : public Control {
 public:
  Shine() {
    name = "TableShine";
    // The light lies above the stones and would otherwise take their presses.
    pointer = Pointer::ignore;
  }
  void draw(Canvas& canvas) override { TableCloth::draw_light(canvas, size() / 2, size().x / 2, 0.23f, Blend::add); }
};

}  // namespace

// ---- Building ----

MenuTable::MenuTable(MainMenu& menu) : MenuLook(menu) {
  // The logo stands in for title and subtitle.
  menu.title->hide();
  menu.subtitle->hide();
  menu.shows_footer = false;
  MenuHall::add_to(menu, "cloth");
  _cloth = &add<TableCloth>();
  _logo = &adopt(UITheme::logo_view());
  _logo->name = "TableLogo";
  _add_profile();
  _hand = MenuLayouts::add_fan(menu, *this);
  _add_entries();
  // Needs the tiles, the loadout and the quit button, which _add_entries sets.
  _link_focus();
}

void MenuTable::ready() {
  MenuLook::ready();
  _follow(*_profile);
  _follow(*_loadout);
  for (size_t i = 0; i < _tiles.size(); ++i) {
    // The cloth knows a stone by its index in the list that _place_stones gives to show_stones, so
    // _tiles must keep its order from here on.
    _tiles[i]->on_down.connect([this, i] { _cloth->press(i, true); });
    _tiles[i]->on_up.connect([this, i] { _cloth->press(i, false); });
  }
  // Darkened just if there are flights; _opens brings both lights back to full.
  if (Fx::flights_on())
    for (Control* light : {_cloth->glow, _shine}) light->set_alpha(0);
}

// Play lights up, then its light pulses, so faintly that a few steps look as smooth as a change in every frame.
void MenuTable::_opens() {
  constexpr double TIME = 0.3, BREATH = 4;
  constexpr float STEPS = 24, DEPTH = 0.26f;  // 6 % of all the light there
  tween(*_cloth->glow).to(TIME, alpha_of(*_cloth->glow), 1.0f);
  const auto breathe = [this](float step) {
    // The alpha is 1 at step 0, 0.87 at step 6 and 0.74 at step 12. Step 24 equals step 0, so the
    // loop has no jump. At 24 steps in 4 seconds the light changes six times a second.
    _shine->set_alpha(1 - DEPTH / 2 * (1 - std::cos(2 * PI * std::floor(step) / STEPS)));
  };
  // The pulse starts after the fade has ended, since both write the same alpha.
  tween(*_shine).to(TIME, alpha_of(*_shine), 1.0f).call([this, breathe] {
    tween(*_shine).each(BREATH, 0, STEPS, breathe).loops();
  });
}

void MenuTable::_add_profile() {
  const ActiveDeck deck = MenuDeckView::active_deck();
  _profile = &add<Panel>(PanelArt::style("panel", "steel", "normal", {16, 12, 16, 12}));
  _profile->name = "TableProfile";
  if (const CardRef card = Characters::card(deck.loadout.character); !card->empty()) {
    // The negative sides let the picture reach into the panel's padding: 8 of 12 and 12 of 16, so
    // that 4 remain.
    auto& strip = _profile->add<Margin>(Sides(0, -8, -12, -8));
    strip.pointer = Pointer::ignore;
    auto& eyes = strip.add<CardEyes>(card);
    // Loading waits for the next frame, so that it doesn't hold up the building of the menu.
    eyes.next_frame_call([&eyes] { eyes.load(); });
  }
  auto& lines = _profile->add<Column>(8.0f);
  const auto add_line = [&](const char* name, std::string text, float size, Color color) -> Label& {
    Label& label =
        lines.adopt(UITheme::text_label(std::move(text), TouchKit::readable(TouchKit::scaled_whole(size)), color, 600));
    label.name = name;
    label.set_mark(TouchHub::FONT_SCALED, true);
    label.set_clip_text(true);
    label.override_color("outline_color", {0, 0, 0, 0.75f});
    label.override_number("outline_size", 4);
    return label;
  };
  _level = &add_line("TableLevel", "", 22, UITheme::ACCENT);
  _wallet = &add_line("TableWallet", "", 19, UITheme::TEXT);
  add_line("TableDeck", tr("menu.layout_active_deck_s", deck.name), 17, UITheme::MUTED);
  // Fills the two labels left empty above, so it must come after them. Later calls come from the
  // listener.
  _tell_player();
  _account = Economy::listen([this] { _tell_player(); });
}

void MenuTable::_tell_player() {
  _level->set_text(tr("header.level_n", Economy::level()));
  _level->set_visible(Economy::limited());
  _wallet->set_text(tr("collection.gold_n", Economy::gold()) + "   " + tr("collection.dust_n", Economy::dust()));
}

void MenuTable::_add_entries() {
  _honeycomb = &add<Control>();
  _honeycomb->name = "TableHoneycomb";
  _honeycomb->pointer = Pointer::ignore;
  for (Button* entry : _menu.entries()) {
    if (entry == _menu.play_button) continue;
    const bool quits = entry->name == "QuitButton";
    // The quit button is told by its node name. It goes into the look itself, not among the
    // stones, and _link_focus and _place treat it apart. The cast gives both branches the type
    // Node&.
    MenuLayouts::adopt(*entry, quits ? static_cast<Node&>(*this) : *_honeycomb);
    quits ? void(_quit = entry) : _tiles.push_back(entry);
  }
  if (_quit) MenuLayouts::style_entry(*_quit, {150, 48}, 18, UITheme::BUTTON_GHOST);
  _shine = &_honeycomb->add<Shine>();
  MenuLayouts::adopt(*_menu.play_button, *_honeycomb);  // added after the shine, which lights only the other stones
  _strip = &add<Row>();
  _strip->name = "TableLoadout";
  _strip->pointer = Pointer::ignore;
  _loadout = &MenuLoadout::add_to(_menu, *_strip, [this] { _menu.open_screen("scenes/deck_editor"); });
  _loadout->expand(true, false);
}

// Left and right go around the ring, up and down to Play. The two lowest stones lead to the controls at the foot of the
// screen.
void MenuTable::_link_focus() {
  Button& play = *_menu.play_button;
  FocusGrid::row({_tiles.begin(), _tiles.end()});
  for (Button* tile : _tiles)
    for (const Edge side : {Edge::top, Edge::bottom}) FocusGrid::link(*tile, side, play);
  if (_tiles.empty()) return;
  FocusGrid::link(play, Edge::top, *_tiles.front());
  FocusGrid::link(play, Edge::bottom, *_tiles.back());
  const std::vector<Vec2> around = places(_tiles.size());
  Button *lower_right = nullptr, *lower_left = nullptr;
  for (size_t i = 0; i < _tiles.size(); ++i) {  // clockwise: the lower row runs from right to left
    // A positive y is below Play. The first such stone is the rightmost, the last one the
    // leftmost. With four tiles these are numbers 2 and 3; with two tiles both pointers name the
    // same stone, and with one there is none.
    if (around[i].y <= 0) continue;
    if (!lower_right) lower_right = _tiles[i];
    lower_left = _tiles[i];
  }
  if (!lower_left) return;
  Button& loadout = *_loadout->modules_button;
  FocusGrid::link(*lower_left, Edge::bottom, loadout);
  for (Button* button : {_loadout->character_button, _loadout->reprisal_button, &loadout})
    FocusGrid::link(*button, Edge::top, *lower_left);
  if (!_quit) return;
  FocusGrid::link(*lower_right, Edge::bottom, *_quit);
  FocusGrid::link(*_quit, Edge::top, *lower_right);
}

// ---- Stones ----

Polygon MenuTable::hex_points(Vec2 center, float radius) {
  Polygon points;
  // Starts at the top and goes on by 60 degrees, so the stone stands on a corner. It is SQRT3 *
  // radius wide and 2 * radius high, the size style_tile gives the button.
  for (int i = 0; i < 6; ++i) points.push_back(center + Vec2(0, -radius).rotated(static_cast<float>(i) * PI / 3));
  return points;
}

// Middles of the stones around Play at (0, 0), in radii. Neighbours in a row are SQRT3 apart, rows
// 1.5, both times GAP. The first six close the ring; more go outwards in the same three rows, so
// that the honeycomb grows in width but not in height. A count of zero gives an empty list.
std::vector<Vec2> MenuTable::places(size_t count) {
  std::vector<Vec2> places;
  for (float out = 0; places.size() < count; ++out)
    for (const Vec2 place : {Vec2(-out - 0.5f, -1), Vec2(-out - 0.5f, 1), Vec2(out + 0.5f, -1), Vec2(out + 0.5f, 1),
                             Vec2(-out - 1, 0), Vec2(out + 1, 0)})
      if (places.size() < count) places.push_back(place * Vec2(SQRT3, 1.5f) * GAP);
  // By angle, from just after the left and clockwise on the screen. Six stones come as upper left,
  // upper right, right, lower right, lower left, left.
  std::sort(places.begin(), places.end(), [](Vec2 a, Vec2 b) { return std::atan2(a.y, a.x) < std::atan2(b.y, b.x); });
  return places;
}

// Runs again with each _place, so it must bear repeating: the text and the art are made once and
// then found again.
void MenuTable::style_tile(Button& button, bool primary, float radius, float font_size, Vec2 lamp) {
  constexpr float TEXT_BELOW = 0.55f;
  if (auto* stone = dynamic_cast<MenuHexButton*>(&button)) stone->six_sided = true;
  UIMotion::attach(button);
  const auto frame = std::make_shared<EmptyStyle>();
  // The padding pushes the text into the lower part, by 55 for a radius of 100. All states share
  // the one frame, so the text doesn't move when the state changes.
  frame->content = {0, TEXT_BELOW * radius, 0, 0};
  for (const char* state : {"normal", "hover", "pressed", "hover_pressed", "disabled", "focus"})
    button.override_style(state, frame);
  for (const char* color :
       {"font_color", "font_hover_color", "font_pressed_color", "font_hover_pressed_color", "font_focus_color"})
    button.override_color(color, primary ? Color(0.12f, 0.08f, 0.02f) : Color(0.93f, 0.95f, 1));
  button.override_color("outline_color", {0, 0, 0, 0.7f});
  button.override_number("outline_size", primary ? 0 : 4);
  button.override_font("font", GlyphFonts::display_font(GlyphFonts::TITLE_WEIGHT));
  button.override_font_size("font_size", font_size);
  button.set_mark(TouchHub::FONT_SCALED, true);
  // In shares of the button's box: the edge runs from the corner (0.5, 0) to the corner (1, 0.25).
  button.set_mark(MenuBadges::PLACE, Vec2(0.75f, 0.125f));  // the middle of its upper right edge
  // The text is kept before the first split. Otherwise the next call would split a text that
  // already has two lines.
  if (!button.has_mark(TEXT_MARK)) button.set_mark(TEXT_MARK, button.text());
  button.set_text(MenuLayouts::two_lines(button.mark<std::string>(TEXT_MARK)));
  const Vec2 size(SQRT3 * radius, 2 * radius);
  button.set_minimum(size);
  // Set at once, because _place_stones reads the size right after this call to centre the stone.
  button.set_size(size);
  auto* art = button.child_as<HexArt>(HexArt::NAME);
  if (!art) art = &button.add<HexArt>(button);
  art->light(primary, lamp);
}

// ---- Placing ----

void MenuTable::_place() {
  constexpr float LOADOUT_FOOT = 38;  // the hints for keys appear below it
  constexpr float BESIDE_QUIT = 170, LOGO_TOP = 52, ABOVE_LOADOUT = 28;
  constexpr float PHONE_FOOT = 16, PHONE_TOP = 20, PHONE_LOGO = 0.14f;
  const Vec2 area = MenuLayouts::apply_phone_zoom(_menu, *this);
  const bool tall = area.y > area.x, phone = tall && TouchKit::is_phone();
  const float wide = area.x - 2 * EDGE, left = tall ? wide : std::clamp(0.4f * area.x, 300.0f, 960.0f);
  Control& strip = *_strip;
  _loadout->set_align(tall ? Align::begin : Align::center);
  // The quit button is 150 wide, and 20 more keep it apart from the loadout.
  const float strip_width = wide - (_quit ? BESIDE_QUIT : 0), strip_height = strip.minimum_height(strip_width);
  strip.set_rect({EDGE, area.y - strip_height - (phone ? PHONE_FOOT : LOADOUT_FOOT), strip_width, strip_height});
  const float bottom = strip.position().y - 8;

  const float zoom = scale().x;
  // place_news works in the menu's units, so the zoom is multiplied in on the way there and
  // divided out of the height that comes back. That height decides on the logo and its top, so
  // this must come first.
  const float news = MenuLayouts::place_news(_menu, {EDGE * zoom, 0, left * zoom, 0}, zoom) / zoom;
  const bool low = TouchKit::is_phone() && !tall;
  _logo->set_visible(!low || news == 0);  // there is no room for both
  const float top = std::max(phone ? PHONE_TOP : TouchKit::scaled(LOGO_TOP), low ? 0 : news);
  // Set even if the logo is hidden, as the profile hangs below its rectangle. Off the phone a
  // bottom of 800 gives a height of 192.
  _logo->set_rect({EDGE, top, left, std::clamp((phone ? PHONE_LOGO : 0.24f) * bottom, 60.0f, 280.0f)});
  _profile->set_rect({EDGE, _logo->rect().bottom() + 6, left, _profile->minimum_height(left)});
  const float below = _profile->rect().bottom() + 4;
  if (_quit) _quit->set_rect({area - _quit->minimum_size() - Vec2(EDGE, TouchKit::scaled(36)), _quit->minimum_size()});

  if (!tall) {
    // In a window 1600 wide the left column is 640 wide. The stones begin at 688 and are 888 wide,
    // so they end at 1576, one EDGE before the right side.
    _place_stones({left + 2 * EDGE, 10, area.x - left - 3 * EDGE, bottom - 10});
    return place_hand({EDGE, below, left, bottom - below});
  }
  // With wide 700 and 1000 free the stones get min(679, 680) = 679, and the hand 1000 - 679 - 28 =
  // 293.
  const float height = std::min(0.97f * wide, 0.68f * (bottom - below));
  _place_stones({EDGE, below, wide, height});
  place_hand({EDGE, below + height, wide, bottom - below - height - ABOVE_LOADOUT});
}

void MenuTable::_place_stones(const Rect& room) {
  constexpr float STONE = 1.83f;  // width of a stone and the free space beside it, in radii
  // The class name is needed: the variable called places hides the function in its own
  // initialiser.
  const std::vector<Vec2> places = MenuTable::places(_tiles.size());
  float left = 0, right = 0;
  for (const Vec2 place : places) left = std::min(left, place.x), right = std::max(right, place.x);
  // The smaller limit wins. In height, three rows take 3 radii times GAP between the outer middles
  // and one more radius at either end.
  const float radius = std::min(room.size.y / 5.3f, room.size.x / (right - left + STONE));
  const auto text_size = [&](float share, float least, float most) {
    return TouchKit::readable(TouchKit::scaled_whole(std::clamp(share * radius, least, most)));
  };
  const auto put = [](Button& tile, Vec2 middle) {  // on whole pixels: its picture stays sharp
    const Vec2 at = middle - tile.size() / 2;
    tile.set_position({std::round(at.x), std::round(at.y)});
  };
  // The honeycomb covers the whole look, so the coordinates of the room hold inside it too.
  _honeycomb->cover();
  // Centres the group rather than Play. If the stones reach 1.8 radii to the left and 0.8 to the
  // right, Play moves half a radius to the right.
  const Vec2 play = room.center() - Vec2((left + right) / 2 * radius, 0);
  style_tile(*_menu.play_button, true, radius, text_size(0.26f, 16, 30));
  put(*_menu.play_button, play);
  std::vector<Vec2> around;
  for (size_t i = 0; i < _tiles.size(); ++i) {
    const Vec2 away = places[i] * radius;
    // The lamp is given as the way from this stone back to Play.
    style_tile(*_tiles[i], false, radius, text_size(0.2f, 13, 24), -away);
    put(*_tiles[i], play + away);
    around.push_back(play + away);
  }
  _cloth->show_stones(play, radius, around);
  _shine->set_rect({play - Vec2(radius, radius) * 1.8f, Vec2(radius, radius) * 3.6f});
}

// The place on the cloth has room for a whole hand. The cards don't overlap, so that every name and number is readable.
void MenuTable::place_hand(const Rect& band) {
  constexpr float APART = 10, TURN = 5 * PI / 180, TURNS_AT = 0.78f, SINKS = 0.057f;
  constexpr float HALF_PLACE = 2.77f, PLACE_HEIGHT = 1.39f, BOW = 0.136f;  // in card widths, card heights, half widths
  constexpr float SHAPE = CardGeometry::CARD_SIZE.y / CardGeometry::CARD_SIZE.x;
  // The width of a card as far as the band's width allows it: a band of 558 gives 554 / 5.54 =
  // 100. The height allows for the bow too, which is 0.136 * 2.77 card widths. The smaller one
  // counts, but a card is at least 20 wide.
  const float by_width = (band.size.x - 4) / (2 * HALF_PLACE);
  const float by_height = (band.size.y - 4) / (PLACE_HEIGHT * SHAPE + BOW * HALF_PLACE);
  const Vec2 card = Vec2(1, SHAPE) * std::max(std::min(by_width, by_height), 20.0f);
  const Vec2 half(card.x * HALF_PLACE, card.y * PLACE_HEIGHT / 2);
  const float bow = half.x * BOW;
  // Centred in the band, but moved up if the bow would come nearer than 2 to its lower end.
  const Vec2 middle(band.center().x, std::min(band.center().y, band.bottom() - 2 - bow - half.y));
  _cloth->show_place(middle, half, bow);
  for (size_t i = 0; i < _hand.size(); ++i) {
    // Counted from the middle of the hand: five cards have -2 to 2. The outer ones are turned by
    // 10 degrees and sink by 0.114 of a card's height.
    const float offset = static_cast<float>(i) - static_cast<float>(_hand.size() - 1) / 2;
    // Each card must have a CardHolder as its parent; with another type this cast throws.
    auto& holder = dynamic_cast<CardHolder&>(*_hand[i]->parent());
    holder.set_card_scale(card.x / CardGeometry::CARD_SIZE.x);
    const Vec2 at = middle + Vec2(offset * (card.x + APART), std::abs(offset) * SINKS * card.y);
    holder.set_rect({at - card / 2, card});
    holder.set_pivot({card.x / 2, card.y * TURNS_AT});
    holder.set_rotation(offset * TURN);
  }
}

}  // namespace qm
