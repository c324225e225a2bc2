#include "ui/extras/match_summary.h"

#include "ui/battle/battle_log.h"
#include "ui/battle/game_over.h"
#include "ui/cards/card_art.h"
#include "ui/cards/card_view.h"
#include "ui/extras/around.h"
#include "ui/extras/damage_bar.h"

namespace qm {
namespace {

class SummaryTest : public Around {
 protected:
  static MatchSummary::Side side_of(std::vector<MatchStats::Row> rows) {
    MatchSummary::Side side{"Wren", {}};
    for (MatchStats::Row& row : rows) {
      row.total = row.units + row.base;
      side.summary.units += row.units, side.summary.base += row.base, side.summary.total += row.total;
    }
    side.summary.rows = std::move(rows);
    return side;
  }
};

TEST_F(SummaryTest, TheTallyOfARecordedMatchIsTheSumOfItsStrikesAndSpellHits) {
  for (int64_t seed = 380; seed < 388; ++seed) {
    Events events;
    std::ignore = PlayedMatch{.seed = seed, .turn = 99}.play(&events);
    std::array<int, 2> dealt{};
    MatchStats stats;
    for (const Event& event : events) {
      stats.add_event(event);
      const bool strike = event.kind == EventKind::hit || event.kind == EventKind::death_hit ||
                          event.kind == EventKind::reflect || event.kind == EventKind::spell_hit ||
                          event.kind == EventKind::base_hit;
      if (strike) dealt[event.number("src_player", event.number("from_player"))] += std::max(event.number("amount"), 0);
    }
    for (int seat : {0, 1}) {
      const MatchStats::Summary summary = stats.summary(seat, {}, {}, false);
      EXPECT_EQ(summary.total, dealt[seat]);
      EXPECT_EQ(summary.units + summary.base, summary.total);
    }
  }
}

TEST_F(SummaryTest, BothFormsShowEveryCardAndTheChoiceIsKept) {
  const CardRef card = CardDB::card_named("Field Medic");
  const auto own =
      side_of({{.name = "Field Medic", .card = card, .copies = 2, .played = true, .units = 6, .base = 2, .mvp = true},
               {.name = "Shockwave", .played = true, .units = 8},
               {.name = "Grand Paladin", .card = CardDB::card_named("Grand Paladin")}});
  open_played();
  auto& summary = screen().add<MatchSummary>();
  summary.set_size({MatchSummary::WIDE_FROM, 600});
  summary.show_sides({own, side_of({})});
  EXPECT_TRUE(summary.wide);
  for (const std::string mode : {"rows", "cards"}) {
    EXPECT_EQ(summary.mode(), mode);
    ASSERT_EQ(summary.rows.size(), 3u);
    EXPECT_FLOAT_EQ(summary.rows[2]->tint.a, 0.4f) << "it was not played";
    EXPECT_TRUE(summary.rows[0]->find("MvpTag"));
    const auto* bar = summary.rows[0]->find_as<DamageBar>("DamageBar");
    const auto [units, base] = bar->segment_fractions();
    EXPECT_FLOAT_EQ(units, 6 / 16.0f);
    EXPECT_FLOAT_EQ(base, 2 / 16.0f);
    EXPECT_FALSE(summary.rows[2]->find("DamageBar"));
    const bool pictured =
        mode == "rows" ? !summary.rows[1]->all<CardArt>().empty() : !summary.rows[1]->all<CardView>().empty();
    EXPECT_TRUE(pictured) << "a reprisal is known by its name alone";
    stage.settle();
    stage.click(*summary.toggle);
  }
  summary.set_size({MatchSummary::WIDE_FROM, 150});
  stage.settle();
  summary.scroll->set_scroll({0, 30});
  EXPECT_EQ(summary.scroll->scroll().y, 30);
  summary.toggle_mode();
  stage.settle();
  EXPECT_EQ(summary.scroll->scroll().y, 0);
  EXPECT_EQ(MatchSummary().mode(), "cards");
  summary.set_mode("something else");
  EXPECT_EQ(summary.mode(), "cards");
  summary.set_size({MatchSummary::WIDE_FROM - 1, 600});
  EXPECT_FALSE(summary.wide);
  MatchConfig::save_summary_mode("rows");
}

TEST_F(SummaryTest, TheResultCanBeLeftWithKeysAndHidesTheRivalsHand) {
  open_played();
  battle().game_over().capture_own_deck();
  battle().session->forfeit(0);
  battle().game_over().show();
  stage.run_for(0.2);
  MatchSummary* summary = widget<MatchSummary>();
  ASSERT_TRUE(summary);
  const PlayerState& rival = battle().foe();
  for (const Control* row : summary->rows) {
    if (!row->is_below(*summary->lists[1])) continue;
    const std::string name = row->mark<std::string>("card");
    EXPECT_TRUE(std::any_of(rival.played.begin(), rival.played.end(), [&](const Played& played) {
      return played.card->name == name;
    })) << name;
  }
  EXPECT_LE(ui().result->panel->global_rect().bottom(), stage.size().y);
  press(Key::right);
  press(Key::left);
  EXPECT_EQ(stage.focused(), ui().result->primary);
  press(Key::up);
  EXPECT_EQ(stage.focused(), summary->scroll) << focused();
  press(Key::down);
  EXPECT_GT(summary->scroll->scroll().y, 0);
  for (int i = 0; i < 40; ++i) push(PadButton::down);
  EXPECT_TRUE(stage.focused() == ui().result->primary || stage.focused() == ui().result->secondary) << focused();
}

}  // namespace
}  // namespace qm
