// Whole files, cards, tokens and abilities.
#include <algorithm>
#include <map>
#include <set>

#include "base/files.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/checks.h"

namespace qm::checks {

namespace {

// The order matters: for a token, schema_problems asks for the first TOKEN_REQUIRED entries, which
// end with rules_text. A new field that tokens need too goes before icon_color, and TOKEN_REQUIRED
// goes up with it; a field for cards alone goes after rules_text.
constexpr std::array<std::string_view, 9> CARD_REQUIRED = {"name",   "cost",       "faction",    "type",     "attack",
                                                           "health", "rules_text", "icon_color", "icon_text"};
constexpr size_t TOKEN_REQUIRED = 7;  // a token has no icon
// Fields a card or token may have. A new field must be added here, or schema_problems reports it
// as unknown even when another check reads it.
constexpr std::array<std::string_view, 23> CARD_KEYS = {
    "name",     "cost",         "faction",    "family",     "type",      "attack",    "health", "integrated_module",
    "keywords", "abilities",    "rules_text", "icon_color", "icon_text", "art",       "target", "duration",
    "counters", "essence_cost", "evolutions", "siege",      "contract",  "structure", "set"};
// Parameters accepted on an ability of any kind; the three lists below add those of charges,
// composed abilities and generators of essence. Passing this list does not make a parameter right:
// a charge may carry 'mode' as far as the names go, and charge_problems then refuses it with a
// reason.
constexpr std::array<std::string_view, 13> ABILITY_KEYS = {"trigger",  "effect",  "amount", "mode",      "scope",
                                                           "duration", "cap",     "token",  "condition", "stat",
                                                           "keyword",  "ability", "lane"};
constexpr std::array<std::string_view, 5> CHARGE_KEYS = {"counter", "threshold", "effects", "limit", "id"};
constexpr std::array<std::string_view, 2> COMPOSED_KEYS = {"effects", "limit"};
constexpr std::array<std::string_view, 2> ESSENCE_KEYS = {"essence", "limit"};
// The parameter an effect cannot do without. check_parameters uses this for presence alone and
// looks at the values in separate steps.
constexpr std::array<std::pair<Effect, std::string_view>, 6> EFFECT_PARAMS = {{{Effect::summon, "token"},
                                                                               {Effect::ritual, "cap"},
                                                                               {Effect::plated, "cap"},
                                                                               {Effect::grant_keyword, "keyword"},
                                                                               {Effect::grant_ability, "ability"},
                                                                               {Effect::move_lane, "lane"}}};

// Accepts "#1a2B3c", in either case. The short form "#fff" has 4 characters, not 7, and is
// refused.
bool is_hex_color(const Json& value) {
  if (!value.is_string()) return false;
  // get_ref reads the text without a copy; it needs a string, which the line above makes sure of.
  const std::string& text = value.get_ref<const std::string&>();
  return text.size() == 7 && text[0] == '#' && text.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string::npos;
}

// Takes one plain file name directly in the folder. In "art/cards/fire_imp.png" the folder takes
// 10 characters, the first dot is at 18, "png" is the ending and "fire_imp" the name.
bool is_art_path(const Json& value) {
  constexpr std::string_view FOLDER = "art/cards/";
  const std::string text = value.is_string() ? value.get<std::string>() : "";
  // The first dot decides, so "a.b.png" has the ending "b.png" and is refused.
  const size_t dot = text.find('.');
  // The folder has no dot of its own, so once the text starts with it, a dot at position
  // FOLDER.size() means an empty file name.
  if (!starts_with(text, FOLDER) || dot == std::string::npos || dot == FOLDER.size()) return false;
  const std::string_view ending = std::string_view(text).substr(dot + 1);
  if (ending != "jpg" && ending != "png" && ending != "webp") return false;
  return std::all_of(
      text.begin() + FOLDER.size(), text.begin() + static_cast<std::ptrdiff_t>(dot), [](unsigned char c) {
        // Slashes are not in the set, so a path into a subfolder is refused. The ranges are
        // written out, which keeps the result independent of the locale.
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
      });
}

// Puts the token behind the label of its card, so a token inside a token reads as a chain of names
// from the outside in.
std::string token_label(const std::string& label, const Json& token) {
  return label + " token '" + as_text(token, "name", "?") + "'";
}

// The groups of fields of a card, in the order in which their problems are reported.

void check_texts(Problems& problems, const Json& card, const std::string& label) {
  // Fields that are left out are passed over here: schema_problems reports missing ones by
  // CARD_REQUIRED, and a token may lack icon_text.
  for (const char* key : {"name", "rules_text", "icon_text"})
    if (has(card, key) && is_blank(find(card, key)))
      tell(problems, "%s: field '%s' must be a non-empty string", label, key);
  if (const Json* module = find(card, "integrated_module"); module && !module->is_string())
    tell(problems, "%s: field 'integrated_module' must be a string", label);
  if (const Json* color = find(card, "icon_color"); color && !is_hex_color(*color))
    tell(problems, "%s: field 'icon_color' must be a #RRGGBB colour", label);
  if (const Json* art = find(card, "art"); art && !is_art_path(*art))
    tell(problems, "%s: field 'art' must be a art/cards/<file>.jpg|png|webp path", label);
}

// The type is passed in already read, so an unknown word arrives as a value outside CARD_TYPES.
// The original text is read again from the card for the message.
void check_kind(Problems& problems, const Json& card, const std::string& label, CardType type) {
  if (has(card, "type") && !contains(CARD_TYPES, type))
    tell(problems, "%s: unknown type '%s' (known: %s)", label, as_text(card, "type"), joined(CARD_TYPES));
  const Faction faction = word<Faction>(card, "faction");
  // The neutral faction is accepted by a test of its own and does not depend on being listed in
  // CARD_FACTIONS.
  if (has(card, "faction") && !contains(CARD_FACTIONS, faction) && faction != NEUTRAL_FACTION)
    tell(problems, "%s: unknown faction '%s' (known: %s)", label, as_text(card, "faction"), joined(CARD_FACTIONS));
  if (type == CardType::unit) {
    // This is the good case for a unit; what follows builds the message for a missing or unknown
    // family.
    if (word<Family>(card, "family") != Family::none) return;
    std::vector<Family> families;
    // Starts at 1 to leave the first entry, which stands for no family, out of the families
    // offered.
    for (size_t i = 1; i < Vocabulary<Family>::TEXTS.size(); ++i) families.push_back(static_cast<Family>(i));
    tell(problems, "%s: a unit needs a known family, not '%s' (known: %s)", label, as_text(card, "family"),
         joined(families));
  } else if (has(card, "family")) {
    tell(problems, "%s: only units have a family", label);
  }
}

// A structure cannot attack, so whatever would serve an attack is refused: attack, certain
// keywords and Siege.
void check_structure(Problems& problems, const Json& card, const std::string& label, CardType type) {
  const Json* structure = find(card, "structure");
  if (!structure) return;
  if (!structure->is_boolean()) return tell(problems, "%s: field 'structure' must be true or false", label);
  // An explicit false means the same as leaving the field out.
  if (!structure->get<bool>()) return;
  if (type != CardType::unit) tell(problems, "%s: only a unit card can be a structure", label);
  if (get_real(card, "attack") != 0) tell(problems, "%s: a structure never attacks: its attack must be 0", label);
  // Entries that are not strings are skipped here, as check_rules reports them for cards of every
  // type.
  for (const Json& keyword : get_list(card, "keywords"))
    if (keyword.is_string() &&
        contains(STRUCTURE_FORBIDDEN_KEYWORDS, known_word(keyword.get<std::string>(), Keyword::none)))
      tell(problems, "%s: a structure never attacks: it cannot have %s", label, as_text(keyword));
  // A 'siege' of 0 is allowed on a structure, since it gives nothing.
  if (get_real(card, "siege") > 0) tell(problems, "%s: a structure never attacks: it cannot have Siege", label);
}

// Ranges that hold for cards in general come first, then those that depend on the type. One field
// can break both kinds and be reported twice.
void check_numbers(Problems& problems, const Json& card, const std::string& label, CardType type) {
  if (has(card, "contract") && (type != CardType::unit || !in_range(card, "contract", 1, MAX_CONTRACT)))
    tell(problems, "%s: only units have a Contract, of 1..%d turns", label, MAX_CONTRACT);
  if (has(card, "siege") && type != CardType::unit)
    tell(problems, "%s: only units have Siege", label);
  else if (has(card, "siege") && !in_range(card, "siege", 0, SIEGE_MAX))
    tell(problems, "%s: field 'siege' must be a whole number from 0 to %d", label, SIEGE_MAX);
  const std::array<std::pair<const char*, int>, 3> bounds = {
      {{"cost", MAX_COST}, {"attack", MAX_ATTACK}, {"health", MAX_HEALTH}}};
  // Both ends of the range are allowed. A missing field is skipped, having been reported with the
  // required ones.
  for (const auto& [key, most] : bounds)
    if (has(card, key) && !in_range(card, key, 0, most))
      tell(problems, "%s: field '%s' must be a whole number 0..%d, got %s", label, key, most, as_text(card, key));
  const Json* health = find(card, "health");
  // A health of 0 passes the common range 0..MAX_HEALTH and is refused only here, for units.
  // Anything that is not a whole number is left to the message of the loop above, so it gets no
  // second one.
  if (type == CardType::unit && health && is_whole(*health) && get_real(card, "health") < 1)
    tell(problems, "%s: a unit needs a health of at least 1", label);
  // The fields are required on these cards too and must be written as 0, not left out.
  if ((type == CardType::spell || type == CardType::tactical_module) &&
      (get_real(card, "attack") != 0 || get_real(card, "health") != 0))
    tell(problems, "%s: a %s has no attack or health (fields 'attack' and 'health' must be 0)", label, text_of(type));
}

// Refuses fields that belong to another type, then collects the problems of keywords, counters,
// essence and evolutions in that order.
void check_rules(Problems& problems, const Json& card, const std::string& label, CardType type) {
  if (has(card, "target") && type != CardType::spell)
    tell(problems, "%s: field 'target' only belongs to a spell", label);
  if (has(card, "duration") && type != CardType::tactical_module)
    tell(problems, "%s: field 'duration' only belongs to a tactical module", label);
  if (const Json* keywords = find(card, "keywords"); keywords && !keywords->is_array())
    tell(problems, "%s: field 'keywords' must be an array", label);
  // A keyword that is not a string is reported like an unknown one; the type is tested first
  // because get<std::string> throws on other values.
  for (const Json& keyword : get_list(card, "keywords"))
    if (!keyword.is_string() || known_word(keyword.get<std::string>(), Keyword::none) == Keyword::none)
      tell(problems, "%s: unknown keyword '%s'", label, as_text(keyword));
  add(problems, counter_problems(card, label));
  add(problems, essence_card_problems(card, label));
  add(problems, evolution_problems(card, label));
}

// Abilities

bool is_ability_key(const Json& ability, std::string_view key) {
  // Decides whether a parameter name may appear on an ability of this kind. The kinds are told
  // apart by the ability itself, so the same name can be known on one ability and unknown on the
  // next.
  const bool charge = is_charge(ability), composed = is_composed(ability), essence = is_essence(ability);
  // 'price' is accepted on a generator of essence although price_problems refuses it there: that
  // gives the author the reason and not just "unknown parameter". On a plain ability it is
  // unknown.
  if (key == "price") return charge || composed || essence;
  return contains(ABILITY_KEYS, key) || (charge && contains(CHARGE_KEYS, key)) ||
         (composed && contains(COMPOSED_KEYS, key)) || (essence && contains(ESSENCE_KEYS, key));
}

// The caller must have made sure that 'ability' is present, as the result of find is used without
// a test. A wrong effect or trigger ends the check, so the inner ability is examined only where it
// may be granted.
void check_granted(Problems& problems, const std::string& label, const std::string& where, const Json& ability) {
  const Json& granted = *find(ability, "ability");
  if (effect_of(ability) != Effect::grant_ability || !granted.is_object())
    return tell(problems, "%s (%s): parameter 'ability' belongs to grant_ability and must be an object", where,
                as_text(ability, "effect"));
  // The triggers allowed depend on the granted ability, so they are worked out from it and not
  // kept in a fixed list.
  const Words<Trigger> triggers = upgrade_triggers(granted);
  if (!contains(triggers, trigger_of(granted)))
    return tell(problems, "%s: a granted ability needs one of the triggers %s, not '%s'", where, listed(triggers),
                as_text(granted, "trigger"));
  // Goes back into the full check of an ability, so nested grants are followed to their end. The
  // index is 0 because a single ability is granted; the longer label shows the level.
  add(problems, ability_schema_problems(label + " granted ability", 0, granted));
}

// For plain abilities alone: ability_schema_problems returns before this for charges, generators
// and composed abilities, which keep their own rules for amounts.
void check_parameters(Problems& problems, const std::string& label, const std::string& where, const Json& ability) {
  const std::string effect = as_text(ability, "effect");
  // An amount may be left out or be 0, unlike the amount of a source in charge_problems.
  if (has(ability, "amount") && !in_range(ability, "amount", 0, MAX_AMOUNT))
    tell(problems, "%s (%s): parameter 'amount' must be a whole number 0..%d", where, effect, MAX_AMOUNT);
  for (const auto& [needy, key] : EFFECT_PARAMS)
    if (needy == effect_of(ability) && !has(ability, key))
      tell(problems, "%s (%s): missing parameter '%s'", where, effect, key);
  // This refuses a lane on another effect or with an unknown word. The opposite case, move_lane
  // without a lane, is caught by EFFECT_PARAMS above.
  if (has(ability, "lane") &&
      (effect_of(ability) != Effect::move_lane || word<LaneMove>(ability, "lane") == LaneMove::none))
    tell(problems, "%s (%s): parameter 'lane' belongs to move_lane and must be one of %s", where, effect,
         listed(MOVE_LANES));
  // The cap has a lower bound but no upper one here.
  if (const Json* cap = find(ability, "cap"); cap && (!is_whole(*cap) || get_real(ability, "cap") < 1))
    tell(problems, "%s (%s): parameter 'cap' must be a whole number of at least 1", where, effect);
  // A token is checked as a card of its own, with the shorter list of required fields. Its
  // abilities are checked in turn and may hold further tokens, so the recursion goes as deep as
  // the data is nested.
  if (const Json* token = find(ability, "token"); token && !token->is_object())
    tell(problems, "%s (%s): parameter 'token' must be an object", where, effect);
  else if (token)
    add(problems, schema_problems(*token, token_label(label, *token), true));
  if (has(ability, "ability")) check_granted(problems, label, where, ability);
}

}  // namespace

// Checks one ability in stages, from its form to its meaning: an object, known names, trigger and
// effect, whether the two go together, then the rules of its kind. A stage that the later ones
// rely on ends the check when it fails, which keeps one mistake from causing a row of messages.
Problems ability_schema_problems(const std::string& label, int index, const Json& ability) {
  const std::string where = fill("%s: ability %d", {label, index});
  Problems problems;
  if (!ability.is_object()) return {where + " is not an object"};
  // Done before the stages that can end the check, so a misspelt parameter is reported along with
  // them. A misspelt "trigger" gives both the unknown name and the missing one.
  for (const auto& [key, value] : ability.items())
    if (!is_ability_key(ability, key)) tell(problems, "%s: unknown parameter '%s'", where, key);

  // Adds the last problem and returns the whole list, so what was found earlier is kept.
  const auto end_with = [&](std::string problem) {
    problems.push_back(std::move(problem));
    return problems;
  };
  if (!has(ability, "trigger") || !has(ability, "effect")) return end_with(where + " needs trigger and effect");
  const std::string effect = as_text(ability, "effect"), trigger = as_text(ability, "trigger");
  // Stands ahead of the general test of trigger and effect, to give the precise reason.
  if (trigger_of(ability) == Trigger::on_life_lost)
    return end_with(fill("%s: only a reprisal card acts on a lost life (%s)", {where, trigger}));
  // This does not end the check: the ability can still be judged in full with a wrong duration. A
  // missing duration counts as "permanent".
  if (effect_of(ability) == Effect::debuff_health && as_text(ability, "duration", "permanent") != "permanent")
    tell(problems, "%s: debuff_health takes max HP for good: its duration can only be 'permanent', not '%s'", where,
         as_text(ability, "duration"));
  // Must come before the test of the effect, or an unknown trigger would be reported as an effect
  // that is not allowed on it.
  if (trigger_of(ability) == Trigger::none) return end_with(fill("%s: unknown trigger '%s'", {where, trigger}));
  if (effect_of(ability) == Effect::none || !contains(card_effects(trigger_of(ability)), effect_of(ability)))
    return end_with(fill("%s: effect '%s' is not allowed on trigger '%s'", {where, effect, trigger}));

  // Runs before the kinds part ways, so the price of a charge or composed ability is checked here
  // and not in their own functions.
  if (has(ability, "price")) add(problems, price_problems(fill("%s (%s)", {where, effect}), ability));
  // These three kinds have complete checks of their own and return here; what follows is for plain
  // abilities.
  if (is_charge(ability) || is_essence(ability) || is_composed(ability)) {
    add(problems, is_charge(ability)    ? charge_problems(where, ability)
                  : is_essence(ability) ? essence_problems(where, ability)
                                        : composed_problems(where, ability));
    return problems;
  }
  check_parameters(problems, label, where, ability);
  if (has(ability, "mode") || has(ability, "scope")) add(problems, mode_problems(where, ability));
  add(problems, condition_problems(where, ability));
  return problems;
}

// Checks a card or token by itself, group by group. Tokens come here from check_parameters, cards
// from CardDB::catalog_problems. The type is read once and handed to the groups, which must cope
// with an unknown one, since it does not stop the check.
Problems schema_problems(const Json& card, const std::string& label, bool is_token) {
  Problems problems;
  const CardType type = word<CardType>(card, "type");
  // A token stops after rules_text, the 7th entry; a card goes through all 9.
  for (size_t i = 0; i < (is_token ? TOKEN_REQUIRED : CARD_REQUIRED.size()); ++i)
    if (!has(card, CARD_REQUIRED[i])) tell(problems, "%s: missing field '%s'", label, CARD_REQUIRED[i]);
  for (const auto& [key, value] : card.items())
    if (!contains(CARD_KEYS, key)) tell(problems, "%s: unknown field '%s'", label, key);
  check_texts(problems, card, label);
  check_kind(problems, card, label, type);
  check_structure(problems, card, label, type);
  // The Core set is expressed by leaving the field out, so its name is refused along with an empty
  // text. That leaves one way to write it.
  if (const Json* set = find(card, "set"); set && (!set->is_string() || *set == "" || *set == std::string(CORE_SET)))
    tell(problems, "%s: field 'set' names the expansion that first printed the card (left out for the Core set)",
         label);
  check_numbers(problems, card, label, type);
  check_rules(problems, card, label, type);

  // Abilities may be missing, but if present they must be an array. Ending here loses no card
  // rules, as those run only on an empty list of problems.
  if (const Json* abilities = find(card, "abilities"); abilities && !abilities->is_array()) {
    tell(problems, "%s: field 'abilities' must be an array", label);
    return problems;
  }
  int index = 0;
  // Numbers count from 0, and an entry that is not an object still takes one, so they match the
  // positions in the array.
  for (const Json& ability : get_list(card, "abilities"))
    add(problems, ability_schema_problems(label, index++, ability));
  // The rules between a card and its abilities only make sense for a card that is sound by itself.
  if (!is_token && problems.empty()) problems = card_problems(card);
  return problems;
}

// Rules that join a card with its abilities. They come after the schema because they read fields
// on the assumption that these have the right form; a caller that comes in through
// CardDB::card_problems should have checked that first.
Problems card_problems(const Json& card) {
  Problems problems = spell_problems(card);
  add(problems, module_rule_problems(card));
  add(problems, composed_card_problems(card));
  return problems;
}

}  // namespace qm::checks

namespace qm {

using namespace checks;

// Reading, parsing and checking build on one another, so a failure in the first two returns a
// single problem. An empty result means that nothing was found.
std::vector<std::string> CardDB::file_problems(const std::string& path) {
  std::string text;
  if (!read_file(path, text)) return {"cannot open " + path};
  JsonError error;
  const Json parsed = parse_json(text, &error);
  if (!error.empty()) return {fill("%s is not valid JSON (line %d: %s)", {path, error.line, error.message})};
  return catalog_problems(parsed);
}

// Checks the cards one by one and, across them, that names are unique. Cards and tokens share one
// set of names, filled in the order of the array.
std::vector<std::string> CardDB::catalog_problems(const Json& cards) {
  if (!cards.is_array()) return {"the catalogue must be a JSON array"};
  Problems problems;
  std::set<std::string> names;
  std::map<std::string, std::string> tokens;  // canonical text of the first token of each name
  for (size_t i = 0; i < cards.size(); ++i) {
    const Json& card = cards[i];
    if (!card.is_object()) {
      // A broken entry is skipped and the rest still checked, so one run reports the problems of
      // the whole catalogue.
      tell(problems, "entry %d is not an object", i);
      continue;
    }
    const std::string name = as_text(card, "name");
    const std::string label = name.empty() ? fill("entry %d", {i}) : "'" + name + "'";
    // Cards without a name are not duplicates of one another; the schema check reports the missing
    // name.
    if (!names.insert(name).second && !name.empty()) tell(problems, "%s: duplicate name", label);
    // The checks:: prefix is needed to mean the free function, because inside a member the plain
    // name finds CardDB::schema_problems first.
    add(problems, checks::schema_problems(card, label, false));
    // A token may share its name with tokens that are identical to it, never with a card or with another token.
    for (const Json& ability : get_list(card, "abilities")) {
      const Json* token = find(ability, "token");
      if (!token || !token->is_object()) continue;
      const std::string token_name = as_text(*token, "name");
      const std::string content = canonical_json(*token);
      const auto first = tokens.find(token_name);
      // Suppose a first card summons a token "Wolf": the name is new and passes. A second card
      // with an identical "Wolf" finds the same content and passes too, but one with other values
      // is refused. If a card is called "Wolf", the name is in names but not in tokens, which is
      // refused as well.
      if (!token_name.empty() && names.count(token_name) && (first == tokens.end() || first->second != content))
        tell(problems, "%s: token name '%s' repeats another card", label, token_name);
      // Kept among the names of cards too, so a later card with the name of this token is reported
      // as a duplicate.
      names.insert(token_name);
      // emplace leaves an existing entry alone, so later tokens are compared with the first of
      // that name and not with the latest.
      tokens.emplace(token_name, content);
    }
  }
  return problems;
}

std::vector<std::string> CardDB::schema_problems(const Json& card, const std::string& label, bool token) {
  // Without checks:: this would call itself without end, as the member hides the free function of
  // the same name. The same goes for the two below.
  return checks::schema_problems(card, label, token);
}
std::vector<std::string> CardDB::card_problems(const Json& card) { return checks::card_problems(card); }
std::vector<std::string> CardDB::equipment_problems(const Json& modules) { return checks::equipment_problems(modules); }

}  // namespace qm
