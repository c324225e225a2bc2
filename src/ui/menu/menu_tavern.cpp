/*
 * Builds the tavern menu out of the menu's own entry buttons, the player's account and the active
 * deck, and lays it out for wide and tall windows. The constructor fills the containers in an
 * order later steps rely on; focus links come last because they join plaques, deck and list of
 * modes. Afterwards three things change the picture: account news rewrites name, purse and pack
 * badge, a finished request refills the missions, and opening or closing the list of modes asks
 * for a new placing. _place() works in design units under a single zoom, and its helpers read
 * positions set earlier in the same pass.
 */
#include "ui/menu/menu_tavern.h"

#include <algorithm>

#include "base/json.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/reward_texts.h"
#include "ui/cards/card_holder.h"
#include "ui/cards/character_avatar.h"
#include "ui/choices/menu_badges.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/deck_curve.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_layouts.h"
#include "ui/menu/tavern_magic.h"
#include "ui/menu/tavern_modes.h"
#include "ui/menu/tavern_parts.h"
#include "ui/scenery/ambient.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// In design units, before the zoom of _place(): the margin at the left and right edges, the top of
// the plaques, and the space below deck and missions.
constexpr float PLAQUE_EDGE = 20, NAV_TOP = 140, BOTTOM = 34;

}  // namespace

MenuTavern::MenuTavern(MainMenu& menu) : MenuLook(menu) {
  for (Control* hidden : {static_cast<Control*>(menu.title), static_cast<Control*>(menu.subtitle),
                          static_cast<Control*>(menu.background), static_cast<Control*>(menu.motes)})
    hidden->hide();
  // Read once and handed on, so that the portrait in the profile and the deck panel show the same
  // deck.
  const ActiveDeck deck = MenuDeckView::active_deck();
  _add_hall();
  _add_profile(deck.loadout.character);
  _tell_player();
  // The listener is set up before _add_entries() has made the pack badge, which is why
  // _tell_packs() has to accept a missing one. _tell_player() has no such check: _add_profile()
  // must have run before it.
  _account = Economy::listen([this] {  // just after signing in, most of the record is still missing
    _tell_player();
    _tell_packs();
  });
  _add_entries();
  _add_missions();
  _add_deck(deck);
  _link_focus();
}

// _place() reads the minimum sizes of these six parts, and their contents can change after
// building: missions are refilled, the purse is rewritten. A new part that _place() measures, and
// that can change its size, belongs in this list too.
void MenuTavern::ready() {
  MenuLook::ready();
  for (Control* part :
       {static_cast<Control*>(_profile), static_cast<Control*>(_purse), static_cast<Control*>(_deck),
        static_cast<Control*>(_nav), static_cast<Control*>(_missions), static_cast<Control*>(_menu.modes_menu)})
    _follow(*part);
  // Guests skip the request and keep the line that _fill_missions() wrote while building.
  if (Economy::signed_member()) start(_refresh_missions());
}

// ---- Hall ----

void MenuTavern::_add_hall() {
  _hall = &add<PictureBox>(Texture::load(std::string(BACKGROUND)), PictureBox::Mode::cover);
  _hall->name = "TavernHall";
  _hall->pointer = Pointer::ignore;
  _left_shade = &TavernParts::add_shade(*this, false, false, 0.9f);
  _low_shade = &TavernParts::add_shade(*this, true, true, 0.8f);
  _top_shade = &TavernParts::add_shade(*this, true, false, 0.92f);
  _magic = &add<TavernMagic>();
  _logo = &adopt(UITheme::logo_view());
  _logo->name = "TavernLogo";
}

// ---- Player ----

void MenuTavern::_add_profile(const std::string& character) {
  constexpr float PORTRAIT = 76, NAME_WIDTH = 250;
  _profile = &TavernParts::add_panel(*this, "TavernProfile", "gold", {14, 11, 22, 11});
  auto& row = _profile->add<Row>(14.0f);
  row.add<CharacterAvatar>(PORTRAIT).show_character(character).fit(Fit::fill, Fit::center);
  _player = &TavernParts::add_lines(row, 2);
  _player->set_minimum({NAME_WIDTH, 0});
  // The whole panel acts for the menu's own profile entry, which is looked up by name; the same
  // goes for the purse's packs chip and the missions panel further down.
  TavernParts::lead_to("ProfileButton", *_profile, _menu);
  _purse = &add<Row>(12.0f);
  _purse->name = "TavernPurse";
  _purse->pointer = Pointer::ignore;
}

// Empties both containers and writes them anew, so it can run at any account change without
// doubling a line. Nothing may keep a pointer to a label or chip in them across a call.
void MenuTavern::_tell_player() {
  _player->clear();
  _purse->clear();
  TavernParts::add_label(*_player, Economy::signed_member() ? ScreenHeader::player_name() : tr("header.guest"), 27,
                         TavernParts::IVORY, 4, TavernParts::STRONG);
  // Without a limited economy there is no level or currency to tell: the name stands alone and the
  // purse stays empty.
  if (!Economy::limited()) return;
  TavernParts::add_label(*_player, tr("header.level_n", Economy::level()), 17, UITheme::ACCENT, 3);
  _player->adopt(ProgressUI::level_bar(12));
  // Returns the chip so that the caller can make it lead somewhere, as the packs chip does. An
  // empty icon name leaves out the picture.
  const auto add_chip = [this](std::string text, Color color, std::string_view icon) -> Panel& {
    Panel& chip = TavernParts::add_panel(*_purse, "Chip", "steel", {20, 8, 20, 8});
    auto& row = chip.add<Row>(10.0f);
    if (!icon.empty()) row.adopt(ScreenHeader::wallet_icon(icon));
    TavernParts::add_label(row, std::move(text), 25, color, 4, TavernParts::STRONG);
    return chip;
  };
  add_chip(tr("collection.gold_n", Economy::gold()), {1, 0.82f, 0.35f}, "icon_gold");
  add_chip(tr("collection.dust_n", Economy::dust()), {0.55f, 0.8f, 1}, "icon_dust");
  // This chip also shows a count of 0, unlike the badge on the shop's plaque, since it doubles as
  // a way into the shop.
  Panel& packs = add_chip(tr("menu.tavern_packs_n", MenuBadges::packs_waiting()), {0.95f, 0.6f, 0.45f}, "");
  TavernParts::lead_to("ShopButton", packs, _menu);
}

// ---- Entries ----

void MenuTavern::_add_entries() {
  // Sorts by taking away: Quit is removed first, then the names of NAV_ORDER in their order, and
  // whatever is left follows in the menu's own order. An entry unknown to NAV_ORDER thus still
  // gets a plaque at the end, and a listed one the menu lacks is skipped.
  std::vector<Button*> others = _menu.entries(), order;
  const auto take = [&](std::string_view wanted) {
    const auto found = std::find_if(others.begin(), others.end(), [&](Button* one) { return one->name == wanted; });
    Button* button = found == others.end() ? nullptr : *found;
    if (button) others.erase(found);
    return button;
  };
  _quit = take("QuitButton");
  for (const std::string_view name : NAV_ORDER)
    if (Button* button = take(name)) order.push_back(button);
  order.insert(order.end(), others.begin(), others.end());

  _nav = &add<Column>(TouchKit::is_phone() ? 4.0f : 12.0f);
  _nav->name = "TavernNav";
  const Vec2 size{NAV_WIDTH, TouchKit::is_phone() ? TavernParts::PHONE_TARGET : NAV_HEIGHT};
  for (Button* button : order) {
    MenuLayouts::adopt(*button, *_nav);
    TavernParts::dress_plaque(*button, TavernParts::line_of(button->name), button == _menu.play_button, size);
    if (TouchKit::is_phone()) button->set_mark(MenuBadges::SIDE, TavernParts::PHONE_BADGE);
    _plaques.push_back(button);
    // Only the shop's plaque goes on to the lines below, so _packs stays null in a menu without a
    // shop entry.
    if (button->name != "ShopButton") continue;
    _packs = &TavernParts::add_panel(*button, "TavernPackBadge", "red", {10, 2, 10, 2});
    _packs->set_position({NAV_WIDTH - 96, -8});  // left of the count in the corner
    TavernParts::add_label(*_packs, "", 21, {1, 1, 1});
    // Otherwise the badge would catch presses meant for the plaque beneath it.
    _packs->set_pointer_below(Pointer::ignore);
  }
  _tell_packs();
  // Quit is no plaque: it hangs on the look itself, and _place() puts it below the purse.
  if (!_quit) return;
  MenuLayouts::adopt(*_quit, *this);
  MenuLayouts::style_entry(*_quit, {150, 48}, 18, UITheme::BUTTON_GHOST);
}

// Relies on the label that _add_entries() put into the badge. At zero the text becomes "+0", but
// the badge is hidden then.
void MenuTavern::_tell_packs() {
  if (!_packs) return;
  const int waiting = MenuBadges::packs_waiting();
  _packs->set_visible(waiting > 0 && !TouchKit::is_phone());  // there the count in the corner is enough
  _packs->all<Label>().front()->set_text("+" + std::to_string(waiting));
}

// ---- Missions ----

void MenuTavern::_add_missions() {
  _missions = &TavernParts::add_panel(*this, "TavernMissions", "steel", {20, 15, 20, 15});
  _mission_row = &_missions->add<Row>(26.0f);
  TavernParts::lead_to("MissionsButton", *_missions, _menu);
  _fill_missions();
}

// Clears the row, heading included, and writes it again from today's missions. It runs while
// building and once more when _refresh_missions() has its answer.
void MenuTavern::_fill_missions() {
  constexpr size_t SHOWN = 2;
  _mission_row->clear();
  TavernParts::add_label(*_mission_row, tr("menu.tavern_daily_missions"), 22, UITheme::ACCENT, 4, TavernParts::STRONG)
      .fit(Fit::fill, Fit::center);
  std::vector<Json> today = TavernParts::missions_of_today();
  // Cuts to two but doesn't pad: five missions become two, one stays one, and none stays none for
  // the check below.
  today.resize(std::min(today.size(), SHOWN));
  if (today.empty())
    TavernParts::add_label(*_mission_row,
                           tr(Economy::signed_member() ? "menu.tavern_no_missions" : "menu.tavern_sign_in"), 18,
                           UITheme::MUTED, 3)
        .fit(Fit::fill, Fit::center);
  for (const Json& mission : today) {
    const Json& objectives = get_list(mission, "objectives");
    // A mission's progress is told by its first objective alone; one without objectives reads from
    // an empty object and so shows 0/1.
    const Json first = objectives.empty() ? Json::object() : objectives.front();
    // At least 1, so that a missing or zero target cannot leave the bar dividing by nothing.
    // Progress is capped to it: 7 of 5 shows as 5/5 and a full bar.
    const int64_t target = std::max<int64_t>(1, get_int(first, "target", 1));
    const int64_t progress = std::min(get_int(first, "progress"), target);
    Column& cell = TavernParts::add_lines(*_mission_row, 6);
    cell.expand(true, false);
    TavernParts::add_label(cell, fill("%s (%d/%d)", {mission_title(mission), progress, target}), 17, {0.95f, 0.95f, 1},
                           3)
        .set_wrap(Wrap::words);
    cell.adopt(ProgressUI::bar(ProgressUI::XP, static_cast<double>(progress), static_cast<double>(target), 10));
  }
}

// The wait comes first, because both calls after it show what the request brought: one passes the
// missions on to the menu, the other refills the panel here.
Task<> MenuTavern::_refresh_missions() {
  auto missions = Economy::refresh_missions();
  co_await missions;
  TavernParts::tell_missions(_menu);
  _fill_missions();
}

// ---- Deck ----

void MenuTavern::_add_deck(const ActiveDeck& deck) {
  constexpr float CARD_SCALE = 1.35f;
  _deck = &TavernParts::add_panel(*this, "TavernDeck", "gold", {22, 18, 22, 18});
  const bool phone = TouchKit::is_phone();
  _deck->set_minimum(phone ? PHONE_DECK_PANEL : DECK_PANEL);
  auto& row = _deck->add<Row>(18.0f);
  // A character without a card leaves _character null and the panel without a portrait;
  // _fold_deck() and _link_focus() both allow for that.
  if (const CardRef card = Characters::card(deck.loadout.character); !card->empty()) {
    auto& holder = row.add<CardHolder>(CARD_SCALE);
    _character = &holder;
    holder.fit(Fit::fill, Fit::center);
    // Captures the card by value, since the handler outlives this block.
    const auto open = [this, card] { _menu.card_detail->open_card(card); };
    // Phones get a plain picture with a press handler, elsewhere a full card view. Only the latter
    // bears the name by which _link_focus() finds it.
    if (phone) {
      holder.show_picture(card, open);
    } else {
      CardView& view = holder.show_card(shown_card(card));
      view.name = "TavernCharacter";
      when_opened(view, open);
    }
  }
  auto& column = row.add<Column>(8.0f);
  column.expand(true, false);
  _add_deck_head(column, deck);
  _add_preview(column, deck);
  _add_battle_button(column);
}

void MenuTavern::_add_deck_head(Column& column, const ActiveDeck& deck) {
  auto& head = column.add<Row>(14.0f);
  auto& titles = TavernParts::add_lines(head, 0);
  titles.expand(true, false);
  TavernParts::add_label(titles, tr("menu.tavern_your_deck"), 17, UITheme::ACCENT, 3);
  Label& name = TavernParts::add_label(titles, upper(deck.name), 28, TavernParts::IVORY, 4, TavernParts::BOLD);
  name.name = "TavernDeckName";
  // Deck names can be long; clipping keeps one from pushing the count and the change button out of
  // the row.
  name.set_clip_text(true);
  TavernParts::add_label(head, fill("%d / %d", {deck.size, DeckStore::DECK_SIZE}), 24, TavernParts::IVORY, 4,
                         TavernParts::STRONG)
      .fit(Fit::fill, Fit::center);
  _change = &head.adopt(UITheme::button(tr("loadout.change"), UITheme::BUTTON_GHOST,
                                        [this] { _menu.open_screen("scenes/deck_editor"); }));
  const bool phone = TouchKit::is_phone();
  _change->set_minimum(phone ? Vec2(170, TavernParts::PHONE_TARGET) : Vec2(116, 56));
  _change->override_font_size("font_size", phone ? TavernParts::PHONE_TEXT : TouchKit::scaled_whole(19));
  _change->set_mark(TouchHub::FONT_SCALED, true);
  _change->fit(Fit::fill, Fit::center);
}

// A row of deck curve and up to four showcase cards. It is kept in _preview because _fold_deck()
// hides it as a whole when a phone runs short of width.
void MenuTavern::_add_preview(Column& column, const ActiveDeck& deck) {
  auto& preview = column.add<Row>(8.0f);
  _preview = &preview;
  preview.expand(false, true);
  const bool phone = TouchKit::is_phone();
  auto& curve = preview.add<DeckCurve>(phone ? TavernParts::PHONE_TEXT : DeckCurve::TEXT);
  curve.set_minimum({phone ? 280.0f : 150.0f, 104});
  curve.set_cards(deck.copies());
  curve.expand(true, false);
  curve.fit(Fit::fill, Fit::center);
  for (const CardRef card : MenuLayouts::showcase_cards(4)) {
    auto& holder = preview.add<CardHolder>(0.5f);
    holder.fit(Fit::fill, Fit::center);
    // On phones these small cards are pictures without a press handler; elsewhere each opens its
    // detail.
    if (phone) {
      holder.show_picture(card);
      continue;
    }
    CardView& view = holder.show_card(shown_card(card));
    view.set_detail(false);  // so small, its picture says more than its text
    when_opened(view, [this, card] { _menu.card_detail->open_card_with_look(card); });
  }
}

// The list of modes becomes a child of the look, not of the column, so _place() positions it
// freely beside the plaques. Its visibility decides how much of deck, purse and news can show,
// hence the new placing at each change.
void MenuTavern::_add_battle_button(Column& column) {
  _menu.modes_menu = &add<TavernModes>(*_menu.play_modal, *_menu.play_button, _menu);
  _menu.modes_menu->on_visibility_changed.connect(*this, [this] { _place_soon(); });
  _battle = &column.add<BattleButton>(_menu, 34.0f, 19.0f);
  _battle->set_minimum({0, TouchKit::scaled(110)});
}

// Joins parts that stand in different containers: right from any plaque leads to Battle, left from
// Battle back to Play. It needs all of them built, so it runs last in the constructor.
void MenuTavern::_link_focus() {
  FocusGrid::column(_plaques);
  for (Control* plaque : _plaques) FocusGrid::link(*plaque, Edge::right, *_battle);
  const Control& play = *_menu.play_button;
  FocusGrid::link(*_battle, Edge::left, play);
  // Null on phones and for a character without a card; left from the change button then goes to
  // Play instead.
  const auto* character = _deck->find_as<Control>("TavernCharacter");
  FocusGrid::link(*_change, Edge::left, character ? *character : play);
  for (Button* row : _menu.modes_menu->all<Button>())
    if (starts_with(row->name, "Mode_")) FocusGrid::link(*row, Edge::left, play);
  // The list of modes must contain controls with these four names: the lookup's result is
  // dereferenced at once.
  for (const char* last : {"ObjectivesButton", "TurnModeButton", "CodeField", "JoinButton"})  // of a mode's options
    FocusGrid::link(*_menu.modes_menu->find_as<Control>(last), Edge::bottom, *_battle);
}

// ---- Placing ----

void MenuTavern::_place() {
  const Vec2 window = _menu.size();
  // A wide window is taken as 1080 units high: 2560 x 1440 gives a zoom of 1.333 and an area of
  // 1920 x 1080. A tall or square one is fitted by its width. The scale must be set before
  // _place_stage(), which reads it back.
  const float zoom = window.x > window.y ? window.y / DESIGN_HEIGHT : window.x / MainMenu::PORTRAIT_WIDTH;
  const Vec2 area = window / zoom;
  set_scale({zoom, zoom});
  set_rect({{}, area});
  _place_hall(area, zoom);
  const auto put = [](Control& part, Vec2 at) { part.set_rect({at, part.minimum_size()}); };
  put(*_profile, {16, 12});
  put(*_purse, {area.x - _purse->minimum_size().x - PLAQUE_EDGE, 22});
  put(*_nav, {PLAQUE_EDGE, NAV_TOP});
  // Shrinks the column when it would run off the lower edge. At 1080 units there is room for 1080
  // - 140 - 24 = 916: seven plaques of 100 with gaps of 12 take 772 and keep their size, nine take
  // 996 and shrink to 0.92. The 1 guards against a column of no height.
  const float fits = std::min(1.0f, (area.y - NAV_TOP - 24) / std::max(_nav->size().y, 1.0f));
  _nav->set_scale({fits, fits});
  _menu.modes_menu->set_vertical(area.y > area.x);  // a tall window has no room for its options beside the list
  if (TouchKit::is_phone()) {                       // on phones the list uses the interface's own units, as dialogs do
    // 1 / zoom cancels the scale of the look around the list, so its height is given in window
    // units, and the margins are multiplied by zoom to match.
    _menu.modes_menu->set_scale({1 / zoom, 1 / zoom});
    _menu.modes_menu->fit_phone({0, window.y - 2 * PLAQUE_EDGE * zoom});
  }
  put(*_menu.modes_menu, {NAV_WIDTH + 40, TouchKit::is_phone() ? PLAQUE_EDGE : NAV_TOP});
  // Must stand between its neighbours: it reads where purse and list of modes were just put, and
  // changes the deck's minimum size, which the next line measures.
  if (TouchKit::is_phone()) _fold_deck(area);
  put(*_deck, area - _deck->minimum_size() - Vec2{PLAQUE_EDGE, BOTTOM});
  _place_stage(area);
  const float least_missions = TouchKit::is_phone() ? 800 : 460;
  // The missions get what lies between plaques and deck. With an area 1920 wide and the deck at
  // 760, the deck starts at 1140 and leaves 1140 - 420 - 20 = 700, enough to show them; a phone's
  // deck of 960 leaves 500, below its 800, and they hide.
  const float left = NAV_WIDTH + 40, width = _deck->position().x - left - PLAQUE_EDGE;
  _missions->set_visible(width > least_missions);
  // Mission titles wrap, so the height follows from the width and has to be asked for after it.
  const float height = _missions->minimum_height(width);
  _missions->set_rect({left, area.y - height - BOTTOM, width, height});
  if (_quit) put(*_quit, {area.x - _quit->minimum_size().x - PLAQUE_EDGE, 110});
}

// Beside the open list of modes, shorter phones show only the deck's name and button, and squat ones neither. The purse
// shows whole or not at all.
void MenuTavern::_fold_deck(Vec2 area) {
  constexpr float LEAST = 500;  // room for name and button
  const TavernModes& modes = *_menu.modes_menu;
  // The list's right edge in the units of the look; its minimum size doesn't include its scale.
  // With 1020 taken of 1920, 860 remain: less than 960, so portrait and preview go, but enough for
  // name and button. Below 500 the whole panel hides.
  const float taken = modes.visible() ? modes.position().x + modes.minimum_size().x * modes.scale().x : 0;
  const float room = area.x - taken - 2 * PLAQUE_EDGE;
  const bool whole = room >= PHONE_DECK_PANEL.x;
  _deck->set_visible(room >= LEAST);
  _purse->set_visible(_purse->position().x >= taken);
  if (_character) _character->set_visible(whole);
  _preview->set_visible(whole);
  // A height of 0 lets the folded panel shrink to what is still visible in it.
  _deck->set_minimum(whole ? PHONE_DECK_PANEL : Vec2{room, 0});
}

// The hall and its shades reach under the insets of the device, to the edges of the screen.
void MenuTavern::_place_hall(Vec2 area, float zoom) {
  // The insets are divided by the zoom to become units of the look. At a zoom of 0.5, a top inset
  // of 40 makes 80: the top shade then starts at -80, is 250 high and still ends at 170.
  const Vec2 before = Vec2(TouchKit::insets.left, TouchKit::insets.top) / zoom,
             after = Vec2(TouchKit::insets.right, TouchKit::insets.bottom) / zoom, all = area + before + after;
  constexpr float TOP_SHADE = 170, LOW_SHADE = 460, LEFT_SHADE = NAV_WIDTH + 260;
  _hall->set_rect({-before, all});
  _top_shade->set_rect({-before, {all.x, TOP_SHADE + before.y}});
  _left_shade->set_rect({-before, {LEFT_SHADE + before.x, all.y}});
  _low_shade->set_rect({{-before.x, area.y - LOW_SHADE}, {all.x, LOW_SHADE + after.y}});
}

// Logo and card backs stand above the table of the painting, beside the plaques. In a tall window there is no room for
// both beside the list of modes: they keep to the right, the logo below the Quit button, the cards down at the table.
void MenuTavern::_place_stage(Vec2 area) {
  constexpr float LOGO_TOP = 80, QUIT_BOTTOM = 170, MOST_LOGO = 700, MOST_MAGIC = 640, RIGHT = 24;
  const Vec2 painting = _hall->texture() ? _hall->texture()->size() : area;
  // Finds the painted table on screen by repeating how a covering picture is scaled and centered.
  // A painting of 1920 x 1080 in an area of 2400 x 1080 grows by 1.25 to 2400 x 1350 and starts at
  // -135, so the table lies at 1245.6, 796.5.
  const float cover = std::max(area.x / painting.x, area.y / painting.y);
  const Vec2 table = (area - painting * cover) / 2 + painting * TABLE_AT * cover;

  const float nearest = STAGE_LEFT + 300, farthest = area.x - 320;
  // True below a width of 1444, where 1124 exceeds the area's width less 320. This also keeps the
  // bounds of the clamp for `middle` in order, which std::clamp requires.
  const bool narrow = nearest > farthest;
  const float left = narrow ? NAV_WIDTH + 2 * PLAQUE_EDGE + RIGHT : STAGE_LEFT, room = area.x - left - RIGHT;
  const Vec2 logo(std::min(room, MOST_LOGO), std::clamp(_deck->position().y * 0.42f, 150.0f, 300.0f));
  const float middle = narrow ? area.x - RIGHT - logo.x / 2 : std::clamp(table.x, nearest, farthest);
  const float logo_top = narrow ? QUIT_BOTTOM : LOGO_TOP;
  _logo->set_rect({{middle - logo.x / 2, logo_top}, logo});

  const float least_top = logo_top + logo.y - 10, width = narrow ? logo.x : std::min(room, MOST_MAGIC);
  // The cards end at the table and begin no higher than 10 units into the logo's foot. If less
  // than 200 units lie between, they keep 200 and reach below the table instead.
  const float height = std::clamp(table.y - least_top, 200.0f, 460.0f);
  _magic->set_rect({middle - width / 2, std::max(least_top, table.y - height), width, height});

  const float zoom = scale().x;
  _menu.news->set_visible(!_menu.modes_menu->visible());
  // The news are placed in window units, so each measure is multiplied by the zoom.
  MenuLayouts::place_news(_menu, {(middle - logo.x / 2) * zoom, (logo_top + logo.y) * zoom, logo.x * zoom, 0}, 1);
}

}  // namespace qm
