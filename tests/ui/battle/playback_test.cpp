#include "base/json.h"
#include "core/presentation/presentation_tokens.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/board_picture.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/table.h"
#include "ui/battle/turn_playback.h"
#include "ui/effects/damage_number.h"
#include "ui/hud/life_ring.h"
#include "ui/hud/player_hud.h"
#include "ui/hud/reserve_shelf.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/sfx_agent.h"

namespace qm {
namespace {

class PlaybackTest : public Table {
 protected:
  PlaybackTest() {
    PresentationTokens::use(Json::object());  // the built-in times
    open_played();
    for (int slot = 0; slot < battle().slot_count(); ++slot)
      if (battle().state()->players[1].field[slot]) target = slot;
  }
  // A later moment of the match, with one unit changed
  SnapshotRef moment(const std::function<void(Unit&)>& change) {
    auto snapshot = std::make_shared<Snapshot>(*battle().session->snapshot());
    change(snapshot->units[1][target]);
    return snapshot;
  }
  static void fall(Unit& unit) {
    unit = unit->display_copy();
    unit->hp = 0;
  }
  Event event(EventKind kind, SnapshotRef snap = nullptr) {
    Event made(kind, std::string(text_of(kind)), 1, target);
    made.snap = std::move(snap);
    return made;
  }
  double length_of(Events events) {
    bool over = false;
    screen().start([this, events, &over]() -> Task<> {
      Task<> show = battle().playback().play(events);
      co_await show;
      over = true;
    });
    double time = 0;
    for (constexpr double STEP = 0.05; !over && time < 60; time += STEP) stage.frame(STEP);
    return time;
  }
  int target = 0;
};

TEST_F(PlaybackTest, EveryKindTakesItsTime) {
  const auto hit = [this](const char* spell) {
    return event(EventKind::spell_hit).with("src_card", spell).with("src_player", 0);
  };
  const SnapshotRef slain = moment(fall);
  struct Case {
    const char* what;
    Events events;
    double seconds;
  };
  for (const Case& given :
       {Case{"nothing to see", {event(EventKind::clash), event(EventKind::sync)}, 0},
        Case{"an ordinary one", {event(EventKind::heal)}, 0.45},
        Case{"a combat window", {event(EventKind::window)}, 1.4},
        Case{"one spell on three units", {hit("Flare"), hit("Flare"), hit("Flare")}, 1.1},
        Case{"two spells", {hit("Flare"), hit("Blizzard")}, 2.2},
        Case{"the same for two units", {event(EventKind::buff), Event(EventKind::buff, "", 0, target)}, 0.55},
        Case{"a spell that kills", {event(EventKind::spell_hit, slain), event(EventKind::death)}, 2.0}})
    EXPECT_NEAR(length_of(given.events), given.seconds, 0.16) << given.what;
}

TEST_F(PlaybackTest, EveryMomentIsHeard) {
  const auto last_life = [this] {
    auto after = std::make_shared<Snapshot>(*battle().session->snapshot());
    after->players[1].lost = true;
    return SnapshotRef(after);
  };
  const auto blow = [this](EventKind kind, int amount) {
    return event(kind).from(0, 0).to(1, kind == EventKind::base_hit ? -1 : target).with("amount", amount);
  };
  for (const auto& [given, sound] : {std::pair(event(EventKind::reborn), "heal"),
                                     {event(EventKind::essence), "coin"},
                                     {event(EventKind::stunned), "slam"},
                                     {event(EventKind::push), "whoosh"},
                                     {event(EventKind::evolve), "buff"},
                                     {event(EventKind::guard), "heavy_hit"},
                                     {event(EventKind::lane_arm), "chime"},
                                     {event(EventKind::invalid), "error"},
                                     {blow(EventKind::hit, 1), "hit"},
                                     {blow(EventKind::base_hit, 1), "heavy_hit"},
                                     {event(EventKind::life_lost, last_life()), "last_blow"}}) {
    const int before = Sfx::agent->last_variant(sound);
    EXPECT_LT(length_of({given}), 1.4) << sound;
    EXPECT_NE(Sfx::agent->last_variant(sound), before) << text_of(given.kind);
  }
}

TEST_F(PlaybackTest, ASpellIsHeardOnceHoweverManyItStrikes) {
  const auto heard = [this](const SnapshotRef& after) {
    stop_all_sound();
    const Event hit = event(EventKind::spell_hit, after).with("amount", 1);
    length_of({hit, hit, hit});
    return std::count_if(Sfx::agent->voices().begin(), Sfx::agent->voices().end(),
                         [](const Voice& voice) { return voice.playing(); });
  };
  EXPECT_EQ(heard(nullptr), 1);
  EXPECT_EQ(heard(moment(fall)), 2) << "with the death of whom it killed";
}

TEST_F(PlaybackTest, SkippingHurriesTheRestAndEndsWithIt) {
  const Events windows(5, event(EventKind::window));
  screen().after(0.2, [this] { battle().playback().skip(); });
  EXPECT_NEAR(length_of(windows), 1.4 + 4 * 0.1, 0.4) << "the pause that runs keeps its length";
  EXPECT_EQ(battle().playback_speed, 1);
  EXPECT_EQ(battle().log().entries.back().kind, EventKind::window) << "what is skipped is noted all the same";
}

TEST_F(PlaybackTest, ABarrierBreaksUnderTheBlowThatItCancels) {
  length_of({event(EventKind::barrier), event(EventKind::hit), event(EventKind::heal)});
  const auto& entries = battle().log().entries;
  ASSERT_GE(entries.size(), 3u);
  EXPECT_EQ(entries[entries.size() - 3].kind, EventKind::hit);
  EXPECT_EQ(entries[entries.size() - 2].kind, EventKind::barrier);
}

TEST_F(PlaybackTest, AHiredMercenaryLeavesTheShelfAtOnce) {
  battle().state()->reserve = {CardDB::card_named("Siren Duelist"), CardDB::card_named("Kraken")};
  battle().drawing().refresh();
  battle().picture().hold(battle().session->snapshot());
  length_of({event(EventKind::hire)});
  const std::vector<CardView*> left = ui().reserve->all<CardView>();
  ASSERT_EQ(left.size(), 1u);
  EXPECT_EQ(left[0]->def->name, "Kraken");
}

TEST_F(PlaybackTest, AStruckBaseNeverRisesAgainBeforeTheDamageLands) {
  const SnapshotRef before = battle().session->snapshot();
  const auto after = std::make_shared<Snapshot>(*before);
  after->players[1].damage_base(1);
  ASSERT_EQ(after->players[1].lives_taken(), before->players[1].lives_taken());
  battle().picture().hold(before);
  int highest = 0;
  screen().event_started.connect([&](EventKind kind) {
    if (kind != EventKind::base_hit)
      highest = std::max(highest, std::atoi(ui().rival_hud->life_ring->value_label->text().c_str()));
  });
  length_of({event(EventKind::base_hit, before).from(0, 0).to(1, -1).with("amount", 1),
             event(EventKind::energy, before), event(EventKind::sync, after)});
  EXPECT_EQ(highest, after->players[1].base_hp());
}

TEST_F(PlaybackTest, AShieldAndHealthEachTellTheirLoss) {
  const auto shielded = [this](int shield) {
    return moment([shield](Unit& unit) {
      unit = unit->display_copy();
      unit->shield = shield;
    });
  };
  const SnapshotRef before = shielded(4), after = shielded(0);
  struct Case {
    EventKind kind;
    SnapshotRef told;  // before or after the damage has landed
    int amount;
    std::vector<std::string> said;
  };
  for (const Case& given :
       {Case{EventKind::hit, before, 5, {"-4", "-1"}}, Case{EventKind::hit, before, 3, {"-3"}},
        Case{EventKind::death_hit, after, 5, {"-4", "-1"}}, Case{EventKind::spell_hit, after, 1, {"-4", "-1"}}}) {
    battle().picture().hold(before);
    battle().drawing().refresh();
    for (auto* number : screen().all<DamageNumber>()) number->free_later();
    std::vector<std::string> said;
    screen().start([this, event = event(given.kind, given.told).with("amount", given.amount)]() -> Task<> {
      Task<> show = battle().playback().play({event});
      co_await show;
    });
    for (int i = 0; i < 60 && said.empty(); ++i) {
      stage.frame(0.02);
      for (const auto* number : screen().all<DamageNumber>()) said.push_back(number->text());
    }
    EXPECT_EQ(said, given.said) << text_of(given.kind) << " " << given.amount;
    wait();
  }
}

TEST_F(PlaybackTest, WhoRisesAgainIsSeen) {
  SlotView& view = *battle().slot_view(1, target);
  battle().picture().hold(battle().session->snapshot());
  const SnapshotRef slain = moment(fall), gone = moment([](Unit&unit) { unit = nullptr; });
  length_of({event(EventKind::spell_hit, slain), event(EventKind::death), event(EventKind::sync, gone)});
  EXPECT_TRUE(view.shown_stats().empty()) << "a later moment leaves the fallen alone";
  length_of({event(EventKind::reborn, battle().session->snapshot())});
  EXPECT_FALSE(view.shown_stats().empty());
}

TEST_F(PlaybackTest, ARedrawKeepsTheMomentThatIsShown) {
  const Unit before = battle().state()->players[1].field[target];
  battle().picture().hold(battle().session->snapshot());
  battle().state()->players[1].field[target] = nullptr;  // the session is ahead
  battle().drawing().refresh();
  EXPECT_EQ(battle().slot_view(1, target)->shown_stats().name, before->name_text());
  battle().picture().release();
  battle().drawing().refresh();
  EXPECT_TRUE(battle().slot_view(1, target)->shown_stats().empty());
}

}  // namespace
}  // namespace qm
