/*
 * Builds and places the tavern menu for upright screens, using the painting and entry order of the
 * wide tavern but fixed rectangles instead of flowing columns. Everything is scaled by the
 * window's width; head and logo hang from the top, while deck, plaques and the row of Play and
 * Battle are measured from the lower edge, so extra height goes to the stage between. Account news
 * rewrites only the head. Opening the list of modes hides deck, news and plaques, leaving Play and
 * Battle in reach below it.
 */
#include "ui/menu/menu_tavern_upright.h"

#include <algorithm>

#include "base/text.h"
#include "cardkit/livery.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "ui/cards/card_holder.h"
#include "ui/cards/character_avatar.h"
#include "ui/cards/life_stone.h"
#include "ui/choices/menu_badges.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/deck_curve.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_deck_view.h"
#include "ui/menu/menu_hall.h"
#include "ui/menu/menu_layouts.h"
#include "ui/menu/menu_tavern.h"
#include "ui/menu/tavern_magic.h"
#include "ui/menu/tavern_modes.h"
#include "ui/menu/tavern_parts.h"
#include "ui/scenery/ambient.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// In units of the look, whose width is FULL whatever the window.
constexpr float FULL = MenuTavernUpright::WIDTH, PAINTED = 1.14f;  // PAINTED: the painting's minimum scale
// Distances from the lower edge
constexpr float DECK_FROM = 874, PLAQUES_FROM = 538, FOOT_FROM = 146;
// These depend on each other and on the distances above. The deck ends 874 - 326 = 548 above the
// lower edge, 10 over the plaques. Three rows of two plaques end 538 - 2 * 124 - 118 = 172 above
// it, clear of Play and Battle at 146; a fourth row would run into them. Deck and right column
// both end at 1068.
constexpr Vec2 DECK{1056, 326}, PLAQUE{524, 118}, PLAQUE_STEP{532, 124}, PLAY{438, 130}, BATTLE{606, 130},
    QUIT{190, 76};
constexpr float LEFT = 12, TABLE_BELOW = 185;  // the table reaches that far behind the deck

}  // namespace

MenuTavernUpright::MenuTavernUpright(MainMenu& menu) : MenuLook(menu) {
  for (Control* hidden : {static_cast<Control*>(menu.title), static_cast<Control*>(menu.subtitle),
                          static_cast<Control*>(menu.background), static_cast<Control*>(menu.motes)})
    hidden->hide();
  // Play and Battle reach down to 16 units above the lower edge, where a footer would be in their
  // way.
  menu.shows_footer = false;
  const ActiveDeck deck = MenuDeckView::active_deck();
  _add_hall();
  _add_player(deck);
  // Needs the containers from _add_player(), and runs once by hand so that the head is filled
  // before any account news.
  _tell_player();
  _account = Economy::listen([this] { _tell_player(); });
  _add_deck(deck);
  _add_entries();
}

void MenuTavernUpright::ready() {
  MenuLook::ready();
  for (Control* part : {static_cast<Control*>(_profile), static_cast<Control*>(_menu.modes_menu)}) _follow(*part);
  if (Economy::signed_member()) start(_refresh_missions());
}

// ---- Building ----

void MenuTavernUpright::_add_hall() {
  // Stretching does no harm here: painting_in() works out a rectangle that scales both sides of
  // the painting alike.
  _hall = &add<PictureBox>(Texture::load(std::string(MenuTavern::BACKGROUND)), PictureBox::Mode::stretch);
  _hall->name = "TavernHall";
  _night = &add<ColorBox>(Livery::NIGHT);
  _shade = &TavernParts::add_shade(*this, true, true, 0.9f);
  _magic = &add<TavernMagic>();
  _logo = &adopt(UITheme::logo_view());
  _logo->name = "TavernLogo";
  for (Control* behind : {static_cast<Control*>(_hall), static_cast<Control*>(_night)})
    behind->pointer = Pointer::ignore;
}

void MenuTavernUpright::_add_player(const ActiveDeck& deck) {
  constexpr float PORTRAIT = 104;
  _profile = &TavernParts::add_panel(*this, "TavernProfile", "steel", {18, 12, 22, 12});
  auto& row = _profile->add<Row>(18.0f);
  row.add<CharacterAvatar>(PORTRAIT).show_character(deck.loadout.character).fit(Fit::fill, Fit::center);
  _player = &TavernParts::add_lines(row, 10);
  _player->expand(true, false);
  TavernParts::lead_to("ProfileButton", *_profile, _menu);
  // The purse is a panel of its own, so that _tell_player() can hide it whole; its contents go
  // into the row _wealth.
  _purse = &TavernParts::add_panel(*this, "TavernPurse", "steel", {18, 12, 18, 12});
  _wealth = &_purse->add<Row>(12.0f);
}

// Clears and rewrites name, level and purse, so repeated account news doesn't pile up lines.
// Without a limited economy it stops after the name and the purse panel is hidden.
void MenuTavernUpright::_tell_player() {
  constexpr float ICON = 44;
  _player->clear();
  _wealth->clear();
  auto& line = _player->add<Row>(12.0f);
  Label& name =
      TavernParts::add_label(line, Economy::signed_member() ? ScreenHeader::player_name() : tr("header.guest"), 38,
                             TavernParts::IVORY, 4, TavernParts::STRONG);
  name.set_clip_text(true);
  // The name takes the spare width and is clipped when too long, which keeps the level at the
  // right end of the line.
  name.expand(true, false);
  _purse->set_visible(Economy::limited());
  if (!Economy::limited()) return;
  TavernParts::add_label(line, tr("header.level_n", Economy::level()), 30, UITheme::ACCENT, 3)
      .fit(Fit::fill, Fit::center);
  _player->adopt(ProgressUI::level_bar(20));
  // Both tuples must have the same type to stand in one list, so gold and dust have to be counted
  // in the same type.
  for (const auto& [icon, amount, color] : {std::tuple{"icon_gold", Economy::gold(), Color(1, 0.82f, 0.35f)},
                                            std::tuple{"icon_dust", Economy::dust(), Color(0.55f, 0.8f, 1)}}) {
    auto& entry = _wealth->add<Row>(12.0f);
    entry.set_align(Align::center);
    entry.expand(true, false).fit(Fit::fill, Fit::center);
    entry.adopt(ScreenHeader::wallet_icon(icon)).set_minimum({ICON, ICON});
    TavernParts::add_label(entry, std::to_string(amount), 42, color, 4, TavernParts::STRONG);
  }
}

void MenuTavernUpright::_add_deck(const ActiveDeck& deck) {
  constexpr float CHARACTER = 1.2f, CARD = 0.64f, HEART = 88;
  _deck = &TavernParts::add_panel(*this, "TavernDeck", "gold", {});
  // A plain control rather than a row: the deck's parts are set at fixed places measured from its
  // corner, and must be moved by hand if DECK changes.
  auto& inside = _deck->add<Control>();
  inside.pointer = Pointer::pass;
  // Shows a card as a picture at its natural size for that scale. The handler is optional: the
  // character opens its detail, the showcase cards below have none.
  const auto show = [&](CardRef card, Vec2 at, float scale, std::function<void()> pressed = nullptr) {
    auto& holder = inside.add<CardHolder>(scale);
    holder.show_picture(card, std::move(pressed));
    holder.set_rect({at, holder.minimum_size()});
  };
  if (const CardRef card = Characters::card(deck.loadout.character); !card->empty()) {
    show(card, {52, 30}, CHARACTER, [this, card] { _menu.card_detail->open_card(card); });
    const std::vector<int> lives = Characters::lives_of(deck.loadout.character);
    int health = 0;
    // The stone shows the sum of all the character's lives: lives of 12 and 8 would read 20.
    for (const int life : lives) health += life;
    inside.add<LifeStone>(health, HEART).set_rect({{166, 212}, {HEART, HEART}});
  }
  // Each text gets a fixed rectangle and is clipped to it, so a long deck name cannot run under
  // the change button at 822: both lines end at 284 + 530 = 814.
  const auto write = [&](std::string text, float size, Color color, int weight, const Rect& place) -> Label& {
    Label& label = TavernParts::add_label(inside, std::move(text), size, color, 4, weight);
    label.set_clip_text(true);
    label.set_align(Align::begin, Align::center);
    label.set_rect(place);
    return label;
  };
  write(tr("menu.tavern_your_deck") + fill(" · %d / %d", {deck.size, DeckStore::DECK_SIZE}), 30, UITheme::ACCENT,
        TavernParts::MEDIUM, {284, 26, 530, 44});
  write(upper(deck.name), 44, TavernParts::IVORY, TavernParts::BOLD, {284, 72, 530, 56}).name = "TavernDeckName";
  Button& change = inside.adopt(UITheme::button(tr("loadout.change"), UITheme::BUTTON_SECONDARY,
                                                [this] { _menu.open_screen("scenes/deck_editor"); }));
  change.name = "TavernChange";
  change.override_font_size("font_size", 34);
  change.set_mark(TouchHub::FONT_SCALED, true);
  change.set_rect({822, 20, 216, TavernParts::PHONE_TARGET});

  auto& curve = inside.add<DeckCurve>(TavernParts::PHONE_TEXT);
  curve.set_cards(deck.copies());
  // Drops the curve's minimum size, leaving its size to the rectangle below.
  curve.set_minimum({});
  curve.set_rect({278, 140, 350, 170});
  Vec2 at{640, 146};
  for (const CardRef card : MenuLayouts::showcase_cards(4)) {
    show(card, at, CARD);
    // Each card moves the next one on by its own scaled width plus a gap of 4.
    at.x += CardView::SIZE.x * CARD + 4;
  }
}

void MenuTavernUpright::_add_entries() {
  std::vector<Button*> entries = _menu.entries();
  // Moves the entries into _plaques in the order of the wide tavern; names the menu lacks are
  // skipped. What remains in `entries` is handled by the next loop.
  for (const std::string_view name : MenuTavern::NAV_ORDER) {
    const auto found = std::find_if(entries.begin(), entries.end(), [&](Button* one) { return one->name == name; });
    if (found == entries.end()) continue;
    _plaques.push_back(*found);
    entries.erase(found);
  }
  for (Button* button : entries) {  // of the rest only Quit is shown; phones have none
    // Hidden entries are adopted too, so that none stays behind in the menu's own layout.
    MenuLayouts::adopt(*button, *this);
    button->set_visible(button->name == "QuitButton");
    if (!button->visible()) continue;
    _quit = button;
    MenuLayouts::style_entry(*button, QUIT, 30, UITheme::BUTTON_GHOST);
  }
  for (Button* button : _plaques) {
    MenuLayouts::adopt(*button, *this);
    TavernParts::dress_plaque(*button, TavernParts::line_of(button->name), false,
                              button == _menu.play_button ? PLAY : PLAQUE);
    button->set_mark(MenuBadges::SIDE, TavernParts::PHONE_BADGE);
  }
  // Made after the plaques. _place() and _make_room() use it without a check, so it has to exist
  // before either runs.
  _menu.modes_menu = &add<TavernModes>(*_menu.play_modal, *_menu.play_button, _menu);
  _menu.modes_menu->on_visibility_changed.connect(*this, [this] { _make_room(); });
  _battle = &add<BattleButton>(_menu, 52.0f, 32.0f);
}

// This look has no missions panel; the answer is only passed on to the menu.
Task<> MenuTavernUpright::_refresh_missions() {
  auto missions = Economy::refresh_missions();
  co_await missions;
  TavernParts::tell_missions(_menu);
}

// The list of modes replaces deck and plaques, so that nothing of them shows beside it.
void MenuTavernUpright::_make_room() {
  const bool open = _menu.modes_menu->visible();
  _deck->set_visible(!open);
  _menu.news->set_visible(!open);
  // Play keeps its place, since it stands in the bottom row below the list.
  for (Button* plaque : _plaques)
    if (plaque != _menu.play_button) plaque->set_visible(!open);
}

// ---- Placing ----

Rect MenuTavernUpright::painting_in(Vec2 window) {
  // Works from the window's size alone and answers in window units. The painting must reach 185
  // units below the deck's top: in a window 2340 units high the deck starts at 1466, so it grows
  // to a height of 1651, unless the minimum scale already makes it larger. Sideways it is shifted
  // until its table lies in the middle.
  const float zoom = window.x / FULL, deck = window.y / zoom - DECK_FROM;
  const Vec2 painted = MenuHall::WIDE * std::max(PAINTED, (deck + TABLE_BELOW) / MenuHall::WIDE.y);
  return {Vec2(FULL / 2 - painted.x * MenuTavern::TABLE_AT.x, 0) * zoom, painted * zoom};
}

void MenuTavernUpright::_place() {
  constexpr float HEAD = 132, HEAD_TOP = 8, PROFILE = 560, LOGO_SHARE = 0.38f, MOST_LOGO = 360;
  constexpr Vec2 MAGIC{730, 400};
  const Vec2 window = _menu.size();
  const float zoom = window.x / FULL, foot = window.y / zoom;
  set_scale({zoom, zoom});
  set_rect({{}, {FULL, foot}});

  // Painting and night reach under the insets of the device.
  const float above = TouchKit::insets.top / zoom, below = TouchKit::insets.bottom / zoom, deck = foot - DECK_FROM;
  const Rect hall = painting_in(window);
  // Back from window units to those of the look, then moved up by the upper inset.
  _hall->set_rect({hall.position / zoom - Vec2(0, above), hall.size / zoom});
  constexpr float OVERLAP = 4;  // if both ended within one row of pixels, the painting would shine through there
  _night->set_rect({0, deck + TABLE_BELOW / 2 - OVERLAP, FULL, DECK_FROM + below});
  // Runs from 185 above the deck's top edge to 92.5 below it. The night begins at 88.5, so the two
  // share the 4 units of OVERLAP and the painting fades out before the night covers it.
  _shade->set_rect({0, deck - TABLE_BELOW, FULL, 1.5f * TABLE_BELOW});

  _profile->set_rect({8, HEAD_TOP, PROFILE, HEAD});
  // Begins 12 units right of the profile and ends 8 before the right edge, mirroring the profile's
  // margin.
  _purse->set_rect({PROFILE + 20, HEAD_TOP, FULL - PROFILE - 28, HEAD});
  const float head = HEAD_TOP + HEAD, room = deck - head;
  // The logo takes 38% of the height between head and deck, up to 360. With 1326 units of room
  // that would be 504, so 360 holds.
  const float logo = std::min(room * LOGO_SHARE, MOST_LOGO);
  // Quit ends 84 units below the head; the 92 reserved here keep the logo 8 clear of it. Without
  // Quit, a twentieth of the room is left free instead.
  const float below_quit = _quit ? QUIT.y + 16 : 0;
  _logo->set_rect({70, head + std::max(room * 0.05f, below_quit), FULL - 140, logo});
  _magic->set_rect({{(FULL - MAGIC.x) / 2, deck - MAGIC.y - 74}, MAGIC});
  constexpr float UNIT = FULL / TouchKit::PHONE_SIDE;  // of phones: news and modes keep it
  // The news sit in the window, not in this look, so position and scale are multiplied by the
  // zoom.
  MenuLayouts::place_news(_menu, {0, _logo->rect().bottom() * zoom, window.x, 0}, UNIT * zoom);

  _deck->set_rect({{LEFT, deck}, DECK});
  if (_quit) _quit->set_rect({{FULL - QUIT.x - 8, head + 8}, QUIT});
  int place = 0;
  for (Button* button : _plaques) {
    if (button == _menu.play_button) continue;
    // Counts the plaques without Play, left to right and then down: number 3 gives column 1, row
    // 1, and so lies at 12 + 532 = 544 and 538 - 124 = 414 above the lower edge.
    const Vec2 at{static_cast<float>(place % 2), static_cast<float>(place / 2)};
    button->set_rect({Vec2{LEFT, foot - PLAQUES_FROM} + at * PLAQUE_STEP, PLAQUE});
    ++place;
  }
  _menu.play_button->set_rect({{LEFT, foot - FOOT_FROM}, PLAY});
  _battle->set_rect({{FULL - LEFT - BATTLE.x, foot - FOOT_FROM}, BATTLE});

  TavernModes& modes = *_menu.modes_menu;
  // The list must be fitted before its minimum size is read. It is measured in phone units, hence
  // the division by UNIT here and the factor when placing it.
  modes.fit_phone(Vec2(FULL - 2 * LEFT, foot - FOOT_FROM - LEFT - HEAD_TOP) / UNIT);
  const Vec2 needs = modes.minimum_size() * UNIT;
  modes.set_scale({UNIT, UNIT});
  // The list stands on the row of Play and Battle with 12 units between and grows upward, at most
  // to 8 below the top. Its size stays in its own units, since the scale enlarges it.
  modes.set_rect({{LEFT, std::max(HEAD_TOP, foot - FOOT_FROM - LEFT - needs.y)}, modes.minimum_size()});
}

}  // namespace qm
