/*
 * Holds the characters and reprisals, and turns a player's loadout into the cards and lives of a
 * game. The catalogue is loaded from the data file at first use, unless a host has supplied one;
 * both ways go through prepare(), which makes cards of the records. Loadouts can be judged with
 * loadout_problem(), repaired with fixed_loadout() or turned into playable cards with resolve().
 * These share one rule: there is a reprisal for each life but the last, and a single choice serves
 * for all of them. The last part checks the data for its authors and works on the JSON passed to
 * it, not on the held catalogue.
 */
#include "core/catalogue/characters.h"

#include <algorithm>
#include <set>

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/checks.h"
#include "core/catalogue/objectives.h"
#include "core/i18n.h"

namespace qm {

namespace {

struct CharacterList {
  std::vector<Character> characters;
  std::vector<CardRef> reprisals;
};
struct Source {
  std::optional<CharacterList> catalog;
  std::vector<CardRef> cards;  // a host's cards to give; empty: the game's own
};
// After a reset the catalogue is unset and the host's cards are gone, so the next use reads the
// data file again.
Source& source() {
  static Source* held = [] {
    on_reset([] { source() = {}; });
    return new Source;
  }();
  return *held;
}

// Records shown as cards get the fields that every card has.
CardRef as_card(Json record, const char* type) {
  const std::pair<const char*, Json> usual[] = {{"type", type},
                                                {"cost", 0},
                                                {"attack", 0},
                                                {"health", 0},
                                                {"keywords", Json::array()},
                                                {"abilities", Json::array()},
                                                {"target", "none"},
                                                {"integrated_module", ""}};
  // Only missing fields are filled in; a value the record already has, its type included, is kept.
  for (const auto& [key, value] : usual)
    if (!record.contains(key)) record[key] = value;
  return intern_card(record);
}

// Brings the lives into shape before the card is made, so that the card's record and
// Character::lives hold the same numbers.
Character read_character(Json record) {
  Json lives = get_list(record, "lives");
  if (lives.empty()) lives = std::vector<int>(DEFAULT_LIVES, MAX_LIFE);  // a seat without lives could not lose
  Character character;
  for (Json& life : lives) {
    // Anything that is not a number becomes 0, and a fraction is cut off. The entry itself is
    // changed too, since the list goes back into the record below.
    life = life.is_number() ? life.get<int>() : 0;
    character.lives.push_back(life);
  }
  record["lives"] = std::move(lives);
  character.card = as_card(std::move(record), "character");
  character.id = character.card->id;
  character.name = character.card->name;
  character.faction = character.card->faction;
  return character;
}

// Entries that are not objects are skipped. Reprisals pass through the normal card clean-up first,
// while characters only get the usual fields.
CharacterList prepare(const Json& raw) {
  CharacterList catalog;
  for (const Json& record : get_list(raw, "characters"))
    if (record.is_object()) catalog.characters.push_back(read_character(record));
  for (const Json& record : get_list(raw, "reprisals"))
    if (record.is_object()) catalog.reprisals.push_back(as_card(CardDB::normalize_card(record), "reprisal"));
  return catalog;
}

const CharacterList& catalog() {
  std::optional<CharacterList>& held = source().catalog;
  if (!held) {
    const Json raw = load_json(data_path(Characters::PATH));
    if (!raw.is_object()) QM_ERROR("Characters data must be a JSON object: " + std::string(Characters::PATH));
    held = prepare(raw);
  }
  return *held;
}

// Takes the ids as they are written, without looking them up; resolve() deals with unknown ones.
Loadout read_loadout(const Json& record) {
  Loadout loadout = {get_text(record, "character"), {}};
  for (const Json& id : get_list(record, "reprisals")) loadout.reprisals.push_back(checks::as_text(id));
  return loadout;
}

// The number of lives that can be lost with another one left: three lives give 2, one life gives
// 0. The lower bound of 1 keeps an empty list from giving -1. An unknown character counts with the
// default lives.
int losable_lives(std::string_view character) {
  return std::max(1, static_cast<int>(Characters::lives_of(character).size())) - 1;
}

}  // namespace

Json Loadout::record() const { return {{"character", character}, {"reprisals", reprisals}}; }

// The catalogue

const std::vector<Character>& Characters::characters() { return catalog().characters; }
const std::vector<CardRef>& Characters::reprisal_cards() { return catalog().reprisals; }

// The pointer leads into the held catalogue, so it must not be kept across use_catalog() or a
// reset.
const Character* Characters::character(std::string_view id) {
  for (const Character& character : characters())
    if (character.id == id) return &character;
  return nullptr;
}

// An unknown id gives the empty card rather than a null, so callers test it with empty().
CardRef Characters::reprisal(std::string_view id) {
  for (CardRef card : reprisal_cards())
    if (card->id == id) return card;
  return no_card();
}

CardRef Characters::card(std::string_view id) {
  const Character* found = character(id);
  return found ? found->card : no_card();
}

// Makes a version of the reprisal that carries the full record of each card it gives, under "def",
// so the name need not be looked up again later. The work is done on a copy, and the catalogue's
// own card stays as it was.
CardRef Characters::playable(std::string_view id) {
  const CardRef card = reprisal(id);
  if (card->empty()) return card;
  Json record = *card->raw;
  for (Json& ability : record["abilities"]) {
    // Skips abilities without effects; the non-const access in the loop below would otherwise add
    // an "effects" field to them.
    if (!get_list(ability, "effects").size()) continue;
    for (Json& part : ability["effects"])
      if (get_text(part, "effect") == "give_card") part["def"] = *given_card(get_text(part, "card"))->raw;
  }
  return intern_card(record);
}

// A host's cards replace the other sources completely: once there are any, a name missing from
// them gives the empty card. Without them the card database is searched first, then the
// objectives' rewards.
CardRef Characters::given_card(std::string_view name) {
  const std::vector<CardRef>& own = source().cards;
  const auto first_of = [&](const std::vector<CardRef>& cards) {
    const auto found = std::find_if(cards.begin(), cards.end(), [&](CardRef card) { return card->name == name; });
    return found == cards.end() ? no_card() : *found;
  };
  if (!own.empty()) return first_of(own);
  const CardRef card = first_of(CardDB::load_cards());
  return card->empty() ? Objectives::reward_card(name) : card;
}

// Prefers the default id, then the first character in the data; empty when there are no
// characters.
std::string Characters::default_character() {
  if (character(DEFAULT_ID)) return std::string(DEFAULT_ID);
  return characters().empty() ? "" : characters().front().id;
}

std::string Characters::default_reprisal() {
  if (!reprisal(DEFAULT_ID)->empty()) return std::string(DEFAULT_ID);
  return reprisal_cards().empty() ? "" : reprisal_cards().front()->id;
}

// An unknown id gets the default lives, so callers always have a list to count.
std::vector<int> Characters::lives_of(std::string_view id) {
  const Character* found = character(id);
  return found ? found->lives : std::vector<int>(DEFAULT_LIVES, MAX_LIFE);
}

// Clears everything first, so nothing of an earlier host stays. With an empty raw the catalogue
// remains unset and the data file is read at the next use, while the given cards still apply.
void Characters::use_catalog(const Json& raw, const Json& cards) {
  source() = {};
  if (!raw.empty()) source().catalog = prepare(raw);
  for (const Json& card : cards)
    if (card.is_object()) source().cards.push_back(intern_card(CardDB::normalize_card(card)));
}

// Texts

std::string Characters::lives_text(const std::vector<int>& lives) {
  std::vector<std::string> texts;
  for (int life : lives) texts.push_back(std::to_string(life));
  return join(texts, " / ");
}

std::string Characters::lives_count_text(int count) {
  return count == 1 ? tr("character.one_life") : tr("character.n_lives", count);
}

// An unknown character or reprisal is left out, though the lives are shown in any case. Reprisals
// with the same shown name are listed once.
std::string Characters::summary(const Loadout& loadout) {
  std::vector<std::string> pieces, names;
  if (const Character* chosen = character(loadout.character)) pieces.push_back(I18n::card_name(chosen->name));
  pieces.push_back(lives_text(lives_of(loadout.character)));
  for (const std::string& id : loadout.reprisals) {
    if (reprisal(id)->empty()) continue;
    const std::string name = I18n::card_name(reprisal(id)->name);
    if (!contains(names, name)) names.push_back(name);
  }
  if (!names.empty()) pieces.push_back(join(names, ", "));
  return join(pieces, " · ");
}

// Loadouts

Loadout Characters::default_loadout() { return fixed_loadout(Json::object()); }

// Returns the first problem as a text for the player, or an empty text when the loadout is fine.
// The character comes first because the allowed number of reprisals depends on its lives.
std::string Characters::loadout_problem(const Json& loadout) {
  const std::string id = get_text(loadout, "character");
  // An empty id passes only when the catalogue has no characters to choose from.
  if (!character(id) && !(id.empty() && characters().empty())) return tr("deck.unknown_character_s", id);
  const Json* chosen = find(loadout, "reprisals");
  if (chosen && !chosen->is_array()) return tr("deck.reprisals_not_a_list");
  const Json& reprisals = get_list(loadout, "reprisals");
  for (const Json& entry : reprisals)
    if (!entry.is_string() || reprisal(entry.get<std::string>())->empty())
      return tr("deck.unknown_reprisal_s", checks::as_text(entry));
  const int count = static_cast<int>(reprisals.size()), losable = losable_lives(id);
  if (losable == 0) return count == 0 ? "" : tr("deck.single_life_takes_no_reprisal");
  if (count == 0) return reprisal_cards().empty() ? "" : tr("deck.needs_a_reprisal");
  // Either one reprisal for all losable lives or one for each. Four lives have 3 losable ones, so
  // 1 or 3 reprisals pass and 2 do not.
  return count == 1 || count == losable ? "" : tr("deck.reprisals_one_or_n", losable);
}

// Repairs a loadout where loadout_problem() would only report it: an unknown character gives way
// to the default one, and unknown reprisals are dropped.
Loadout Characters::fixed_loadout(const Json& loadout) {
  Loadout fixed = {get_text(loadout, "character"), {}};
  if (!character(fixed.character)) fixed.character = default_character();
  for (const Json& entry : get_list(loadout, "reprisals"))
    if (entry.is_string() && !reprisal(entry.get<std::string>())->empty()) fixed.reprisals.push_back(entry);

  std::vector<std::string>& kept = fixed.reprisals;
  const size_t losable = static_cast<size_t>(losable_lives(fixed.character));
  // The default goes in before the cut below, so a character with a single life still ends with no
  // reprisals.
  if (kept.empty() && !default_reprisal().empty()) kept.push_back(default_reprisal());
  if (kept.size() > losable) kept.resize(losable);
  // Fills up by repeating the last choice: with four lives, a and b become a, b, b. A single
  // reprisal is left alone, as it already stands for every life.
  if (kept.size() > 1) kept.resize(losable, kept.back());
  return fixed;
}

// Gives one playable reprisal for each life but the last. When fewer are chosen, the last one is
// repeated: a alone with three lives becomes a, a.
ResolvedLoadout Characters::resolve(const Loadout& loadout) {
  ResolvedLoadout resolved = {loadout.character, lives_of(loadout.character), {}};
  const std::vector<std::string>& chosen = loadout.reprisals;
  for (size_t life = 0; !chosen.empty() && life + 1 < resolved.lives.size(); ++life) {
    const CardRef card = playable(chosen[std::min(life, chosen.size() - 1)]);
    // One unknown reprisal leaves the whole loadout without any, so the list is either complete or
    // empty.
    if (card->empty()) return {loadout.character, resolved.lives, {}};
    resolved.reprisals.push_back(card);
  }
  // An unknown character is cleared, but the default lives that lives_of() gave for it stay.
  if (!character(loadout.character)) resolved.character.clear();
  return resolved;
}

ResolvedLoadout Characters::resolve(const Json& loadout) { return resolve(read_loadout(loadout)); }

// For authors of the data

namespace {

using namespace checks;
using Names = std::set<std::string>;

constexpr std::array<std::string_view, 7> CHARACTER_KEYS = {"id",         "name",       "faction",  "lives",
                                                            "rules_text", "icon_color", "icon_text"};
constexpr std::array<std::string_view, 7> REPRISAL_KEYS = {"id",         "name",       "faction",  "abilities",
                                                           "rules_text", "icon_color", "icon_text"};

// Stops at a wrong number of lives; the health of each is looked at only when the count is right.
void check_lives(Problems& problems, const std::string& label, const Json& character) {
  const Json& lives = get_list(character, "lives");
  if (lives.empty() || lives.size() > Characters::MAX_LIVES)
    return tell(problems, "%s: needs 1..%d lives", label, Characters::MAX_LIVES);
  if (!std::all_of(lives.begin(), lives.end(),
                   [](const Json& life) { return in_range(life, 1, Characters::MAX_LIFE_HP); }))
    tell(problems, "%s: every life needs a health of 1..%d", label, Characters::MAX_LIFE_HP);
}

// Stops when the trigger or the form is wrong, since the checks after it assume a composed ability
// on a lost life. Fields that do not belong are each reported without stopping.
void check_reprisal_ability(Problems& problems, const std::string& label, const Json& ability, const Names& givable) {
  if (trigger_of(ability) != Trigger::on_life_lost || !is_composed(ability))
    return tell(problems, "%s: its abilities are composed ones on '%s'", label, text_of(Trigger::on_life_lost));
  for (const auto& [key, value] : ability.items())
    if (key != "trigger" && key != "effect" && key != "effects")
      tell(problems, "%s: a reprisal's ability takes no '%s'", label, key);
  if (!is_filled_list(find(ability, "effects"))) return tell(problems, "%s: needs a non-empty 'effects' array", label);
  int index = 0;
  for (const Json& part : get_list(ability, "effects")) {
    // Effects are numbered from 0 in the messages, so "effect 0" is the first in the list.
    const std::string where = fill("%s: effect %d", {label, index++});
    add(problems, part_problems(where, part, {Place::Kind::ability, Trigger::on_life_lost, true}));
    const std::string card = as_text(part, "card");
    // A card to give is named, not given by id, and it has to be among the game's cards.
    if (effect_of(part) == Effect::give_card && !givable.count(card))
      tell(problems, "%s: the game has no card called '%s' to give", where, card);
  }
}

// ids covers one list, while names is shared by the cards, characters and reprisals. Both grow
// with each entry: insert() tells a repeat by returning false in second, so the later entry is the
// one reported.
void check_entry(Problems& problems, const std::string& kind, const Json& entry, Names& ids, Names& names,
                 const Names& givable) {
  const bool is_character = kind == "character";
  const std::string id = as_text(entry, "id"), name = as_text(entry, "name");
  const std::string label = kind + " '" + as_text(entry, "id", "?") + "'";
  if (id.empty() || !ids.insert(id).second) tell(problems, "%s: missing or repeated id", label);
  if (name.empty() || !names.insert(name).second) tell(problems, "%s: missing name, or one another card has", label);
  if (is_blank(find(entry, "rules_text"))) tell(problems, "%s: needs a rules text", label);
  for (const auto& [key, value] : entry.items())
    if (!contains(is_character ? CHARACTER_KEYS : REPRISAL_KEYS, key))
      tell(problems, "%s: unknown field '%s'", label, key);
  // Characters are done after their lives; the rest concerns the abilities of reprisals.
  if (is_character) return check_lives(problems, label, entry);
  if (!is_filled_list(find(entry, "abilities"))) tell(problems, "%s: a reprisal needs at least one ability", label);
  for (const Json& ability : get_list(entry, "abilities")) check_reprisal_ability(problems, label, ability, givable);
}

}  // namespace

// Returns every problem found rather than the first. Only when one of the two lists is missing
// does it stop at once, as there is nothing to go through.
std::vector<std::string> Characters::catalog_problems(const Json& catalog, const Json& cards) {
  const Json *characters = find(catalog, "characters"), *reprisals = find(catalog, "reprisals");
  if (!characters || !characters->is_array() || !reprisals || !reprisals->is_array())
    return {"characters: the file must be an object with a 'characters' and a 'reprisals' list"};
  Problems problems;
  Names names;
  for (const Json& card : cards) names.insert(as_text(card, "name"));
  // Copied before the entries add their own names, so a reprisal can give one of the cards but not
  // a character or another reprisal.
  const Names givable = names;
  // ids starts empty for each list, so a character and a reprisal may share an id.
  for (const auto& [list, kind] : {std::pair("characters", "character"), std::pair("reprisals", "reprisal")}) {
    Names ids;
    for (const Json& entry : get_list(catalog, list)) {
      if (entry.is_object())
        check_entry(problems, kind, entry, ids, names, givable);
      else
        tell(problems, "%s: an entry is not an object", list);
    }
  }
  // Reprisals are needed only if some character has a life to lose before its last one; with
  // single-life characters alone, an empty reprisal list passes.
  const bool loses_lives = std::any_of(characters->begin(), characters->end(),
                                       [](const Json& character) { return get_list(character, "lives").size() > 1; });
  if (characters->empty())
    tell(problems, "characters: the game needs at least one character: every deck has one");
  else if (reprisals->empty() && loses_lives)
    tell(problems, "characters: a character with more than one life needs at least one reprisal for its decks to pick");
  return problems;
}

}  // namespace qm
