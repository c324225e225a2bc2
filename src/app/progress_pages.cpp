// The roads that one player travels: expedition, daily challenge and conquest path, each in a telling moment.
#include "app/collection_page.h"
#include "app/menu_page.h"
#include "app/pages.h"
#include "base/clock.h"
#include "base/json.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "server/rules/game_service_player.h"
#include "ui/detail/ranked_ui.h"
#include "ui/progress/card_stand.h"
#include "ui/progress/conquest_path_screen.h"
#include "ui/progress/daily_challenge_screen.h"
#include "ui/progress/expedition_screen.h"
#include "ui/progress/missions_screen.h"
#include "ui/progress/profile_screen.h"
#include "ui/progress/ranked_screen.h"

namespace qm {

namespace {

std::unique_ptr<ExpeditionScreen> expedition_with(const ExpeditionRun& run) {
  sign_in_for_pages();
  run.empty() ? Expedition::clear() : Expedition::save(run);
  return std::make_unique<ExpeditionScreen>();
}

ExpeditionRun run_after(int wins, int losses = 0) {
  ExpeditionRun run = Expedition::new_run(41, "ember_rush");
  for (int i = 0; i < losses; ++i) Expedition::record(run, false);
  for (int i = 0; i < wins; ++i) {
    if (run.phase == RunPhase::reward) Expedition::pick_reward(run, run.options.front());
    Expedition::record(run, true);
  }
  return run;
}

std::unique_ptr<Control> make_expedition_page() {
  auto page = expedition_with(run_after(3));
  page->all<CardStand>()[1]->set_lit(true);
  return page;
}

std::unique_ptr<Control> make_expedition_start_page() {
  set_unix_time(1798700000);
  return expedition_with({});
}

std::unique_ptr<Control> make_expedition_fight_page() {
  ExpeditionRun run = run_after(3, 1);
  Expedition::pick_reward(run, run.options.front());
  return expedition_with(run);
}

std::unique_ptr<Control> make_expedition_end_page() { return expedition_with(run_after(8, 1)); }

std::unique_ptr<Control> make_daily_page() {
  set_unix_time(1798697871);  // the last day of a year
  sign_in_for_pages("daily", {{"last_won_day", DailyChallenge::today() - 1}, {"streak", 4}, {"best_streak", 9}});
  return std::make_unique<DailyChallengeScreen>();
}

std::unique_ptr<Control> make_conquest_page() {
  constexpr int STARS[] = {3, 2, 3, 3, 2};
  Json won = Json::object();
  const std::vector<ConquestNode> path = ConquestPath::nodes();
  for (size_t i = 0; i < std::size(STARS); ++i) won[path[i].challenge] = STARS[i];
  sign_in_for_pages("campaign", won);
  return std::make_unique<ConquestPathScreen>();
}

std::unique_ptr<Control> make_missions_page() {
  GamePlayer& player = sign_in_collector();
  const int64_t today = DailyChallenge::today();
  constexpr int PASS_POINTS = 640;
  player.missions = {{"daily_win", 1, Mission::completed, {1}, today + 1},
                     {"daily_units", 1, Mission::completed, {15}, today + 1},
                     {"daily_hunt", 1, Mission::assigned, {6}, today + 1}};
  player.season = 1, player.pass_points = PASS_POINTS;
  return std::make_unique<MissionsScreen>();
}

std::unique_ptr<Control> make_profile_page() {
  sign_in_collector().unlocks = {"avatar:ember", "avatar:thorn", "avatar:frost",
                                 "avatar:nova",  "back:riptide", "back:arcane"};
  MatchConfig::save_cosmetics("riptide", "nova");
  auto page = std::make_unique<ProfileScreen>();
  page->start([](ProfileScreen& screen) -> Task<> {
    co_await Economy::refresh();
    screen.set_unlocks(Economy::collection()["unlocks"].get<std::vector<std::string>>());
  }(*page));
  page->find_as<Button>("ShowLocked")->press();
  return page;
}

std::unique_ptr<Control> make_ranked_page() {
  constexpr int GOLD_II = 1064, PLATINUM_IV = 1210;
  const std::pair<const char*, RankedStanding> others[] = {{"Sable", {2340, 2340, 212, 61, 9, {}, {}}},
                                                           {"marrowmint", {2110, 2180, 198, 70, 0, {}, {}}},
                                                           {"Tobias Quell", {1870, 1900, 177, 94, 2, {}, {}}},
                                                           {"inkwell", {1420, 1510, 90, 66, 0, {}, {}}}};
  for (const auto& [name, standing] : others) other_member(name).season = 1, other_member(name).ranked = standing;
  GamePlayer& player = sign_in_collector();
  player.season = 1;
  player.ranked = {GOLD_II, PLATINUM_IV, 31, 19, 4, {"badge:ranked_s2_gold", "badge:ranked_s1_silver"}, {}};
  return std::make_unique<RankedScreen>();
}

std::unique_ptr<Control> make_rank_change_page() {
  const auto ranked = [](const char* tier, int division, int index, int points, int streak) {
    return Json{{"rank", {{"tier", tier}, {"division", division}, {"index", index}, {"points", points}}},
                {"streak", streak}};
  };
  const Json silver = ranked("silver", 1, 7, 85, 0), gold = ranked("gold", 4, 8, 10, 3);
  auto page = std::make_unique<Screen>();
  page->dress();
  auto& stand = page->add<Center>();
  stand.cover();
  auto& column = stand.add<Column>(24.0f);
  column.set_minimum({760, 0});
  column.adopt(RankedUI::change_panel(silver, gold));
  column.adopt(RankedUI::change_panel(gold, silver));
  column.adopt(RankedUI::change_panel(ranked("master", 0, 20, 130, 4), ranked("master", 0, 20, 155, 5)));
  return page;
}

const AddPages PROGRESS_PAGES{
    {"expedition", "an expedition after its third win, with three cards to choose from", make_expedition_page, 2},
    {"expedition-start", "the choice of its first deck", make_expedition_start_page, 2},
    {"expedition-fight", "its next fight", make_expedition_fight_page, 2},
    {"expedition-end", "its end", make_expedition_end_page, 2},
    {"daily", "the challenge of a day, with a streak to keep", make_daily_page, 2},
    {"conquest", "the campaign's map after five wins", make_conquest_page, 2},
    {"missions", "missions to claim, and the season pass", make_missions_page, 2},
    {"profile", "settings, name and wardrobe", make_profile_page, 2},
    {"ranked", "a ranked season and its best players", make_ranked_page, 2},
    {"rank-change", "what ranked matches can change", make_rank_change_page, 2},
};

}  // namespace
}  // namespace qm
