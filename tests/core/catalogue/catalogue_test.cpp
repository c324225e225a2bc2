/*
 * Checks how card records become shared definitions and what the catalogue answers about them. The
 * helpers unit and spell take changes written as JSON, normalize the resulting sample card and
 * intern it, so tests can compare definitions by pointer. Other tests write files to a user path
 * and read them back, or choose the released sets through environment variables and
 * CardSets::override_. These choices, like catalog_override and the renames, are state shared
 * beyond a single call.
 */
#include <set>

#include "core/catalogue/card_db.h"
#include "core/catalogue/card_filters.h"
#include "core/catalogue/card_renames.h"
#include "core/catalogue/card_sets.h"
#include "core/catalogue/support.h"

namespace qm {
namespace {

CardRef unit(const char* changes = "{}") { return intern_card(CardDB::normalize_card(unit_card(changes))); }
CardRef spell(const char* changes = "{}") { return intern_card(CardDB::normalize_card(spell_card(changes))); }

// Definitions

TEST_F(CatalogueTest, EqualRecordsShareOneDefinition) {
  const CardRef card = unit(R"({"abilities":[{"trigger":"on_attack","effect":"poison","amount":1}]})");
  // Neither the order of the keys nor 1.0 in place of 1 makes another card, and attack 2.0 only
  // spells out what the sample already has.
  EXPECT_EQ(card, unit(R"({"attack":2.0,"abilities":[{"effect":"poison","trigger":"on_attack","amount":1.0}]})"));
  EXPECT_NE(card, unit());
  // Changing a value and changing it back leads to the very same definition, not to an equal
  // second one.
  EXPECT_EQ(card_with(card_with(card, "cost", 5), "cost", 2), card);
  EXPECT_EQ(card_with(card, "cost", 5)->cost, 5);
  EXPECT_EQ(write_json(*card->raw), write_json(*intern_card(parse_json(write_json(*card->raw)))->raw));

  // The key of an ability is the MD5 of {"amount":1,"effect":"poison","trigger":"on_attack"}
  EXPECT_EQ(ability_key(card->abilities[0]->id), "a3b35a2f1b27c38bb9d94388754e2a91");
  EXPECT_EQ(ability_id(ability_key(card->abilities[0]->id)), card->abilities[0]->id);
  EXPECT_TRUE(no_card()->empty());
}

TEST_F(CatalogueTest, WordsNobodyKnowsSurvive) {
  const CardRef card = unit(R"({"keywords":["taunt","flying"],"family":"robot","counters":{"luck":4}})");
  EXPECT_EQ(text_of(card->keywords[1]), "flying");
  EXPECT_TRUE(card->has_keyword(word_of("flying", Keyword::none)));
  EXPECT_EQ(text_of(card->family), "robot");
  // Nobody knows this counter, so its name is the word with a capital letter and its threshold
  // falls back to 3. The 4 in the record has no influence on that.
  EXPECT_EQ(counter_name(card->counters[0].first), "Luck");
  EXPECT_EQ(counter_threshold(card->counters[0].first), 3);
  // A record of wrong types is an odd card, never a crash.
  const CardRef odd =
      intern_card(parse_json(R"({"name":3,"cost":"x","attack":1e300,"keywords":{},"abilities":[1,{"effect":2,
      "effects":[[]],"limit":[],"price":[]}],"evolutions":[{"effects":7}],"siege":-4,"structure":"true"})"));
  // A negative siege is raised to 0, and the text "true" does not count as the boolean.
  EXPECT_EQ(odd->siege, 0);
  EXPECT_FALSE(odd->structure);
}

TEST_F(CatalogueTest, PartsGetTheAimOfTheirEffect) {
  const std::pair<const char*, Aim> cases[] = {{"damage", Aim::enemy_base},    {"heal", Aim::self},
                                               {"poison", Aim::opposing_unit}, {"summon", Aim::same_location_slots},
                                               {"combo_attack", Aim::self},    {"hire", Aim::none}};
  for (const auto& [effect, aim] : cases) EXPECT_EQ(intern_ability({{"effect", effect}})->target, aim) << effect;
  // A target in the record goes before the effect's own, which would be the enemy base.
  EXPECT_EQ(intern_ability(parse_json(R"({"effect":"damage","target":"self"})"))->target, Aim::self);
}

TEST_F(CatalogueTest, AnEvolutionIsSortedIntoGainsAndEffects) {
  const CardRef card = unit(R"({"evolutions":[{"id":"a","name":"A","cost":{"red":2,"any":1},"effects":[
      {"effect":"regeneration","amount":2},{"effect":"buff_attack","amount":1},{"effect":"buff_health","amount":3},
      {"effect":"grant_keyword","keyword":"taunt"},{"effect":"grant_keyword","keyword":"barrier"},
      {"effect":"shield","amount":4},{"effect":"buff_attack","amount":5,"target":"all_own_units"},
      {"effect":"gain_counter","counter":"charge","amount":1},
      {"effect":"grant_ability","ability":{"trigger":"on_turn_start","effect":"regenerate","amount":2}}]}]})");
  // An unknown id gives a null pointer, so callers have to check before they follow it.
  EXPECT_EQ(card->route("b"), nullptr);
  const Route& route = *card->route("a");
  // Points of any colour count too: 2 red and 1 any make 3.
  EXPECT_EQ(route.cost.total(), 3);
  // What the unit simply gains for itself is folded into numbers, keywords and abilities. The
  // attack of 5 for all own units is not part of this sum, because it aims elsewhere.
  EXPECT_EQ(route.attack, 1);
  EXPECT_EQ(route.health, 3);
  EXPECT_EQ(route.shield, 4);
  EXPECT_EQ(route.keywords, std::vector{Keyword::taunt});
  ASSERT_EQ(route.abilities.size(), 1u);  // the granted ability equals the regeneration's
  EXPECT_EQ(route.abilities[0]->effect, Effect::regenerate);
  // The rest is kept as effects, in the order of the record: the barrier, which is not listed
  // among the keywords, the attack for all own units and the counter. The first two name no
  // duration and are made permanent.
  ASSERT_EQ(route.once.size(), 3u);
  EXPECT_EQ(route.once[0]->keyword, Keyword::barrier);
  EXPECT_EQ(route.once[0]->duration, Duration::permanent);
  EXPECT_EQ(route.once[1]->duration, Duration::permanent);
  EXPECT_EQ(route.once[2]->effect, Effect::gain_counter);
}

TEST_F(CatalogueTest, QuestionsAboutACard) {
  const auto with = [](const char* ability) {
    return unit((std::string(R"({"abilities":[)") + ability + "]}").c_str());
  };
  // The answer comes from the abilities; words in the rules text, as on the next card, do not
  // count.
  EXPECT_TRUE(with(R"({"trigger":"on_nightfall","effect":"gain_counter"})")->reads_moon);
  EXPECT_FALSE(unit(R"({"rules_text":"at_night"})")->reads_moon);
  // The parts of a composed ability are searched as well.
  EXPECT_TRUE(with(R"({"trigger":"on_attack","effect":"composed","effects":[{"effect":"hire"}]})")->hires);
  EXPECT_TRUE(with(R"({"trigger":"on_edge","effect":"composed","effects":[]})")->has_passive);
  EXPECT_EQ(with(R"({"trigger":"on_edge","effect":"buff_attack","amount":2})")->edge_attack, 2);
  // Drawing at once requires a spell without a target. The same ability on the sample spell, which
  // keeps its own target, does not qualify.
  EXPECT_TRUE(
      spell(R"({"target":"none","abilities":[{"trigger":"on_cast","effect":"draw_cards","amount":2}]})")->draws_now);
  EXPECT_FALSE(spell(R"({"abilities":[{"trigger":"on_cast","effect":"draw_cards","amount":2}]})")->draws_now);
  EXPECT_TRUE(spell(R"({"target":"enemy_unit_or_base"})")->aims_at_base);

  // The trigger alone does not decide: on the edge a bonus to attack is standing, but granting
  // stealth is not.
  EXPECT_TRUE(CardDB::is_standing(Trigger::on_edge, *intern_ability({{"effect", "buff_attack"}})));
  EXPECT_FALSE(
      CardDB::is_standing(Trigger::on_edge, *intern_ability({{"effect", "grant_keyword"}, {"keyword", "stealth"}})));
  const CardRef brief = intern_card(module_card(R"({"duration":"this_turn"})"));
  EXPECT_TRUE(CardDB::scope_matches(ModuleScope::temporary, brief));
  EXPECT_FALSE(CardDB::scope_matches(ModuleScope::permanent, brief));
  // The empty card fits no scope, not even the one that takes both kinds.
  EXPECT_FALSE(CardDB::scope_matches(ModuleScope::both, no_card()));
}

// Essence

TEST_F(CatalogueTest, ColoursThatACardUsesAndShows) {
  const auto set = [](std::initializer_list<EssenceKind> kinds) {
    ColorSet colors;
    for (EssenceKind kind : kinds) colors.add(kind);
    return colors;
  };
  using K = EssenceKind;
  CardSets::override_ = {"resonance"};  // green, red and yellow
  const CardRef any =
      unit(R"({"abilities":[{"trigger":"on_attack","effect":"gain_essence","essence":"any","amount":1}]})");
  // Gaining any essence counts as the colours of the released sets, here three. It names no colour
  // of its own, so none is shown.
  EXPECT_EQ(CardDB::essence_mask({any}), set({K::green, K::red, K::yellow}));
  EXPECT_TRUE(CardDB::essence_shown_colors(any).empty());

  const CardRef nest = unit(R"({"essence_cost":{"red":1,"yellow_or_green":2,"any":1},"abilities":[{"trigger":"on_death",
      "effect":"summon","token":{"name":"T","abilities":[{"effect":"gain_essence","essence":"blue"}]}}]})");
  // The mask looks into mixed costs and into the token that the death summons, and together they
  // cover every colour. Only red, which the cost names alone, is shown.
  EXPECT_EQ(CardDB::essence_mask({nest}), ColorSet::all());
  EXPECT_EQ(CardDB::essence_shown_colors(nest), set({K::red}));
  // One entry for each point that leaves a choice: two for yellow_or_green and one for any, while
  // the red point is fixed. Here any offers blue too, although the released sets do not bring it.
  EXPECT_EQ(CardDB::flexible_points(nest->essence_cost),
            (std::vector<CardDB::ColorChoice>{
                {K::yellow, K::green}, {K::yellow, K::green}, {K::green, K::red, K::yellow, K::blue}}));

  const CardRef gear =
      intern_card(parse_json(R"({"name":"G","abilities":[{"effect":"gain_essence","essence":"red"}]})"));
  // The card itself uses no essence. The red comes from the equipment, which is looked up by the
  // card's name, Scout.
  EXPECT_EQ(CardDB::essence_mask({unit()}, {{"Scout", gear}}), set({K::red}));
  // A mixed key needs exactly two different colours: one alone, any, the same one twice and three
  // are all turned down.
  for (const char* key : {"green", "any", "red_or_red", "red_or_blue_or_green"})
    EXPECT_FALSE(hybrid_colors(key)) << key;
}

// Files

TEST_F(CatalogueTest, AChangedFileIsReadAgain) {
  const std::string path = user_path("cards.json");
  const auto save = [&](const Json& cards) { ASSERT_TRUE(write_file(path, write_json(cards))); };
  save({unit_card(R"({"cost":null})"), unit_card(R"({"cost":7})")});
  // This is a reference to the list itself, so the old list has to outlive the next reading for
  // the checks below to hold.
  const Cards& before = CardDB::load_cards(path);
  ASSERT_EQ(before.size(), 2u);
  // A cost of null is read as 0.
  EXPECT_EQ(before[0]->cost, 0);
  EXPECT_EQ(CardDB::find_card(path, "Scout")->cost, 7);  // the later one of a name
  // While the file stays the same, the same list is handed out, not a new one with equal content.
  EXPECT_EQ(&CardDB::load_cards(path), &before);
  save({unit_card(R"({"cost":7})"), unit_card(R"({"cost":8})"), spell_card()});
  EXPECT_EQ(CardDB::load_cards(path).size(), 3u);
  EXPECT_EQ(before.size(), 2u);  // lists that were handed out stay valid

  // card_named searches the usual catalogue, which has no Scout, until the override points it to
  // this file. There the later of the two wins again, with a cost of 8.
  EXPECT_TRUE(CardDB::card_named("Scout")->empty());
  CardDB::catalog_override = path;
  EXPECT_EQ(CardDB::card_named("Scout")->cost, 8);
  EXPECT_EQ(CardDB::load_cards().size(), 3u);
  // The override has to be cleared, or Pyromancer would be looked up in the small file.
  CardDB::catalog_override.clear();
  EXPECT_FALSE(CardDB::card_named("Pyromancer")->empty());
  EXPECT_TRUE(CardDB::load_cards(user_path("missing.json")).empty());
}

TEST_F(CatalogueTest, ModulesWithAProblemAreLeftOut) {
  const std::string path = user_path("modules.json");
  ASSERT_TRUE(
      write_file(path, R"([{"name":"A","kind":"equipment","description":"a","keywords":["taunt"],"deploy_cost":1.0},
      {"name":"B","kind":"equipment"},{"name":"A","kind":"equipment","description":"b","incompatible_keywords":["stealth"]}])"));
  const Cards& modules = CardDB::load_equipment(path);
  // B has no description and is dropped. Both modules called A stay in the list, but by name the
  // later one is found.
  ASSERT_EQ(modules.size(), 2u);
  EXPECT_EQ(CardDB::equipment_by_name(modules)["A"], modules[1]);
  // Two ways not to fit: the unit already has the keyword that the module brings, or it has one
  // that the module excludes.
  EXPECT_FALSE(CardDB::equipment_fits(unit(R"({"keywords":["taunt"]})"), modules[0]));
  EXPECT_FALSE(CardDB::equipment_fits(unit(R"({"keywords":["stealth"]})"), modules[1]));
  EXPECT_TRUE(CardDB::equipment_fits(unit(), modules[0]));
  EXPECT_TRUE(CardDB::equipment_named("")->empty());
}

TEST_F(CatalogueTest, Decks) {
  const Cards cards = {unit(), spell(), intern_card(module_card())};
  // Two copies of the unit and of the spell, but a single one of the module.
  EXPECT_EQ(CardDB::build_deck(cards), (Cards{cards[0], cards[0], cards[1], cards[1], cards[2]}));
  // Unknown names are skipped without leaving a gap, and a repeated name gives another copy.
  EXPECT_EQ(CardDB::deck_from_names(cards, {"Bolt", "Nobody", "Bolt"}), (Cards{cards[1], cards[1]}));
}

// Sets and renames

TEST_F(CatalogueTest, ReleasedSets) {
  const auto released = [](const char* chosen) {
    set_environment(CardSets::ENVIRONMENT, chosen);
    return CardSets::released_ids();
  };
  using Ids = std::vector<std::string>;
  EXPECT_EQ(released("core,tides"), (Ids{"core", "tides"}));
  EXPECT_TRUE(CardSets::shows("hire"));
  EXPECT_EQ(CardSets::colors().list(), std::vector{EssenceKind::blue});
  // The list is split at commas and nothing is trimmed, so " tides" with its space is an id that
  // no set has, and hire is hidden again.
  EXPECT_EQ(released("core, tides"), (Ids{"core", " tides"}));
  EXPECT_FALSE(CardSets::shows("hire"));
  EXPECT_TRUE(CardSets::shows("stun"));
  EXPECT_EQ(released("all").size(), CardSets::all().size());
  // The sets bring four locations together. The variable for locations reduces that to none, but a
  // list passed by the caller is answered as it stands, whatever the variable says.
  EXPECT_EQ(CardSets::brought("locations").size(), 4u);
  set_environment(CardSets::LOCATIONS_ENVIRONMENT, "core");
  EXPECT_TRUE(CardSets::brought("locations").empty());
  EXPECT_EQ(CardSets::brought("locations", {"nightfall"}).size(), 2u);
}

TEST_F(CatalogueTest, TheCoreSetAloneIsPlayable) {
  set_environment(CardSets::ENVIRONMENT, "core");
  EXPECT_FALSE(contains(CardSets::factions(), Faction::corsairs));
  // With core alone the answer is all colours, not none, although no card in the pool below uses
  // one.
  EXPECT_EQ(CardSets::colors(), ColorSet::all());
  const Cards pool = CardSets::pool(CardDB::load_cards());
  std::map<CardType, int> types;
  for (CardRef card : pool) {
    ++types[card->type];
    // Essence, charges, the moon and hiring come with other sets, so a core card that needs one of
    // them would be in the wrong set.
    EXPECT_TRUE(card->essence_colors.empty() && !card->has_charges && !card->reads_moon && !card->hires) << card->name;
  }
  EXPECT_GE(CardDB::build_deck(pool).size(), 100u);
  EXPECT_TRUE(types[CardType::unit] > 25 && types[CardType::spell] > 5 && types[CardType::tactical_module] > 0);
}

TEST_F(CatalogueTest, RenamedCardsKeepTheirPlace) {
  CardRenames::use({{"Old", "New"}});
  // Entries that are not text, such as the 3, are passed through unchanged.
  EXPECT_EQ(CardRenames::names(parse_json(R"(["Old","Other",3])")), parse_json(R"(["New","Other",3])"));
  // When both names are present, the value under the new name wins and the old one is dropped: 1
  // stays and 2 goes. Only without such a clash does the old value move over.
  EXPECT_EQ(CardRenames::keys({{"New", 1}, {"Old", 2}, {"x", 3}}), Json({{"New", 1}, {"x", 3}}));
  EXPECT_EQ(CardRenames::keys({{"Old", 2}}), Json({{"New", 2}}));
}

// Filters

TEST_F(CatalogueTest, FiltersOfTheCollection) {
  CardFilters filters;
  const CardRef strong = unit(R"({"attack":20,"keywords":["taunt"],"siege":1,"counters":{"charge":2}})");
  EXPECT_TRUE(filters.matches(strong) && filters.matches(spell()) && filters.active_count() == 0);
  // A card of an unknown set is hidden even when no filter is chosen.
  EXPECT_FALSE(filters.matches(unit(R"({"set":"unheard_of"})")));
  // The highest step means that value or more, so an attack of 20 passes. Spells have no attack
  // and fail any such filter.
  filters.attack = CardFilters::STAT_MAX;
  EXPECT_TRUE(filters.matches(strong) && !filters.matches(unit()) && !filters.matches(spell()));
  // Siege is a number on the card but is chosen like a keyword.
  filters.keywords = {"siege", "taunt"};
  filters.mechanics = {"charge"};
  filters.ownership = CardFilters::Ownership::locked;  // ignored without an item
  EXPECT_TRUE(filters.matches(strong));
  // With an item given, ownership does count, and Scout is not locked here.
  EXPECT_FALSE(filters.matches(strong, "card:Scout"));
  // Each chosen word counts: one for attack, two keywords, one mechanic and one for ownership make
  // 5.
  EXPECT_EQ(filters.active_count(), 5);
  filters.clear();
  // A card needs all the chosen keywords; taunt alone is not enough.
  filters.keywords = {"taunt", "reborn"};
  EXPECT_FALSE(filters.matches(strong));

  const CardRef reviver = spell(R"({"abilities":[{"trigger":"on_cast","effect":"revive"}]})");
  // Reviving has no entry of its own and is found under summon.
  EXPECT_EQ(CardFilters::mechanics_of(reviver), CardFilters::Ids{"summon"});
  CardSets::override_ = {"core"};
  const std::vector<std::string> offered = CardFilters::all_mechanics();
  for (const char* hidden : {"essence_gain", "essence_cost", "charge", "discharge", "evolution"})
    EXPECT_FALSE(contains(offered, hidden)) << hidden;
  // The mechanics keep a fixed order instead of an alphabetical one, and hiding some must not
  // disturb its two ends.
  EXPECT_EQ(offered.front(), "shield");
  EXPECT_EQ(offered.back(), "on_attack");
}

}  // namespace
}  // namespace qm
