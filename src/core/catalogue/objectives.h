// Side objectives of a match: three goals drawn from the match's seed, each with a prize card for the seat that meets
// it first. This is their catalogue; the match itself counts and decides.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "core/catalogue/card_def.h"

namespace qm {

// What a match counts for each seat.
QM_WORDS(Metric, damage_total, kills_total, damage_turn, kills_turn, mana_spent, spells_cast, spell_kills, units_played,
         cards_drawn, zones_full, board_full, rival_life_lost)
inline constexpr size_t METRIC_COUNT = Vocabulary<Metric>::TEXTS.size();

class Metrics {
 public:
  int& operator[](Metric metric) { return _values[static_cast<size_t>(metric)]; }
  int operator[](Metric metric) const { return _values[static_cast<size_t>(metric)]; }
  bool operator==(const Metrics&) const = default;

 private:
  std::array<int, METRIC_COUNT> _values{};
};

struct ObjectiveDef {
  std::string id, name, group;
  std::string category;
  std::string metric_text;
  Metric metric = Metric::damage_total;
  bool known_metric = false;  // without one the value stays 0
  int target = 1;
};

enum class ObjectiveState : uint8_t { open, won, cancelled };
struct OpenObjective {
  std::string id;
  std::string reward;  // name of the prize card
  ObjectiveState state = ObjectiveState::open;
  int winner = -1;
  std::array<int, 2> seen{};  // progress already reported for each seat
};
std::string_view text_of(ObjectiveState state);
Json reward_record(const std::string& card);  // {"kind": "card", "card": name}

class Objectives {
 public:
  static constexpr std::string_view PATH = "data/objectives.json";
  static constexpr int COUNT = 3;

  static const std::vector<ObjectiveDef>& definitions();
  static const ObjectiveDef* definition(std::string_view id);  // null when there is none
  static const std::vector<CardRef>& reward_cards();
  static CardRef reward_card(std::string_view name);  // the empty card when there is none
  static void use_catalog(const Json& raw);           // a host's own data; an empty record goes back to the file

  // Draws the objectives of a match. Leaves out those that ask for more lives than `takeable` or for more full
  // locations than `locations`; below 0 there is no such limit.
  static std::vector<OpenObjective> generate(uint64_t seed, int takeable = -1, int locations = -1);
  static int value_of(const Metrics& metrics, const ObjectiveDef& definition);
  static bool is_met(const Metrics& metrics, const ObjectiveDef& definition);

  // For authors of the data
  static std::vector<std::string> catalog_problems(const Json& catalog);
};

}  // namespace qm
