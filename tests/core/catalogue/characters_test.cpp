/*
 * Checks how a player's choice of character and reprisals is judged, repaired and turned into
 * lives and cards, and which faults a catalogue of characters or objectives reports. The
 * catalogues are state shared behind static calls: the fixture hands in its own for each test, and
 * a test that hands in another does so after the checks that need the first. A loadout goes from
 * JSON to a refusal text and a repaired Loadout, or straight to lives and cards. Objectives are
 * drawn from a seed. Faults come back as lists of texts, compared word for word and in order.
 */
#include "core/catalogue/characters.h"

#include <set>

#include "core/catalogue/card_db.h"
#include "core/catalogue/objectives.h"
#include "core/catalogue/support.h"
#include "core/i18n.h"

namespace qm {
namespace {

using Ids = std::vector<std::string>;
using Texts = std::vector<std::string>;

// Characters "one" to "four" with as many lives, and the reprisals A, B and C; A gives a card.
class CharactersTest : public Fixture {
 protected:
  CharactersTest() {
    Json raw = {{"characters", Json::array()}, {"reprisals", Json::array()}};
    const char* names[] = {"one", "two", "three", "four"};
    // The lives are stored as doubles, while the tests expect whole numbers back: "four" holds
    // 15.0 four times and must resolve to four ints of 15.
    for (int lives = 1; lives <= 4; ++lives)
      raw["characters"].push_back(
          {{"id", names[lives - 1]}, {"name", names[lives - 1]}, {"lives", std::vector(lives, 15.0)}});
    for (const char* id : {"A", "B", "C"})
      raw["reprisals"].push_back({{"id", id}, {"name", std::string("Card ") + id}});
    raw["reprisals"][0]["abilities"] = parse_json(
        R"([{"trigger":"on_life_lost","effect":"composed","effects":[{"effect":"give_card","card":"Gift","amount":1}]}])");
    Characters::use_catalog(raw, Json::array({spell_card(R"({"name":"Gift"})")}));
    I18n::use_language("en");
  }
};

TEST_F(CharactersTest, LoadoutsAreRefusedAndRepaired) {
  // The number of lives n sets the reprisals allowed: none for one life, otherwise one or n - 1.
  // So "four" with A and B is refused, and the repair repeats the last to reach three: A, B, B.
  // "three" with A, B and C is cut to two. An empty or unreadable choice becomes the first
  // reprisal, an unknown character the first character.
  struct {
    const char* character;
    Json reprisals;
    const char* refusal;
    const char* fixed_character;
    Ids fixed;
  } const cases[] = {
      {"three", {"A"}, "", "three", {"A"}},
      {"three", {"A", "B"}, "", "three", {"A", "B"}},
      {"three", {"A", "B", "C"}, "deck.reprisals_one_or_n", "three", {"A", "B"}},
      {"four", {"A", "B"}, "deck.reprisals_one_or_n", "four", {"A", "B", "B"}},
      {"one", {"A"}, "deck.single_life_takes_no_reprisal", "one", {}},
      {"one", Json::array(), "", "one", {}},
      {"two", Json::array(), "deck.needs_a_reprisal", "two", {"A"}},
      {"two", {"A", 3}, "deck.unknown_reprisal_s", "two", {"A"}},
      {"two", "A", "deck.reprisals_not_a_list", "two", {"A"}},
      {"gone", {"B"}, "deck.unknown_character_s", "one", {}},
  };
  for (const auto& c : cases) {
    const Json loadout = {{"character", c.character}, {"reprisals", c.reprisals}};
    const std::string refusal = Characters::loadout_problem(loadout), wanted = *c.refusal ? tr(c.refusal) : "";
    // Only the first 20 characters count, so text that is filled in further on needs no copy here.
    // An accepted loadout must still give an empty text, since "" matches nothing longer.
    EXPECT_EQ(refusal.substr(0, 20), wanted.substr(0, 20)) << loadout;
    const Loadout fixed = Characters::fixed_loadout(loadout);
    EXPECT_EQ(fixed, (Loadout{c.fixed_character, c.fixed})) << loadout;
    // A repair must itself pass the check, or it would hand back a loadout that is still refused.
    EXPECT_EQ(Characters::loadout_problem(fixed.record()), "") << loadout;
  }
}

TEST_F(CharactersTest, ALoadoutBecomesLivesAndCards) {
  const ResolvedLoadout four = Characters::resolve(Loadout{"four", {"A", "B"}});
  // Two reprisals for four lives are filled up to three here as well. The assertion stops the test
  // before index 2 is read from a shorter list.
  ASSERT_EQ(four.reprisals.size(), 3u);
  EXPECT_EQ(four.reprisals[2]->name, "Card B");
  EXPECT_EQ(four.reprisals[0]->abilities[0]->effects[0]->given->name, "Gift");
  EXPECT_EQ(four.lives, std::vector(4, 15));

  const ResolvedLoadout nobody = Characters::resolve(Json::object());
  EXPECT_EQ(nobody.lives, (std::vector{20, 20}));
  EXPECT_TRUE(nobody.character.empty() && nobody.reprisals.empty());
  // One unknown reprisal drops the whole list, the valid A included, but the character stays.
  const ResolvedLoadout gone = Characters::resolve(Loadout{"four", {"A", "gone"}});
  EXPECT_TRUE(gone.character == "four" && gone.reprisals.empty());
  EXPECT_EQ(Characters::summary({"two", {"A", "A"}}), "two · 15 / 15 · Card A");
  EXPECT_EQ(Characters::card("two")->type, CardType::character);
  Characters::use_catalog({{"characters", {{{"id", "ghost"}, {"lives", Json::array()}}}}}, Json::array());
  EXPECT_EQ(Characters::lives_of("ghost"), (std::vector{20, 20}));  // nobody is unbeatable
}

TEST_F(CharactersTest, ProblemsOfTheFile) {
  const Json cards = Json::array({spell_card()});
  EXPECT_EQ(Characters::catalog_problems(Json::array(), cards),
            Texts{"characters: the file must be an object with a 'characters' and a 'reprisals' list"});
  // Each record breaks several rules at once. "Bolt" is taken by the spell in cards, a blank rules
  // text counts as none, and a life of 100 is over 99. "Ann" cannot be given although a character
  // here has that name, because only cards count. The mana_crystal without an amount is accepted,
  // so effect 2 has no text.
  const Json catalog = parse_json(R"({"characters":[{"id":"a","name":"Bolt","lives":[20,100],"rules_text":" ","age":3},
      {"id":"a","name":"Ann","lives":[],"rules_text":"x"}],"reprisals":[5,{"id":"r","name":"R","rules_text":"x","abilities":[
      {"trigger":"on_death","effect":"composed"},{"trigger":"on_life_lost","effect":"composed","limit":1,"effects":[
      {"effect":"give_card","card":"Ann","amount":9},{"effect":"next_turn_mana"},{"effect":"mana_crystal"},
      {"effect":"shield","amount":1,"target":"self"}]}]}]})");
  EXPECT_EQ(
      Characters::catalog_problems(catalog, cards),
      (Texts{"character 'a': missing name, or one another card has", "character 'a': needs a rules text",
             "character 'a': unknown field 'age'", "character 'a': every life needs a health of 1..99",
             "character 'a': missing or repeated id", "character 'a': needs 1..6 lives",
             "reprisals: an entry is not an object", "reprisal 'r': its abilities are composed ones on 'on_life_lost'",
             "reprisal 'r': a reprisal's ability takes no 'limit'",
             "reprisal 'r': effect 0 (give_card): parameter 'amount' must be a whole number 1..8",
             "reprisal 'r': effect 0: the game has no card called 'Ann' to give",
             "reprisal 'r': effect 1 (next_turn_mana): parameter 'amount' must be a whole number 1..10",
             "reprisal 'r': effect 3 (shield): a spell stands nowhere on the board: 'self' is relative to a unit"}));
}

// Objectives

TEST_F(CatalogueTest, ObjectivesFollowFromTheSeed) {
  const auto names = [](const std::vector<OpenObjective>& drawn) {
    Ids ids;
    for (const OpenObjective& objective : drawn) ids.push_back(objective.id + ":" + objective.reward);
    return ids;
  };
  std::set<std::string> seen;
  for (uint64_t seed = 1; seed <= 200; ++seed) {
    const std::vector<OpenObjective> drawn = Objectives::generate(seed, 1);
    EXPECT_EQ(names(drawn), names(Objectives::generate(seed, 1)));
    ASSERT_EQ(drawn.size(), 3u);
    std::set<std::string> groups;
    for (const OpenObjective& objective : drawn) {
      const ObjectiveDef& definition = *Objectives::definition(objective.id);
      // insert gives false for a group already drawn, so two objectives of one named group fail
      // here; those without a group may come together.
      EXPECT_TRUE(definition.group.empty() || groups.insert(definition.group).second);
      EXPECT_FALSE(definition.metric == Metric::rival_life_lost && definition.target > 1);
      EXPECT_FALSE(Objectives::reward_card(objective.reward)->empty());
      seen.insert(objective.id);
    }
    for (const OpenObjective& objective : Objectives::generate(seed, 1, 1)) EXPECT_NE(objective.id, "hold_two");
  }
  // 200 seeds make 600 picks, while a draw that ignored its seed would show three ids at most.
  EXPECT_GT(seen.size(), 10u);
  Objectives::use_catalog(parse_json(R"({"objectives":[{"id":"a","metric":"mana_spent","target":3.0}]})"));
  EXPECT_TRUE(Objectives::generate(1).empty());  // nothing to win
  Metrics metrics;
  // Exactly the target of 3.0: reaching it is enough, it need not be passed.
  metrics[Metric::mana_spent] = 3;
  EXPECT_TRUE(Objectives::is_met(metrics, *Objectives::definition("a")));
}

TEST_F(CatalogueTest, ProblemsOfTheObjectives) {
  // The first objective breaks its metric and target, the second only repeats the id and name. The
  // prize is built as a unit, which no prize may be.
  const Json catalog = {{"objectives", parse_json(R"([{"id":"a","name":"A","metric":"luck","target":0},
      {"id":"a","name":"A","metric":"mana_spent","target":1}])")},
                        {"reward_cards", Json::array({unit_card(R"({"name":"A"})")})}};
  EXPECT_EQ(Objectives::catalog_problems(catalog),
            (Texts{"objective 'a': unknown metric 'luck'", "objective 'a': target must be at least 1",
                   "objective 'a': missing or repeated id", "objective 'a': missing or repeated name",
                   "prize card 'A': its name is another card's", "prize card 'A': a prize card plays as a spell"}));
}

}  // namespace
}  // namespace qm
