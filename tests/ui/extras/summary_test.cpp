#include "ui/extras/match_summary.h"

#include "ui/battle/battle_log.h"
#include "ui/battle/game_over.h"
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
  for (int64_t seed = 380; seed < 395; ++seed) {
    Events events;
    const auto session = PlayedMatch{.seed = seed, .turn = 99}.play(&events);
    std::array<int, 2> dealt{};
    MatchStats stats;
    for (const Event& event : events) {
      stats.add_event(event);
      const bool strike = event.kind == "hit" || event.kind == "death_hit" || event.kind == "reflect" ||
                          event.kind == "spell_hit" || event.kind == "base_hit";
      if (strike) dealt[event.number("src_player", event.number("from_player"))] += std::max(event.number("amount"), 0);
    }
    printf("SEED %d winner %d turn %d dealt %d %d\n", int(seed), session->state->winner, session->state->turn, dealt[0],
           dealt[1]);
    for (int seat : {0, 1}) {
      const MatchStats::Summary summary = stats.summary(seat, {}, {}, false);
      EXPECT_EQ(summary.total, dealt[seat]);
      EXPECT_EQ(summary.units + summary.base, summary.total);
    }
  }
}

}  // namespace
}  // namespace qm
