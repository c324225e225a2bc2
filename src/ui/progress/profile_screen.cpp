#include "ui/progress/profile_screen.h"

#include "base/platform.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "ui/account/account_screen.h"
#include "ui/choices/board_skin_picker.h"
#include "ui/detail/picker_parts.h"
#include "ui/menu/menu_layouts.h"
#include "ui/progress/profile_stage.h"
#include "ui/progress/wardrobe_tile.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

bool is_signed_in() { return AuthService::has_client() && AuthService::client()->is_signed_in(); }

std::vector<std::string> held_unlocks() {
  std::vector<std::string> unlocks;
  for (const Json& one : get_list(Economy::collection(), "unlocks"))
    if (one.is_string()) unlocks.push_back(one.get<std::string>());
  return unlocks;
}

std::vector<std::string> avatar_ids() {
  std::vector<std::string> ids;
  for (const Avatar& avatar : Cosmetics::AVATARS) ids.emplace_back(avatar.id);
  return ids;
}

// Sends the wardrobe's choices, one request at a time. Of the choices made during a request only the last one is sent,
// even after the player has left the screen.
struct Saving {
  TaskScope scope;
  WornCosmetics newest;
  Completion<ProfileSave> done;
  bool runs = false;
};
Saving& saving() {
  static auto* one = new Saving;  // lives as long as the program
  static const bool registered = (on_reset([] { one->scope.stop_all(), one->runs = false; }), true);
  (void)registered;
  return *one;
}

Task<> save_newest(std::string account) {
  Saving& now = saving();
  ProfileSave saved;
  for (WornCosmetics sent{"", ""}; sent != now.newest && account == Economy::account_id();) {
    sent = now.newest;
    saved = co_await AuthService::set_profile(sent.card_back, sent.avatar);
  }
  now.runs = false;
  now.done.finish(saved);
}

void save(const WornCosmetics& worn) {
  Saving& now = saving();
  now.newest = worn;
  MatchConfig::save_cosmetics(worn.card_back, worn.avatar);
  if (std::exchange(now.runs, true)) return;
  now.done = {};
  now.scope.start(save_newest(Economy::account_id()));
}

std::string_view other(std::string_view now, std::string_view one, std::string_view two) {
  return now == one ? two : one;
}

}  // namespace

// Building

ProfileScreen::ProfileScreen()
    : RoadScreen("profile.title", PORTRAIT_WIDTH, return_scene),
      _worn(MatchConfig::my_cosmetics()),
      _unlocks(held_unlocks()) {
  name = "ProfileScreen";
  auto& margin = body->add<Margin>(Sides(page_side(), 24, page_side(), 24));
  margin.expand();
  _columns = &margin.add<Row>(28.0f);
  auto& you = _columns->add<Column>(12.0f);
  you.name = "You";
  you.expand();
  _build_settings(you);
  _build_name(you);
  _build_stage(you);
  Panel& panel = _columns->add<Panel>(PanelArt::style("modal", "steel", "normal", {24, 18, 24, 20}));
  panel.expand().set_stretch(1.4f);
  auto& wardrobe = panel.add<Column>(8.0f);
  wardrobe.name = "Wardrobe";
  _build_wardrobe(wardrobe);
  _refresh_settings();
  _refresh_name();
  _render();
  _account = Economy::listen([this] {
    if (is_signed_in()) return;
    _name->set_text("");  // the session has ended on another device
    _refresh_name();
    set_unlocks({});
  });
  apply_layout(size());
  at_end_of_step([this] { FocusKit::grab(FocusKit::first_inside(*_columns)); });
}

void ProfileScreen::fit_body(Vec2) {
  constexpr int SKINS_WIDE = 8, SKINS_TALL = 4;
  _columns->set_vertical(is_tall());
  _boards->set_columns(is_tall() || TouchKit::is_touch() ? SKINS_TALL : SKINS_WIDE);
  _boards->set_preview_height(is_tall() ? 84 : 150);
}

Button& ProfileScreen::_add_setting(Grid& in, const char* own_name, std::function<void()> pressed, const char* tip) {
  Button& button = in.adopt(UITheme::button("", UITheme::BUTTON_SECONDARY, [this, pressed = std::move(pressed)] {
    pressed();
    _refresh_settings();
  }));
  button.name = own_name;
  button.set_minimum({0, 46});
  button.expand(true, false);
  if (tip) button.tooltip = tr(tip);
  return button;
}

void ProfileScreen::_build_settings(Column& in) {
  in.adopt(part_title(tr("profile.settings")));
  auto& settings = in.add<Grid>(TouchKit::is_touch() ? 2 : 3, 10.0f, 10.0f);
  _add_setting(settings, "Language", [this] {
    I18n::set_language(other(I18n::current_language(), "es", "en"));
    go(SCENE);  // built again in the new language
  }).set_text(I18n::current_language() == "es" ? "English" : "Español");
  _effects = &_add_setting(
      settings, "Effects", [] { Fx::set_reduced(!Fx::is_reduced()); }, "menu.reduced_effects_turn_off_screen");
  _hints = &_add_setting(settings, "Hints", [] { InputHub::cycle_hints_mode(); });
  _hints->set_visible(!TouchKit::is_touch());
  _view = &_add_setting(
      settings, "View", [] { MatchConfig::save_view_mode(other(MatchConfig::saved_view_mode(), "2d", "3d")); },
      "settings.view_mode_tip");
  _quality = &_add_setting(
      settings, "Quality", [] { MatchConfig::save_quality(other(MatchConfig::saved_quality(), "high", "low")); },
      "settings.quality_tip");
  _menu = &_add_setting(
      settings, "MenuLayout", [] { MenuLayouts::save_style(MenuLayouts::next_style(MenuLayouts::saved_style())); },
      "settings.menu_look_tip");
  _add_setting(settings, "Account", [this] { _open_account(); }).set_text(tr("common.account"));
  if (TouchKit::is_phone()) _sound = &_add_setting(settings, "SoundLevel", [] { Sfx::cycle_level(); });
}

void ProfileScreen::_build_name(Column& in) {
  constexpr float FIELD = 52;
  in.adopt(part_title(tr("profile.name_title")));
  auto& row = in.add<Row>(12.0f);
  const std::string known = is_signed_in() ? get_text(AuthService::profile, "username") : "";
  _name = &row.add<TextField>(known, tr("profile.name_placeholder"));
  _name->name = "PlayerName";
  _name->set_max_length(static_cast<int>(AuthService::USERNAME_MAX) + 8);
  _name->set_minimum({0, FIELD});
  _name->expand(true, false);
  _name->on_changed.connect([this](const std::string&) { _refresh_name(); });
  _name->on_submitted.connect([this](const std::string&) { start(_save_name()); });
  _save =
      &row.adopt(UITheme::button(tr("profile.name_save"), UITheme::BUTTON_SECONDARY, [this] { start(_save_name()); }));
  _save->name = "SaveName";
  _save->set_minimum({160, FIELD});
  _password = &in.add<TextField>("", tr("profile.name_password"));
  _password->name = "Password";
  _password->set_masked(true);
  _password->set_minimum({0, FIELD});
  _name_status = &add_line(in, "", 18, UITheme::MUTED, {.wrap = true, .name = "NameStatus"});
  _name_status->set_minimum({0, 24});
}

void ProfileScreen::_build_stage(Column& in) {
  _stage = &in.add<ProfileStage>();
  _stage->expand(true, !TouchKit::is_phone());  // there the wardrobe beside it is several windows high
  _hint = &add_line(in, "", 18, UITheme::MUTED, {.wrap = true, .name = "Hint"});
  _hint->set_minimum({0, 24});
  _status = &add_line(in, "", 18, UITheme::GOOD, {.wrap = true, .name = "Status"});
  _status->set_minimum({0, 24});
  if (TouchKit::is_phone()) return;  // phones have it among the other settings
  _sound = &in.adopt(UITheme::button("", UITheme::BUTTON_SECONDARY, [this] {
    Sfx::cycle_level();
    _refresh_settings();
  }));
  _sound->name = "SoundLevel";
  _sound->set_minimum({300, 50});
  _sound->fit(Fit::begin, Fit::end);
}

void ProfileScreen::_build_wardrobe(Column& in) {
  auto& head = in.add<Row>(12.0f);
  head.adopt(part_title(tr("profile.card_backs"))).expand(true, false);
  Button& locked = head.adopt(choice_button(tr("profile.show_locked")));
  locked.name = "ShowLocked";
  locked.on_toggled.connect([this](bool on) {
    _show_locked = on;
    _render();
  });
  _add_tiles(in, "back", Cosmetics::back_ids());
  in.adopt(part_title(tr("profile.avatars")));
  _add_tiles(in, "avatar", avatar_ids());
  _boards = &in.add<BoardSkinPicker>();
}

void ProfileScreen::_add_tiles(Column& in, const std::string& kind, const std::vector<std::string>& ids) {
  auto& shelf = in.add<Flow>(10.0f, 6.0f);
  shelf.on_draw.connect([&shelf](Canvas& canvas) { WardrobeTile::draw_shelves(canvas, shelf); });
  for (const std::string& id : ids) {
    auto& tile = shelf.add<WardrobeTile>(kind, id);
    tile.on_pressed.connect([this, kind, id] { _choose(kind, id); });
    _tiles.push_back(&tile);
  }
}

// What it shows

void ProfileScreen::_refresh_settings() {
  const std::string view = MatchConfig::saved_view_mode();
  _effects->set_text(tr("menu.effects_s", tr(Fx::is_reduced() ? "menu.reduced" : "menu.full")));
  _hints->set_text(InputHub::hints_button_text());
  _view->set_text(tr("settings.view_mode_s", tr("settings.view_" + view)));
  _quality->set_text(tr("settings.quality_s", tr("settings.quality_" + MatchConfig::saved_quality())));
  _quality->set_visible(view == "3d");
  _menu->set_text(tr("menu.layout_switch_s", MenuLayouts::label(MenuLayouts::saved_style())));
  _sound->set_text(Sfx::level_text());
}

void ProfileScreen::_render() {
  for (WardrobeTile* tile : _tiles) {
    const bool open = Cosmetics::is_unlocked(tile->kind, tile->id, _unlocks);
    tile->set_open(open);
    tile->set_visible(open || _show_locked);
    tile->set_pressed(tile->id == (tile->kind == "back" ? _worn.card_back : _worn.avatar));
  }
  _stage->show_worn(_worn);
  _hint->set_text(tr(is_signed_in() ? "profile.hint_account" : "profile.hint_offline"));
}

void ProfileScreen::set_unlocks(std::vector<std::string> unlocks) {
  _unlocks = std::move(unlocks);
  _render();
}

void ProfileScreen::_tell_name(const std::string& text, Color color) {
  _name_status->set_text(text);
  _name_status->override_color("font_color", color);
}

void ProfileScreen::_refresh_name() {
  const bool signed_in = is_signed_in();
  _name->set_read_only(!signed_in);
  _save->set_disabled(!signed_in || _naming);
  _password->set_visible(signed_in && AuthService::has_password_login());
  if (!signed_in) return _tell_name(tr("profile.name_sign_in"), UITheme::MUTED);
  const std::string problem = AuthService::username_problem(_name->text());
  const bool blank = trim(_name->text()).empty();
  _tell_name(tr(blank             ? "profile.name_rules"
                : problem.empty() ? "profile.name_ok"
                                  : problem),
             blank || problem.empty() ? UITheme::MUTED : UITheme::ENEMY);
}

// What it does

void ProfileScreen::entered() {
  UIMotion::enter_buttons(*_columns);
  if (is_signed_in()) start(_load_account());
  if (Economy::signed_member() && !Economy::limited()) start(_load_unlocks());
}

Task<> ProfileScreen::_load_account() {
  co_await AuthService::refresh_profile();
  if (!_naming && trim(_name->text()).empty()) _name->set_text(get_text(AuthService::profile, "username"));
  if (!_naming) _refresh_name();
  if (!_chosen) _worn = MatchConfig::my_cosmetics();
  _render();
}

Task<> ProfileScreen::_load_unlocks() {
  co_await Economy::refresh();
  header->refresh();
  set_unlocks(held_unlocks());
}

void ProfileScreen::_open_account() {
  MatchConfig::apply_online_options();
  AuthService::return_scene = SCENE;
  return_scene = ScreenNav::MAIN_MENU;  // or both screens would lead back to each other
  go(AccountScreen::SCENE);
}

void ProfileScreen::_choose(std::string_view kind, const std::string& id) {
  const bool is_back = kind == "back";
  if (is_back ? !Cosmetics::is_valid_card_back(id) : !Cosmetics::is_valid_avatar(id)) return;
  if (!Cosmetics::is_unlocked(kind, id, _unlocks)) {
    _status->set_text(tr("profile.unlocks_at_level_n", Cosmetics::unlock_level(kind, id)));
    for (WardrobeTile* tile : _tiles)
      if (tile->kind == kind && tile->id == id) tile->shake();
    return _render();
  }
  (is_back ? _worn.card_back : _worn.avatar) = id;
  _chosen = true;
  _render();
  save(_worn);
  if (!_applying) start(_apply());
}

Task<> ProfileScreen::_apply() {
  _applying = true;
  _status->set_text(is_signed_in() ? tr("profile.saving") : "");
  const Completion<ProfileSave> done = saving().done;
  const ProfileSave saved = co_await done;
  _applying = false;
  _status->set_text(saved.status == ProfileSave::saved ? tr("profile.saved_account")
                    : saved.status == ProfileSave::failed
                        ? tr("profile.saved_device_not_synced_s", AccountScreen::message_for(saved.result))
                        : tr("profile.saved_device"));
}

Task<> ProfileScreen::_save_name() { co_await change_name(); }

Task<UsernameChange> ProfileScreen::change_name() {
  UsernameChange change;
  change.problem = AuthService::username_problem(_name->text());
  if (_naming) co_return change;
  if (!is_signed_in()) {
    change.status = UsernameChange::offline;
  } else if (change.problem.empty()) {
    _naming = true;
    _save->set_disabled(true);
    _tell_name(tr("profile.name_saving"), UITheme::MUTED);
    change = co_await AuthService::change_username(_name->text(), _password->text());
    _naming = false;
  }
  _refresh_name();
  switch (change.status) {
    case UsernameChange::invalid: _tell_name(tr(change.problem), UITheme::ENEMY); break;
    case UsernameChange::saved:
      _name->set_text(change.name);
      _password->set_text("");
      _tell_name(tr("profile.name_saved_s", change.name), UITheme::ACCENT);
      header->refresh();
      break;
    case UsernameChange::unchanged: _tell_name(tr("profile.name_unchanged"), UITheme::MUTED); break;
    case UsernameChange::failed:
      _tell_name(tr("profile.name_failed_s", AccountScreen::message_for(change.result)), UITheme::ENEMY);
      if (change.result.error_code() == AccountScreen::WRONG_PASSWORD) AccountScreen::ask_again(*_password);
      break;
    case UsernameChange::offline: break;
  }
  co_return change;
}

}  // namespace qm
