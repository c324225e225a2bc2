// The roads for one player, walked as players do it: with keys, through the saved run and past the end of a match.
#include "core/i18n.h"
#include "core/player/economy.h"
#include "net/next_match.h"
#include "ui/cards/card_cell.h"
#include "ui/detail/card_list_modal.h"
#include "ui/menu/menu_hooks.h"
#include "ui/progress/conquest_path_screen.h"
#include "ui/progress/daily_challenge_screen.h"
#include "ui/progress/expedition_screen.h"
#include "ui/progress/rival_panel.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class SoloRoadsTest : public PlayTest {
 protected:
  SoloRoadsTest() {
    for (const std::string_view scene :
         {NextMatch::SCENE, ScreenNav::MAIN_MENU, std::string_view("scenes/online_screen")})
      ScreenNav::add_screen(scene, [scene] {
        auto screen = std::make_unique<Screen>();
        screen->name = scene;
        return screen;
      });
    ScreenNav::add_screen<ExpeditionScreen>();
    ScreenNav::add_screen<DailyChallengeScreen>();
    ScreenNav::add_screen<ConquestPathScreen>();
    push(PadButton::up);  // from now on the focus shows
  }
  template <class T>
  T& open() {
    ScreenNav::go(T::SCENE);
    stage.run_for(0.5);
    return dynamic_cast<T&>(*ScreenNav::current());
  }
  void confirm() { push(PadButton::a), stage.run_for(0.2); }
  std::string scene() const { return ScreenNav::current()->name; }
  bool shows(const std::string& text) const {
    for (const Label* label : ScreenNav::current()->all<Label>())
      if (label->shown() && label->text().find(text) != std::string::npos) return true;
    return false;
  }
};

// ---- Expedition ----

TEST_F(SoloRoadsTest, KeysLeadFromTheChoicesOfAnExpeditionToTheWayBack) {
  ExpeditionRun won = Expedition::new_run(3, Expedition::deck_ids()[0]);
  won.phase = RunPhase::reward;
  won.options = {won.deck[0], won.deck[5], won.deck[10]};
  for (const ExpeditionRun& run : {ExpeditionRun(), won}) {
    run.empty() ? Expedition::clear() : Expedition::save(run);
    open<ExpeditionScreen>();
    const std::string first = focused();
    press(Key::right);
    EXPECT_NE(focused(), first);
    press(Key::up);
    EXPECT_EQ(focused(), "Back");
    press(Key::down);
    EXPECT_NE(focused(), "Back");
  }
}

TEST_F(SoloRoadsTest, AnExpeditionIsPlayedToItsEndByPadAlone) {
  open<ExpeditionScreen>();
  EXPECT_TRUE(focused().starts_with("Starter_")) << focused();
  confirm(), confirm();
  EXPECT_NE(scene(), NextMatch::SCENE) << "a double press begins no fight";
  for (int fight = 0, lost = 0; fight < Expedition::FIGHTS;) {
    ExpeditionScreen& screen = open<ExpeditionScreen>();  // as after a restart of the game
    ASSERT_EQ(focused(), "PlayFight");
    EXPECT_EQ(screen.run.fight, fight);
    const size_t deck = screen.run.deck.size();
    confirm();
    ASSERT_EQ(scene(), NextMatch::SCENE);
    const NextMatch match = NextMatch::take();
    EXPECT_EQ(match.kind, NextMatch::Kind::expedition);
    EXPECT_EQ(match.deck.size(), deck);
    const bool won = fight != 2 || lost++ > 0;  // the third fight is lost once, and comes again
    match.on_finished(won, 7, 1);
    ScreenNav::go(match.return_scene);
    stage.run_for(0.5);
    if (!won || ++fight == Expedition::FIGHTS) continue;
    EXPECT_TRUE(focused().starts_with("Reward_")) << focused();
    confirm();
    EXPECT_EQ(Expedition::load_run().deck.size(), deck + 1);
  }
  EXPECT_TRUE(shows(tr("expedition.complete")));
  EXPECT_EQ(focused(), "NewExpedition");
  confirm(), confirm();  // a double press chooses no deck
  EXPECT_TRUE(Expedition::load_run().empty());
  EXPECT_TRUE(focused().starts_with("Starter_"));
}

TEST_F(SoloRoadsTest, AFingerChoosesARewardBeforeItTakesIt) {
  force_touch_device(true);
  stage.device.scale = 2.5f;
  stage.set_pixels({1080, 1920});
  ExpeditionRun run = Expedition::new_run(3, Expedition::deck_ids()[0]);
  Expedition::record(run, true);
  Expedition::save(run);
  ExpeditionScreen& screen = open<ExpeditionScreen>();
  Button& take = *screen.find_as<Button>("TakeReward");
  EXPECT_TRUE(take.disabled());
  for (const int i : {0, 1}) stage.click(*screen.find_as<CardCell>("Reward_" + slug(run.options[i])));
  EXPECT_EQ(Expedition::load_run().deck, run.deck);
  stage.click(take);
  EXPECT_EQ(Expedition::load_run().deck.back(), run.options[1]);
  force_touch_device(false);
}

TEST_F(SoloRoadsTest, AFightThatIsLeftChangesNothingAndOneWithoutItsRunIsForgotten) {
  Expedition::save(Expedition::new_run(3, Expedition::deck_ids()[0]));
  ExpeditionScreen& screen = open<ExpeditionScreen>();
  const ExpeditionRun before = screen.run;
  screen.start_fight();
  stage.run_for(0.2);
  EXPECT_EQ(Expedition::load_run(), before);
  Expedition::clear();
  NextMatch::take().on_finished(true, 5, 0);
  EXPECT_TRUE(Expedition::load_run().empty());
}

TEST_F(SoloRoadsTest, ARunThatWentOnInAnotherWindowIsShownAndNotUndone) {
  ExpeditionRun run = Expedition::new_run(3, Expedition::deck_ids()[0]);
  Expedition::save(run);
  ExpeditionScreen& screen = open<ExpeditionScreen>();
  Expedition::record(run, true);
  Expedition::save(run);
  screen.abandon();
  EXPECT_EQ(screen.run, run);
  EXPECT_EQ(Expedition::load_run(), run);
}

// ---- Daily challenge ----

TEST_F(SoloRoadsTest, ADailyResultCountsForTheDayOnWhichPlayWasPressed) {
  static std::vector<std::pair<int64_t, bool>> reported;
  DailyChallengeScreen::recorder = [](int64_t day, bool won) { reported.emplace_back(day, won); };
  const int64_t today = 20'000;
  set_unix_time(static_cast<double>(today) * DailyChallenge::SECONDS_PER_DAY);
  DailyChallengeScreen& screen = open<DailyChallengeScreen>();
  EXPECT_TRUE(shows("24:00:00"));
  EXPECT_TRUE(shows(tr("daily.guest_note")));
  set_unix_time(static_cast<double>(today + 1) * DailyChallenge::SECONDS_PER_DAY - 1);
  stage.run_for(1.1);
  EXPECT_TRUE(shows("00:00:01"));
  const DayChallenge shown = screen.challenge;
  set_unix_time(static_cast<double>(today + 1) * DailyChallenge::SECONDS_PER_DAY + 5);
  ASSERT_EQ(focused(), "Play");
  confirm();
  ASSERT_EQ(scene(), NextMatch::SCENE);
  EXPECT_EQ(shown, DailyChallenge::for_day(today));
  NextMatch::take().on_finished(true, 6, 0);
  EXPECT_EQ(reported, (std::vector<std::pair<int64_t, bool>>{{today + 1, true}}));
  DailyChallengeScreen::recorder = nullptr;
}

TEST_F(SoloRoadsTest, AStreakLivesUntilADayIsMissed) {
  const int64_t today = DailyChallenge::today();
  for (const auto& [last, streak, text] : {std::tuple{today, 4, "daily.status_done"},
                                           {today - 1, 4, "daily.status_open"},
                                           {today - 2, 0, "daily.status_open"}}) {
    Economy::set_collection({{"daily", {{"last_won_day", last}, {"streak", 4}, {"best_streak", 9}}}});
    open<DailyChallengeScreen>();
    EXPECT_TRUE(shows(tr("daily.streak_n", streak)));
    EXPECT_TRUE(shows(tr("daily.best_n", 9)));
    EXPECT_TRUE(shows(tr(text)));
  }
}

// ---- Conquest ----

TEST_F(SoloRoadsTest, ThePathWindsThroughItsRegions) {
  std::vector<ConquestRegion> regions(3);
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < (i == 2 ? 1 : 4); ++j) {
      ConquestNode node;
      node.challenge = std::to_string(i) + std::to_string(j);
      regions[i].nodes.push_back(node);
    }
  const ConquestPoints wide = layout_points(regions, {900, 1140}, false),
                       tall = layout_points(regions, {1180, 900}, true);
  EXPECT_EQ(wide.nodes.at("00"), Vec2(150 + 48, 70 + 125));  // down the first column
  EXPECT_EQ(wide.nodes.at("03"), Vec2(150 - 48, 70 + 875));
  EXPECT_EQ(wide.nodes.at("10"), Vec2(450 + 48, 70 + 875));  // up the second one
  EXPECT_EQ(wide.nodes.at("20"), Vec2(750, 570));            // alone in the middle
  EXPECT_LT(tall.nodes.at("00").x, tall.nodes.at("01").x);
  EXPECT_GT(tall.nodes.at("10").x, tall.nodes.at("11").x);
  EXPECT_EQ(tall.regions[1], Rect(0, 300, 1180, 300));
}

TEST_F(SoloRoadsTest, TheNextRivalIsChosenAndHisMatchBeginsOnline) {
  static std::string asked;
  MenuHooks::prepare_online = [](const std::string& mode, const std::string& code) { asked = mode + " " + code; };
  const std::vector<ConquestNode> path = ConquestPath::nodes();
  Economy::set_collection({{"campaign", {{path[0].challenge, 2}, {path[2].challenge, 3}}}});
  ConquestPathScreen& screen = open<ConquestPathScreen>();
  EXPECT_EQ(screen.selected, path[1].challenge);
  EXPECT_EQ(focused(), "Node_" + path[1].challenge);

  screen.select(path[4].challenge);  // its predecessor is not beaten
  EXPECT_TRUE(screen.panel->play->disabled());
  EXPECT_TRUE(shows(tr("path.locked_s", tr(ConquestPath::text_key(path[3], "name")))));
  screen.play();
  EXPECT_EQ(asked, "");
  EXPECT_FALSE(ConquestPathScreen::start_challenge(screen, "nobody"));

  screen.select(path[0].challenge);
  EXPECT_EQ(screen.panel->play->text(), tr("path.replay"));
  EXPECT_TRUE(shows(tr("path.reward_claimed")));

  for (int i = 0; i < 2; ++i) screen.panel->find_as<Button>("RewardCards")->press();
  ASSERT_EQ(screen.all<CardListModal>().size(), 1u);
  screen.all<CardListModal>().front()->close_view();
  stage.run_for(0.3);

  screen.map->node(path[1].challenge)->press();  // goes on to the button, from which left leads back
  EXPECT_EQ(focused(), "Play");
  push(PadButton::left);
  EXPECT_EQ(focused(), "Node_" + path[1].challenge);
  confirm();
  confirm();
  EXPECT_EQ(asked, "pve " + path[1].challenge);
  EXPECT_EQ(scene(), "scenes/online_screen");
  MenuHooks::prepare_online = nullptr;
}

TEST_F(SoloRoadsTest, UpAndDownStayInARegionOfTheMap) {
  const std::vector<ConquestNodeButton*>& nodes = open<ConquestPathScreen>().map->nodes();
  size_t steps = 0;
  for (const ConquestNodeButton* from : nodes)
    for (const Edge side : {Edge::top, Edge::bottom}) {
      const auto* to = dynamic_cast<ConquestNodeButton*>(stage.focus_neighbour(*from, side));
      EXPECT_TRUE(!to || to->node.region == from->node.region) << from->name << " " << to->name;
      steps += to != nullptr;
    }
  EXPECT_EQ(steps, 2 * (nodes.size() - ConquestPath::regions().size()));
}

// Back from a won match, the star still stands behind the beaten rival; then it jumps to the next one.
TEST_F(SoloRoadsTest, TheStarMovesOnAfterAWin) {
  const std::vector<ConquestNode> path = ConquestPath::nodes();
  Json won = {{path[0].challenge, 3}};
  Economy::set_collection({{"campaign", won}});
  open<ConquestPathScreen>();
  ScreenNav::go(ScreenNav::MAIN_MENU);
  stage.run_for(0.2);
  Fx::force_tweens = 1;
  won[path[1].challenge] = 2;
  Economy::set_collection({{"campaign", won}});
  ScreenNav::show(std::make_unique<ConquestPathScreen>());
  stage.run_for(1);
  const ConquestMap& map = *dynamic_cast<ConquestPathScreen&>(*ScreenNav::current()).map;
  const auto star_is_at = [&](int node) {
    return (map.find_as<Control>("Halo")->rect().center() - map.node(path[node].challenge)->rect().center()).length() <
           1;
  };
  EXPECT_TRUE(star_is_at(1));
  stage.run_for(3);
  EXPECT_TRUE(star_is_at(2));
}

TEST_F(SoloRoadsTest, ASlowServerLeavesAWayBack) {
  Economy::signed_member_answer = [] { return true; };
  Economy::send = [](std::string, std::string, Json) -> Task<QKHttpResult> {
    co_await seconds(1000);
    co_return QKHttpResult();
  };
  ConquestPathScreen& screen = open<ConquestPathScreen>();
  EXPECT_EQ(screen.map, nullptr);
  push(PadButton::b);
  stage.run_for(0.2);
  EXPECT_EQ(scene(), ScreenNav::MAIN_MENU);
}

}  // namespace
}  // namespace qm
