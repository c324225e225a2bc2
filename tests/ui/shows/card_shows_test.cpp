#include "base/json.h"
#include "cardkit/kit_card.h"
#include "core/player/economy.h"
#include "core/presentation/presentation_events.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/cards/art_motion_host.h"
#include "ui/cards/card_face_lab.h"
#include "ui/cards/mastery_crest_fx.h"
#include "ui/extras/around.h"
#include "ui/extras/whole_turn.h"
#include "ui/shows/big_card_fx.h"
#include "ui/shows/cinematic_stage.h"
#include "ui/shows/play_takeover.h"
#include "ui/shows/reprisal_reveal.h"
#include "ui/shows/reveal_card.h"
#include "ui/shows/spell_card_corner.h"

namespace qm {
namespace {

class ShowTest : public Around {
 protected:
  ShowTest() : Around(true) { open_played(); }
  CardRef card(const char* name) { return CardDB::card_named(name); }
  SpellCardCorner& played() { return *widget<SpellCardCorner>(); }
  RevealCard& revealed() { return *widget<RevealCard>(); }

  // Everything that only a playback may show
  std::string left_on_screen() {
    std::string found;
    for (Control* layer : {static_cast<Control*>(&played()), static_cast<Control*>(&revealed()),
                           static_cast<Control*>(widget<ReprisalReveal>()), screen().child_as<Control>("SpellScene")})
      if (!layer->children().empty()) found += layer->name + " ";
    if (widget<BigCardFx>()) found += "BigCard ";
    if (widget<MasteryCrestFx>()) found += "crest ";
    if (CinematicStage::shows(screen()) || PlayTakeover::shows(screen())) found += "full screen ";
    return found;
  }
};

// ----- Played cards

TEST_F(ShowTest, PlayedCardsFollowEachOtherAwayFromTheirTargets) {
  const Rect left{90, 300, 20, 20}, right{1790, 300, 20, 20};
  const auto place = [&](bool own, const Rect& scene) {
    played().clear();
    played().enqueue({card("Mend"), own, 1, scene, nullptr, std::nullopt});
    return played().on_right();
  };
  EXPECT_FALSE(place(true, {}));
  EXPECT_TRUE(place(false, {}));
  EXPECT_TRUE(place(false, left));
  EXPECT_FALSE(place(false, right));
  EXPECT_FALSE(place(true, {played().size().x / 2 - 10, 300, 20, 20})) << "the exact middle gives the left";

  Ref<Control> first;
  played().clear();
  played().enqueue({card("Mend"), true, 1, left, [&](Control& from) { first = from; }, std::nullopt});
  played().enqueue({card("Flare"), true, 1, left, nullptr, std::nullopt});
  EXPECT_EQ(played().history.back(), "Mend");
  stage.run_for(2.1);
  EXPECT_FALSE(first) << "an aim from it ends with the card";
  EXPECT_EQ(played().history.back(), "Mend");
  stage.run_for(0.3);
  EXPECT_EQ(played().history.back(), "Flare");
}

TEST_F(ShowTest, InATallWindowACardLeavesItsLocationFree) {
  stage.set_pixels({1080, 1920});
  stage.run_for(0.2);
  for (const bool own : {true, false})
    for (const SlotView* slot : battle().views_of(own)) {
      revealed().clear();
      revealed().show_card({card("Mend"), own, 1, battle().scene_at(*slot)});
      stage.run_for(0.5);
      const Rect shown = Fx::rect_of(*revealed().current()), name = ui().board->lane_strips.front()->global_rect();
      EXPECT_FALSE(shown.overlaps(slot->global_rect()));
      EXPECT_LT(shown.clipped(name).size.y, name.size.y / 3) << "its tip may reach into the strip with the names";
    }
}

TEST_F(ShowTest, EveryModuleAnswersOnce) {
  std::vector<bool> answers;
  const auto send = [&](Rect to) {
    played().enqueue({card("Iron Plate"),
                      true,
                      1,
                      {},
                      nullptr,
                      SpellCardCorner::Fly{[to] { return to; }, [&](bool landed) { answers.push_back(landed); }}});
  };
  send({100, 100, 80, 90});
  stage.run_for(0.9);
  EXPECT_TRUE(answers.empty()) << "0.32 to come, 0.3 to rest, 0.4 to fly";
  stage.run_for(0.3);
  EXPECT_EQ(answers, std::vector{true});
  send({});
  stage.run_for(0.8);
  EXPECT_EQ(answers, (std::vector{true, true})) << "its target is gone";
  send({100, 100, 80, 90});
  send({100, 100, 80, 90});
  stage.run_for(0.7);
  played().clear();
  stage.run_for(3);
  EXPECT_EQ(answers, (std::vector{true, true, false, false}));
}

// ----- Revealed cards

TEST_F(ShowTest, OfRevealsInOneGapOnlyTheLastIsShown) {
  revealed().show_card({card("Mend"), true, 1, {90, 300, 20, 20}});
  stage.run_for(0.5);
  revealed().show_card({card("Flare"), true, 1, {90, 300, 20, 20}});
  revealed().show_card({card("Iron Plate"), true, 1, {90, 300, 20, 20}});
  EXPECT_FALSE(revealed().current());
  stage.run_for(0.4);
  EXPECT_EQ(revealed().history, (std::vector<std::string>{"Mend", "Iron Plate"}));

  played().enqueue({card("Mend"), true, 1, {90, 300, 20, 20}, nullptr, std::nullopt});
  EXPECT_FALSE(revealed().current()) << "a played card at its edge sends it away";
  revealed().clear();
  revealed().show_card({card("Flare"), true, 1, {90, 300, 20, 20}});
  EXPECT_LT(revealed().current()->position().x + revealed().current()->size().x, played().anchor()->position().x);
}

// However fast the turn plays, the card beside the board is the one that acts, and there is time to read the rival's
// before it acts.
TEST_F(ShowTest, OnlyTheCardOfTheMomentStands) {
  CardShowPart& cards = *extras().cards;
  const auto reading = [&] {
    bool read = false;
    screen().start([&]() -> Task<> {
      Task<> wait = cards.read();
      co_await wait;
      read = true;
    });
    const double since = stage.time();
    while (!read) stage.frame(0.05);
    return stage.time() - since;
  };
  EXPECT_EQ(reading(), 0);
  cards.spell(card("Mend"), true, {90, 300, 20, 20}, nullptr);
  const double own = reading();
  cards.revealed(card("Lance Rider"), false, {90, 300, 20, 20}, nullptr);
  EXPECT_FALSE(played().anchor());
  EXPECT_TRUE(revealed().current());
  EXPECT_GT(reading(), own);
  cards.spell(card("Flare"), false, {90, 300, 20, 20}, nullptr);
  EXPECT_FALSE(revealed().current());
  EXPECT_EQ(played().history, (std::vector<std::string>{"Mend", "Flare"}));
}

TEST_F(ShowTest, NoBlowFallsUnderACard) {
  CardShowPart& cards = *extras().cards;
  cards.revealed(card("Lance Rider"), false, {90, 300, 20, 20}, nullptr);
  const Rect under = revealed().current()->global_rect();
  const auto strike_at = [&](Rect place) {
    bool free = false;
    screen().start([&, place]() -> Task<> {
      Task<> clear = cards.uncover({place});
      co_await clear;
      free = true;
    });
    for (const double since = stage.time(); !free && stage.time() < since + 5;) stage.frame(0.05);
  };
  strike_at({{100, 100}, {80, 90}});
  EXPECT_TRUE(revealed().current()) << "it covers another place";
  const double since = stage.time();
  strike_at(under);
  EXPECT_FALSE(revealed().current());
  EXPECT_GT(stage.time() - since, 1) << "it was read before";
  EXPECT_LT(stage.time() - since, RevealCard::STAY);
}

TEST_F(ShowTest, AMasteredLegendaryMovesUnderItsCrestUntilAnySkip) {
  Economy::set_collection({{"items", {{"card:Kraken", {{"mastery", {{"level", 5}}}}}}}});
  CardShowPart& cards = *extras().cards;
  SlotView& slot = *battle().views_of(true)[0];
  for (const double skipped_after : {0.0, 0.2, 0.5, 1.0, 2.5, 9.0}) {
    SCOPED_TRACE(skipped_after);
    cards.revealed(card("Kraken"), true, {90, 300, 20, 20}, nullptr);
    SlotShow shown;
    shown.unit = BattleUnit::make(card("Kraken"), 0, 0, battle().layout);
    slot.render(shown);
    cards.mastery(card("Kraken"), slot);
    stage.run_for(skipped_after);
    if (skipped_after == 1.0) {
      EXPECT_EQ(screen().all<MasteryCrestFx>().size(), 2u) << "beside the board and on it";
      EXPECT_TRUE(ArtMotionHost::shown_face(revealed().current())->lab()->in_layers());
    }
    if (skipped_after < 9) cards.clear(CardShowPart::End::skipped);
    stage.frame();
    EXPECT_EQ(left_on_screen(), "");
  }
}

TEST_F(ShowTest, OnTheTableOfStoneACrestLiesOnItsCard) {
  Economy::set_collection({{"items", {{"card:Kraken", {{"mastery", {{"level", 5}}}}}}}});
  TablePart& table = *extras().table;
  table.set_view_mode("3d", false);
  SlotView& slot = *battle().views_of(true)[0];
  SlotShow shown;
  shown.unit = BattleUnit::make(card("Kraken"), 0, 0, battle().layout);
  slot.render(shown);
  stage.run_for(1);
  extras().cards->mastery(card("Kraken"), slot);
  stage.run_for(0.1);
  const Polygon place = table.element_quad(slot, MasteryCrestFx::ELEMENT);
  ASSERT_EQ(place.size(), 4u);
  EXPECT_LT((widget<MasteryCrestFx>()->to_global({}) - place[0]).length(), 1);
}

// ----- The whole screen

TEST_F(ShowTest, TheTwoFullScreensExcludeEachOther) {
  CardShowPart& cards = *extras().cards;
  const CardRef titan = card("Storm Titan");
  cards.full_screen("takeover", titan, "deploy", nullptr);
  cards.full_screen("cinematic", titan, "deploy", nullptr);
  EXPECT_TRUE(PlayTakeover::shows(screen()));
  EXPECT_FALSE(CinematicStage::shows(screen()));
  stage.run_for(0.6);
  EXPECT_FALSE(PlayTakeover::shows(screen()));

  int skipped = 0, finished = 0;
  const auto begin = [&] {
    auto* cinematic = CinematicStage::play(screen(), titan, {});
    cinematic->skipped.connect([&] { ++skipped; });
    cinematic->finished.connect([&] { ++finished; });
  };
  begin();
  cards.full_screen("takeover", titan, "deploy", nullptr);
  EXPECT_FALSE(PlayTakeover::shows(screen()));
  begin();  // replaces the first
  EXPECT_EQ(finished, 1);
  stage.press_key(Key::space);
  EXPECT_EQ(skipped, 1);
  EXPECT_EQ(finished, 2);
  begin();
  stage.run_for(2);
  EXPECT_EQ(skipped, 1);
  EXPECT_EQ(finished, 3);
  EXPECT_EQ(left_on_screen(), "");
}

TEST_F(ShowTest, CardsThatBurnTogetherLieSideBySide) {
  for (const Vec2 window : {Vec2{1920, 1080}, Vec2{1080, 1920}}) {
    stage.set_pixels(window);
    for (int i = 0; i < 3; ++i) battle().extras().cards->big({card("Mend"), {100, 100}, 0.1 * i});
    stage.run_for(0.2 + BigCardFx::FLY_TIME + BigCardFx::HOLD_TIME / 2);
    const std::vector<BigCardFx*> row = screen().all<BigCardFx>();
    ASSERT_EQ(row.size(), 3u);
    EXPECT_GT(row[0]->global_rect().left(), 0);
    for (int i : {1, 2}) EXPECT_GT(row[i]->global_rect().left(), row[i - 1]->global_rect().right());
    EXPECT_LT(row[2]->global_rect().right(), screen().size().x);
    stage.run_for(2);
    EXPECT_EQ(left_on_screen(), "");
  }
}

// ----- A turn with everything in it

class WholeTurnTest : public ShowTest {
 protected:
  // What is shown large, then each kind of event that was not among it, all on one unit
  Events every_kind() {
    Events events = whole_turn(battle());
    const Event like = events.front();
    for (std::string_view text : PresentationEvents::KINDS) {
      const EventKind kind = word_of(text, EventKind::none);
      if (std::none_of(events.begin(), events.end(), [kind](const Event& event) { return event.kind == kind; })) {
        events.push_back(Event(kind, "", like.player, like.slot)
                             .from(0, like.slot)
                             .with("amount", 3)
                             .with("progress", Json::array({0, 1})));
        events.back().snap = like.snap;
      }
    }
    return events;
  }
  // Plays the turn, skipping it as soon as `moment` holds.
  void play_turn(const std::function<bool()>& moment) {
    constexpr double STEP = 0.05;
    bool came = !moment;
    const auto happens = [this] {
      battle().state()->events = every_kind();
      return std::string();
    };
    battle().flow().play_turn_action(happens, nullptr, nullptr);
    ASSERT_TRUE(battle().busy());
    for (double time = 0; battle().busy() && time < 60; time += STEP) {
      if (!came && moment()) came = true, battle().playback().skip();
      stage.frame(STEP);
    }
    EXPECT_TRUE(came) << "the moment never came";
    ASSERT_FALSE(battle().busy()) << "the turn never ends";
  }
};

TEST_F(WholeTurnTest, EndsWhereverItIsSkipped) {
  const auto shows = [this](const char* name) {
    return [this, name] { return !played().history.empty() && played().history.back() == name && played().anchor(); };
  };
  struct Case {
    const char* what;
    std::function<bool()> moment;
  };
  for (const Case& given :
       {Case{"not at all", nullptr}, Case{"at once", [] { return true; }}, Case{"a spell", shows("Trial by Steel")},
        Case{"an install", shows("Iron Plate")}, Case{"a reveal", [this] { return revealed().current() != nullptr; }},
        Case{"a cinematic", [this] { return CinematicStage::shows(screen()); }},
        Case{"a reprisal", [this] { return widget<ReprisalReveal>()->shows(); }},
        Case{"a large card", [this] { return widget<BigCardFx>() != nullptr; }}}) {
    SCOPED_TRACE(given.what);
    played().history.clear();
    play_turn(given.moment);
    EXPECT_EQ(left_on_screen(), "");
    for (const bool own : {true, false})
      for (int slot = 0; slot < battle().slot_count(); ++slot) {
        const Unit& unit = battle().state()->players[battle().seat_of(own)].field[slot];
        const SlotView::Numbers& shown = battle().views_of(own)[slot]->shown_stats();
        ASSERT_EQ(shown.name, unit ? unit->name_text() : "") << slot;
        if (unit) EXPECT_EQ(std::pair(shown.atk, shown.hp), std::pair(unit->atk(), unit->hp)) << slot;
      }
    deal({"Field Medic", "Lance Rider"});
    EXPECT_TRUE(play_something()) << "the next card can be played at once";
    EXPECT_TRUE(battle().session->cancel_order(battle().local, 0));
  }
}

TEST_F(WholeTurnTest, ReducedEffectsStillShowEveryCard) {
  Fx::set_reduced(true, false);
  play_turn(nullptr);
  EXPECT_EQ(played().history, (std::vector<std::string>{"Trial by Steel", "Iron Plate"}));
  EXPECT_EQ(revealed().history, (std::vector<std::string>{"Storm Titan", "Leviathan"}));
  EXPECT_EQ(widget<ReprisalReveal>()->history.size(), 1u);
  EXPECT_EQ(left_on_screen(), "");
}

// ----- Spell effects

TEST_F(ShowTest, EveryEffectShowsItselfAndGoes) {
  for (const bool reduced : {false, true}) {
    Fx::set_reduced(reduced, false);
    for (std::string_view effect : PresentationEvents::VFX) {
      const size_t before = screen().children().size();
      extras().spells->play(effect, *battle().slot_view(1, 0), {1, 1, 1});
      EXPECT_GT(screen().children().size(), before) << effect;
      stage.run_for(2.5);
      EXPECT_EQ(screen().children().size(), before) << effect;
    }
  }
}

}  // namespace
}  // namespace qm
