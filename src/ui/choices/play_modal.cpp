#include "ui/choices/play_modal.h"

#include "core/catalogue/card_db.h"
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "net/protocol.h"
#include "ui/choices/ai_setup.h"
#include "ui/choices/board_modal.h"
#include "ui/choices/match_options.h"
#include "ui/choices/menu_badges.h"
#include "ui/choices/mode_tile.h"
#include "ui/choices/online_modes.h"
#include "ui/scenery/card_scene.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float MODAL_WIDTH = 1288;
constexpr float MODAL_WIDE_FROM = 1100;                        // room for the rival beside the choices
constexpr float RIVAL_HEIGHT = 380, PHONE_RIVAL_HEIGHT = 184;  // in a tall window

Cards cards_named(std::initializer_list<std::string_view> names) {
  Cards cards;
  for (const std::string_view name : names) cards.push_back(CardDB::card_named(name));
  return cards;
}

// The card whose figure stands for a style; the mirror stands for a random one.
std::string_view face_of(std::string_view style) {
  return style == "aggressive" ? "Ashen Reaver"
         : style == "control"  ? "Winter Matron"
         : style == "tempo"    ? "Twin-Blade Corsair"
                               : "Mirror Phantom";
}

}  // namespace

// Building

PlayModal::PlayModal() : Modal({.least = {MODAL_WIDTH, 0}, .cancel = Cancel::first}) {
  name = "PlayModal";
  Control& under = panel->add<Control>();
  under.move_to(0);
  under.pointer = Pointer::ignore;
  _rival = &under.add<CardScene>();
  add_head();
  board_modal = &add<BoardModal>(10);
  _build_main();
  _build_ai();
  _build_online();
  show_page(Page::main, false);
}

Column& PlayModal::_add_page(Page page) {
  constexpr const char* NAMES[] = {"MainPage", "AiPage", "OnlinePage"};
  auto& column = content->add<Column>(14.0f);
  column.name = NAMES[static_cast<int>(page)];
  _pages[static_cast<size_t>(page)] = &column;
  return column;
}

ModeTile* PlayModal::_add_tile(const char* name, std::string_view title, std::string_view about, Color accent,
                               std::function<void()> chosen) {
  ModeTile& tile = _tiles->add<ModeTile>(tr(title), tr(about), accent);
  tile.name = name;
  tile.on_pressed.connect(std::move(chosen));
  return &tile;
}

void PlayModal::_build_main() {
  constexpr float GAP = 14;
  Column& page = _add_page(Page::main);
  _tiles = &page.add<Flow>(GAP, GAP);
  _tiles->name = "ModeTiles";
  const auto say = [this](Signal<>& signal) {
    return [this, &signal] {
      hide();
      signal();
    };
  };
  campaign_button = _add_tile("CampaignButton", "campaign.title", "menu.mode_campaign_desc", {0.95f, 0.72f, 0.25f},
                              say(conquest_requested));
  campaign_button->show_scene(cards_named({"Rampart"}), 0.4f);
  ai_button =
      _add_tile("AiButton", "menu.play_vs_ai", "menu.mode_ai_desc", {0.4f, 0.75f, 1}, [this] { show_page(Page::ai); });
  ai_button->show_scene(cards_named({"Assault Golem"}), 0.2f);
  online_button = _add_tile("OnlineButton", "online.play_online", "menu.mode_online_desc", {0.55f, 0.9f, 0.5f},
                            [this] { show_page(Page::online); });
  online_button->show_scene(cards_named({"Crimson Duelist"}));
  local_button = _add_tile("LocalButton", "menu.play_2_players_local", "menu.mode_local_desc", {0.85f, 0.55f, 1},
                           say(local_started));
  local_button->show_scene(cards_named({"Knight Commander", "Razor Boar"}), 0.26f);
  tutorial_tile =
      _add_tile("TutorialTile", "campaign.tutorial", "menu.mode_tutorial_desc", {0.95f, 0.5f, 0.45f}, [this] {
        hide();
        online_requested(std::string(Protocol::MODE_TUTORIAL), "");
      });
  tutorial_tile->show_scene(cards_named({"Battlefield Scribe"}));
  daily_tile =
      _add_tile("DailyTile", "daily.title", "menu.mode_daily_desc", {0.98f, 0.82f, 0.35f}, say(daily_requested));
  daily_tile->show_scene(cards_named({"Storm Dragon"}));
  expedition_tile = _add_tile("ExpeditionTile", "expedition.title", "menu.mode_expedition_desc", {0.55f, 0.85f, 0.8f},
                              say(expedition_requested));
  expedition_tile->show_row(cards_named({"Road Warden", "Wild Druid", "Pyromancer", "Assault Golem", "Line Captain",
                                         "River Serpent", "Thunderhoof", "Storm Dragon"}));
  page.add<Separator>();
  options = &page.add<MatchOptions>(*board_modal, UITheme::BUTTON_GHOST, 64.0f);
}

void PlayModal::_build_ai() {
  Column& page = _add_page(Page::ai);
  _above_choices = &page.add<Spacer>(Vec2{});
  auto& row = page.add<Row>(0.0f);
  chooser = &row.add<AISetup>();
  chooser->expand(true, false).set_stretch(0.6f);
  chooser->changed.connect([this](const std::string&, const std::string&) { _show_rival(0.25); });
  _beside_choices = &row.add<Spacer>(Vec2{}, true);
  _beside_choices->set_stretch(0.4f);
  ai_start_button = &page.adopt(UITheme::button(tr("ai.start"), UITheme::BUTTON_PRIMARY, [this] {
    hide();
    ai_started();
  }));
  ai_start_button->name = "AiStartButton";
  ai_start_button->set_minimum({0, 86});
  ai_start_button->override_font_size("font_size", 32);
  _add_back(page);
}

void PlayModal::_build_online() {
  Column& page = _add_page(Page::online);
  online = &page.add<OnlineModes>(true);
  online->ranked.connect([this] {
    hide();
    ranked_requested();
  });
  online->requested.connect([this](const std::string& mode, const std::string& code) {
    hide();
    online_requested(mode, code);
  });
  _add_back(page);
}

void PlayModal::_add_back(Column& page) {
  Button& back =
      page.adopt(UITheme::button(tr("common.back"), UITheme::BUTTON_GHOST, [this] { show_page(Page::main); }));
  back.name = "BackButton";
  back.set_minimum({152, 48});
  back.fit(Fit::begin, Fit::fill);
}

// Opening

void PlayModal::open() {
  options->refresh();
  show_page(Page::main, false);
  MenuBadges::mark_waiting(*daily_tile, *tutorial_tile);
  open_view();
}

bool PlayModal::cancelled() {
  if (_page != Page::main) return show_page(Page::main), true;
  return Modal::cancelled();
}

// Pages

void PlayModal::show_page(Page page, bool move_focus) {
  constexpr std::string_view TITLES[] = {"menu.game_modes", "ai.setup_title", "online.play_online"};
  const Page before = std::exchange(_page, page);
  for (size_t i = 0; i < _pages.size(); ++i) _pages[i]->set_visible(i == static_cast<size_t>(page));
  title->set_text(tr(TITLES[static_cast<size_t>(page)]));
  _rival->set_visible(page == Page::ai);
  if (page == Page::ai) {
    chooser->refresh();
    _show_rival(0);
  }
  if (page != before) {
    end_double_click();
    UIMotion::enter_buttons(*_pages[static_cast<size_t>(page)], 0.018, 0.25);
  }
  online->forget_problem();
  if (move_focus && is_open()) next_frame_call([this] { FocusKit::grab(first_focus()); });
}

Control* PlayModal::first_focus() {
  return _page == Page::ai ? ai_start_button : _page == Page::online ? online->quick_button : campaign_button;
}

// The rival stands beside the choices, or above them where the window is narrow.
void PlayModal::resized() {
  Modal::resized();
  const bool wide = room().x >= MODAL_WIDE_FROM && room().x > room().y;
  _above_choices->set_visible(!wide);
  _beside_choices->set_visible(wide);
  if (wide) {
    _rival->set_look({.begins = 0.1f, .full = 0.56f, .ends = 0.6f, .middle = 0.32f, .night = 0, .corner = 14});
    _rival->set_anchors(0.5f, 0, 1, 1);
    _rival->set_offsets(0, 0, 0, 0);
  } else {
    const float height = TouchKit::is_phone() ? PHONE_RIVAL_HEIGHT : RIVAL_HEIGHT;
    _above_choices->set_minimum({0, height});
    _rival->set_look({.begins = 0, .full = 0.3f, .ends = 0.6f, .middle = 0.3f, .night = 0, .corner = 14});
    _rival->set_anchors(0, 0, 1, 0);
    _rival->set_offsets(0, 0, 0, height + 140);
  }
}

void PlayModal::_show_rival(double seconds) {
  _rival->change_to(cards_named({face_of(MatchConfig::saved_ai_personality())}), seconds);
}

}  // namespace qm
