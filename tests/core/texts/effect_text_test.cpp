/*
 * Checks the wording that EffectText composes for abilities, cards, evolution routes and modules,
 * by keys instead of real words. The fixture swaps each translation for its key and the values it
 * was given, so an expected string shows which key was chosen and what went into it, and rewording
 * a translation breaks nothing here. Single abilities go as JSON through tables of cases, which
 * expect_lines interns and compares by text and category. Whole cards come from helpers of the
 * fixture, and all_of joins their lines into one string to compare.
 */
#include "core/texts/effect_text.h"

#include "core/catalogue/characters.h"
#include "core/texts/keys.h"
#include "core/texts/text_colors.h"

namespace qm {
namespace {

class EffectTextTest : public KeyTextsTest {};

// Extra fields for the ability helper. Without a duration to name, the second place of a key stays
// empty, so a permanent +2 reads "battle.n_atk_s(2,)" while one for the turn reads
// "battle.n_atk_s(2, battle.turn)".
const Json PERMANENT = {{"duration", "permanent"}}, TURN = {{"duration", "this_turn"}};
// Of the whole token only the name reaches the text: "effect.summons_n_s(1,Tin)".
const Json SCRAP = {
    {"token", {{"name", "Tin"}, {"type", "unit"}, {"attack", 1}, {"health", 1}, {"cost", 1}, {"faction", "neutral"}}}};

// One row of a table: the ability and what its line has to say. The pointers refer to string
// literals, so they stay valid for as long as a table lives.
struct Case {
  Json ability;
  const char *text, *category;
};
// The checks are EXPECT and not ASSERT, so one wrong row does not hide those after it. Rows have
// no names, hence the ability's JSON in each failure message.
void expect_lines(const std::vector<Case>& cases) {
  for (const Case& c : cases) {
    const TextLine line = EffectText::line(intern_ability(c.ability));
    EXPECT_EQ(line.text, c.text) << c.ability;
    EXPECT_EQ(line.category, c.category) << c.ability;
  }
}

// Abilities with one effect. Neighbouring rows often differ in a single value to show what picks
// the key or the category: bonus_attack 2 counts as attack but -2 as debuff, draw_cards 1 has a
// key of its own while 0 takes the counted one, and proliferate names its number from 2 on.
TEST_F(EffectTextTest, PlainAbilities) {
  // Some values do not appear as they were given. Terror 3 still reads as one turn,
  // "battle.n_turn_s(1,)", where the empty place is the plural ending that stun 2 fills with "s".
  // Ritual 2 has no cap and shows 2 in both places, while plated 2 with cap 5 shows "(2,5)". The
  // unknown effect "sing" gives its bare name, and buff_health without a value reads 0. In the
  // last row killed_unit comes before min_kills, although the row writes them the other way round.
  expect_lines({
      {ability("on_edge", "buff_attack", 2), "effect.n_atk_side_slot(2)", "attack"},
      {ability("on_cast", "buff_attack", 2), "battle.n_atk_s(2, battle.turn)", "attack"},
      {ability("on_cast", "buff_attack", 2, PERMANENT), "battle.n_atk_s(2,)", "attack"},
      {ability("on_cast", "buff_all_own", 1, TURN), "battle.all_units_n_atk_s(1, battle.turn)", "buff"},
      {ability("on_cast", "buff_all_own", 1, PERMANENT), "battle.all_units_n_atk_s(1,)", "buff"},
      {ability("on_cast", "buff_all_own", 1, {{"stat", "health"}, {"duration", "permanent"}}),
       "battle.all_units_n_max_hp(1,)", "buff"},
      {ability("on_install", "bonus_attack", 2), "effect.n_atk_install(2)", "attack"},
      {ability("on_install", "bonus_attack", -2), "effect.n_atk_install(-2)", "debuff"},
      {ability("on_targeted", "shield", 1), "effect.when_attacked_n_shield(1)", "shield"},
      {ability("on_deploy", "shield", 1), "effect.deploy_n_shield_self(1)", "shield"},
      {ability("on_install", "shield", 1), "effect.n_shield(1)", "shield"},
      {ability("on_deploy", "draw_cards", 1), "effect.deploy_draw_1", "draw"},
      {ability("on_deploy", "draw_cards", 0), "effect.deploy_draw_n(0)", "draw"},
      {ability("on_cast", "terror", 3), "effect.terror_line(battle.n_turn_s(1,))", "stun"},
      {ability("on_cast", "stun", 2), "battle.stun_s(battle.n_turn_s(2,s))", "stun"},
      {ability("on_turn_start", "remove_module"), "effect.removes_s(effect.module_any)", "debuff"},
      {ability("on_attack", "remove_module", 0, {{"scope", "temporary"}}),
       "effect.on_attack_removes_s(effect.module_temporary)", "debuff"},
      {ability("on_cast", "move_lane"), "effect.moves_unit_next", "neutral"},
      {ability("on_attack", "proliferate", 1), "effect.attack_grow_poison_burn_ticks", "poison"},
      {ability("on_attack", "proliferate", 2), "effect.attack_grow_poison_burn_n(2)", "poison"},
      {ability("on_attack", "extra_base_damage", 3, {{"mode", "consumed"}}),
       "effect.n_damage_base_attack(3) effect.limit_once", "attack"},
      {ability("on_attack", "consume_bonus", 3, {{"mode", "consumed"}}), "effect.attack_n_damage_then_consumed(3)",
       "attack"},
      {ability("on_turn_end", "ritual", 2), "effect.end_turn_n_atk_max(2,2)", "attack"},
      {ability("on_turn_end", "plated", 2, {{"cap", 5}}), "effect.end_turn_n_shield_max(2,5)", "shield"},
      {ability("on_turn_start", "reactivate_module", 0, {{"scope", "all_own"}}),
       "effect.trigger_turn_start: effect.re_enables_modules_all_units", "heal"},
      {ability("on_cast", "grant_keyword", 0, {{"keyword", "taunt"}}), "effect.gains_keyword_turn_s(effect.taunt)",
       "keyword"},
      {ability("on_cast", "grant_ability", 0, {{"ability", ability("on_turn_start", "regenerate", 1)}}),
       "effect.upgrade_s(effect.start_turn_heal_n(1))", "buff"},
      {ability("on_cast", "sing", 4), "sing", "neutral"},
      {{{"trigger", "on_cast"}, {"effect", "buff_health"}}, "effect.n_max_hp(0)", "health"},
      {ability("on_turn_end", "ritual", 1, {{"condition", {{"min_kills", 2}, {"killed_unit", true}}}}),
       "effect.killed_unit_turneffect.with_n_kills(2)effect.end_turn_n_atk_max(1,1)", "attack"},
  });
}

// A composed ability reads as its trigger, a colon and its parts joined by "; ". A target follows
// in parentheses where the effect does not imply it: damage to self says so, a heal or a draw for
// self does not, and damage without a target names the enemy base. The category is that of the
// first part, so damage with a draw is "damage", and -1 attack with a heal is "debuff".
TEST_F(EffectTextTest, SeveralEffectsAtATime) {
  // Fields of the ability as a whole, such as mode and limit, go into more; those of a single
  // effect belong in its part.
  const auto deploy = [](std::vector<Json> parts, const Json& more = {}) {
    return composed("on_deploy", std::move(parts), more);
  };
  // The trigger decides how long a buff lasts: on deploy it is for the turn, under passive and
  // on_edge no duration is named. Converting any essence into any drops both colours and keeps the
  // number. Mode consumed alone reads as once, but an explicit limit takes its place, so consumed
  // with 2 times per turn gives "effect.limit_n_times_turn(2)".
  expect_lines({
      {deploy({part("damage", "", 3), part("draw_cards", "self", 1)}),
       "effect.trigger_deploy: effect.deals_n_damage(3) (effect.aim_enemy_base); battle.draw_1_card", "damage"},
      {deploy({part("damage", "self", 3)}), "effect.trigger_deploy: effect.deals_n_damage(3) (effect.aim_self)",
       "damage"},
      {deploy({part("heal", "self", 3)}), "effect.trigger_deploy: effect.heals_n(3)", "heal"},
      {deploy({part("buff_attack", "self", -1), part("heal", "", 1)}),
       "effect.trigger_deploy: battle.n_atk_s(-1, battle.turn); effect.heals_n(1)", "debuff"},
      {composed("passive", {part("buff_attack", "self", 1)}), "effect.trigger_passive: battle.n_atk_s(1,)", "attack"},
      {composed("on_edge", {part("buff_attack", "self", 1)}), "effect.trigger_edge: battle.n_atk_s(1,)", "attack"},
      {deploy({part("convert_essence", "", 2, {{"from", "any"}, {"to", "red"}})}),
       "effect.trigger_deploy: effect.convert_n_s_essence_into_s(2,essence.any,essence.red)", "mana"},
      {deploy({part("convert_essence", "", 2, {{"from", "any"}, {"to", "any"}})}),
       "effect.trigger_deploy: effect.convert_n_essence(2)", "mana"},
      {deploy({part("draw_cards", "enemy_base", 2)}), "effect.trigger_deploy: effect.rival_draws_n(2)", "draw"},
      {deploy({part("draw_cards", "own_base", 2)}),
       "effect.trigger_deploy: battle.draw_n_cards(2) (effect.aim_own_base)", "draw"},
      {deploy({part("summon", "", 1, SCRAP)}), "effect.trigger_deploy: effect.summons_n_s(1,Tin)", "neutral"},
      {deploy({part("proliferate", "opposing_unit", 0)}),
       "effect.trigger_deploy: effect.grows_poison_burn (effect.aim_opposing_unit)", "poison"},
      {deploy({part("grant_ability", "all_own_units", 0, {{"ability", ability("on_turn_start", "regenerate", 1)}})}),
       "effect.trigger_deploy: effect.start_turn_heal_n(1) (effect.aim_all_own)", "buff"},
      {deploy({part("heal", "self", 1)}, {{"mode", "consumed"}}),
       "effect.trigger_deploy: effect.heals_n(1) effect.limit_once", "heal"},
      {deploy({part("heal", "self", 1)},
              {{"mode", "consumed"}, {"limit", {{"mode", "times"}, {"count", 2}, {"period", "turn"}}}}),
       "effect.trigger_deploy: effect.heals_n(1) effect.limit_n_times_turn(2)", "heal"},
      {deploy({part("heal", "self", 1)}, {{"limit", {{"mode", "unlimited"}}}}),
       "effect.trigger_deploy: effect.heals_n(1) effect.limit_each_time", "heal"},
  });
}

// The same trigger can read in two ways: on_targeted speaks of a spell when it gains a counter,
// but not when it is composed. A counter with a translation shows its key, as charge does, while
// war_drum has none and is made readable from its id as "War Drum".
TEST_F(EffectTextTest, EssenceAndCounters) {
  const Json red = {{"red", 2}};
  expect_lines({
      {ability("on_edge", "gain_counter", 1,
               {{"counter", "charge"}, {"limit", {{"mode", "once"}, {"period", "turn"}}}, {"price", red}}),
       "effect.s_n_s_counter(effect.trigger_edge,1,counter.charge) effect.limit_once_turn effect.pays_s(2 "
       "effect.several_red)",
       "energy"},
      {ability("on_attack", "gain_essence", 1, {{"essence", "any"}, {"price", red}}),
       "effect.s_gain_n_s_essence(effect.trigger_attack,1,essence.any)", "neutral"},
      {ability("on_take_damage", "gain_essence", 1, {{"essence", "any"}}),
       "effect.s_gain_n_s_essence(effect.trigger_take_damage,1,essence.any) effect.limit_once_turn", "neutral"},
      {ability("on_targeted", "gain_counter", 1, {{"counter", "charge"}}),
       "effect.s_n_s_counter(effect.trigger_targeted_by_spell,1,counter.charge)", "energy"},
      {ability("on_targeted", "composed", 0, {{"effects", {part("heal", "self", 1)}}}),
       "effect.trigger_targeted: effect.heals_n(1)", "heal"},
      {ability("on_counter_threshold", "discharge", 0,
               {{"counter", "charge"}, {"threshold", 3}, {"effects", {part("buff_attack", "self", 1)}}}),
       "effect.at_n_s(3,counter.charge): battle.n_atk_s(1, battle.turn)", "energy"},
      {ability("on_counter_full", "discharge", 0,
               {{"counter", "war_drum"}, {"effects", {part("heal", "own_base", 1)}}}),
       "effect.when_s_full(War Drum): effect.heals_n(1) (effect.aim_own_base)", "energy"},
  });
  // The price comes out in an order of its own: the plain colour, the pair, then any. Yellow is
  // left out because its amount is 0, and pink leaves no trace in spite of its 3. Two red take the
  // key "effect.several_red"; a single one would read "1 essence.red", as in the route further
  // down.
  const CardRef card = unit_card(
      "Owl", 1, 1, {}, {{"essence_cost", {{"any", 1}, {"blue_or_green", 1}, {"red", 2}, {"yellow", 0}, {"pink", 3}}}});
  EXPECT_EQ(EffectText::price_text(card->essence_cost),
            "2 effect.several_red + 1 essence.s_or_s(essence.blue,essence.green) + 1 essence.any");
  // A pair of one colour with itself is not split like blue_or_green; the name comes back
  // unchanged.
  EXPECT_EQ(EffectText::essence_name("green_or_green"), "green_or_green");
}

// One string holds the number, the order, the texts and the categories of the lines, so a single
// comparison covers them all and a failure shows the whole card.
std::string all_of(const TextLines& lines) {
  std::vector<std::string> texts;
  for (const TextLine& line : lines) texts.push_back(line.text + "/" + std::string(line.category));
  return join(texts, " | ");
}

TEST_F(EffectTextTest, LinesOfACard) {
  // The order is abilities, keywords, structure, contract, siege. Siege appears twice because the
  // keyword and the value 3 each bring a line.
  const CardRef owl = unit_card("Owl", 3, 4, {ability("on_attack", "draw_cards", 1)},
                                {{"keywords", {"siege", "taunt"}}, {"structure", true}, {"contract", 2}, {"siege", 3}});
  EXPECT_EQ(all_of(EffectText::lines_for(owl)),
            "effect.attack_draw_1/draw | effect.siege/keyword | effect.taunt/keyword | effect.structure_line/neutral | "
            "effect.contract_n(2)/neutral | effect.siege_n(3)/keyword");
  // The rules_text of this objective replaces the composed lines, so its draw of 1 card must not
  // show up beside "Win.".
  const CardRef goal =
      spell_card("Goal", "none", {ability("on_cast", "draw_cards", 1)}, {{"objective", true}, {"rules_text", "Win."}});
  // The kind line is appended without a separator, which is why "effect.objective" follows
  // directly on the category "neutral".
  EXPECT_EQ(all_of(EffectText::lines_for(goal)) + EffectText::kind_line(goal), "Win./neutraleffect.objective");
  // Three lives give their number and the health of each, joined by " / ". A single life, as
  // below, has its own key without a number.
  const CardRef hero = make_card("character", "Ana", {}, {{"lives", {12, 9, 5}}});
  EXPECT_EQ(all_of(EffectText::lines_for(hero)), "effect.character_lives_s(character.n_lives(3),12 / 9 / 5)/health");
  EXPECT_EQ(all_of(EffectText::lines_for(make_card("character", "Eva", {}, {{"lives", {40}}}))),
            "effect.character_lives_s(character.one_life,40)/health");
  // "many" is not a number. Only the count of lines is checked: such data must still give one line
  // and not throw.
  EXPECT_EQ(EffectText::lines_for(make_card("character", "Ida", {}, {{"lives", {"many", 5}}})).size(), 1u);
  const CardRef fatigue = FatigueCard::card_def(3);
  // The same 3 is positive in the sentence and negative in the icon text, which is read from the
  // card's raw JSON.
  EXPECT_EQ(all_of(EffectText::lines_for(fatigue)), "effect.fatigue_take_n_damage(3)/damage");
  EXPECT_EQ(get_text(*fatigue->raw, "icon_text"), "-3");
}

// Covers the defaults too: a spell without a target reads as one for any unit, and a module is
// tactical unless told otherwise. A duration of this_turn outweighs permanent when both are given,
// and no card at all gives an empty text.
TEST_F(EffectTextTest, WhatKindOfCardItIs) {
  const std::pair<CardRef, const char*> cases[] = {
      {unit_card("Owl", 3, 4), "effect.unit_atk_n_hp_n(3,4)"},
      {make_card("spell", "Bolt", {}, {}), "effect.spell_s(effect.any_unit)"},
      {spell_card("Bolt", "enemy_lane", {}), "effect.spell_s(effect.enemy_lane)"},
      {module_card("Coil", {}), "effect.tactical_module"},
      {module_card("Coil", {}, {{"permanent", true}}), "effect.permanent_module"},
      {module_card("Coil", {}, {{"permanent", true}, {"duration", "this_turn"}}), "effect.temporary_module"},
      {make_card("reprisal", "Wrath", {}, {}), "effect.reprisal_card"},
      {no_card(), ""}};
  for (const auto& [card, text] : cases) EXPECT_EQ(EffectText::kind_line(card), text);
}

TEST_F(EffectTextTest, Evolutions) {
  // In a route the empty targets are resolved by effect: damage is aimed at the enemy base and the
  // counter at the unit itself. Its gains are lasting, so the attack buff names no turn and the
  // keyword takes the permanent key, unlike a grant_keyword that is cast.
  const Json route = {
      {"id", "r"},
      {"name", "Thick Hide"},
      {"cost", {{"red", 1}}},
      {"effects",
       {part("regeneration", "", 2), part("buff_attack", "", 1), part("damage", "", 4),
        part("gain_counter", "", 1, {{"counter", "charge"}}), part("grant_keyword", "", 0, {{"keyword", "taunt"}}),
        part("grant_ability", "", 0, {{"ability", ability("on_attack", "draw_cards", 1)}})}}};
  const CardRef card = unit_card("Owl", 1, 1, {}, {{"evolutions", {route}}});
  // This has to be ASSERT, since the next check indexes the first evolution and must not run on an
  // empty vector.
  ASSERT_EQ(card->evolutions.size(), 1u);
  EXPECT_EQ(
      EffectText::route_text(card->evolutions[0]),
      "effect.route_s_s_s(Thick Hide,1 essence.red,effect.regeneration_n(2); battle.n_atk_s(1,); "
      "effect.deals_n_damage(4) (effect.aim_enemy_base); effect.gain_n_s_counter(1,counter.charge) (effect.aim_self); "
      "effect.gains_keyword_permanent_s(effect.taunt); effect.attack_draw_1)");
  // The route is filled by hand, with abilities already interned. Its keywords come before its
  // abilities, the reverse of the order in lines_for.
  Route taken;
  taken.name = "Thick Hide";
  taken.keywords = {Keyword::taunt};
  taken.abilities = {intern_ability(ability("on_attack", "draw_cards", 1))};
  EXPECT_EQ(all_of(EffectText::evolution_lines(taken)),
            "effect.evolved_s(Thick Hide)/buff | effect.taunt/keyword | effect.attack_draw_1/draw");
}

// The short form keeps a number only where it says something: frostbite 2 on a hit has none, at
// the start of a turn it names 2 turns. The prefix for kills depends on the effect, "n_kills"
// before poison and "with_n_kills" before base damage. Installing replace_module yields no words,
// so callers have to cope with an empty text.
TEST_F(EffectTextTest, ModulesInAFewWords) {
  const Json kills = {{"condition", {{"min_kills", 2}}}};
  const std::pair<Json, const char*> cases[] = {
      {ability("on_attack", "poison", 1, kills), "effect.n_kills(2)effect.poison_n_hit(1)"},
      {ability("on_attack", "extra_base_damage", 1, kills), "effect.with_n_kills(2)effect.n_damage_base_attack(1)"},
      {ability("on_attack", "frostbite", 2), "effect.frostbite_hit"},
      {ability("on_turn_start", "frostbite", 2), "effect.frostbite_s(battle.n_turn_s(2,s))"},
      {ability("on_attack", "proliferate", 3), "effect.attack_grow_poison_burn_n(3)"},
      {ability("on_install", "replace_module"), ""}};
  for (const auto& [ability, text] : cases) EXPECT_EQ(EffectText::short_for(module_card("Coil", {ability})), text);
  // Keywords stand before abilities here, joined by " · ".
  const CardRef fang = module_card("Fang", {ability("on_install", "bonus_attack", 2)}, {{"keywords", {"taunt"}}});
  EXPECT_EQ(EffectText::short_for(fang), "effect.taunt · effect.n_atk(2)");
  // Each part has its own colour and symbol, and the separator stays outside the tags so that it
  // takes neither.
  EXPECT_EQ(EffectText::short_bbcode(fang),
            "[color=#f5c759][b]✦ effect.taunt[/b][/color] · [color=#ff9f43]⚔ effect.n_atk(2)[/color]");
}

// Text from a card is data, not markup. Its "[" becomes "[lb]", so "[b]Win" is shown letter by
// letter instead of starting bold; the "]" can stay, as it closes nothing without an opening
// bracket.
TEST_F(EffectTextTest, NamesOpenNoMarkup) {
  EXPECT_EQ(EffectText::bbcode({}), "");
  const CardRef goal = spell_card("Goal", "none", {}, {{"objective", true}, {"rules_text", "[b]Win"}});
  EXPECT_EQ(EffectText::bbcode(EffectText::lines_for(goal)), "[color=#ededf5][lb]b]Win[/color]");
}

}  // namespace
}  // namespace qm
