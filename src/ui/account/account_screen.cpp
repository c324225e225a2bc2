#include "ui/account/account_screen.h"

#include "base/text.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "net/protocol.h"
#include "scene/stage.h"
#include "ui/account/account_cards.h"
#include "ui/menu/menu_hooks.h"
#include "ui/scenery/lamp_glow.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float LEFT_WIDTH = 592, CREATE_WIDTH = 566, GAP = 58, LEAST_WAY = 300;
constexpr float FIELD = 68, TITLE = 36, TALL_FIELD = 50, TALL_TITLE = 25;
constexpr Sides EDGES{48, 0, 48, 40}, TALL_EDGES{18, 0, 18, 30};
constexpr Sides STEEL{28, 26, 28, 30}, GOLD{44, 40, 44, 40};

Panel& add_panel(Node& parent, std::string_view look, const Sides& margins) {
  return parent.add<Panel>(PanelArt::style("modal", look, "normal", margins));
}

}  // namespace

void AccountScreen::_build() {
  name = "AccountScreen";
  auto& scroll = add<Scroll>();
  scroll.cover();
  _edges = &scroll.add<Margin>();
  _page = &_edges->add<Column>(18).add<Grid>(2, GAP, 0.0f);
  _page->expand();
  _line_gap = 16;
  _build_facts();
  _cards = &_page->add<AccountCards>();
  _cards->expand(true, false);
  _build_ways_in();
  _build_offer();
  _header = &ScreenHeader::attach(*this, scroll, tr("common.account"), [this] { cancelled(); });
  _collection_changes = Economy::listen([this] {
    _header->refresh();
    _offer_first_pack();
  });
  _arrange();
}

void AccountScreen::_build_facts() {
  _facts = &_page->add<Column>(12);
  _facts->set_align(Align::end);
  _facts->add<Spacer>(Vec2(0, 16));
  _identity = &_facts->adopt(UITheme::text_label("", 26, UITheme::TEXT, 800));
  _identity->name = "Identity";
  _identity->set_wrap(Wrap::words);
  _methods = &_facts->add<Column>(8);
  _methods->name = "Methods";
  _current_password = &_add_field(*_facts, "account.current_password_remove_method", true);
  _facts->add<Spacer>(Vec2(0, 26));
}

void AccountScreen::_build_ways_in() {
  _ways_in = &_page->add<Column>(18);
  _above_ways_in = &_ways_in->add<Spacer>();
  _sign_in_panel = &add_panel(*_ways_in, "steel", STEEL);
  _add_sign_in(*_sign_in_panel);
  _replace_panel = &add_panel(*_ways_in, "steel", STEEL);
  _add_replace(*_replace_panel);
  _ways_in->add<Spacer>(Vec2(), true);
  _sign_out_button = &_add_action(*_ways_in, "common.sign_out", UITheme::BUTTON_GHOST,
                                  [this] { _ask_before([this] { start(_sign_out()); }, AuthService::is_guest()); });
  _sign_out_button->set_minimum({172, 56});
  _sign_out_button->fit(Fit::begin, Fit::end);
}

void AccountScreen::_build_offer() {
  _offer_panel = &add_panel(*_page, "gold", GOLD);
  _offer_panel->expand();
  _offer = &_offer_panel->add<Column>(26);
  _line_gap = 22;
  _add_status(*_offer);
  _status->on_visibility_changed.connect([this] { _show_panels(); });
  _add_create(*_offer, TITLE, 2);
  _offer->adopt(_create_title->detach(), 0);  // messages stand between title and fields
  UITheme::style_title(*_create_title, TITLE);
  UITheme::style_button(*_create_button, UITheme::BUTTON_PRIMARY);
  light_up(*_create_button);
  _first_pack = &_offer->add<Column>(18);
  _first_pack->name = "FirstPack";
  _first_pack->hide();
  _other_ways = &_offer->add<Box>(false, 14.0f);
  _other_ways->set_align(Align::center);
  _add_steam_and_google(*_other_ways);
  _add_guest(*_other_ways);
  for (Button* way : {_steam, _google, _guest}) way->expand(false, false).set_minimum({LEAST_WAY, 60});
  _add_cancel(*_offer);
}

// A guest who has just become a member gets what the tutorial earns: at once, or for winning it now.
void AccountScreen::_offer_first_pack() {
  const bool won = Economy::tutorial_done();
  const bool due = auth->is_signed_in() && !AuthService::is_guest() && Economy::limited() &&
                   (won ? MenuHooks::begin_tour && auth->account_id() == _was_guest : !!MenuHooks::prepare_online);
  if (due == _first_pack->visible()) return;
  _first_pack->clear();
  _first_pack->set_visible(due);
  _show_panels();
  if (!due) return;
  _first_pack->adopt(UITheme::title_label(tr("account.first_pack"), TITLE)).set_wrap(Wrap::words);
  const std::string hint = tr(won ? "account.first_pack_won" : "account.first_pack_hint");
  _first_pack->adopt(UITheme::text_label(hint, 20, UITheme::TEXT)).set_wrap(Wrap::words);
  Button& go_on = _add_action(*_first_pack, won ? "tutorial.continue" : "tutorial.offer_play", UITheme::BUTTON_PRIMARY,
                              [this, won] {
                                if (won) return MenuHooks::begin_tour(*this);
                                MenuHooks::play_online(*this, Protocol::MODE_TUTORIAL);
                              });
  go_on.set_minimum({0, 100});
  go_on.override_font_size("font_size", TouchKit::scaled_whole(34));
  light_up(go_on);
  if (!TouchKit::is_touch()) FocusKit::grab(&go_on);
}

void AccountScreen::_arrange() {
  if (!_page) return;
  const bool tall = size().y > size().x;
  _edges->set_margin(tall ? TALL_EDGES : EDGES);
  for (TextField* field : _page->all<TextField>())
    field->set_minimum({0, TouchKit::pressable(TouchKit::scaled_whole(tall ? TALL_FIELD : FIELD))});
  _create_title->override_font_size("font_size", TouchKit::scaled_whole(tall ? TALL_TITLE : TITLE));
  _create_button->set_minimum({0, tall ? 76.0f : 100.0f});
  _create_button->override_font_size("font_size", TouchKit::scaled_whole(tall ? 25 : 34));
  _page->set_columns(tall ? 1 : 2);
  _offer_panel->move_to(tall ? 2 : 3);  // a guest comes for the new account, not to sign in
  _above_ways_in->set_visible(tall);
  _other_ways->set_vertical(tall);
  Node& last = tall ? *_page->parent() : *_ways_in;  // signing out is last, far from everything else
  if (_sign_out_button->parent() != &last) last.adopt(_sign_out_button->detach());
  _show_panels();
}

// What it shows

void AccountScreen::_render() {
  SignInScreen::_render();
  const bool signed_in = auth->is_signed_in();
  if (AuthService::is_guest()) _was_guest = auth->account_id();
  _identity->set_text(!signed_in                ? tr("account.you_not_signed")
                      : AuthService::is_guest() ? tr("account.guest_account_s", cut(auth->account_id(), 0, 8))
                                                : tr("common.signed_as_s", AuthService::display_name()));
  _show_methods();
  _current_password->set_visible(signed_in && _has_login("password"));
  _sign_out_button->set_visible(signed_in);
  _create_title->set_visible(_create->visible());
  _offer_first_pack();
  _show_panels();
  _header->refresh();
}

void AccountScreen::_show_panels() {
  _sign_in_panel->set_visible(_sign_in->visible());
  _replace_panel->set_visible(_replace->visible());
  _offer_panel->set_visible(_status->visible() || _create->visible() || _google->visible() || _first_pack->visible());
  _offer_panel->fit(Fit::fill, _create->visible() ? Fit::fill : Fit::begin);
  const float beside = _create->visible() ? CREATE_WIDTH + GAP + EDGES.total().x : 0;
  _facts->set_minimum({size().y > size().x ? 0 : std::min(LEFT_WIDTH, size().x - beside), 0});
}

void AccountScreen::_show_methods() {
  _methods->clear();
  if (!auth->is_signed_in()) return;
  _methods->adopt(UITheme::text_label(tr("account.login_methods"), 20, UITheme::ACCENT, 700));
  if (_identities().empty())
    _methods->adopt(UITheme::text_label(tr("account.none_yet_add_one_so"), 19, UITheme::TEXT)).set_wrap(Wrap::words);
  for (const Json& identity : _identities()) {
    const std::string id = get_text(identity, "id"), provider = get_text(identity, "provider"),
                      email = get_text(identity, "email");
    auto& row = _methods->add<Row>(14.0f);
    Label& label = row.adopt(UITheme::text_label(
        provider_label(provider.empty() ? "?" : provider) + (email.empty() ? "" : ": " + email), 19, UITheme::TEXT));
    label.set_align(Align::begin, Align::center);
    label.set_clip_text(true);
    label.expand(true, false);
    Button& remove = _add_action(row, "account.remove", UITheme::BUTTON_GHOST, [this, id] { _remove_method(id); });
    remove.ignore_double_presses();  // by then the next method may be in its place
  }
}

// What it does

Task<> AccountScreen::_load() {
  start([this]() -> Task<> {
    Task<QKHttpResult> asking = _ask_service();
    co_await asking;
  });
  if (!auth->is_signed_in()) {
    Task<QKHttpResult> restoring = auth->restore_session();
    const QKHttpResult restored = co_await restoring;
    if (restored.is_transport_error() && restored.error_kind != "no_session") _tell(message_for(restored), true);
  }
  Task<> reload = _reload_profile();
  co_await reload;
  // A guest comes to create an account, so typing starts there at once, for mouse players, too.
  const bool typing = dynamic_cast<TextField*>(Stage::get().focused()) != nullptr;
  if (AuthService::is_guest() && !TouchKit::is_touch() && !typing) _create->find_as<TextField>("email")->grab_focus();
  start(_prepare_google());
}

Task<> AccountScreen::_reload_profile() {
  if (auth->is_signed_in()) {
    Task<QKHttpResult> asking = AuthService::refresh_profile();
    const QKHttpResult profile = co_await asking;
    if (!profile.is_success()) _tell(message_for(profile), true);
  } else {
    AuthService::profile = Json::object();
  }
  _render();
}

void AccountScreen::_after_login(const std::string& told) {
  _tell(told);
  _render();
  start(_reload_profile());
}

void AccountScreen::_remove_method(const std::string& id) {
  if (busy() || id.empty()) return;
  _tell("");
  _set_busy(true);
  _try([api = QKAccountApi(auth), id,
        password = _current_password->text()] { return api.unlink_identity(id, password); },
       "account.login_method_removed");
}

Task<> AccountScreen::_sign_out() {
  _set_busy(true);
  Task<QKHttpResult> leaving = auth->logout();
  co_await leaving;
  AuthService::profile = Json::object();
  _set_busy(false);
  go(AuthService::GATE_SCENE);
}

}  // namespace qm
