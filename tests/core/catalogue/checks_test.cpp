// The problems reported to authors of card data. Every case is a sound record with one thing changed, and the exact
// texts for it.
#include "core/catalogue/checks.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/support.h"

namespace qm {
namespace {

using Texts = std::vector<std::string>;

// The changes are JSON text laid over a sound record, and the problems are all that the check must
// then report, in this order. An empty list means that the change is accepted, so such rows guard
// against checks that refuse too much.
struct Case {
  const char* changes;
  Texts problems;
};

// Spelled as the messages print it, with this order and spacing, so a reordering there has to be
// followed here.
const std::string COLORS = R"(["green", "red", "yellow", "blue"])";

// A card with one ability, whose problems all open with "'NAME': ability 0".
std::string with_ability(const char* ability) { return std::string(R"({"abilities":[)") + ability + "]}"; }

// The first row changes nothing and so proves that the base unit is sound; without it, problems in
// later rows could come from the base. One change may draw several texts: the type 'hero' is
// unknown, and as it is not a unit, the record may not have a family either.
TEST_F(CatalogueTest, FieldsOfACard) {
  // Limits are tried from both sides. A cost of 10.0 passes as a whole number and 10.5 does not; a
  // contract of 1 passes and 10 is over the limit of 9. A null counts as a missing field. In the
  // essence cost, red_or_blue and green_or_blue are valid keys, but a cost may hold one such pair,
  // and red_or_red is not a pair at all.
  const Case cases[] = {
      {"{}", {}},
      {R"({"cost":10.0,"siege":9,"contract":1,"structure":false,"set":"tides"})", {}},
      {R"({"rules_text":null,"colour":1,"name":" "})",
       {"'Scout': missing field 'rules_text'", "'Scout': unknown field 'colour'",
        "'Scout': field 'name' must be a non-empty string"}},
      {R"({"integrated_module":1,"icon_color":"#12345g","art":"art/cards/a b.png"})",
       {"'Scout': field 'integrated_module' must be a string", "'Scout': field 'icon_color' must be a #RRGGBB colour",
        "'Scout': field 'art' must be a art/cards/<file>.jpg|png|webp path"}},
      {R"({"art":"art/cards/Scout-2_b.webp"})", {}},
      {R"({"type":"hero"})",
       {"'Scout': unknown type 'hero' (known: unit, spell, tactical_module)", "'Scout': only units have a family"}},
      {R"({"faction":"rome"})",
       {"'Scout': unknown faction 'rome' (known: empire, forge, wild, veil, primordials, corsairs)"}},
      {R"({"structure":true,"siege":1,"keywords":["piercing","taunt"]})",
       {"'Scout': a structure never attacks: its attack must be 0",
        "'Scout': a structure never attacks: it cannot have piercing",
        "'Scout': a structure never attacks: it cannot have Siege"}},
      {R"({"set":"core"})",
       {"'Scout': field 'set' names the expansion that first printed the card (left out for the Core set)"}},
      {R"({"contract":10,"siege":1.5,"cost":10.5,"health":0})",
       {"'Scout': only units have a Contract, of 1..9 turns",
        "'Scout': field 'siege' must be a whole number from 0 to 9",
        "'Scout': field 'cost' must be a whole number 0..10, got 10.5",
        "'Scout': a unit needs a health of at least 1"}},
      {R"({"target":"unit","duration":"permanent","keywords":["flying"],"abilities":{}})",
       {"'Scout': field 'target' only belongs to a spell",
        "'Scout': field 'duration' only belongs to a tactical module", "'Scout': unknown keyword 'flying'",
        "'Scout': field 'abilities' must be an array"}},
      {R"({"counters":{"charge":0},"essence_cost":{"red_or_blue":1,"green_or_blue":1,"red_or_red":1}})",
       {"'Scout': counter 'charge' must be known (charge, evolution) with a value of 1..99",
        "'Scout': essence_cost 'red_or_red' must be one of " + COLORS + " or any, with a value of 1..99",
        "'Scout': essence_cost may hold one two-colour part"}},
  };
  for (const Case& c : cases)
    EXPECT_EQ(CardDB::schema_problems(unit_card(c.changes), "'Scout'"), c.problems) << c.changes;

  // The nulls leave the icon fields out. The third argument marks the record as a token, which may
  // lack both; the same record checked as a card is refused twice.
  const Json token = unit_card(R"({"icon_color":null,"icon_text":null})");
  EXPECT_TRUE(CardDB::schema_problems(token, "token", true).empty());
  EXPECT_EQ(CardDB::schema_problems(token, "card").size(), 2u);
}

// A trigger that is unknown, or that does not suit the effect, gives the one text of its row,
// although those rows leave out the amount too. Once effect and trigger fit, faults add up, as
// with the price and the amount of 100 in the second row.
TEST_F(CatalogueTest, AbilitiesOfAUnit) {
  // Faults of the ability itself open with this, but a summoned token is named in its place:
  // 'Scout' token 'Egg'. An Egg with only a name lacks six fields, and the icons are not among
  // them, since a token may do without.
  const std::string at = "'Scout': ability 0";
  // Each effect has its own range: 100 is over poison's 0..99, and 4 is over gain_counter's 1..3.
  // Conditions depend on what they are attached to: in_edge_slot on on_install is accepted for a
  // gain_counter of charge, while a shield there gets two texts, one for the trigger and one for
  // the condition. A min_kills of 2.0 passes and 0 does not, and at_night must be true itself, so
  // 1 is refused.
  const Case cases[] = {
      {R"({"trigger":"on_attack","effect":"poison","amount":2,"condition":{"min_kills":2.0}})", {}},
      {R"({"trigger":"on_attack","effect":"poison","amount":100,"price":{"red":1}})",
       {at + ": unknown parameter 'price'", at + " (poison): parameter 'amount' must be a whole number 0..99"}},
      {R"({"trigger":"on_attack"})", {at + " needs trigger and effect"}},
      {R"({"trigger":"on_life_lost","effect":"composed"})",
       {at + ": only a reprisal card acts on a lost life (on_life_lost)"}},
      {R"({"trigger":"on_sneeze","effect":"poison"})", {at + ": unknown trigger 'on_sneeze'"}},
      {R"({"trigger":"on_turn_end","effect":"poison"})",
       {at + ": effect 'poison' is not allowed on trigger 'on_turn_end'"}},
      {R"({"trigger":"on_turn_end","effect":"ritual","amount":1,"mode":"once"})",
       {at + " (ritual): missing parameter 'cap'"}},
      {R"({"trigger":"on_take_damage","effect":"return_damage","amount":1,"mode":"once"})",
       {at + ": mode 'once' needs a trigger that fires once per event, not 'on_take_damage'"}},
      {R"({"trigger":"on_death","effect":"summon","token":{"name":"Egg"}})",
       {"'Scout' token 'Egg': missing field 'cost'", "'Scout' token 'Egg': missing field 'faction'",
        "'Scout' token 'Egg': missing field 'type'", "'Scout' token 'Egg': missing field 'attack'",
        "'Scout' token 'Egg': missing field 'health'", "'Scout' token 'Egg': missing field 'rules_text'"}},
      // conditions
      {R"({"trigger":"on_deploy","effect":"shield","amount":1,"condition":{"killed_unit":true}})",
       {at + ": a unit that is only now deployed has not killed or survived anything yet: killed_unit never holds on "
             "on_deploy"}},
      {R"({"trigger":"on_attack","effect":"poison","amount":1,"condition":{"min_kills":0,"at_night":1,"rain":true}})",
       {at + ": condition min_kills must be a number of at least 1", at + ": condition at_night must be true",
        at + ": unknown condition 'rain'"}},
      {R"({"trigger":"on_install","effect":"gain_counter","counter":"charge","amount":1,"condition":{"in_edge_slot":true}})",
       {}},
      {R"({"trigger":"on_install","effect":"shield","amount":1,"condition":{"in_edge_slot":true}})",
       {at + ": trigger 'on_install' cannot carry a condition",
        at + ": condition in_edge_slot belongs to a charge or essence source"}},
      // charges and limits
      {R"({"trigger":"on_attack","effect":"gain_counter","counter":"luck","amount":4,"limit":{"mode":"once","count":2}})",
       {at + " (gain_counter): unknown counter 'luck' (known: charge, evolution)",
        at + " (gain_counter): only a 'times' limit has a count",
        at + " (gain_counter): parameter 'amount' must be a whole number 1..3"}},
      {R"({"trigger":"on_counter_full","effect":"discharge","counter":"charge","threshold":2,
           "limit":{"mode":"unlimited","period":"turn"},"effects":[{"effect":"gain_counter"},{"effect":"poison","amount":1}]})",
       {at + R"( (discharge): limit period must be one of ["turn"] on a limited mode)",
        at + " (discharge): on_counter_full fires at the card's counter value; it takes no threshold",
        at + ": discharge effect 0: a discharge cannot gain charges: it would feed itself and loop"}},
      {R"({"trigger":"on_counter_threshold","effect":"discharge","counter":"charge","effects":[]})",
       {at + " (discharge): on_counter_threshold needs a threshold of 1..99",
        at + " (discharge): a discharge needs a non-empty 'effects' array"}},
      // essence
      {R"({"trigger":"on_attack","effect":"gain_essence","essence":"pink","amount":1,"price":{"red":1},"mode":"once"})",
       {at + " (gain_essence): spending essence never generates it, so a generator takes no price",
        at + " (gain_essence): parameter 'essence' must be one of " + COLORS + " or any, not 'pink'",
        at + " (gain_essence): essence uses 'limit', not 'mode' or 'scope'"}},
  };
  for (const Case& c : cases) {
    // Kept in a variable, so that the pointer from c_str() stays valid while unit_card reads it.
    // The row's text becomes the card's one ability, hence index 0 in the expected texts.
    const std::string changes = with_ability(c.changes);
    EXPECT_EQ(CardDB::schema_problems(unit_card(changes.c_str()), "'Scout'"), c.problems) << c.changes;
  }
}

TEST_F(CatalogueTest, PartsOfAComposedAbility) {
  // A part is judged together with its trigger: on on_attack, hire is refused for its target
  // alone, while on passive it is refused as an event. A range of 0..0 leaves destroy no amount to
  // choose. Converting any to any passes, although red to red does not.
  struct {
    // The problem brings its own space or colon, because some texts name the effect in brackets
    // after the index and others go straight on. An empty one means that the part is accepted.
    const char *trigger, *part, *problem;  // the problem after "'Scout': ability 0: effect 0"
  } const cases[] = {
      {"on_attack", R"({"effect":"poison","amount":1,"target":"attacked_unit"})", ""},
      {"on_attack", R"({"effect":"poison","amount":1})",
       " (poison): a composed ability names the target of each effect"},
      {"on_attack", R"({"effect":"give_card"})", ": only a reprisal card can use 'give_card' (trigger on_life_lost)"},
      {"on_attack", R"({"effect":"edge_bonus"})", ": a composed ability cannot use effect 'edge_bonus'"},
      {"on_attack", R"({"effect":"convert_essence","amount":1,"from":"red","to":"red"})",
       " (convert_essence): turning red into itself changes nothing"},
      {"on_attack", R"({"effect":"convert_essence","amount":1,"from":"any","to":"any"})", ""},
      {"on_attack", R"({"effect":"destroy","amount":1,"target":"opposing_unit"})",
       " (destroy): parameter 'amount' must be a whole number 0..0"},
      {"on_attack", R"({"effect":"mutate","target":"self"})",
       " (mutate): mutate, and only it, takes a 'card' (the name of the form)"},
      {"on_attack", R"({"effect":"hire","target":"self"})", " (hire): 'hire' takes no target"},
      {"passive", R"({"effect":"hire"})",
       " (hire): a passive is a standing state while the unit is in play: 'hire' is an event and needs a trigger"},
      {"passive", R"({"effect":"grant_keyword","keyword":"barrier","target":"self"})",
       " (grant_keyword): barrier is used up, so a standing one would never end: give it with an event"},
      {"on_deploy", R"({"effect":"banner","amount":1,"target":"self"})",
       " (banner): a banner is a standing bonus: only a passive or an edge holds it (use buff_stat for an event)"},
      {"on_edge", R"({"effect":"buff_attack","amount":1,"target":"chosen"})",
       " (buff_attack): a standing bonus reaches units on the board around its holder, not 'chosen'"},
      {"on_death", R"({"effect":"heal","amount":1,"target":"self"})",
       " (heal): the unit is gone when it dies: nothing can act on itself"},
      {"on_death", R"({"effect":"revive","target":"self"})",
       " (revive): revive needs a free slot: same_location_slots (or the chosen empty slot of a spell), not 'self'"},
      {"on_turn_end", R"({"effect":"stun","amount":1,"target":"enemy_base"})",
       " (stun): a base only takes damage or healing: 'stun' means nothing on it"},
      {"on_turn_end", R"({"effect":"stun","amount":1,"target":"attacker"})",
       " (stun): there is no attacker on on_turn_end: only on_take_damage and on_targeted have one"},
      {"on_attack", R"({"effect":"grant_keyword","keyword":"quick_attack","target":"self"})",
       " (grant_keyword): quick attack given for the turn as the unit attacks comes too late: its strike is already "
       "being made"},
  };
  for (const auto& c : cases) {
    // Builds the ability from the two columns: the trigger on_attack and a poison part give a
    // composed ability on on_attack with that part as its only effect, and with_ability then puts
    // it in the card's list. The inner text is a temporary, which lives until with_ability has
    // copied it.
    const std::string changes = with_ability(
        (R"({"effect":"composed","trigger":")" + std::string(c.trigger) + R"(","effects":[)" + c.part + "]}").c_str());
    // A row can state one problem at most. The card after the loop, which draws several, is
    // checked by position instead.
    const Texts wanted = *c.problem ? Texts{std::string("'Scout': ability 0: effect 0") + c.problem} : Texts();
    EXPECT_EQ(CardDB::schema_problems(unit_card(changes.c_str()), "'Scout'"), wanted) << c.trigger << c.part;
  }

  // A target that is no aim ends the check of its part; a price and a limit count one moment.
  const Json card = unit_card(R"({"abilities":[
      {"trigger":"on_attack","effect":"composed","effects":[{"effect":"poison","size":1,"amount":0,"target":"moon"}]},
      {"trigger":"on_take_damage","effect":"composed","price":{"red_or_blue":1},"limit":{"mode":"times"},"effects":[
          {"effect":"reduce_damage","amount":1,"target":"self"},{"effect":"damage","amount":1,"target":"attacker"}]}]})");
  const Texts problems = CardDB::schema_problems(card, "S");
  // Three problems come from ability 0 and four from ability 1. The assertion has to come first,
  // as the lines below read the list by index.
  ASSERT_EQ(problems.size(), 7u);
  EXPECT_EQ(problems[0], "S: ability 0: effect 0: unknown parameter 'size'");
  // An amount in a composed part starts at 1, where the range of a plain poison ability starts at
  // 0.
  EXPECT_EQ(problems[1], "S: ability 0: effect 0 (poison): parameter 'amount' must be a whole number 1..99");
  // The text goes on with a longer list of aims. 89 characters end inside the third name, so a
  // change further along the list does not break the test.
  EXPECT_EQ(problems[2].substr(0, 89),
            R"(S: ability 0: effect 0 (poison): target must be one of ["self", "opposing_unit", "opposin)");
  // A price is stricter than a card's essence_cost: the two-colour key red_or_blue is accepted
  // there and refused here.
  EXPECT_EQ(problems[3],
            "S: ability 1 (composed): price 'red_or_blue' must be one of " + COLORS + " or any, with a value of 1..99");
  EXPECT_EQ(problems[4], "S: ability 1 (composed): a price pays one moment: keep reduce_damage in an ability apart");
  EXPECT_EQ(problems[5], "S: ability 1 (composed): a 'times' limit needs a count of 1..99");
  // The same reduce_damage is refused a second time, because price and limit are checked apart;
  // taking only one of them away leaves the other's text.
  EXPECT_EQ(problems[6], "S: ability 1 (composed): a limit counts one moment: keep reduce_damage in an ability apart");
}

// A spell or module is named without an ability index: the texts open with 'Bolt' or 'Bolt'
// (composed), not with the 'ability 0' of a unit.
TEST_F(CatalogueTest, SpellsAndTacticalModules) {
  // The target of the spell decides which effects fit. The second row keeps the target that
  // spell_card sets, which is not none, so damage_all is refused; the last row sets none, so a
  // part aimed at 'chosen' has nothing to act on. A destroy with target none breaks two rules and
  // gets both texts.
  const Case spells[] = {
      {R"({"target":"none","abilities":[{"trigger":"on_cast","effect":"draw_cards"}]})",
       {"'Bolt': draw_cards needs an amount of at least 1"}},
      {R"({"abilities":[{"trigger":"on_cast","effect":"draw_cards"},{"trigger":"on_cast","effect":"damage_all","amount":1}]})",
       {"'Bolt': draw_cards needs an amount of at least 1",
        "'Bolt': global effect 'damage_all' needs target \"none\""}},
      {R"({"target":"enemy_unit_or_base","abilities":[{"trigger":"on_cast","effect":"poison","amount":1}]})",
       {"'Bolt': a 'enemy_unit_or_base' spell can only use damage, draw_cards, mana_crystal, not 'poison'"}},
      {R"({"target":"none","abilities":[{"trigger":"on_cast","effect":"buff_all_own","stat":"luck","duration":"ever"}]})",
       {"'Bolt': buff_all_own needs an amount of at least 1", "'Bolt': unknown stat 'luck'",
        "'Bolt': unknown duration 'ever'"}},
      {R"({"target":"none","abilities":[{"trigger":"on_cast","effect":"destroy"}]})",
       {"'Bolt': destroy only works on an allied unit (target ally_unit), not 'none'",
        "'Bolt': a spell with no target can only use global effects, not 'destroy'"}},
      {R"({"abilities":[{"trigger":"on_deploy","effect":"composed","effects":[{"effect":"heal","amount":1,"target":"own_base"}]}]})",
       {"'Bolt' (composed): a spell only acts when it is cast: it never reaches on_deploy"}},
      {R"({"abilities":[{"trigger":"on_cast","effect":"composed","effects":[{"effect":"heal","amount":1,"target":"self"}]}]})",
       {"'Bolt' (composed) (heal): a spell stands nowhere on the board: 'self' is relative to a unit"}},
      {R"({"target":"none","abilities":[{"trigger":"on_cast","effect":"composed","limit":{"mode":"once"},
           "effects":[{"effect":"stun","amount":1,"target":"chosen"}]}]})",
       {"'Bolt' (composed): a spell is gone once cast: nothing counts the uses of its limit",
        "'Bolt' (composed) (stun): this spell has no target (spell target 'none'), so there is no chosen one"}},
  };
  for (const Case& c : spells)
    EXPECT_EQ(CardDB::schema_problems(spell_card(c.changes), "'Bolt'"), c.problems) << c.changes;

  // A missing scope is printed as '' in its text. The same remove_module is refused again for its
  // holder, since a module is no unit. The composed ability is refused as a whole, so its heal
  // draws no text of its own.
  const Case modules[] = {
      {R"({"duration":"ever"})", {"'Coil': unknown module duration 'ever'"}},
      {R"({"abilities":[{"trigger":"on_install","effect":"composed","effects":[{"effect":"heal","amount":1,"target":"self"}]}]})",
       {"'Coil' (composed): a tactical module carries no composed ability"}},
      {R"({"abilities":[{"trigger":"on_attack","effect":"remove_module"}]})",
       {"'Coil': remove_module needs a scope of temporary, permanent or both, not ''",
        "'Coil': only a unit can remove a module on 'on_attack'"}},
  };
  for (const Case& c : modules)
    EXPECT_EQ(CardDB::schema_problems(module_card(c.changes), "'Coil'"), c.problems) << c.changes;
}

TEST_F(CatalogueTest, EvolutionsAndGrantedAbilities) {
  const std::string at = "S: evolution 0";
  // A granted on_death ability is accepted when the effect names no target and refused when it
  // goes to ally_in_lane, where five triggers are allowed. The third row lacks a cost and an
  // amount for its counter, and each fault is reported beside the empty name. The keywords in the
  // last text come from EQUIPMENT_KEYWORDS, so one added there needs no change here.
  const Case routes[] = {
      {R"({"id":"a","name":"A","cost":{"red":1},"effects":[
           {"effect":"grant_ability","ability":{"trigger":"on_death","effect":"damage_opposing","amount":1}}]})",
       {}},
      {R"({"id":"a","name":"A","cost":{"red":1},"effects":[{"effect":"grant_ability","target":"ally_in_lane",
           "ability":{"trigger":"on_death","effect":"damage_opposing","amount":1}}]})",
       {at +
        R"( effect 0 (grant_ability): a granted ability needs one of the triggers ["on_attack", "on_take_damage", "on_turn_start", "on_turn_end", "passive"], not 'on_death')"}},
      {R"({"id":"a","name":"","effects":[{"effect":"gain_counter","counter":"charge"},{"effect":"regeneration","amount":0}]})",
       {at + ": field 'name' must be a non-empty string", at + ": field 'essence_cost' must be a non-empty object",
        at + " effect 0 (gain_counter): it takes a known counter (charge, evolution) and an amount of 1..99",
        at + " effect 1 (regeneration): parameter 'amount' must be a whole number 1..99"}},
      {R"({"id":"a","name":"A","cost":{"red":1},"effects":[{"effect":"buff_attack","amount":1,"duration":"turn"},
           {"effect":"gain_essence","essence":"red","amount":1},{"effect":"grant_keyword"}]})",
       {at + " effect 0 (buff_attack): what an evolution gives its own unit is permanent, not for the turn",
        at + " effect 1 (gain_essence): gain_essence cannot come from buying an evolution: spending essence never "
             "generates it",
        at + " effect 2 (grant_keyword): grant_keyword, and only it, takes a 'keyword' of " +
            checks::listed(EQUIPMENT_KEYWORDS)}},
  };
  for (const Case& c : routes) {
    const std::string changes = std::string(R"({"evolutions":[)") + c.changes + "]}";
    EXPECT_EQ(CardDB::schema_problems(unit_card(changes.c_str()), "S"), c.problems) << c.changes;
  }
}

TEST_F(CatalogueTest, WholeFiles) {
  // A file that cannot be opened is reported in the list like any other problem.
  EXPECT_EQ(CardDB::file_problems("nowhere.json"), Texts{"cannot open nowhere.json"});
  const std::string path = user_path("cards.json");
  ASSERT_TRUE(write_file(path, "[1,\n2"));
  // The path is followed by 28 characters, from " is not valid JSON" to the colon and space after
  // the line number. The reason that comes next is left unchecked.
  EXPECT_EQ(CardDB::file_problems(path).front().substr(0, path.size() + 28), path + " is not valid JSON (line 2: ");
  EXPECT_EQ(CardDB::catalog_problems(Json::object()), Texts{"the catalogue must be a JSON array"});

  // Makes a unit that summons an Egg when it dies. The attack is the one thing in which the Eggs
  // can differ, so it decides whether two of them are the same token.
  const auto hatcher = [](const char* name, int attack) {
    Json card = unit_card();
    card["name"] = name;
    Json egg = unit_card(R"({"name":"Egg","icon_color":null,"icon_text":null})");
    egg["attack"] = attack;
    card["abilities"] = {{{"trigger", "on_death"}, {"effect", "summon"}, {"token", egg}}};
    return card;
  };
  // Hen and Duck summon the same Egg with attack 0, which is allowed. Goose's Egg has attack 1, so
  // one name would stand for two tokens. The plain card Egg clashes with the token, the second Hen
  // with the first, and 7 is entry 5 because entries count from 0.
  const Json cards = {hatcher("Hen", 0),
                      hatcher("Duck", 0),
                      hatcher("Goose", 1),
                      unit_card(R"({"name":"Egg"})"),
                      unit_card(R"({"name":"Hen"})"),
                      7};
  EXPECT_EQ(CardDB::catalog_problems(cards),
            (Texts{"'Goose': token name 'Egg' repeats another card", "'Egg': duplicate name", "'Hen': duplicate name",
                   "entry 5 is not an object"}));
}

TEST_F(CatalogueTest, EquipmentModules) {
  // The first Boots is sound, and its -3 shows that the lower bound of deploy_cost is allowed. The
  // second fails in six ways. The third has no name, so its texts call it entry 2, counted from 0;
  // its abilities are judged one by one, so a bad one does not hide the next.
  const Json modules = parse_json(R"([
      {"name":"Boots","kind":"equipment","description":"Old.","deploy_cost":-3},
      {"name":"Boots","kind":"hat","deploy_cost":2.5,"keywords":["flying"],"incompatible_keywords":1},
      {"kind":"equipment","description":"?","abilities":[{"trigger":"on_cast","effect":"damage"},
          {"trigger":"on_attack","effect":"poison","price":{"red":1},"mode":"twice"},{"effect":"shield"}]}])");
  EXPECT_EQ(CardDB::equipment_problems(modules),
            (Texts{"'Boots': duplicate name", "'Boots': kind must be \"equipment\"", "'Boots': missing description",
                   "'Boots': deploy_cost must be a whole number from -3 to 3", "'Boots': unknown keyword 'flying'",
                   "'Boots': incompatible_keywords must be an array", "entry 2 has no name",
                   "entry 2: effect 'damage' is not allowed on trigger 'on_cast'", "entry 2: 'poison' takes no price",
                   "entry 2: unknown mode 'twice'", "entry 2: an ability needs trigger and effect"}));
}

}  // namespace
}  // namespace qm
