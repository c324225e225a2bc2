/*
 * Pins down the numbers by which the AI compares cards, units, positions and plans. Values are
 * signed from the side of the seat that asks, so what helps the rival comes out negative. The same
 * plain 3/5 unit, worth 6.0, serves as the yardstick: modifiers are measured against it, and it
 * returns as one term in the value of a whole position.
 */
#include <gtest/gtest.h>

#include "../battle/match_maker.h"
#include "core/ai/ai_eval.h"
#include "core/ai/ai_objectives.h"

namespace qm {

namespace {

TEST(AIEval, CastsOfComposedSpells) {
  struct Case {
    const char *effect, *target;
    int amount;
    bool own;
    double value;
  };
  // The sign follows who is served: healing a rival costs what healing an ally brings. Damage to
  // all units cancels out at 0, and damage to all enemies counts 2 a point against 1 for a single
  // target. Where the target names a side, that side decides, so a card drawn by the enemy base is
  // -2.0 even with own set.
  for (const Case& c : {Case{"heal", "chosen", 1, true, 0.6}, Case{"heal", "chosen", 1, false, -0.6},
                        Case{"damage", "chosen", 2, false, 2.0}, Case{"damage", "chosen", 2, true, -2.0},
                        Case{"damage", "all_units", 3, true, 0}, Case{"damage", "all_enemy_units", 1, false, 2.0},
                        Case{"draw_cards", "own_base", 2, true, 4.0}, Case{"draw_cards", "enemy_base", 1, true, -2.0},
                        // effects without an amount count once
                        Case{"hire", "", 0, true, 2.4}, Case{"mark_prey", "chosen", 0, false, 2.4}}) {
    const CardRef spell = spell_card("Test", "unit", {composed("on_cast", {part(c.effect, c.target, c.amount)})});
    EXPECT_NEAR(AIEval::cast_value(*spell->abilities[0], c.own), c.value, 1e-9) << c.effect << " " << c.target;
  }
}

TEST(AIEval, UnitsAndTheirContracts) {
  EXPECT_DOUBLE_EQ(AIEval::card_value(unit_card("Plain", 3, 5)), 6.0);
  // A contract of one turn scales the whole value: 6.0 * 0.6 = 3.6.
  EXPECT_DOUBLE_EQ(AIEval::card_value(unit_card("Hired", 3, 5, {}, {{"contract", 1}})), 3.6);
  EXPECT_DOUBLE_EQ(AIEval::card_value(unit_card("Guard", 3, 5, {}, {{"keywords", {"barrier", "taunt"}}, {"siege", 2}})),
                   8.3);

  Duel match;
  const Unit unit = match.put(0, 0, unit_card("Plain", 3, 5));
  EXPECT_DOUBLE_EQ(AIEval::unit_value(*unit), 6.0);
  unit->barrier = true;
  // On a unit in play the barrier adds 0.9 before the contract of two turns scales the sum, giving
  // 6.9 * 0.8 = 5.52.
  unit->contract = 2;
  EXPECT_DOUBLE_EQ(AIEval::unit_value(*unit), 6.9 * 0.8);
}

// A bar that fills on attacks: 3 points expected against a threshold of 2, worth 0.5 a point of damage.
TEST(AIEval, ChargesCountTheirExpectedDischarges) {
  const Json gain = ability("on_attack", "gain_counter", 1, {{"counter", "charge"}});
  const auto charger = [&](const Json& more) {
    Json discharge =
        ability("on_counter_threshold", "discharge", 0,
                {{"counter", "charge"}, {"threshold", 2}, {"effects", {part("damage", "opposing_unit", 4)}}});
    discharge.update(more);
    return unit_card("Charger", 1, 1, {gain, discharge});
  };
  // 3 expected points against a threshold of 2 make 1.5 discharges, each worth 4 * 0.5 = 2.0, and
  // the factor 0.6 brings that to 1.8. With the limit of one use the count is capped at 1.0, which
  // gives 1.2.
  EXPECT_NEAR(AIEval::charge_value(charger(Json::object())), 1.5 * 2.0 * 0.6, 1e-9);
  EXPECT_NEAR(AIEval::charge_value(charger({{"limit", {{"mode", "once"}}}})), 1.0 * 2.0 * 0.6, 1e-9);

  Duel match;
  const Unit unit = match.put(0, 0, charger(Json::object()));
  // The value without points is taken first, so the difference below is due to the stored point
  // alone. One of two needed points enters as 0.5.
  const double empty = AIEval::unit_value(*unit);
  unit->counters[Counter::charge] = 1;
  EXPECT_NEAR(AIEval::unit_value(*unit) - empty, 1.5 * 0.5 * 2.0 * 0.6, 1e-9);
}

TEST(AIEval, APositionCountsForTheSeatThatAsks) {
  Duel match;
  EXPECT_DOUBLE_EQ(AIEval::evaluate(match, 0, 10), 0.5);  // nothing but the initiative
  EXPECT_DOUBLE_EQ(AIEval::evaluate(match, 1, 0), 1.5 - 0.5);
  match.put(0, 0, unit_card("Plain", 3, 5));
  match.players[1].life_hp[0] = 10;
  // The terms are the initiative, the unit's 6.0, and the 10 points that the rival's base has
  // lost, which count once at 0.5 and once at 0.3.
  EXPECT_DOUBLE_EQ(AIEval::evaluate(match, 0, 10), 0.5 + 6.0 + 10 * 0.5 + 10 * 0.3);
  match.players[1].lost = true;
  EXPECT_EQ(AIEval::life_pool(match.players[1]), 0);
}

TEST(AIObjectives, AimsAtObjectivesWithinReach) {
  Duel match;
  match.objectives_enabled = true;
  const auto& all = Objectives::definitions();
  const auto units = std::find_if(all.begin(), all.end(), [](const ObjectiveDef& one) {
    return one.metric == Metric::units_played && one.known_metric;
  });
  ASSERT_NE(units, all.end());
  match.objectives = {{units->id, "", ObjectiveState::open, -1, {}}};
  // The seat is two units short. With a target of 6, one unit brings 3.0 / 6 = 0.5, and two bring
  // 6.0 / 6 + 1.5 = 2.5, where the 1.5 is for getting there first.
  match.metrics[0][Metric::units_played] = units->target - 2;
  const CardRef card = unit_card("Plain", 1, 1);
  const Plan one = {{card, 0}}, two = {{card, 0}, {card, 1}};
  EXPECT_DOUBLE_EQ(AIObjectives::bonus(match, 0, one), 3.0 / units->target);
  EXPECT_DOUBLE_EQ(AIObjectives::bonus(match, 0, two), 6.0 / units->target + 1.5);
  // Once the rival has reached the target the extra 1.5 is gone, but the progress itself still
  // counts.
  match.metrics[1][Metric::units_played] = units->target;  // no longer the first
  EXPECT_DOUBLE_EQ(AIObjectives::bonus(match, 0, two), 6.0 / units->target);
  match.objectives[0].state = ObjectiveState::cancelled;
  EXPECT_EQ(AIObjectives::bonus(match, 0, two), 0);
}

}  // namespace

}  // namespace qm
