#include "ui/account/auth_gate.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/player/match_config.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "scene/viewport.h"
#include "ui/account/tavern_hall.h"
#include "ui/cards/card_view.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_hooks.h"
#include "ui/menu/menu_layouts.h"
#include "ui/scenery/lamp_glow.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/screen_nav.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float MOST_WIDTH = 852, EDGE = 37, TALL_EDGE = 16;
constexpr double PATIENCE = 3;                                        // seconds
constexpr float LOGO_HEIGHT = 110, TALL_LOGO = 186, TALL_VIEW = 266;  // of the tavern, in a tall window

bool is_terminal(const std::string& code) {
  const auto& codes = QKAuthClient::TERMINAL_REFRESH_CODES;
  return std::find(codes.begin(), codes.end(), code) != codes.end();
}

bool found_no_service(const QKHttpResult& result) {
  return result.is_transport_error() && result.error_kind != "no_session";
}

}  // namespace

void AuthGate::ready() {
  MatchConfig::apply_online_options();  // before the client is made, which reads them
  SignInScreen::ready();
  // Without this word, the screens for members would only offer a new account. It holds beyond the gate.
  static Listening session_lost;
  session_lost = auth->session_lost.add([] { InputHub::show_toast(tr("account.session_ended_sign_again")); });
}

// ---- Building ----

void AuthGate::_build() {
  name = "AuthGate";
  children().front()->clear();  // loader and tavern cover the usual background: its picture need not be loaded
  _scroll = &add<Scroll>();
  _page = &_scroll->add<Margin>();
  auto& column = _page->add<Column>(12);
  _logo = &column.adopt(UITheme::logo_view());
  _logo->expand(false, true);
  _view = &column.add<Spacer>();
  Label& invitation = column.adopt(UITheme::text_label(tr("auth.sign_play_online_or_play"), 20, UITheme::TEXT));
  invitation.set_align(Align::center);
  invitation.set_wrap(Wrap::words);
  _add_status(column);
  _status->set_align(Align::center);
  _build_choices(column);
  _build_forms(column);
  _scroll->on_scrolled.connect([this] { _place_hall(); });
  _build_loader();
  _place();
}

void AuthGate::_build_choices(Column& column) {
  _retry = &_add_action(column, "auth.retry", UITheme::BUTTON_SECONDARY, [this] {
    if (!busy()) start(_load());
  });
  _retry->hide();
  _add_guest(column);
  _offline =
      &column.adopt(UITheme::button(tr("auth.play_offline"), UITheme::BUTTON_SECONDARY, [this] { _play_offline(); }));
  _offline->name = "play_offline";
}

void AuthGate::_build_forms(Column& column) {
  auto& line = column.add<Row>(16.0f);
  line.set_alpha(0.7f);
  line.set_minimum({0, 40});
  line.add<Separator>().expand(true, false).fit(Fit::fill, Fit::center);
  line.adopt(UITheme::text_label(tr("auth.or_use_account"), 18, UITheme::TEXT)).fit(Fit::fill, Fit::center);
  line.add<Separator>().expand(true, false).fit(Fit::fill, Fit::center);

  _forms = &column.add<Box>(false, 30.0f);
  _add_sign_in(*_forms);
  _add_create(*_forms, 18, 1);
  for (Column* form : {_sign_in, _create}) form->expand(true, false);
  _add_replace(column);
  _add_steam_and_google(column.add<Row>(30.0f));
  _add_cancel(column);
  const bool spanish = I18n::active_language() == "es";
  Button& language = column.adopt(
      UITheme::button(spanish ? "English" : "Español", UITheme::BUTTON_GHOST, [this] { _change_language(); }));
  language.name = "Language";
  language.set_minimum({152, 46});
  language.fit(Fit::center, Fit::center);
  language.on_focus_gained.connect([this] {  // the page's last control, which the key hints would cover
    if (InputHub::keys_active()) _scroll->set_scroll(_scroll->scroll_range());
  });
}

void AuthGate::_build_loader() {
  _loader = &add<ColorBox>(UITheme::BG);
  _loader->name = "Loader";
  _loader->cover();
  auto& middle = _loader->add<Center>();
  middle.cover();
  auto& column = middle.add<Column>(26);
  column.adopt(UITheme::logo_view()).set_minimum({520, 240});
  auto& bar = column.add<ProgressBar>();
  bar.set_endless(true);
  bar.set_minimum({0, 12});
  _loader_text = &column.adopt(UITheme::text_label(tr("common.signing"), 22, UITheme::ACCENT));
  _loader_text->set_align(Align::center);
  _give_up =
      &column.adopt(UITheme::button(tr("auth.play_offline"), UITheme::BUTTON_GHOST, [this] { _play_offline(); }));
  _give_up->name = "GiveUp";
  _give_up->set_minimum({220, 56});
  _give_up->fit(Fit::center, Fit::center);
}

// A slow service must keep nobody from playing.
Task<> AuthGate::_offer_to_give_up() {
  _give_up->hide();
  co_await seconds(PATIENCE);
  if (!_loader->visible()) co_return;
  _give_up->show();
  FocusKit::grab(_give_up);
}

// In a tall window the tavern lies above the choices and scrolls with them.
void AuthGate::_place() {
  if (!_loader) return;
  const bool tall = size().y > size().x;
  const float zoom = zoom_of(*this), edge = tall ? TALL_EDGE : EDGE;
  const Vec2 room = size() / zoom;
  const float width = tall ? room.x : std::min(room.x, MOST_WIDTH + 2 * EDGE);
  _scroll->set_scale({zoom, zoom});
  _scroll->set_rect({room.x - width, 0, width, room.y});
  _page->set_margin({edge, 24, edge, tall ? 24.0f : 18.0f});
  _forms->set_vertical(tall);
  _scroll->set_bars(Scroll::Bar::off, tall ? Scroll::Bar::hidden : Scroll::Bar::automatic);
  _logo->set_minimum({0, tall ? TALL_LOGO : LOGO_HEIGHT});
  _logo->expand(false, !tall);
  _view->set_minimum({0, std::clamp(room.y * TavernHall::TALL_SHARE - TALL_LOGO, 0.0f, TALL_VIEW)});
  _view->set_visible(tall);
  _show_choices();
  _place_hall();
}

void AuthGate::_add_hall() {
  _hall = &adopt(std::make_unique<TavernHall>(), _scroll->index());
  _place_hall();
}

void AuthGate::_place_hall() {
  if (!_hall) return;
  const bool tall = size().y > size().x;
  _hall->set_forms_from(_scroll->position().x);
  _hall->set_rect({{0, tall ? -_scroll->scroll().y * zoom_of(*this) : 0}, size()});
}

// ---- What it shows ----

Button& AuthGate::primary_button() const { return _retry->visible() || !_guest->visible() ? *_offline : *_guest; }

void AuthGate::_render() {
  SignInScreen::_render();
  if (auth->is_signed_in()) {  // a guest whose new password was refused can go on without one
    _retry->hide();
    _guest->show();
  }
  _show_choices();
}

void AuthGate::_show_choices() {
  const bool tall = size().y > size().x;  // where everything is enlarged
  for (Button* choice : {_guest, _offline}) {
    const bool primary = choice == &primary_button();
    UITheme::style_button(*choice, primary ? UITheme::BUTTON_PRIMARY : UITheme::BUTTON_SECONDARY);
    light_up(*choice, primary);
    choice->set_minimum({0, primary ? (tall ? 80.0f : 104.0f) : TouchKit::pressable(tall ? 60 : 72)});
    choice->override_font_size("font_size", TouchKit::scaled_whole(primary ? (tall ? 28 : 36) : (tall ? 20 : 24)));
  }
}

void AuthGate::_show_forms() {
  if (!_hall) _add_hall();
  _set_busy(false);
  _render();
  _loader->hide();
  _forms->show();
  start(_prepare_google());
  if (TouchKit::is_touch()) return;
  if (_retry->visible()) return FocusKit::grab(_retry);
  // A pad can't type, and in a tall window the fields lie so low that the page would begin scrolled.
  if (InputHub::using_pad() || size().y > size().x) return FocusKit::grab(&primary_button());
  _identifier->grab_focus();  // mouse players type at once, too
}

// ---- Loading ----

Task<> AuthGate::_load() {
  _set_busy(true);
  _retry->hide();
  _forms->hide();
  _loader->show();
  _tell("");
  start(_offer_to_give_up());
  co_await next_frame();
  Task<> preparing = _prepare();
  co_await preparing;
  _loader_text->set_text(tr("common.signing"));

  Task<QKHttpResult> restoring = auth->restore_session();
  const QKHttpResult restored = co_await restoring;
  const bool no_session = restored.error_kind == "no_session";
  if (restored.is_success() || auth->is_signed_in()) {
    Task<QKHttpResult> profile = AuthService::refresh_profile();
    co_await profile;
    if (web_launcher) web_launcher->clear_pending();
    if (std::exchange(_leaves, true)) co_return;
    if (MenuHooks::prepare_return && MenuHooks::prepare_return()) co_return go(AuthService::ONLINE_SCENE);
    co_return _show_menu();
  }
  if (web_launcher && !web_launcher->pending().empty()) {  // a player who came back signed out can stop the wait
    _loader->hide();
    _forms->show();
    Task<bool> resuming = _resume_google();
    if (co_await resuming) {
      if (!auth->is_signed_in()) _show_forms();
      co_return;
    }
  }
  if (no_session && steam->available() && !_steam_tried) {
    _steam_tried = true;
    _set_busy(false);
    Task<> signing_in = _use_steam();
    co_await signing_in;
    if (!auth->is_signed_in()) _show_forms();
    co_return;
  }
  Task<QKHttpResult> asking = _ask_service();
  const QKHttpResult service = co_await asking;
  const QKHttpResult& failure = no_session ? service : restored;
  _retry->set_visible(found_no_service(failure));
  if (found_no_service(failure))
    _tell(message_for(failure), true);
  else if (is_terminal(restored.error_code()))
    _tell(tr("auth.session_expired_please_sign_again"));
  else if (!no_session)
    _tell(message_for(restored), true);
  _show_forms();
}

// Prepares the tavern behind the loader, in short steps, since the loader's bar moves. A player who goes straight on to
// the menu does not wait for this: there the first cards do the same.
Task<> AuthGate::_prepare() {
  if (_hall || !auth->store.refresh_token.empty()) co_return;
  const DrawsHidden behind;
  _loader_text->set_text(tr("auth.preparing_cards"));
  Control blank;
  compose(blank, {3, 3}, {3, 3}, false);  // the first composition takes longer than a frame: nothing moves yet
  co_await next_frame();                  // the loader is seen first
  const TextureRef painting = TavernHall::painting();
  while (painting && !painting->prepare(Texture::Pace::in_steps)) co_await next_frame();
  _add_hall();
  co_await next_frame();
  Task<> cards = CardView::warm_up(*_hall);
  co_await cards;
}

// ---- Ways on ----

void AuthGate::_after_login(const std::string&) { _enter_menu(true); }

// Also when the session is restored and only the player's profile is late: nobody has to wait for it.
void AuthGate::_play_offline() {
  _cancel_google();
  _enter_menu(false);
}

void AuthGate::_enter_menu(bool with_player) {
  if (!std::exchange(_leaves, true)) start(_lead_over(with_player));
}

// The column sinks away to the right while the tavern moves to its place in the menu, which then appears without a
// transition. Meanwhile the player's name is fetched.
Task<> AuthGate::_lead_over(bool with_player) {
  const bool slides = _hall && !_loader->visible() && UIMotion::enabled() && !scene_changer &&
                      MenuLayouts::saved_style() == MenuLayouts::TAVERN;
  _set_busy(true);
  Completion<> away;
  if (slides)
    away = _sink_away();
  else
    away.finish();
  if (with_player) {
    Task<QKHttpResult> profile = AuthService::refresh_profile();
    co_await profile;
  }
  co_await away;
  slides ? _show_menu() : go(AuthService::MENU_SCENE);
}

// Opens the menu at once: a wipe would only take time.
void AuthGate::_show_menu() {
  if (scene_changer) return scene_changer(AuthService::MENU_SCENE);
  if (ScreenNav::on_view) ScreenNav::on_view(AuthService::MENU_SCENE);
  ScreenNav::show(std::make_unique<MainMenu>());
}

Completion<> AuthGate::_sink_away() {
  constexpr double SECONDS = 0.5;
  constexpr Vec2 AWAY{360, 90};
  _scroll->set_pointer_below(Pointer::ignore);
  tween(*_scroll).to(SECONDS, shift_of(*_scroll), AWAY).curve(Curve::sine_in);
  tween(*_scroll).to(SECONDS * 0.8, alpha_of(*_scroll), 0.0f);
  Tween& slide = tween(*_hall).each(SECONDS, 0.0f, 1.0f, [this](float way) { _hall->approach_menu(way); });
  return slide.curve(Curve::sine_in_out).done;
}

void AuthGate::_change_language() {
  I18n::set_language(I18n::active_language() == "es" ? "en" : "es");
  _cancel_google();
  go(SCENE);
}

}  // namespace qm
