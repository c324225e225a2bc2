#include "app/menu_page.h"

#include "app/account_pages.h"
#include "app/collection_page.h"
#include "app/pages.h"
#include "base/json.h"
#include "base/platform.h"
#include "core/player/daily_challenge.h"
#include "core/player/deck_store.h"
#include "core/player/economy.h"
#include "platform/system.h"
#include "platform/update_check.h"
#include "server/rules/game_service.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_hooks.h"
#include "ui/menu/menu_layouts.h"
#include "ui/menu/tavern_modes.h"
#include "ui/toolkit/screen_header.h"

namespace qm {

namespace {

Json mission(const char* event, const char* card_type, int progress, int target) {
  Json objective = {{"event", event}, {"progress", progress}, {"target", target}};
  if (*card_type) objective["filters"] = {{"kind", card_type}};
  return {{"distribution", "DAILY"}, {"state", "ACTIVE"}, {"objectives", Json::array({objective})}};
}

Json& record_of(const std::string& path) {
  static Json account = {
      {"/game/collection",
       {{"level", 14},
        {"xp", 124},
        {"gold", 2450},
        {"dust", 1180},
        {"packs", {{"standard", 2}}},
        {"tutorialDone", true}}},
      {"/game/missions",
       {{"missions", Json::array({mission("MATCH_WON", "", 1, 2), mission("CARD_PLAYED", "spell", 5, 8)})}}}};
  Json& record = account[path];
  if (record.is_null()) record = Json::object();
  return record;
}

Task<QKHttpResult> answer(std::string, std::string path, Json) {
  QKHttpResult result;
  result.transport_ok = true;
  result.status = 200;
  result.data = record_of(path);
  co_return result;
}

void choose_sample_deck() {
  Json cards = Json::array();
  for (const char* once : {"Grand Paladin", "High Marshal", "Knight Commander", "Sentinel Prime", "Rally Cry"})
    cards.push_back(once);
  for (const char* twice : {"Lance Rider", "Oathbound Knight", "Riposte Knight", "Line Captain", "Pike Sergeant",
                            "Phalanx Sentinel", "Rampart", "Field Medic", "Shield Recruit", "Mend"})
    for (int copy = 0; copy < 2; ++copy) cards.push_back(twice);
  const Json equipment = {
      {"Grand Paladin", "Reinforced Plating"}, {"Lance Rider", "Piercing Lens"}, {"Line Captain", "Thorn Casing"}};
  DeckStore::import_account({{"active", "The South Gate"},
                             {"decks", {{"The South Gate", cards}}},
                             {"equipment", {{"The South Gate", equipment}}}});
}

}  // namespace

void sign_in_for_pages() {
  Economy::signed_member_answer = [] { return true; };
  Economy::send = answer;
  ScreenHeader::account_name = [] { return std::string("Wren"); };
  Economy::set_collection(record_of("/game/collection"));
  Economy::missions = record_of("/game/missions");
}

void sign_in_for_pages(std::string_view key, Json part) {
  record_of("/game/collection")[std::string(key)] = std::move(part);
  sign_in_for_pages();
}

std::unique_ptr<Control> make_menu_page() {
  sign_in_for_pages();
  MenuLayouts::forced_style = option("--look");
  return std::make_unique<MainMenu>();
}

namespace {

std::unique_ptr<Control> make_menu_look_page(std::string_view style) {
  GamePlayer& player = sign_in_collector();
  sign_in_to_account();
  player.packs["standard"] = 2;
  player.tutorial_done = true;
  player.season = 1;
  player.ranked = {1064, 1210, 31, 19, 4, {}, {}};
  player.missions = {{"daily_hunt", 1, Mission::assigned, {6}, DailyChallenge::today() + 1}};
  refresh_collector();
  choose_sample_deck();
  MenuLayouts::forced_style = style;
  return std::make_unique<MainMenu>();
}

std::unique_ptr<Control> make_menu_modes_page() {
  auto menu = make_menu_page();
  menu->after(0.5, [menu = static_cast<MainMenu*>(menu.get())] {
    menu->play_button->press();
    menu->modes_menu->choose("ai_button");
  });
  return menu;
}

std::unique_ptr<Control> make_menu_offer_page() {
  MenuHooks::tutorial_due = [] { return true; };
  return std::make_unique<MainMenu>();
}

std::unique_ptr<Control> make_menu_update_page() {
  auto menu = make_menu_page();
  menu->next_frame_call([menu = static_cast<MainMenu*>(menu.get())] {
    menu->tell_update({{"downloads", {{UpdateCheck::platform_key(os_name()), "https://example.org/game"}}}});
  });
  return menu;
}

std::unique_ptr<Control> make_missed_match_page() {
  const auto silver = [](int division, int points, int index) {
    return Json{{"tier", "silver"}, {"division", division}, {"points", points}, {"index", index}};
  };
  Economy::last_match = {
      {"result", "loss"}, {"gaveUp", true}, {"ranks", Json::array({silver(2, 10, 6), silver(3, 90, 5)})}};
  return make_menu_page();
}

const AddPages MENU_PAGES{
    {"menu", "the main menu of a player with an account; --look hub shows another of its looks", make_menu_page, 2},
    {"menu-stage", "its looks: a theatre", [] { return make_menu_look_page(MenuLayouts::STAGE); }, 3},
    {"menu-cards", "a hand of cards", [] { return make_menu_look_page(MenuLayouts::CARDS); }, 3},
    {"menu-showcase", "a museum", [] { return make_menu_look_page(MenuLayouts::SHOWCASE); }, 3},
    {"menu-table", "six-sided stones on a table", [] { return make_menu_look_page(MenuLayouts::TABLE); }, 3},
    {"menu-classic", "its plain one", [] { return make_menu_look_page(MenuLayouts::CLASSIC); }, 3},
    {"menu-hub", "the whole deck before its gate", [] { return make_menu_look_page(MenuLayouts::HUB); }, 3},
    {"menu-modes", "the same with the tavern's list of modes open", make_menu_modes_page, 2},
    {"menu-offer", "the same as it greets a newcomer", make_menu_offer_page, 2},
    {"menu-update", "the same as it tells of a newer build", make_menu_update_page, 2},
    {"menu-missed-match", "the same as it tells how a match ended without the player", make_missed_match_page, 2},
};

}  // namespace
}  // namespace qm
