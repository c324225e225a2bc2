/*
 * Turns a style's name into the look that the menu shows, and holds the parts and the arithmetic
 * of placing that the looks share. The menu is built anew whenever its look changes: the switcher
 * saves the next style and then goes to the menu's scene again, and the tavern does the same when
 * the window turns. A look's root is scaled by a zoom and given the window's size divided by it,
 * so what is measured in the menu must be divided by that zoom before it is used inside the root.
 */
#include "ui/menu/menu_layouts.h"

#include <algorithm>
#include <cmath>

#include "core/i18n.h"
#include "scene/tween.h"
#include "ui/cards/card_holder.h"
#include "ui/detail/card_detail.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_cards.h"
#include "ui/menu/menu_classic.h"
#include "ui/menu/menu_deck_view.h"
#include "ui/menu/menu_hub.h"
#include "ui/menu/menu_showcase.h"
#include "ui/menu/menu_stage.h"
#include "ui/menu/menu_table.h"
#include "ui/menu/menu_tavern.h"
#include "ui/menu/menu_tavern_upright.h"
#include "ui/menu/tavern_parts.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/screen_nav.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Bounds the enlargement in very tall windows: at 1000 by 3000 the ratio of 3 is cut to 2.4.
constexpr float MOST_ZOOM = 2.4f;
constexpr float TITLE_TOP = 30, SUBTITLE_HEIGHT = 40;
constexpr float PHONE_TITLE_TOP = 12, PHONE_LOGO = 0.2f, MOST_PHONE_LOGO = 165;  // PHONE_LOGO: of the window's height

template <class Look>
std::unique_ptr<Control> make(MainMenu& menu) {
  return std::make_unique<Look>(menu);
}
// The first row is also what build() falls back on. The upright tavern has no row, since the shape
// of the window chooses it and not the player.
constexpr std::pair<std::string_view, std::unique_ptr<Control> (*)(MainMenu&)> LOOKS[] = {
    {MenuLayouts::TAVERN, make<MenuTavern>},   {MenuLayouts::STAGE, make<MenuStage>},
    {MenuLayouts::TABLE, make<MenuTable>},     {MenuLayouts::HUB, make<MenuHub>},
    {MenuLayouts::CARDS, make<MenuCards>},     {MenuLayouts::SHOWCASE, make<MenuShowcase>},
    {MenuLayouts::CLASSIC, make<MenuClassic>},
};

constexpr std::string_view TURNS = "menu_turns";

// When the window turns between wide and tall, rebuilds the menu as soon as no dialog covers it, unless the dialog has
// led to another screen.
Task<> turn(MainMenu* menu, Control* root, bool upright) {
  // A dialog below the root itself does not count as covering it, so it doesn't hold up the
  // rebuild.
  const auto covered = [root] {
    const Control* dialog = FocusKit::open_modal();
    return dialog && !dialog->is_below(*root);
  };
  while (covered() || ScreenNav::is_busy()) co_await next_frame();
  // The mark goes before the comparison. If the window has turned back meanwhile, nothing is
  // rebuilt, and the next turn must be able to start a new wait.
  root->remove_mark(TURNS);
  if (TavernParts::is_upright() != upright) menu->go(MainMenu::SCENE);
}

}  // namespace

// ---- The choice ----

std::string MenuLayouts::saved_style(const std::string& file) {
  return forced_style.empty() ? Settings::text(KEY, file) : forced_style;
}

void MenuLayouts::save_style(std::string_view style, const std::string& file) {
  // An unknown name is dropped, and the setting keeps its former value.
  if (contains(ALL, style)) Settings::save(KEY, std::string(style), file);
}

std::string MenuLayouts::next_style(std::string_view style) {
  // The last style and an unknown one both lead to the first: tavern is followed by table, classic
  // by stage.
  const auto* found = std::find(std::begin(ALL), std::end(ALL), style);
  return std::string(found == std::end(ALL) || found + 1 == std::end(ALL) ? ALL[0] : found[1]);
}

std::string MenuLayouts::label(std::string_view style) {
  return tr("menu.layout_" + std::string(contains(ALL, style) ? style : DEFAULT));
}

void MenuLayouts::build(std::string_view style, MainMenu& menu) {
  const auto* look =
      std::find_if(std::begin(LOOKS), std::end(LOOKS), [&](const auto& one) { return one.first == style; });
  // An unknown style, such as one from an old settings file, gets the first row, the tavern, which
  // then also gets the tavern's handling of turns below.
  if (look == std::end(LOOKS)) look = LOOKS;
  // The look takes the title's own index, which puts it before the title among the menu's
  // children.
  const int place = menu.title->index();
  const bool upright = TavernParts::is_upright();
  auto made = look->first == TAVERN && upright ? make<MenuTavernUpright>(menu) : look->second(menu);
  Control& root = menu.adopt(std::move(made), place);
  root.name = ROOT_NAME;
  // The root spans the menu, so it must let presses on its empty parts through.
  root.pointer = Pointer::ignore;
  if (look->first != TAVERN) return;
  // `upright` is the shape this look was built for. One turn can bring many resizes; the mark lets
  // only the first of them start a wait, until turn() removes it.
  menu.on_resized.connect(root, [&menu, &root, upright] {
    if (TavernParts::is_upright() == upright || root.has_mark(TURNS)) return;
    root.set_mark(TURNS, true);
    // Put off to the end of the step, so that the rebuild doesn't begin inside the resize signal.
    root.at_end_of_step([&menu, &root, upright] { root.start(turn(&menu, &root, upright)); });
  });
}

// ---- Parts ----

Button& MenuLayouts::add_switcher(MainMenu& menu, std::string_view style) {
  constexpr float MARGIN = 12;
  // The next style is worked out now and kept as a string of its own, since `style` is only a
  // view. The handler saves before it goes to the scene, because the new menu reads the saved
  // choice.
  Button& button = menu.adopt(UITheme::button(tr("menu.layout_switch_s", label(style)), UITheme::BUTTON_GHOST,
                                              [&menu, next = next_style(style)] {
                                                save_style(next);
                                                menu.go(MainMenu::SCENE);
                                              }));
  button.name = SWITCHER_NAME;
  // The size is scaled here already, and the mark records that.
  button.override_font_size("font_size", TouchKit::scaled_whole(16));
  button.set_mark(TouchHub::FONT_SCALED, true);
  button.focus_mode = FocusMode::none;
  // In the tavern the button hangs from the middle of the upper edge and grows to both sides;
  // elsewhere it sits in the corner, 12 from both edges.
  const bool middle = style == TAVERN;
  button.set_grow(middle ? Grow::both : Grow::end, Grow::end);
  button.pin({middle ? 0.5f : 0, 0}, {middle ? 0 : MARGIN, MARGIN, 0, 0});
  button.hide();
  return button;
}

// Detaching hands over ownership of the same button, so it is moved and not made again.
void MenuLayouts::adopt(Button& button, Node& parent) { parent.adopt(button.detach()); }

void MenuLayouts::style_entry(Button& button, Vec2 size, float font_size, std::string_view variant) {
  UIMotion::attach(button);
  UITheme::style_button(button, variant);
  Vec2 least = TouchKit::scaled_size(size);
  // Only the height is raised to the size a finger needs; the width stays as the look asked.
  if (TouchKit::is_touch()) least.y = std::max(least.y, TouchKit::current_min_target());
  button.set_minimum(least);
  button.override_font_size("font_size", TouchKit::readable(TouchKit::scaled_whole(font_size)));
  button.set_mark(TouchHub::FONT_SCALED, true);
  button.fit(Fit::center, Fit::center);
  if (const FontRef font = GlyphFonts::display_font(GlyphFonts::TITLE_WEIGHT);
      font && variant == UITheme::BUTTON_PRIMARY)
    button.override_font("font", font);
}

// The text stays set and is only made transparent. Clipping it keeps its length from widening the
// button, which clearing the minimum size alone would not do.
void MenuLayouts::bare(Button& button) {
  for (const char* state : {"normal", "hover", "pressed", "hover_pressed", "disabled", "focus"})
    button.override_style(state, std::make_shared<EmptyStyle>());
  for (const char* color : {"font_color", "font_hover_color", "font_pressed_color", "font_hover_pressed_color",
                            "font_focus_color", "font_disabled_color", "outline_color"})
    button.override_color(color, {0, 0, 0, 0});
  button.set_clip_text(true);
  button.set_minimum({});
  button.set_mark(TouchHub::FONT_SCALED, true);
}

Cards MenuLayouts::showcase_cards(int count) {
  Cards cards = MenuDeckView::active_deck().cards;
  // The sort is stable, so cards of equal cost keep the order of the deck.
  std::stable_sort(cards.begin(), cards.end(), [](CardRef a, CardRef b) { return a->cost > b->cost; });
  // Taking the smaller number keeps resize() from adding null cards: a deck of 3 asked for 5 gives
  // 3. A negative count would become huge here and return the whole deck.
  cards.resize(std::min(cards.size(), static_cast<size_t>(count)));
  return cards;
}

std::unique_ptr<CardView> MenuLayouts::card_of(MainMenu& menu, CardRef card, bool small) {
  auto view = pictured_card(card, small ? CardPlace::board : CardPlace::list);
  view->clicked_card.connect([&menu, card](int) { menu.card_detail->open_card_with_look(card); });
  return view;
}

std::vector<CardView*> MenuLayouts::add_fan(MainMenu& menu, Control& root) {
  auto& fan = root.add<Control>();
  fan.name = "MenuFan";
  fan.pointer = Pointer::ignore;
  std::vector<CardView*> views;
  for (const CardRef card : showcase_cards(FAN_CARDS)) {
    CardView& view = fan.add<CardHolder>(1.0f).show_card(card_of(menu, card));
    const int i = static_cast<int>(views.size());
    views.push_back(&view);
    if (!Fx::flights_on()) continue;
    // The cards drift out of step: the first takes 1.8 seconds each way and rises 8, the second
    // 2.05 seconds and 11, the third 2.3 seconds and 8. The tween moves the view's shift, while
    // place_fan() places the holder, so the two don't disturb each other.
    const double time = 1.8 + 0.25 * i;
    const float lift = -8.0f - 3.0f * static_cast<float>(i % 2);
    tween(view)
        .to(time, shift_of(view), Vec2(0, lift))
        .curve(Curve::sine_in_out)
        .to(time, shift_of(view), Vec2())
        .curve(Curve::sine_in_out)
        .loops();
  }
  return views;
}

// The cards don't overlap, so that every name and number is readable, and rotate about a point near their foot. On
// phones they are hidden when too small to tap.
void MenuLayouts::place_fan(const std::vector<CardView*>& cards, float width, float top, float bottom) {
  constexpr float FILLS = 0.72f, LEAST = 0.35f, MOST = 1.6f, APART = 1.085f, SINKS = 14, TURN = 7 * PI / 180;
  constexpr float ABOVE = 0.25f;  // share of the spare height
  constexpr Vec2 TURNS_AT{0.5f, 0.78f};
  // The band is at least 80 high, even when top and bottom meet or cross.
  const float count = static_cast<float>(cards.size()), band = std::max(80.0f, bottom - top);
  const bool phone = TouchKit::is_phone();
  // The width one card may take once the gaps are counted: 5 cards in 1280 get 1160 / 5 / 1.085,
  // about 214. The lower bound of 1 avoids a division by zero without cards.
  const float room = (width - (phone ? 56 : 120)) / std::max(1.0f, count) / APART;
  // LEAST bounds only the scale found from the height. The width has the last word and may go
  // below it, since otherwise the cards would overlap.
  const float scale = std::min(std::clamp(band * FILLS / CardView::SIZE.y, LEAST, MOST), room / CardView::SIZE.x);
  const Vec2 size = CardView::SIZE * scale;
  // `sunk` is how much lower the outermost cards stand than the middle. It counts as part of the
  // fan's height, so that they stay within the band.
  const float sunk = SINKS * scale * (count - 1) / 2, from = top + std::max(0.0f, (band - size.y - sunk) * ABOVE);
  for (size_t i = 0; i < cards.size(); ++i) {
    // Steps from the middle: five cards get -2 to 2 and so lean from -14 to 14 degrees, four get
    // -1.5 to 1.5.
    const float off = static_cast<float>(i) - (count - 1) / 2;
    // Holds only for views whose parent is a CardHolder, as add_fan() makes them.
    auto& holder = static_cast<CardHolder&>(*cards[i]->parent());
    holder.set_visible(!phone || size.x >= TouchKit::PHONE_TARGET);
    holder.set_card_scale(scale);
    holder.set_rect({{width / 2 + off * size.x * APART - size.x / 2, from + std::abs(off) * SINKS * scale}, size});
    holder.set_pivot(size * TURNS_AT);
    holder.set_rotation(off * TURN);
  }
}

std::string MenuLayouts::two_lines(const std::string& text) {
  constexpr size_t SHORT = 10;
  const std::vector<std::string> words = split(text, " ", false);
  if (words.size() < 2 || length(text) <= SHORT) return text;
  std::string best;
  int least = 0;
  // Tries each gap between words and keeps the one with the least difference in length; on a tie
  // the earlier one stays. "Play against the computer" gives differences of 16, 0 and 8, and so
  // "Play against" over "the computer".
  for (size_t cut = 1; cut < words.size(); ++cut) {
    const std::string first = join({words.begin(), words.begin() + static_cast<long>(cut)}, " "),
                      second = join({words.begin() + static_cast<long>(cut), words.end()}, " ");
    const int apart = std::abs(static_cast<int>(length(first)) - static_cast<int>(length(second)));
    if (!best.empty() && apart >= least) continue;
    best = first + "\n" + second;
    least = apart;
  }
  return best;
}

float MenuLayouts::place_news(MainMenu& menu, const Rect& place, float zoom) {
  constexpr float MARGIN = 12;
  const Vec2 needs = menu.news->minimum_size();
  menu.news->set_scale({zoom, zoom});
  // The size is given unscaled, because the scale enlarges it; only the centring and the lower
  // edge count the zoom. News 40 high at zoom 2 in a place that starts at 0 ends at 12 + 80 = 92.
  menu.news->set_rect({{place.center().x - needs.x * zoom / 2, place.top() + MARGIN}, needs});
  return needs.y > 0 ? place.top() + MARGIN + needs.y * zoom : 0;
}

// ---- Tall windows ----

float MenuLayouts::zoom_for(Vec2 area) {
  // Gives 1.78 for 1080 by 1920, and 1 for wide windows, phones and a width of 0, which would
  // otherwise be divided by.
  return area.x <= 0 || area.y <= area.x || TouchKit::is_phone() ? 1 : std::clamp(area.y / area.x, 1.0f, MOST_ZOOM);
}

Vec2 MenuLayouts::apply_zoom(MainMenu& menu, Control& root, bool with_title) {
  const float zoom = zoom_for(menu.size());
  const Vec2 area = menu.size() / zoom;
  root.set_scale({zoom, zoom});
  root.set_size(area);
  if (!with_title) return area;
  const bool phone = TouchKit::is_phone();
  const float logo = phone ? std::min(area.y * PHONE_LOGO, MOST_PHONE_LOGO) : LOGO_HEIGHT;
  // News, title and subtitle are placed in the menu's units, not the root's, which is why each is
  // given the zoom itself.
  const float news = place_news(menu, {{}, menu.size()}, zoom);
  const bool low = phone && area.x > area.y;
  menu.subtitle->set_visible(!low);
  menu.title->set_visible(!low || news == 0);  // there is no room for both
  // News pushes the title down, except on a low phone, where the title only shows without news. At
  // zoom 2 without news the title starts at 15 and the subtitle at 15 + 190 * 2 = 395.
  const float top = std::max(phone ? PHONE_TITLE_TOP : TITLE_TOP / zoom, low ? 0 : news), below = top + logo * zoom;
  const auto enlarge = [&](Control& part, float from, float height) {
    const float width = part.size().x;
    // With the pivot in the middle of the upper edge, scaling leaves `from` in place and widens
    // the part evenly.
    part.set_pivot({width / 2, 0});
    part.set_scale({zoom, zoom});
    part.set_offsets(-width / 2, from, width / 2, from + height);
  };
  enlarge(*menu.title, top, logo);
  enlarge(*menu.subtitle, below, SUBTITLE_HEIGHT);
  return area;
}

Vec2 MenuLayouts::apply_phone_zoom(MainMenu& menu, Control& root, float room) {
  constexpr float HEIGHT = 1080;
  const Vec2 window = menu.size();
  // The height is to come out as 1080 units, unless the window is so narrow that the width sets
  // the limit. At a UI scale of 1, 1080 by 1920 gets 1.78, but 600 by 1800 gets 1.33 instead of
  // 1.67.
  const float tall_zoom = std::min(window.y / HEIGHT, window.x / HEIGHT * MOST_ZOOM) / TouchKit::ui_scale();
  // A wide window with a `room` of 1.25 is scaled by 0.8, so 1920 by 1080 offers 2400 by 1350.
  // `room` must not be 0, and phones ignore it.
  const float zoom = TouchKit::is_phone() ? 1 : window.y > window.x ? tall_zoom : 1 / room;
  root.set_scale({zoom, zoom});
  root.set_size(window / zoom);
  return window / zoom;
}

float MenuLayouts::title_bottom(const MainMenu& menu, const Control& root) {
  constexpr float GAP = 8;
  const Control& last = menu.subtitle->visible() ? static_cast<const Control&>(*menu.subtitle) : *menu.title;
  // Needs the scales that apply_zoom() has set. A subtitle at 395, 40 high, at zoom 2 ends at 475
  // in the menu, which is 237.5 in the root, plus the gap.
  return (last.position().y + last.size().y * last.scale().y) / root.scale().y + GAP;
}

}  // namespace qm
