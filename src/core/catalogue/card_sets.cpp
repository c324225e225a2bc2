/*
 * Answers which expansion sets are released and what they bring. A host's override decides first,
 * then the environment variable, then the "released" flags in the sets file. The file's content
 * and the resulting id list are kept in one cache, and the list is worked out again when the
 * environment value changes. Card pools, mechanics, colors and factions are all derived from that
 * list, so they follow such a change.
 */
#include "core/catalogue/card_sets.h"

#include <algorithm>
#include <array>
#include <utility>

#include "base/files.h"
#include "base/json.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/catalogue/rule_tables.h"

namespace qm {

std::optional<std::vector<std::string>> CardSets::override_;

namespace {

// The mechanic that a filter or a glossary entry is about. The entry is shown once a released set brings it.
constexpr std::array<std::pair<std::string_view, std::string_view>, 27> NEEDS = {{
    {"convert_essence", "essence"},
    {"steal_essence", "essence"},
    {"essence_price", "essence"},
    {"essence_gain", "essence"},
    {"essence_convert", "essence"},
    {"essence_steal", "essence"},
    {"essence_cost", "essence"},
    {"charge", "charges"},
    {"discharge", "charges"},
    {"evolution", "evolution"},
    {"prey", "prey"},
    {"terror", "terror"},
    {"moon", "moon_cycle"},
    {"at_night", "moon_cycle"},
    {"siege", "siege"},
    {"formation", "formation"},
    {"flanked_by_allies", "formation"},
    {"mutate", "mutate"},
    {"tide", "tide"},
    {"mana_left", "tide"},
    {"open_rift", "rifts"},
    {"rifts", "rifts"},
    {"contract", "contract"},
    {"plunder", "plunder"},
    {"hire", "mercenary_pool"},
    {"mercenary_pool", "mercenary_pool"},
    {"hybrid_costs", "hybrid_costs"},
}};

struct Cache {
  Json sets = Json::array();
  bool released_known = false;
  std::string released_for;  // value of ENVIRONMENT that the list below is for
  std::vector<std::string> released;
};
// The reset hook also drops the host's override, so the next question is answered from the
// environment and the file.
Cache& cache() {
  static Cache* held = [] {
    on_reset([] {
      CardSets::override_.reset();
      cache() = {};
    });
    return new Cache;
  }();
  return *held;
}

// An empty choice gives core plus the sets flagged as released; "all" gives every set in the file,
// flagged or not. Listed ids are taken without checking them against the file, and core is not
// added to them: is_released() and pool() accept core by themselves.
std::vector<std::string> find_released(const std::string& chosen) {
  std::vector<std::string> ids;
  if (!chosen.empty() && chosen != "all") return split(chosen, ",", false);
  if (chosen.empty()) ids.emplace_back(CardSets::CORE);
  for (const Json& set : CardSets::all()) {
    const std::string id = get_text(set, "id");
    if (chosen == "all" || (get_bool(set, "released") && id != CardSets::CORE)) ids.push_back(id);
  }
  return ids;
}

}  // namespace

// Sets

const Json& CardSets::all() {
  Json& sets = cache().sets;
  // An empty list counts as not loaded, so the file is read again on the next call. Data that is
  // not an array becomes an empty list, which the callers can loop over.
  if (sets.empty()) {
    sets = load_json(data_path(PATH));
    if (!sets.is_array()) sets = Json::array();
  }
  return sets;
}

// The reference points into the override or the cache, so its content can change with a new
// override, a reset or a changed environment value. Copy the list to keep it.
const std::vector<std::string>& CardSets::released_ids() {
  if (override_) return *override_;
  Cache& held = cache();
  std::string chosen = environment(ENVIRONMENT);
  if (!held.released_known || held.released_for != chosen) {
    // Has to run before released_known is set, because the default and "all" choices load the sets
    // on the way.
    held.released = find_released(chosen);
    held.released_for = std::move(chosen);
    held.released_known = !held.sets.empty();  // a missing file is looked for again
  }
  return held.released;
}

bool CardSets::is_released(std::string_view id) { return id == CORE || contains(released_ids(), id); }

bool CardSets::card_released(CardRef card) { return is_released(card->set); }

std::vector<CardRef> CardSets::pool(const std::vector<CardRef>& catalog) {
  // Fetched once before the loop, which spares an environment lookup for each card.
  const std::vector<std::string>& released = released_ids();
  std::vector<CardRef> cards;
  for (CardRef card : catalog)
    if (card->set == CORE || contains(released, card->set)) cards.push_back(card);
  return cards;
}

// What they bring

std::vector<std::string> CardSets::brought(std::string_view key) {
  // The value "core" in this variable switches off the locations that sets bring, unless a host
  // has fixed the sets.
  if (key == "locations" && !override_ && environment(LOCATIONS_ENVIRONMENT) == CORE) return {};
  return brought(key, released_ids());
}

// Values come in the order of the sets file, not of ids. A value that two sets bring appears
// twice.
std::vector<std::string> CardSets::brought(std::string_view key, const std::vector<std::string>& ids) {
  std::vector<std::string> values;
  for (const Json& set : all()) {
    if (!contains(ids, get_text(set, "id"))) continue;
    for (const Json& value : get_list(set, key))
      if (value.is_string()) values.push_back(value);
  }
  return values;
}

// A mechanic may be listed under any of these three keys, so a caller need not know which one
// holds it.
bool CardSets::has_mechanic(std::string_view mechanic) {
  for (const char* key : {"mechanics", "systems", "essences"})
    if (contains(brought(key), mechanic)) return true;
  return false;
}

ColorSet CardSets::colors() {
  ColorSet colors;
  for (const std::string& essence : brought("essences")) colors.add(word_of(essence, EssenceKind::none));
  return colors.empty() ? ColorSet::all() : colors;
}

// Holds back a faction only if an expansion names it and no released set brings it. Factions that
// no expansion names are offered in any case. The result keeps the order of CARD_FACTIONS.
std::vector<Faction> CardSets::factions() {
  std::vector<std::string> expansions;
  for (const Json& set : all())
    if (!get_bool(set, "base"))
      for (const Json& faction : get_list(set, "factions"))
        if (faction.is_string()) expansions.push_back(faction);
  const std::vector<std::string> released = brought("factions");
  std::vector<Faction> offered;
  for (Faction faction : CARD_FACTIONS)
    if (!contains(expansions, text_of(faction)) || contains(released, text_of(faction))) offered.push_back(faction);
  return offered;
}

// An id without a row in NEEDS is always shown. "essence_gain" has one, so it waits until a
// released set lists "essence".
bool CardSets::shows(std::string_view id) {
  const auto row = std::find_if(NEEDS.begin(), NEEDS.end(), [&](const auto& need) { return need.first == id; });
  return row == NEEDS.end() || has_mechanic(row->second);
}

}  // namespace qm
