/*
 * Checks how the AI fits essence into its plans and what it thinks essence is worth. arrange()
 * reorders a plan so that gains and units come before what depends on them, and fills in payments
 * and chosen colors; it returns nothing if a price cannot be met, where arrange_payable() drops
 * such orders instead. Green, red and blue are the first, second and fourth numbers of an Essence.
 */
#include <gtest/gtest.h>

#include "../battle/match_maker.h"
#include "core/ai/ai_essence.h"

namespace qm {

namespace {

CardRef gainer(std::string_view color, int amount = 1) {
  return unit_card("Gainer " + std::string(color), 1, 1,
                   {ability("on_deploy", "gain_essence", amount, {{"essence", color}})});
}
// The price is part of the name, so names_of() can tell spells of different prices apart; equal
// prices give equal names.
CardRef priced(const Json& price, std::string_view target = "enemy_unit") {
  return spell_card("Priced " + price.dump(), target, {ability("on_cast", "damage", 1)}, {{"essence_cost", price}});
}

std::vector<std::string> names_of(const Plan& plan) {
  std::vector<std::string> names;
  for (const PlannedOrder& order : plan) names.push_back(order.card->name);
  return names;
}

TEST(AIEssence, AGainComesBeforeThePriceItPays) {
  Duel match;
  const CardRef spell = priced({{"red", 1}});
  // The seat has no essence yet, so the spell can be paid only after the gain, and the free color
  // of that gain must become red.
  const Plan plan = {{spell, 0, 1}, {gainer("any"), 4}};
  const std::optional<Plan> arranged = AIEssence::arrange(match, 0, plan);
  ASSERT_TRUE(arranged);
  ASSERT_EQ(names_of(*arranged), (std::vector<std::string>{"Gainer any", spell->name}));
  EXPECT_EQ((*arranged)[0].colors, GainColors{EssenceKind::red});
  EXPECT_EQ((*arranged)[1].payment.points, (Essence{0, 1, 0, 0}));

  EXPECT_FALSE(AIEssence::arrange(match, 0, {{spell, 0, 1}, {gainer("blue"), 4}}));
  const Plan payable = AIEssence::arrange_payable(match, 0, {{spell, 0, 1}, {gainer("blue"), 4}});
  EXPECT_EQ(names_of(payable), std::vector<std::string>{"Gainer blue"});
}

TEST(AIEssence, PlansWithoutEssenceStayAsTheyAre) {
  Duel match;
  const Plan plan = {{spell_card("Bolt", "enemy_unit", {ability("on_cast", "damage", 1)}), 3, 1}, {gainer("green"), 2}};
  const Plan arranged = *AIEssence::arrange(match, 0, plan);
  EXPECT_EQ(names_of(arranged), names_of(plan));
  EXPECT_FALSE(arranged[0].payment.given);
  // A gain of a fixed color leaves no choice, so nothing is recorded for it.
  EXPECT_TRUE(arranged[1].colors.empty());
}

// Hybrid points are paid before points of any color, and colors that later orders need are spared.
TEST(AIEssence, PaymentsLeaveWhatOthersNeed) {
  Duel match;
  match.players[0].essence = {1, 1, 0, 1};
  const CardRef mixed = priced({{"red_or_blue", 1}, {"any", 1}}), blue = priced({{"blue", 1}});
  const Plan arranged = *AIEssence::arrange(match, 0, {{mixed, 0, 1}, {blue, 1, 1}});
  ASSERT_EQ(arranged.size(), 2u);
  // The hybrid point takes red because the next spell needs the one blue, and the point of any
  // color takes green. Two mixed spells would need 4 points, and the seat has 3.
  EXPECT_EQ(arranged[0].payment.points, (Essence{1, 1, 0, 0}));
  EXPECT_EQ(arranged[1].payment.points, (Essence{0, 0, 0, 1}));
  EXPECT_FALSE(AIEssence::arrange(match, 0, {{mixed, 0, 1}, {mixed, 1, 1}}));
}

TEST(AIEssence, AModuleWaitsForTheUnitBelowIt) {
  Duel match;
  match.players[0].essence = {1, 0, 0, 0};
  const CardRef module = module_card("Blade", {ability("on_install", "bonus_attack", 1)});
  const CardRef costly = unit_card("Costly", 5, 5, {}, {{"essence_cost", {{"green", 1}}}});
  // Both orders name the empty slot 4, so the module has nothing to sit on until the unit is
  // there.
  const Plan plan = {{module, 4}, {costly, 4}};
  EXPECT_EQ(names_of(*AIEssence::arrange(match, 0, plan)), (std::vector<std::string>{"Costly", "Blade"}));
  match.players[0].essence = {};
  EXPECT_TRUE(AIEssence::arrange_payable(match, 0, plan).empty());  // the module goes with its unit
}

TEST(AIEssence, FreePointsTakeTheColoursThatTheHandNeeds) {
  Duel match;
  PlayerState& seat = match.players[0];
  seat.hand = {priced({{"green", 2}})};
  seat.essence_unassigned = 3;
  AIEssence::assign(match, 0);
  // Two points go to the green price in hand. The third is given a color too, so that none stays
  // unassigned.
  EXPECT_EQ(seat.essence, (Essence{2, 1, 0, 0}));
  EXPECT_EQ(seat.essence_unassigned, 0);
}

TEST(AIEssence, HeldEssenceIsWorthSomethingToThoseWhoSpendIt) {
  Duel match;
  PlayerState& seat = match.players[0];
  seat.essence = {10, 0, 0, 0};
  EXPECT_EQ(AIEssence::stock_value(seat), 0);
  EXPECT_FALSE(AIEssence::context(match, 0).wanted);
  seat.deck.push_back(priced({{"red", 1}}));
  // A price in the deck is enough to give the stock a value, even though it asks for red and the
  // seat holds green.
  EXPECT_EQ(AIEssence::stock_value(seat), 1.5);

  seat.hand.push_back(priced({{"green", 11}}));
  const EssenceContext context = AIEssence::context(match, 0);
  // The hand asks for 11 green against the 10 held, and green gets 1.5; red, asked for by the
  // deck, gets 1.0. The next line builds on the first weight: 2 points * 0.5 * 1.5 = 1.5.
  EXPECT_EQ(context.weights, (std::array<double, 4>{1.5, 1.0, 0, 0}));
  EXPECT_DOUBLE_EQ(AIEssence::card_score(context, gainer("green", 2)), 2 * 0.5 * 1.5);
  EXPECT_DOUBLE_EQ(AIEssence::card_score(context, priced({{"blue", 1}, {"any", 1}})), -0.25);
}

}  // namespace

}  // namespace qm
