#include "ui/menu/menu_tavern.h"

#include <algorithm>

#include "base/json.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/reward_texts.h"
#include "scene/tween.h"
#include "ui/cards/card_holder.h"
#include "ui/cards/character_avatar.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/deck_curve.h"
#include "ui/menu/flying_spark.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_layouts.h"
#include "ui/menu/menu_table.h"
#include "ui/menu/tavern_magic.h"
#include "ui/menu/tavern_modes.h"
#include "ui/scenery/ambient.h"
#include "ui/scenery/lamp_glow.h"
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

constexpr Color IVORY{0.99f, 0.95f, 0.84f}, INK{0.16f, 0.09f, 0.01f};
constexpr int BOLD = 800, STRONG = 700, MEDIUM = 600;
constexpr float PLAQUE_EDGE = 20, NAV_TOP = 140, BOTTOM = 34;

Label& add_plaque_label(Node& parent, std::string text, float size, Color color, float outline = 4,
                        int weight = MEDIUM) {
  Label& label = parent.adopt(UITheme::text_label(std::move(text), size, color, weight));
  label.pointer = Pointer::ignore;
  label.override_color("outline_color", {0, 0, 0, 0.75f});
  label.override_number("outline_size", outline);
  label.set_mark(TouchHub::FONT_SCALED, true);
  return label;
}

Panel& add_panel(Node& parent, const char* name, std::string_view look, const Sides& margins = {18, 14, 18, 14}) {
  auto& panel = parent.add<Panel>(PanelArt::style("modal", look, "normal", margins));
  panel.name = name;
  return panel;
}

Column& add_lines(Node& parent, float gap) {
  auto& lines = parent.add<Column>(gap);
  lines.pointer = Pointer::ignore;
  lines.set_align(Align::center);
  return lines;
}

// Night that fades out, seen from one side of its box
PictureBox& add_shade(Node& parent, bool vertical, bool from_end, float strength) {
  constexpr Color NIGHT{0.02f, 0.025f, 0.05f};
  const float first = from_end ? 0 : strength, last = from_end ? strength : 0;
  auto& shade =
      parent.add<PictureBox>(linear_gradient({{0, NIGHT.with_alpha(first)}, {1, NIGHT.with_alpha(last)}}, vertical),
                             PictureBox::Mode::stretch);
  shade.pointer = Pointer::ignore;
  return shade;
}

int packs_waiting() { return Economy::packs("collection") + Economy::packs("standard"); }

}  // namespace

MenuTavern::MenuTavern(MainMenu& menu) : MenuLook(menu) {
  for (Control* hidden : {static_cast<Control*>(menu.title), static_cast<Control*>(menu.subtitle),
                          static_cast<Control*>(menu.background), static_cast<Control*>(menu.motes)})
    hidden->hide();
  const ActiveDeck deck = MenuDeckView::active_deck();
  _add_hall();
  _add_profile(deck.loadout.character);
  _tell_player();
  _account = Economy::listen([this] { _tell_player(); });  // just after signing in little is known
  _add_entries();
  _add_missions();
  _add_deck(deck);
  _link_focus();
}

void MenuTavern::ready() {
  MenuLook::ready();
  for (Control* part : {static_cast<Control*>(_profile), static_cast<Control*>(_purse), static_cast<Control*>(_deck),
                        static_cast<Control*>(_nav), static_cast<Control*>(_menu.modes_menu)})
    _follow(*part);
  if (Economy::signed_member()) start(_refresh_missions());
}

// ---- Hall ----

void MenuTavern::_add_hall() {
  _hall = &add<PictureBox>(Texture::load(std::string(BACKGROUND)), PictureBox::Mode::cover);
  _hall->name = "TavernHall";
  _hall->pointer = Pointer::ignore;
  _left_shade = &add_shade(*this, false, false, 0.9f);
  _low_shade = &add_shade(*this, true, true, 0.8f);
  _top_shade = &add_shade(*this, true, false, 0.92f);
  _magic = &add<TavernMagic>();
  _logo = &adopt(UITheme::logo_view());
  _logo->name = "TavernLogo";
}

// ---- Player ----

void MenuTavern::_add_profile(const std::string& character) {
  constexpr float PORTRAIT = 76, NAME_WIDTH = 250;
  _profile = &add_panel(*this, "TavernProfile", "gold", {14, 11, 22, 11});
  auto& row = _profile->add<Row>(14.0f);
  row.add<CharacterAvatar>(PORTRAIT).show_character(character).fit(Fit::fill, Fit::center);
  _player = &add_lines(row, 2);
  _player->set_minimum({NAME_WIDTH, 0});
  _purse = &add<Row>(12.0f);
  _purse->name = "TavernPurse";
  _purse->pointer = Pointer::ignore;
}

void MenuTavern::_tell_player() {
  _player->clear();
  _purse->clear();
  add_plaque_label(*_player, Economy::signed_member() ? ScreenHeader::player_name() : tr("header.guest"), 27, IVORY, 4,
                   STRONG);
  if (!Economy::limited()) return;
  add_plaque_label(*_player, tr("header.level_n", Economy::level()), 17, UITheme::ACCENT, 3);
  _player->adopt(ProgressUI::level_bar(12));
  const auto add_chip = [this](std::string text, Color color, std::string_view icon) {
    Panel& chip = add_panel(*_purse, "Chip", "steel", {20, 8, 20, 8});
    auto& row = chip.add<Row>(10.0f);
    if (!icon.empty()) row.adopt(ScreenHeader::wallet_icon(icon));
    add_plaque_label(row, std::move(text), 25, color, 4, STRONG);
  };
  add_chip(tr("collection.gold_n", Economy::gold()), {1, 0.82f, 0.35f}, "icon_gold");
  add_chip(tr("collection.dust_n", Economy::dust()), {0.55f, 0.8f, 1}, "icon_dust");
  add_chip(tr("menu.tavern_packs_n", packs_waiting()), {0.95f, 0.6f, 0.45f}, "");
}

// ---- Entries ----

void MenuTavern::_add_entries() {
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

  _nav = &add<Column>(12.0f);
  _nav->name = "TavernNav";
  const auto today = static_cast<int>(missions_of_today().size());
  const auto line_of = [&](std::string_view entry) -> std::string {
    if (entry == "PlayButton") return tr("menu.tavern_play");
    if (entry == "ShopButton") return tr("menu.tavern_shop");
    if (entry == "GlossaryButton") return tr("menu.tavern_glossary");
    return entry == "MissionsButton" && today > 0 ? tr("menu.tavern_missions_n", today) : "";
  };
  for (Button* button : order) {
    MenuLayouts::adopt(*button, *_nav);
    dress_plaque(*button, line_of(button->name), button == _menu.play_button);
    _plaques.push_back(button);
    if (button->name != "ShopButton" || packs_waiting() == 0) continue;
    Panel& badge = add_panel(*button, "TavernPackBadge", "red", {10, 2, 10, 2});
    badge.set_position({NAV_WIDTH - 96, -8});  // left of the count in the corner
    badge.set_pointer_below(Pointer::ignore);
    add_plaque_label(badge, "+" + std::to_string(packs_waiting()), 21, {1, 1, 1});
  }
  if (!_quit) return;
  MenuLayouts::adopt(*_quit, *this);
  MenuLayouts::style_entry(*_quit, {150, 48}, 18, UITheme::BUTTON_GHOST);
}

void MenuTavern::dress_plaque(Button& button, const std::string& line, bool primary) {
  constexpr size_t LONG_TITLE = 14;
  UIMotion::attach(button);
  UITheme::style_button(button, primary ? UITheme::BUTTON_PRIMARY : UITheme::BUTTON_SECONDARY);
  for (const char* color : {"font_color", "font_hover_color", "font_pressed_color", "font_hover_pressed_color",
                            "font_focus_color", "font_disabled_color", "outline_color"})
    button.override_color(color, {0, 0, 0, 0});  // the plaque has labels of its own
  button.set_minimum({NAV_WIDTH, NAV_HEIGHT});
  button.set_mark(TouchHub::FONT_SCALED, true);
  if (Node* old = button.child("Plaque")) old->free_later();

  auto& row = button.add<Row>(14.0f);
  row.name = "Plaque";
  row.pointer = Pointer::ignore;
  row.cover({22, 0, 14, 0});
  auto& emblem =
      row.add<MenuTable::Emblem>(button.name, primary ? Color(0.22f, 0.13f, 0.02f) : Color(0.98f, 0.83f, 0.48f));
  emblem.set_minimum({52, 52});
  emblem.fit(Fit::fill, Fit::center);
  Column& lines = add_lines(row, -2);
  lines.expand(true, false);
  const Color ink = primary ? INK : Color(0.98f, 0.95f, 0.86f);
  const float size = length(button.text()) < LONG_TITLE ? 28 : 23;
  add_plaque_label(lines, upper(button.text()), size, ink, primary ? 0 : 5, BOLD).set_clip_text(true);
  if (line.empty()) return;
  add_plaque_label(lines, line, 18, primary ? ink.darkened(0.1f) : UITheme::MUTED, primary ? 0 : 3).set_clip_text(true);
}

// ---- Missions ----

std::vector<Json> MenuTavern::missions_of_today() {
  std::vector<Json> found;
  for (const Json& mission : get_list(Economy::missions, "missions"))
    if (get_text(mission, "distribution") == "DAILY" && get_text(mission, "state") != "CLAIMED")
      found.push_back(mission);
  return found;
}

void MenuTavern::_add_missions() {
  _missions = &add_panel(*this, "TavernMissions", "steel", {20, 15, 20, 15});
  _mission_row = &_missions->add<Row>(26.0f);
  _fill_missions();
}

void MenuTavern::_fill_missions() {
  constexpr size_t SHOWN = 2;
  _mission_row->clear();
  add_plaque_label(*_mission_row, tr("menu.tavern_daily_missions"), 22, UITheme::ACCENT, 4, STRONG)
      .fit(Fit::fill, Fit::center);
  std::vector<Json> today = missions_of_today();
  today.resize(std::min(today.size(), SHOWN));
  if (today.empty())
    add_plaque_label(*_mission_row, tr(Economy::signed_member() ? "menu.tavern_no_missions" : "menu.tavern_sign_in"),
                     18, UITheme::MUTED, 3)
        .fit(Fit::fill, Fit::center);
  for (const Json& mission : today) {
    const Json& objectives = get_list(mission, "objectives");
    const Json first = objectives.empty() ? Json::object() : objectives.front();
    const int64_t target = std::max<int64_t>(1, get_int(first, "target", 1));
    const int64_t progress = std::min(get_int(first, "progress"), target);
    Column& cell = add_lines(*_mission_row, 6);
    cell.expand(true, false);
    add_plaque_label(cell, fill("%s (%d/%d)", {mission_title(mission), progress, target}), 17, {0.95f, 0.95f, 1}, 3)
        .set_wrap(Wrap::words);
    cell.adopt(ProgressUI::bar(ProgressUI::XP, static_cast<double>(progress), static_cast<double>(target), 10));
  }
}

Task<> MenuTavern::_refresh_missions() {
  auto missions = Economy::refresh_missions();
  co_await missions;
  _fill_missions();
}

// ---- Deck ----

void MenuTavern::_add_deck(const ActiveDeck& deck) {
  constexpr float CARD_SCALE = 1.35f;
  _deck = &add_panel(*this, "TavernDeck", "gold", {22, 18, 22, 18});
  _deck->set_minimum(DECK_PANEL);
  auto& row = _deck->add<Row>(18.0f);
  if (const CardRef card = Characters::card(deck.loadout.character); !card->empty()) {
    auto& holder = row.add<CardHolder>(CARD_SCALE);
    holder.fit(Fit::fill, Fit::center);
    CardView& view = holder.show_card(shown_card(card));
    view.name = "TavernCharacter";
    when_opened(view, [this, card] { _menu.card_detail->open_card(card); });
  }
  auto& column = row.add<Column>(8.0f);
  column.expand(true, false);
  _add_deck_head(column, deck);
  _add_preview(column, deck);
  _add_battle_button(column);
}

void MenuTavern::_add_deck_head(Column& column, const ActiveDeck& deck) {
  auto& head = column.add<Row>(14.0f);
  auto& titles = add_lines(head, 0);
  titles.expand(true, false);
  add_plaque_label(titles, tr("menu.tavern_your_deck"), 17, UITheme::ACCENT, 3);
  Label& name = add_plaque_label(titles, upper(deck.name), 28, IVORY, 4, BOLD);
  name.name = "TavernDeckName";
  name.set_clip_text(true);
  add_plaque_label(head, fill("%d / %d", {deck.size, DeckStore::DECK_SIZE}), 24, IVORY, 4, STRONG)
      .fit(Fit::fill, Fit::center);
  _change = &head.adopt(UITheme::button(tr("loadout.change"), UITheme::BUTTON_GHOST,
                                        [this] { _menu.open_screen("scenes/deck_editor"); }));
  _change->set_minimum({116, 56});
  _change->override_font_size("font_size", TouchKit::scaled_whole(19));
  _change->set_mark(TouchHub::FONT_SCALED, true);
  _change->fit(Fit::fill, Fit::center);
}

void MenuTavern::_add_preview(Column& column, const ActiveDeck& deck) {
  auto& preview = column.add<Row>(8.0f);
  preview.expand(false, true);
  auto& curve = preview.add<DeckCurve>();
  curve.set_minimum({150, 104});
  curve.set_cards(deck.copies());
  curve.expand(true, false);
  curve.fit(Fit::fill, Fit::center);
  for (const CardRef card : MenuLayouts::showcase_cards(4)) {
    auto& holder = preview.add<CardHolder>(0.5f);
    holder.fit(Fit::fill, Fit::center);
    CardView& view = holder.show_card(shown_card(card));
    view.set_detail(false);  // so small, its picture says more than its text
    when_opened(view, [this, card] { _menu.card_detail->open_card_with_look(card); });
  }
}

void MenuTavern::_add_battle_button(Column& column) {
  _menu.modes_menu = &add<TavernModes>(*_menu.play_modal, *_menu.play_button, _menu);
  _battle = &column.adopt(UITheme::button("", UITheme::BUTTON_PRIMARY, [this] { _menu.modes_menu->launch(); }));
  _battle->name = "TavernBattle";
  UIMotion::attach(*_battle);
  _battle->set_minimum({0, TouchKit::scaled(110)});
  Column& lines = add_lines(*_battle, -6);
  lines.cover();
  const auto add_line = [&](const char* name, const std::string& text, float size, int weight) {
    Label& label = add_plaque_label(lines, text, size, INK, 0, weight);
    label.name = name;
    label.set_align(Align::center);
    label.set_clip_text(true);
    return &label;
  };
  add_line("TavernBattleTitle", tr("menu.tavern_battle"), 34, BOLD);
  Label* mode = add_line("TavernBattleMode", TavernModes::title_of(_menu.modes_menu->selected()), 19, MEDIUM);
  _menu.modes_menu->mode_chosen.connect([this, mode](const std::string& id) {
    mode->set_text(TavernModes::title_of(id));
    _point_at_battle(*_menu.modes_menu->row(id));
  });
}

// A mode is chosen in the list, but begins here: a spark leads the eye over, and the button stays lit. Keys follow it.
void MenuTavern::_point_at_battle(const Control& chosen) {
  if (!_menu.modes_menu->visible()) next_frame_call([this] { FocusKit::grab(_battle); });
  FlyingSpark::fly(_menu, chosen.global_rect().center(), _battle->global_rect().center(), [this] { _light_battle(); });
}

void MenuTavern::_light_battle() {
  constexpr Vec2 LARGE{1.06f, 1.06f}, PLAIN{1, 1};
  constexpr Color LIT{1.5f, 1.5f, 1.5f}, UNLIT{1, 1, 1};
  light_up(*_battle);
  if (!UIMotion::enabled()) return;
  tween(*_battle).to(0.15, zoom_of(*_battle), LARGE).to(0.4, zoom_of(*_battle), PLAIN).curve(Curve::cubic_out);
  Tween& light = tween(*_battle).to(0.15, tint_of(*_battle), LIT).to(0.4, tint_of(*_battle), UNLIT);
  for (int again = 0; again < 2; ++again)  // softer, for who looks over late
    light.to(0.5, tint_of(*_battle), LIT.mixed(UNLIT, 0.6f))
        .curve(Curve::sine_in_out)
        .to(0.5, tint_of(*_battle), UNLIT)
        .curve(Curve::sine_in_out);
}

void MenuTavern::_link_focus() {
  FocusGrid::column(_plaques);
  for (Control* plaque : _plaques) FocusGrid::link(*plaque, Edge::right, *_battle);
  const Control& play = *_menu.play_button;
  FocusGrid::link(*_battle, Edge::left, play);
  const auto* character = _deck->find_as<Control>("TavernCharacter");
  FocusGrid::link(*_change, Edge::left, character ? *character : play);
  for (Button* row : _menu.modes_menu->all<Button>())
    if (starts_with(row->name, "Mode_")) FocusGrid::link(*row, Edge::left, play);
}

// ---- Placing ----

void MenuTavern::_place() {
  const Vec2 window = _menu.size();
  const float zoom = window.x > window.y ? window.y / DESIGN_HEIGHT : window.x / MainMenu::PORTRAIT_WIDTH;
  const Vec2 area = window / zoom;
  set_scale({zoom, zoom});
  set_rect({{}, area});
  _place_hall(area, zoom);
  const auto put = [](Control& part, Vec2 at) { part.set_rect({at, part.minimum_size()}); };
  put(*_profile, {16, 12});
  put(*_purse, {area.x - _purse->minimum_size().x - PLAQUE_EDGE, 22});
  put(*_nav, {PLAQUE_EDGE, NAV_TOP});
  const float fits = std::min(1.0f, (area.y - NAV_TOP - 24) / std::max(_nav->size().y, 1.0f));
  _nav->set_scale({fits, fits});
  _menu.modes_menu->set_vertical(area.y > area.x);  // a tall window has no room for its options beside the list
  put(*_menu.modes_menu, {NAV_WIDTH + 40, NAV_TOP});
  put(*_deck, area - _deck->minimum_size() - Vec2{PLAQUE_EDGE, BOTTOM});
  _place_stage(area);
  constexpr float LEAST_MISSIONS = 460;
  const float left = NAV_WIDTH + 40, width = _deck->position().x - left - PLAQUE_EDGE;
  _missions->set_visible(width > LEAST_MISSIONS);
  const float height = _missions->minimum_height(width);
  _missions->set_rect({left, area.y - height - BOTTOM, width, height});
  if (_quit) put(*_quit, {area.x - _quit->minimum_size().x - PLAQUE_EDGE, 110});
}

// The hall and its shades reach under the insets of the device, to the edges of the screen.
void MenuTavern::_place_hall(Vec2 area, float zoom) {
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
  const float cover = std::max(area.x / painting.x, area.y / painting.y);
  const Vec2 table = (area - painting * cover) / 2 + painting * TABLE_AT * cover;

  const float nearest = STAGE_LEFT + 300, farthest = area.x - 320;
  const bool narrow = nearest > farthest;
  const float left = narrow ? NAV_WIDTH + 2 * PLAQUE_EDGE + RIGHT : STAGE_LEFT, room = area.x - left - RIGHT;
  const Vec2 logo(std::min(room, MOST_LOGO), std::clamp(_deck->position().y * 0.42f, 150.0f, 300.0f));
  const float middle = narrow ? area.x - RIGHT - logo.x / 2 : std::clamp(table.x, nearest, farthest);
  const float logo_top = narrow ? QUIT_BOTTOM : LOGO_TOP;
  _logo->set_rect({{middle - logo.x / 2, logo_top}, logo});

  const float least_top = logo_top + logo.y - 10, width = narrow ? logo.x : std::min(room, MOST_MAGIC);
  const float height = std::clamp(table.y - least_top, 200.0f, 460.0f);
  _magic->set_rect({middle - width / 2, std::max(least_top, table.y - height), width, height});
}

}  // namespace qm
