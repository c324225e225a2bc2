/*
 * Builds the start screen in a fixed order: backdrop and title, a button for each available row of
 * ENTRIES, the play chooser, then the saved look, which takes the buttons over and arranges them.
 * Steps that depend on the look, such as hiding the tutorial, the footer and the entering motion,
 * come after it. An entry with a scene leaves through open_screen(), which notes that scene in a
 * static, so that the next menu object can focus the entry the player came from. The account line
 * and the update banner are filled in later by coroutines and listeners.
 */
#include "ui/menu/main_menu.h"

#include <algorithm>
#include <utility>

#include "base/files.h"
#include "base/platform.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/versions.h"
#include "net/next_match.h"
#include "net/protocol.h"
#include "platform/auth_service.h"
#include "platform/steam_platform.h"
#include "platform/system.h"
#include "platform/update_check.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/cards/art_variant.h"
#include "ui/choices/mode_tile.h"
#include "ui/choices/play_modal.h"
#include "ui/detail/card_detail.h"
#include "ui/menu/hex_stone.h"
#include "ui/menu/match_starts.h"
#include "ui/menu/menu_hooks.h"
#include "ui/menu/menu_layouts.h"
#include "ui/menu/menu_offers.h"
#include "ui/menu/tavern_modes.h"
#include "ui/menu/update_banner.h"
#include "ui/scenery/ambient.h"
#include "ui/toolkit/dev_access.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/music_agent.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float TITLE_WIDTH = 640;
constexpr double PULSE_TIME = 1.6, ENTER_TIME = 0.35, ENTER_STAGGER = 0.06;
constexpr float PULSE = 1.03f;
constexpr float CORNER = 16;

// The views point at constants, so they outlive the buttons made from them. The name becomes the
// button's node name, which entry() searches for; the text is a translation key.
struct Entry {
  std::string_view name, text, scene;  // without a scene the menu itself answers
};
// The order counts: entries() hands the buttons out in it, and the entering motion runs through
// them in it. PlayButton and QuitButton must stay, as _add_entries() uses both without a null
// test.
constexpr Entry ENTRIES[] = {
    {"PlayButton", "menu.play", ""},
    {"ProfileButton", "profile.title", "scenes/profile_screen"},
    {"DeckEditorButton", "deck_editor.title", "scenes/deck_editor"},
    {"GlossaryButton", "common.glossary", "scenes/glossary"},
    {"CollectionButton", "collection.title", "scenes/collection_screen"},
    {"ShopButton", "shop.title", "scenes/shop_screen"},
    {"MissionsButton", "missions.title", "scenes/missions_screen"},
    {"DevEditorButton", "menu.dev_editor", DevAccess::EDITOR_SCENE},
    {"DevSandboxButton", "menu.dev_sandbox", DevAccess::SANDBOX_SCENE},
    {"QuitButton", "menu.quit", ""},
};

}  // namespace

MainMenu::MainMenu() : Screen(PORTRAIT_WIDTH) {
  name = "MainMenu";
  I18n::start();
  MusicAgent::ask("menu");
  InputHub::ask_hints(*this, [] { return InputHub::default_hints(false); });
  _decorate();
  _add_entries();
  layout_style = MenuLayouts::saved_style();
  _add_play_modal();
  card_detail = &add<CardDetail>();
  MenuLayouts::build(layout_style, *this);
  // Has to follow the build: the look may have set modes_menu, whose tutorial row must be hidden
  // along with the chooser's tile.
  if (!MenuHooks::prepare_tutorial) _hide_tutorial();
  MenuLayouts::add_switcher(*this, layout_style);
  // A look can turn shows_footer off while it is built, so this can't be asked any earlier.
  if (shows_footer && !TouchKit::is_phone()) _add_version(), _add_session_label();
  // Comes after the look, because the motion takes in just the entries that are still visible by
  // then.
  _enter_motion();
  offers = &add<MenuOffers>(*this);
  offers->name_changed.connect([this] { _tell_session(); });
  start(_look_for_update());
  SteamPlatform::instance()->set_status(SteamPlatform::PRESENCE_MENU);
  // Runs once the constructor is done. On touch devices no entry takes the focus, and _left_for
  // then keeps its scene until the next open_screen() overwrites it.
  next_frame_call([this] {
    if (!TouchKit::is_touch()) FocusKit::grab(_way_back());
    fetch_parts("match");
    ArtVariant::warm_all();
    offers->start(offers->begin());
  });
}

void MainMenu::_decorate() {
  dress();
  // Relies on dress() having put a ColorBox in as the first child.
  background = dynamic_cast<ColorBox*>(children().front().get());
  background->name = "Background";
  motes = &Ambient::add_to(*this);
  motes->look.texture = Fx::dot(), motes->look.size_min = 6, motes->look.size_max = 14;
  title = &add<Control>();
  title->name = "Title";
  title->pointer = Pointer::ignore;
  title->pin({0.5f, 0}, {-TITLE_WIDTH / 2, 0, TITLE_WIDTH, MenuLayouts::LOGO_HEIGHT});  // menu layouts move it
  title->adopt(UITheme::logo_view()).cover();
  subtitle = &adopt(UITheme::text_label(tr("menu.subtitle"), 24, UITheme::TEXT));
  subtitle->name = "Subtitle";
  subtitle->pointer = Pointer::ignore;
  subtitle->set_align(Align::center, Align::center);
  subtitle->pin({0.5f, 0}, {-TITLE_WIDTH / 2, 0, TITLE_WIDTH, 0});
  news = &add<Center>();
  news->name = "News";
  news->pointer = Pointer::ignore;
  // Keep the pulse last in this method: without flights, whatever follows this return is left out
  // too.
  if (!Fx::flights_on()) return;
  // One round takes 3.2: 1.6 up to 1.03, then 1.6 back to 1. It ends at the size it began with, so
  // the loop has no jump.
  tween(*title)
      .to(PULSE_TIME, qm::zoom_of(*title), Vec2(PULSE, PULSE))
      .curve(Curve::sine_in_out)
      .to(PULSE_TIME, qm::zoom_of(*title), Vec2(1, 1))
      .curve(Curve::sine_in_out)
      .loops();
}

// ---- Entries ----

void MainMenu::_add_entries() {
  auto& grid = add<Grid>(1);  // until a menu layout takes them
  grid.name = "EntryGrid";
  grid.hide();
  for (const Entry& entry : ENTRIES) {
    // Without developer access these entries aren't made at all, so entry() gives null for them,
    // unlike for hidden ones.
    if (starts_with(entry.name, "Dev") && !DevAccess::available()) continue;
    auto button = std::make_unique<MenuHexButton>(tr(entry.text));
    UITheme::style_button(*button, UITheme::BUTTON_SECONDARY);
    UIMotion::attach(*button);
    button->name = entry.name;
    // The captured reference is to an element of the constant table, not to a local copy, so it is
    // still valid when the button is pressed.
    if (!entry.scene.empty()) button->on_pressed.connect([this, &entry] { open_screen(entry.scene); });
    _entries.push_back(grid.adopt(std::move(button)));
  }
  play_button = entry("PlayButton");
  UITheme::style_button(*play_button, UITheme::BUTTON_PRIMARY);
  // Both members are read at the press. Neither is set yet here: the chooser and the look come
  // later in the constructor.
  play_button->on_pressed.connect([this] { modes_menu ? modes_menu->toggle() : play_modal->open(); });
  Button& quit = *entry("QuitButton");
  // A hidden entry is missing from entries(), so looks that arrange that list pass over it, while
  // entry() still finds it.
  quit.set_visible(!has_feature("web") && !TouchKit::is_phone());  // there the system closes the game
  quit.on_pressed.connect([] { Stage::get().quit(); });
}

// Compares node names, so renaming a button breaks the looks and the way back that ask for it by
// name.
Button* MainMenu::entry(std::string_view wanted) const {
  for (const Ref<Button>& button : _entries)
    if (button && button->name == wanted) return button.get();
  return nullptr;
}

// Visibility is read at the call. A look that wants to leave an entry out has to hide it before it
// asks for the list.
std::vector<Button*> MainMenu::entries() const {
  std::vector<Button*> found;
  for (const Ref<Button>& button : _entries)
    if (button && button->visible()) found.push_back(button.get());
  return found;
}

// After coming back from a screen the focus is on its entry.
Button* MainMenu::_way_back() const {
  // Takes the name and clears it, so that a second call falls back to Play. The method can be
  // const because the string is static.
  const std::string left_for = std::exchange(_left_for, "");
  // Play and Quit have empty scenes, so an empty name must not count as a match. After
  // "scenes/shop_screen" the result is ShopButton; with nothing noted, or a scene that no entry
  // leads to, it is Play.
  const auto led = std::find_if(std::begin(ENTRIES), std::end(ENTRIES),
                                [&](const Entry& entry) { return !left_for.empty() && entry.scene == left_for; });
  return led == std::end(ENTRIES) ? play_button : entry(led->name);
}

void MainMenu::open_screen(std::string_view scene) {
  // Noted before the change of screen, since this object doesn't last until the return. The static
  // string keeps its own copy of the view's text.
  _left_for = scene;
  ScreenNav::set_return(scene, SCENE);
  ScreenNav::go(scene);
}

// ---- Matches ----

void MainMenu::_add_play_modal() {
  play_modal = &add<PlayModal>();
  MatchStarts::answer(*play_modal, [this](std::string_view scene) { go(scene); });
  // The handler keeps only a view of the scene's name, which is fine for literals; a temporary
  // string would be gone by the time of the signal. These ways out leave _left_for alone, so the
  // focus returns to Play.
  const auto leads_to = [this](Signal<>& request, std::string_view scene) {
    request.connect([this, scene] {
      ScreenNav::set_return(scene, SCENE);
      go(scene);
    });
  };
  leads_to(play_modal->conquest_requested, "scenes/conquest_path_screen");
  leads_to(play_modal->daily_requested, "scenes/daily_challenge_screen");
  leads_to(play_modal->expedition_requested, "scenes/expedition_screen");
  leads_to(play_modal->ranked_requested, "scenes/ranked_screen");
  play_modal->online_requested.connect(
      [this](const std::string& mode, const std::string& code) { _open_online(mode, code); });
}

void MainMenu::_open_online(const std::string& mode, const std::string& code) {
  // The tutorial arrives through the same signal as the online modes but may run on this device,
  // so start_tutorial() decides where.
  if (mode == Protocol::MODE_TUTORIAL) return start_tutorial();
  MenuHooks::play_online(*this, mode, code);
}

void MainMenu::_hide_tutorial() {
  // Needs the chooser to exist. The second line covers a look that has its own list of modes,
  // which Play opens instead.
  play_modal->tutorial_tile->hide();
  if (modes_menu) modes_menu->row("tutorial_tile")->hide();
}

// On the server for members, on this device for all others.
void MainMenu::start_tutorial() {
  // With neither a signed member nor a prepared tutorial, nothing happens and the menu stays.
  if (Economy::signed_member()) {
    MenuHooks::play_online(*this, Protocol::MODE_TUTORIAL);
  } else if (MenuHooks::prepare_tutorial) {
    // The match has to be prepared before the scene changes, because the match scene is opened
    // without any arguments.
    MenuHooks::prepare_tutorial();
    go(NextMatch::SCENE);
  }
}

// ---- Around it ----

void MainMenu::_add_version() {
  auto& line = add<Row>(10.0f);
  line.name = "VersionLine";
  line.pointer = Pointer::ignore;
  _keep_readable(line, {1, 1});
  // The row is pinned as a point 16 inside the bottom right corner. It has to grow left and up
  // from there, or its text would run off the screen.
  line.set_grow(Grow::begin, Grow::begin);
  line.pin({1, 1}, {-CORNER, -CORNER, 0, 0});
  const auto add_label = [&](const char* label_name, const std::string& text, Color color) {
    Label& label = line.adopt(UITheme::text_label(text, 16, color));
    label.name = label_name;
    label.pointer = Pointer::ignore;
  };
  if (has_feature("demo")) add_label("DemoLabel", tr("menu.demo_badge"), UITheme::ACCENT);
  add_label("VersionLabel", "v" + game_version(), UITheme::MUTED);
}

void MainMenu::_add_session_label() {
  // _session then stays null, which _tell_session() takes as nothing to write.
  if (!AuthService::has_client()) return;
  _session = &adopt(UITheme::text_label("", 16, UITheme::MUTED));
  _session->name = "SessionLabel";
  _session->pointer = Pointer::ignore;
  _session->set_grow(Grow::both, Grow::begin);
  _session->pin({0.5f, 1}, {0, -CORNER, 0, 0});
  _keep_readable(*_session, {0.5f, 1});
  // The line depends on the account and its level, so it is written anew whenever Economy reports
  // a change.
  _account = Economy::listen([this] { _tell_session(); });
  start(_load_player());
}

void MainMenu::_tell_session() {
  // Also reached from the offers' name change, when a look without a footer, a phone or a missing
  // account service has left no label.
  if (!_session) return;
  const char* key = AuthService::is_guest() ? "menu.signed_as_guest_s" : "common.signed_as_s";
  // The key chosen above counts only with an account. Without one the line says that the player is
  // offline, whatever is_guest() returns.
  std::string text =
      Economy::account_id().empty() ? tr("menu.playing_offline_no_account") : tr(key, AuthService::display_name());
  if (Economy::limited()) text += "  ·  " + tr("header.level_n", Economy::level());
  _session->set_text(text);
}

// Writes the line at once from what is known, so that it isn't blank during the request, and again
// when the profile is there.
Task<> MainMenu::_load_player() {
  _tell_session();
  // Without an account there is nothing to fetch, and with a profile already loaded the first text
  // is complete.
  if (Economy::account_id().empty() || !AuthService::profile.empty()) co_return;
  auto profile = AuthService::refresh_profile();
  co_await profile;
  _tell_session();
}

Task<> MainMenu::_look_for_update() {
  Task<Json> check = UpdateCheck::start();
  const Json version = co_await check;
  // An empty document means that there is nothing to tell, so no banner is made and the news stays
  // empty.
  if (!version.empty()) tell_update(version);
}

void MainMenu::tell_update(const Json& version) {
  // The web is asked about first: a browser build takes the "web" entry whatever system it runs
  // on.
  news->add<UpdateBanner>().setup(version, has_feature("web") ? "web" : UpdateCheck::platform_key(os_name()));
}

void MainMenu::link_news() {
  const auto* banner = news->child_as<UpdateBanner>("UpdateBanner");
  // Read before Play's link is overwritten below, as it becomes the banner's own upper neighbour.
  Control* above = FocusGrid::target(*play_button, Edge::top);
  // The last test makes repeated calls harmless: once Play leads up to the banner, a second pass
  // would link the banner's button to itself.
  if (!banner || !banner->action_button->visible() || above == banner->action_button) return;
  if (above) FocusGrid::link(*banner->action_button, Edge::top, *above);
  FocusGrid::link(*play_button, Edge::top, *banner->action_button);
  FocusGrid::link(*banner->action_button, Edge::bottom, *play_button);
}

// In a tall window, parts that no menu layout places grow with the screen, from their own edge inward.
void MainMenu::_keep_readable(Control& part, Vec2 anchor) {
  // Scaling happens around the pivot, so the pivot must sit on the anchor. A part of 200 by 20
  // with anchor {0.5, 1} gets the pivot {100, 20}: its bottom middle stays put and it grows up and
  // to both sides.
  const auto enlarge = [this, &part, anchor] {
    const float zoom = Screen::zoom_of(*this);
    part.set_pivot(part.size() * anchor);
    part.set_scale({zoom, zoom});
  };
  // Both sizes matter: a new text moves the pivot, and a new window changes the zoom.
  part.on_resized.connect(enlarge);
  on_resized.connect(part, enlarge);
}

void MainMenu::_enter_motion() {
  if (!Fx::flights_on()) return;
  std::vector<Control*> items = {title, subtitle};
  for (Button* button : entries()) items.push_back(button);
  // Each item starts 0.06 after the one before. The title starts at once and the subtitle at 0.06;
  // the first entry starts at 0.12 and is fully there at 0.47.
  for (size_t i = 0; i < items.size(); ++i) {
    // Set at once, not by the tween, or items would show at full strength until their delay is
    // over.
    items[i]->set_alpha(0);
    tween(*items[i])
        .to(ENTER_TIME, alpha_of(*items[i]), 1.0f)
        .curve(Curve::sine_out)
        .delay(static_cast<double>(i) * ENTER_STAGGER);
  }
}

}  // namespace qm
