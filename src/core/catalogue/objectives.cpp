/*
 * Loads the catalogue of side objectives and prize cards, draws a match's objectives from it and
 * compares counted metrics with their targets. The accessors go through objective_list(), which
 * reads the data file on first use and keeps the result until a reset or use_catalog() replaces
 * it. References and pointers into the catalogue end with that replacement, while a drawn
 * objective holds its own id and prize name. catalog_problems() works on the raw JSON instead and
 * leaves the held catalogue alone.
 */
#include "core/catalogue/objectives.h"

#include <algorithm>
#include <optional>
#include <set>

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/platform.h"
#include "base/random.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/checks.h"

namespace qm {

namespace {

struct ObjectiveList {
  std::vector<ObjectiveDef> definitions;
  std::vector<CardRef> rewards;
};
// The optional is allocated once and not deleted, so it stays usable during program exit. The
// callback calls held() itself and must therefore run only after this first call has returned,
// since re-entering a static's initialiser is undefined behaviour.
std::optional<ObjectiveList>& held() {
  static auto* catalog = [] {
    on_reset([] { held().reset(); });
    return new std::optional<ObjectiveList>;
  }();
  return *catalog;
}

std::string_view category_of(Metric metric) {
  switch (metric) {
    case Metric::damage_total:
    case Metric::kills_total:
    case Metric::damage_turn:
    case Metric::kills_turn:
    case Metric::rival_life_lost: return "combat";
    case Metric::mana_spent: return "resources";
    case Metric::spells_cast:
    case Metric::spell_kills: return "spells";
    case Metric::units_played:
    case Metric::zones_full:
    case Metric::board_full: return "deployment";
    case Metric::cards_drawn: break;
  }
  return "special";
}

// Metric has no `none`, so the value one past the last word stands for an unknown one. It must not
// index Metrics, whose array ends just before it.
constexpr auto UNKNOWN_METRIC = static_cast<Metric>(METRIC_COUNT);

ObjectiveDef read_definition(const Json& record) {
  ObjectiveDef definition;
  definition.id = get_text(record, "id");
  definition.name = get_text(record, "name");
  definition.group = get_text(record, "group");
  definition.metric_text = get_text(record, "metric");
  const Metric metric = known_word(definition.metric_text, UNKNOWN_METRIC);
  definition.known_metric = metric != UNKNOWN_METRIC;
  // An unknown metric leaves the default damage_total in place, so readers must test known_metric
  // before they use the field.
  if (definition.known_metric) definition.metric = metric;
  definition.category = definition.known_metric ? category_of(metric) : "special";
  definition.target = static_cast<int>(get_int(record, "target"));
  return definition;
}

ObjectiveList prepare_objective(const Json& raw) {
  ObjectiveList catalog;
  for (const Json& record : get_list(raw, "objectives"))
    if (record.is_object()) catalog.definitions.push_back(read_definition(record));
  for (const Json& record : get_list(raw, "reward_cards"))
    if (record.is_object()) catalog.rewards.push_back(intern_card(CardDB::normalize_card(record)));
  return catalog;
}

// A file that cannot be read is tried again on the next request.
const ObjectiveList& objective_list() {
  static const ObjectiveList nothing;
  if (held()) return *held();
  const Json raw = load_json(data_path(Objectives::PATH));
  if (!raw.is_object()) {
    QM_ERROR("Objectives data must be a JSON object: " + std::string(Objectives::PATH));
    return nothing;
  }
  held() = prepare_objective(raw);
  return *held();
}

}  // namespace

// The texts follow the order of the enumerators; a new state needs its text at the same place, or
// the index runs past the array.
std::string_view text_of(ObjectiveState state) {
  constexpr std::string_view TEXTS[] = {"open", "won", "cancelled"};
  return TEXTS[static_cast<size_t>(state)];
}

Json reward_record(const std::string& card) { return {{"kind", "card"}, {"card", card}}; }

const std::vector<ObjectiveDef>& Objectives::definitions() { return objective_list().definitions; }

const ObjectiveDef* Objectives::definition(std::string_view id) {
  for (const ObjectiveDef& definition : definitions())
    if (definition.id == id) return &definition;
  return nullptr;
}

const std::vector<CardRef>& Objectives::reward_cards() { return objective_list().rewards; }

CardRef Objectives::reward_card(std::string_view name) {
  for (CardRef card : reward_cards())
    if (card->name == name) return card;
  return no_card();
}

// Clearing first is what makes an empty record work: nothing is held afterwards, so the next
// request loads the file.
void Objectives::use_catalog(const Json& raw) {
  held().reset();
  if (!raw.empty()) held() = prepare_objective(raw);
}

// The draw depends on the seed, both limits and the order of the catalogue. An added, dropped or
// reordered rng call changes what a given seed yields. The result is shorter than COUNT when the
// pool runs out, and empty without prize cards.
std::vector<OpenObjective> Objectives::generate(uint64_t seed, int takeable, int locations) {
  Rng rng(stable_hash(static_cast<int64_t>(seed), "objectives"));
  const std::vector<CardRef>& prizes = reward_cards();
  std::vector<const ObjectiveDef*> pool;
  // With takeable = 1, a rival_life_lost goal of 2 is left out and one of 1 stays; goals on other
  // metrics pass.
  const auto within = [](const ObjectiveDef& definition, Metric metric, int most) {
    return most < 0 || !definition.known_metric || definition.metric != metric || definition.target <= most;
  };
  for (const ObjectiveDef& definition : definitions())
    if (within(definition, Metric::rival_life_lost, takeable) && within(definition, Metric::zones_full, locations))
      pool.push_back(&definition);
  std::vector<OpenObjective> drawn;
  std::set<std::string_view> groups;
  while (drawn.size() < COUNT && !pool.empty() && !prizes.empty()) {
    const auto at = pool.begin() + rng.range(0, static_cast<int>(pool.size()) - 1);
    const ObjectiveDef& definition = **at;
    pool.erase(at);
    // A second goal of a group already drawn is dropped for good and uses up no prize roll. Goals
    // without a group never exclude each other.
    if (!definition.group.empty() && !groups.insert(definition.group).second) continue;
    // Prizes stay in the list, so two objectives of a match can offer the same card.
    const CardRef prize = prizes[static_cast<size_t>(rng.range(0, static_cast<int>(prizes.size()) - 1))];
    drawn.push_back({definition.id, prize->name});
  }
  return drawn;
}

int Objectives::value_of(const Metrics& metrics, const ObjectiveDef& definition) {
  return definition.known_metric ? metrics[definition.metric] : 0;
}

// An unknown metric counts as 0, which a target of at least 1 keeps from being met.
bool Objectives::is_met(const Metrics& metrics, const ObjectiveDef& definition) {
  return value_of(metrics, definition) >= definition.target;
}

std::vector<std::string> Objectives::catalog_problems(const Json& catalog) {
  using namespace checks;
  Problems problems;
  // Objectives and prize cards share `names`, so a prize card may not carry an objective's name
  // either.
  std::set<std::string> ids, names;
  for (const Json& definition : get_list(catalog, "objectives")) {
    const std::string id = as_text(definition, "id"), name = as_text(definition, "name");
    const std::string metric = as_text(definition, "metric");
    if (id.empty() || !ids.insert(id).second) tell(problems, "objective '%s': missing or repeated id", id);
    if (name.empty() || !names.insert(name).second) tell(problems, "objective '%s': missing or repeated name", id);
    if (known_word(metric, UNKNOWN_METRIC) == UNKNOWN_METRIC)
      tell(problems, "objective '%s': unknown metric '%s'", id, metric);
    if (get_int(definition, "target") < 1) tell(problems, "objective '%s': target must be at least 1", id);
  }
  for (const Json& card : get_list(catalog, "reward_cards")) {
    const std::string label = "prize card '" + as_text(card, "name", "?") + "'";
    if (!names.insert(as_text(card, "name")).second) tell(problems, "%s: its name is another card's", label);
    if (as_text(card, "type") != "spell") tell(problems, "%s: a prize card plays as a spell", label);
    add(problems, schema_problems(card, label, false));
  }
  if (!get_list(catalog, "objectives").empty() && get_list(catalog, "reward_cards").empty())
    tell(problems, "objectives: they need at least one prize card to give");
  return problems;
}

}  // namespace qm
