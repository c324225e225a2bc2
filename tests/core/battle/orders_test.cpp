/*
 * Programs cards, evolutions and essence for a seat and checks what is refused, paid, given back
 * and played out. Each test starts from a fresh Duel, sets up units or essence by hand, gives
 * orders, and then reads the seat directly or resolves the turn and counts events. A Refusal is
 * true when something was refused, so ASSERT_FALSE around an order means that it was accepted;
 * cancel_order is the other way round and returns true on success. Orders depend on earlier ones
 * through the slot they share or the essence they were promised, and much of the code checks that
 * such chains are undone together.
 */
#include <gtest/gtest.h>

#include "match_maker.h"

namespace qm {

namespace {

// An accepted order gives the empty string, so tables can hold accepted and refused rows side by
// side and compare both with EXPECT_STREQ.
const char* key_of(const Refusal& refusal) { return refusal ? refusal.key : ""; }

Json essence(const char* trigger, const char* color, int amount) {
  return ability(trigger, "gain_essence", amount, {{"essence", color}});
}
// The unit has attack 1 and its only route adds 3, so the tests below expect 4 after evolving. The
// default price is one red point, which a test must supply if the evolution is to go through.
CardRef evolver(const Json& cost = {{"red", 1}}) {
  const Json route = {
      {"id", "big"}, {"name", "Big"}, {"cost", cost}, {"effects", {{{"effect", "buff_attack"}, {"amount", 3}}}}};
  return unit_card("Pup", 1, 3, {}, {{"evolutions", {route}}});
}

}  // namespace

TEST(Orders, CancellingAUnitTakesAlongWhatWaitsForIt) {
  Duel match;
  const CardRef pup = evolver(), plate = module_card("Plate", {}),
                heal = spell_card("Heal", "ally_unit", {ability("on_cast", "heal", 1)});
  // Pays for the evolution below; the point has to be back once the unit is cancelled.
  at(match.players[0].essence, EssenceKind::red) = 1;
  ASSERT_FALSE(match.order(0, pup, 4));
  ASSERT_FALSE(match.order(0, plate, 4));
  ASSERT_FALSE(match.order(0, heal, 4));
  ASSERT_FALSE(match.program_evolution(0, 4, "big"));
  ASSERT_FALSE(match.order(0, unit_card("Other", 1, 1), 0));
  // The unit, module, heal and evolution all concern slot 4, while the order at index 4 stands
  // alone in slot 0. Asking for the indices cancels nothing, which is why the mana below is still
  // 6: four cards at 1 each out of 10.
  EXPECT_EQ(match.cancel_indices(0, 0), (std::vector<int>{0, 1, 2, 3}));
  EXPECT_EQ(match.players[0].mana, 6);
  EXPECT_TRUE(match.cancel_order(0, 0));
  // Three cards return, in the order in which they were programmed. The evolution is no card, so
  // it gives back only its red point, and the mana rises by 3 from 6 to 9.
  EXPECT_EQ(match.players[0].hand, (Cards{pup, plate, heal}));
  EXPECT_EQ(match.players[0].mana, 9);
  EXPECT_EQ(at(match.players[0].essence, EssenceKind::red), 1);
  EXPECT_EQ(match.players[0].orders.size(), 1u);
}

TEST(Orders, MovingLeavesNoTraceWhenItIsOnlyAskedOrRefused) {
  Duel match;
  const CardRef wolf = unit_card("Wolf", 2, 2);
  ASSERT_FALSE(match.order(0, wolf, 4));
  ASSERT_FALSE(match.order(0, module_card("Plate", {}), 4));
  // Occupies slot 5, so that the move there is refused.
  match.put(0, 5, wolf);
  // Joins everything that a move could touch into one text. The next order id is part of it, so an
  // attempt that is refused but uses up an id would show as well.
  const auto state = [&] {
    std::string text;
    for (const Order& order : match.players[0].orders) text += write_json(order.record());
    return text + std::to_string(match.players[0].mana) + "/" + std::to_string(match.players[0].next_order_id) + "/" +
           std::to_string(match.players[0].hand.size());
  };
  const std::string before = state();
  // This move is legal, as the same move further down proves, but validating it must not carry it
  // out.
  EXPECT_FALSE(match.validate_retarget(0, 0, 3));
  EXPECT_STREQ(key_of(match.retarget_order(0, 0, 5)), "battle.slot_already_taken");
  EXPECT_STREQ(key_of(match.retarget_order(0, 0, 4)), "battle.order_already_there");
  EXPECT_EQ(state(), before);

  EXPECT_FALSE(match.retarget_order(0, 0, 3));  // the module that waited for it comes back to the hand
  ASSERT_EQ(match.players[0].orders.size(), 1u);
  // Ids count up from 0: the wolf had 0 and the module 1. The moved order gets the next one, so an
  // id remembered from before a move no longer finds it.
  EXPECT_EQ(match.players[0].orders[0].id, 2);
  EXPECT_EQ(match.players[0].hand.size(), 1u);
}

TEST(Orders, ADrawSpellIsFinalUnlessItIsPaidWithPromises) {
  Duel match;
  const CardRef read = spell_card("Read", "none", {ability("on_cast", "draw_cards", 2)});
  ASSERT_FALSE(match.order(0, read, 0));
  // Both cards are drawn while the spell is being programmed, before any turn resolves. The player
  // has seen them, so the order can be neither cancelled nor moved.
  EXPECT_EQ(match.players[0].hand.size(), 2u);
  EXPECT_TRUE(match.order_is_final(0, 0));
  EXPECT_FALSE(match.cancel_order(0, 0));
  EXPECT_STREQ(key_of(match.retarget_order(0, 0, 1)), "battle.order_not_movable");

  ASSERT_FALSE(match.order(0, spell_card("Glow", "none", {essence("on_cast", "red", 1)}), 0));
  const CardRef costly =
      spell_card("Study", "none", {ability("on_cast", "draw_cards", 1)}, {{"essence_cost", {{"red", 1}}}});
  // The red point for this spell comes from Glow, which has not resolved yet. The draw therefore
  // waits for the reveal, and the order at index 2 can still be taken back.
  ASSERT_FALSE(match.order(0, costly, 0));
  EXPECT_FALSE(match.order_is_final(0, 2));
  const Events events = match.resolve();
  EXPECT_EQ(count_kind(events, EventKind::invalid), 0);
  EXPECT_EQ(count_kind(events, EventKind::draw), 2);
  // Two cards from Read at once and one from Study during the resolve.
  EXPECT_EQ(match.players[0].hand.size(), 3u);
}

TEST(Orders, RefusalsNameTheirReason) {
  Duel match;
  const CardRef wolf = unit_card("Wolf", 2, 2);
  const CardRef bolt = spell_card("Bolt", "enemy_unit_or_base", {ability("on_cast", "damage", 2)});
  // With taunt on the rival's side, the bolt is refused at slot 5.
  match.put(1, 4, unit_card("Wall", 0, 5, {}, {{"keywords", {"taunt"}}}));
  match.put(1, 5, wolf);
  match.put(1, 6, wolf)->stealth = true;
  match.put(0, 1, wolf);
  // The titan causes two different refusals: slot 8 is taken, and slot 7 beside it is blocked. The
  // Giant in the table is refused at slot 0 for want of room.
  match.put(0, 8, unit_card("Colossus", 5, 5, {}, {{"family", "titan"}}));
  // Side 0 is the acting seat's own and 1 the rival's; slot -1 with side 1 aims the bolt at the
  // base. The table depends on the units put down above and on a seat with 10 mana, which a cost
  // of 11 exceeds.
  const struct {
    CardRef card;
    int slot, side;
    const char* key;
  } cases[] = {
      {wolf, -1, -1, "battle.invalid_slot"},
      {wolf, 9, -1, "battle.invalid_slot"},
      {wolf, 0, 1, "battle.units_modules_go_side"},
      {wolf, 8, 0, "battle.slot_already_taken"},
      {wolf, 7, 0, "battle.slot_blocked_by_titan"},
      {unit_card("Giant", 5, 5, {}, {{"family", "titan"}}), 0, 0, "battle.titan_needs_room"},
      {module_card("Plate", {}), 3, 0, "battle.play_module_one_units"},
      {unit_card("Dear", 1, 1, {}, {{"cost", 11}}), 0, 0, "battle.not_enough_mana_n_needed"},
      {bolt, 5, 1, "battle.taunt_spell_must_target_unit"},
      {bolt, -1, 1, ""},  // taunt does not shield the base from spells
      {bolt, 4, 0, "battle.there_no_unit_target_there"},
      {bolt, 4, 7, "battle.invalid_target"},
  };
  // The hand is replaced for every row, so the card is at index 0. Validating programs nothing, so
  // rows cannot influence each other.
  for (const auto& entry : cases) {
    match.players[0].hand = {entry.card};
    EXPECT_STREQ(key_of(match.validate_order(0, 0, entry.slot, entry.side)), entry.key)
        << entry.card->name << entry.slot;
  }
  // Index 5 lies beyond a hand of one card. Here the translated text is compared instead of the
  // key.
  EXPECT_EQ(match.validate_order(0, 5, 0).text(), tr("battle.card_not_hand"));
}

TEST(Orders, TheFoundryMakesOneStructureATurnCheaper) {
  Duel match;
  match.lane_effects[0] = LaneEffect::foundry;
  const CardRef tower = unit_card("Tower", 0, 4, {}, {{"structure", true}, {"cost", 3}});
  EXPECT_EQ(match.preview_cost(tower, 0), 2);
  // The first tower uses up the discount and costs 2; the second pays the full 3, which leaves 5
  // of 10 mana.
  ASSERT_FALSE(match.order(0, tower, 0));
  ASSERT_FALSE(match.order(0, tower, 1));
  EXPECT_EQ(match.players[0].mana, 10 - 2 - 3);
}

// ----- Essence that is only promised

TEST(EssenceCredit, APromiseThatFailsTakesAlongWhatItPaidFor) {
  Duel match;
  // The spell needs a target that will be gone; the unit is paid with what it promises.
  const Unit victim = match.put(1, 0, unit_card("Wisp", 1, 1));
  const CardRef siphon =
      spell_card("Siphon", "enemy_unit", {ability("on_cast", "stun", 1), essence("on_cast", "red", 2)});
  const CardRef brute = unit_card("Brute", 4, 4, {}, {{"essence_cost", {{"red", 2}}}, {"cost", 2}});
  ASSERT_FALSE(match.order(0, siphon, 0, 1));
  ASSERT_FALSE(match.order(0, brute, 4));
  EXPECT_EQ(match.essence_pool(0).total, Essence{});  // spent already
  // The target was visible when the spell was programmed and is hidden when it resolves. Set any
  // earlier, this could make the order itself be refused.
  victim->stealth = true;
  const Events events = match.resolve();

  EXPECT_FALSE(match.players[0].field[4]);
  // Both cards go back to the hand with their full mana. Essence stays at zero, because the two
  // red points were only promised and never arrived.
  EXPECT_EQ(match.players[0].hand, (Cards{siphon, brute}));
  EXPECT_EQ(match.players[0].mana, 10);
  EXPECT_EQ(match.players[0].essence, Essence{});
  EXPECT_EQ(count_kind(events, EventKind::invalid), 2);
  EXPECT_EQ(count_kind(events, EventKind::order_reveal), 0);  // the unit was never shown
  // The log names order 0, the siphon, as the source of what was lost, and the two points taken
  // back with it.
  ASSERT_EQ(match.credit_log.lost.size(), 1u);
  EXPECT_EQ(match.credit_log.lost[0].from, std::vector<int>{0});
  EXPECT_EQ(match.credit_log.revoked[0].amount, 2);
}

TEST(EssenceCredit, OnlyUnusedPointsArriveWhenAPromiseComesTrue) {
  Duel match;
  const CardRef source = unit_card("Spring", 1, 2, {essence("on_deploy", "red", 2)});
  const CardRef brute = unit_card("Brute", 4, 4, {}, {{"essence_cost", {{"red", 1}}}});
  ASSERT_FALSE(match.order(0, source, 0));
  ASSERT_FALSE(match.order(0, brute, 4));
  // The two units stand in different slots; what ties them together is the payment, as the brute
  // spends a point that the spring only promises.
  EXPECT_EQ(match.cancel_indices(0, 0), (std::vector<int>{0, 1}));
  const Events events = match.resolve();
  EXPECT_TRUE(match.players[0].field[4]);
  EXPECT_EQ(at(match.players[0].essence, EssenceKind::red), 1);
  const Event* gain = find_event(events, EventKind::essence);
  ASSERT_TRUE(gain);
  // The event tells the full gain of 2, though one point was already spent and only one reaches
  // the seat.
  EXPECT_EQ(gain->number("amount"), 2);
}

TEST(EssenceCredit, PaymentsAndAssignmentsStaySecretUntilTheReveal) {
  Duel match;
  PlayerState& seat = match.players[0];
  seat.essence_revealed = {EssenceKind::red};
  at(seat.essence, EssenceKind::red) = 2;
  seat.essence_unassigned = 1;
  const Essence before = match.public_essence(0);
  // Uses up the only unassigned point, so the same call at the end is refused. Neither this nor
  // the payment that follows may change the public essence, or the rival could read the plan from
  // it.
  ASSERT_FALSE(match.assign_essence(0, {EssenceKind::red}));
  ASSERT_FALSE(match.order(0, unit_card("Brute", 4, 4, {}, {{"essence_cost", {{"red", 2}}}}), 4));
  EXPECT_EQ(match.public_essence(0), before);
  EXPECT_STREQ(key_of(match.assign_essence(0, {EssenceKind::red})), "battle.no_essence_to_assign");
}

TEST(EssencePlan, Prices) {
  Duel match;
  // Goes through a real card, so the price record is read just as it is for any other card.
  const auto price = [](const Json& record) {
    return unit_card("Priced", 1, 1, {}, {{"essence_cost", record}})->essence_cost;
  };
  // Essence lists green first, red second and blue last. An empty payment leaves the choice to the
  // plan: red 1 and any 1 from one red and two blue spends one of each. A given payment must match
  // exactly, so three red for a price of two is refused, as are fractions, unknown colors and
  // paying for a card without a price. A refused plan spends nothing.
  const struct {
    Json price;
    Essence held;
    Payment payment;
    const char* error;
    Essence spend;
  } cases[] = {
      {{{"red", 1}, {"any", 1}}, {0, 1, 0, 2}, {}, "", {0, 1, 0, 1}},
      {{{"green_or_blue", 2}}, {1, 0, 0, 1}, {}, "", {1, 0, 0, 1}},
      {{{"blue_or_green", 1}}, {1, 0, 0, 1}, {}, "", {0, 0, 0, 1}},  // the color named first
      {{{"red", 2}, {"any", 1}}, {0, 1, 0, 0}, {}, "battle.not_enough_essence_n", {}},
      {{{"any", 2}}, {3, 3, 0, 0}, Payment::of({0, 2, 0, 0}), "", {0, 2, 0, 0}},
      {{{"any", 2}}, {3, 3, 0, 0}, Payment::of({0, 3, 0, 0}), "battle.invalid_essence_payment", {}},
      {{{"any", 2}}, {3, 3, 0, 0}, Payment::from_record({{"red", 1.5}}), "battle.invalid_essence_payment", {}},
      {{{"any", 2}}, {3, 3, 0, 0}, Payment::from_record({{"pink", 2}}), "battle.invalid_essence_payment", {}},
      {{}, {3, 3, 0, 0}, Payment::from_record({{"red", 1}}), "battle.invalid_essence_payment", {}},
  };
  for (const auto& entry : cases) {
    match.players[0].essence = entry.held;
    const EssencePlan plan = match.essence_plan(0, price(entry.price), entry.payment);
    EXPECT_STREQ(key_of(plan.error), entry.error) << write_json(entry.price);
    EXPECT_EQ(plan.spend, entry.spend) << write_json(entry.price);
  }
}

// ----- Evolutions

TEST(Evolution, MeantForTheUnitThatStoodThereAtTheReveal) {
  Duel match;
  const Unit pup = match.put(0, 4, evolver());
  pup->reborn = true;
  at(match.players[0].essence, EssenceKind::red) = 1;
  ASSERT_FALSE(match.program_evolution(0, 4, "big"));
  // The rival's spell resolves first and destroys the unit before its evolution comes up.
  match.reveal_first = 1;
  ASSERT_FALSE(match.order(1, spell_card("Doom", "enemy_unit", {ability("on_cast", "destroy")}), 4, 0));
  const Events events = match.resolve();
  EXPECT_FALSE(pup->dead);  // it came back, as another generation
  EXPECT_FALSE(pup->evolution);
  EXPECT_EQ(count_kind(events, EventKind::evolve), 0);
  // An evolution that finds another generation of the unit is dropped, and its red point is kept.
  EXPECT_EQ(at(match.players[0].essence, EssenceKind::red), 1);
}

TEST(Evolution, HappensAtOnceInTheAlternatingMode) {
  Duel match("classic", true);
  const Unit pup = match.put(0, 4, evolver());
  at(match.players[0].essence, EssenceKind::red) = 1;
  // Seat 0 is the active one, so the rival is refused before the evolution that follows.
  EXPECT_STREQ(key_of(match.program_evolution(1, 4, "big")), "battle.not_your_turn");
  ASSERT_FALSE(match.program_evolution(0, 4, "big"));
  EXPECT_EQ(pup->atk(), 4);
  EXPECT_EQ(match.players[0].essence, Essence{});
  // Nothing is resolved in this test; the event is already waiting when the call returns.
  EXPECT_EQ(count_kind(match.flush_events(), EventKind::evolve), 1);
}

TEST(Evolution, OptionsShowTheUnitAsItWouldBe) {
  Duel match;
  match.put(0, 4, evolver());
  const std::vector<EvolutionOption> options = match.evolution_options(0, 4);
  ASSERT_EQ(options.size(), 1u);
  // The seat holds no essence, so the option is listed with one point missing instead of being
  // left out. Its preview shows attack 4 while the unit on the field keeps 1.
  EXPECT_FALSE(options[0].affordable);
  EXPECT_EQ(options[0].plan.total_missing, 1);
  EXPECT_EQ(options[0].preview.atk, 4);
  EXPECT_EQ(match.players[0].field[4]->atk(), 1);
  const std::vector<EssenceTarget> targets = match.essence_targets(0, EssenceKind::red);
  ASSERT_EQ(targets.size(), 1u);
  EXPECT_EQ(text_of(targets[0].state), "partial");
  EXPECT_EQ(match.essence_targets(0, EssenceKind::blue)[0].state, EssenceTarget::State::incompatible);
}

}  // namespace qm
