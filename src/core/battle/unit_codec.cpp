#include "core/battle/unit_codec.h"

#include <algorithm>
#include <map>
#include <memory>

#include "core/battle/event.h"
#include "core/battle/order.h"

namespace qm {

namespace {

// Numbers and flags

template <auto Field>
bool same(const BattleUnit& a, const BattleUnit& b) {
  return a.*Field == b.*Field;
}

template <int BattleUnit::*Field>
constexpr UnitField number(std::string_view name) {
  return {name, [](const BattleUnit& unit) { return Json(unit.*Field); },
          [](BattleUnit& unit, const Json& value) {
            if (is_whole(value)) unit.*Field = small_number(value);
          },
          same<Field>};
}

template <bool BattleUnit::*Field>
constexpr UnitField flag(std::string_view name) {
  return {name, [](const BattleUnit& unit) { return Json(unit.*Field); },
          [](BattleUnit& unit, const Json& value) {
            if (value.is_boolean()) unit.*Field = value.get<bool>();
          },
          same<Field>};
}

// Lists of words and names

template <KeywordList BattleUnit::*Field>
constexpr UnitField keywords(std::string_view name) {
  return {name,
          [](const BattleUnit& unit) {
            Json list = Json::array();
            for (Keyword keyword : unit.*Field) list.push_back(text_of(keyword));
            return list;
          },
          [](BattleUnit& unit, const Json& value) {
            if (!value.is_array()) return;
            (unit.*Field).clear();
            for (const Json& entry : value)
              if (entry.is_string()) (unit.*Field).add(word_of(entry.get_ref<const std::string&>(), Keyword::none));
          },
          same<Field>};
}

Json read_altered(const BattleUnit& unit) {
  Json list = Json::array();
  for (NameId name : unit.altered_by) list.push_back(name_of(name));
  return list;
}
void write_altered(BattleUnit& unit, const Json& value) {
  if (!value.is_array()) return;
  unit.altered_by.clear();
  for (const Json& entry : value)
    if (entry.is_string() && unit.altered_by.size() < BattleUnit::MAX_ALTERED_BY)
      unit.altered_by.push_back(name_id(entry.get_ref<const std::string&>()));
}

Json ability_list(const auto& abilities) {
  Json list = Json::array();
  for (AbilityRef ability : abilities) list.push_back(*ability->raw);
  return list;
}
Json read_upgrades(const BattleUnit& unit) { return ability_list(unit.upgrades); }
void write_upgrades(BattleUnit& unit, const Json& value) {
  if (!value.is_array()) return;
  unit.upgrades.clear();
  for (const Json& entry : value)
    if (entry.is_object()) unit.upgrades.push_back(intern_ability(entry));
}

// Module states: {}, {"spent": true} or {"disabled": true}

template <ModuleState BattleUnit::*Field>
constexpr UnitField module_state(std::string_view name) {
  return {name,
          [](const BattleUnit& unit) {
            Json state = Json::object();
            if (unit.*Field == ModuleState::spent) state["spent"] = true;
            if (unit.*Field == ModuleState::disabled) state["disabled"] = true;
            return state;
          },
          [](BattleUnit& unit, const Json& value) {
            unit.*Field = get_bool(value, "disabled") ? ModuleState::disabled
                          : get_bool(value, "spent")  ? ModuleState::spent
                                                      : ModuleState::active;
          },
          same<Field>};
}

// Uses and charges of abilities

Json read_counters(const BattleUnit& unit) {
  Json counters = Json::object();
  for (const auto& [counter, value] : unit.counters) counters[std::string(text_of(counter))] = value;
  return counters;
}
void write_counters(BattleUnit& unit, const Json& value) {
  if (!value.is_object()) return;
  unit.counters.clear();
  for (const auto& [counter, count] : value.items())
    unit.counters[word_of(counter, Counter::none)] = small_number(count);
}

Json read_handled(const BattleUnit& unit) {  // counter -> {key: true}
  Json handled = Json::object();
  for (const auto& [counter, ability] : unit.charge_handled)
    handled[std::string(text_of(counter))][ability_key(ability)] = true;
  return handled;
}
void write_handled(BattleUnit& unit, const Json& value) {
  if (!value.is_object()) return;
  unit.charge_handled.clear();
  for (const auto& [counter, keys] : value.items())
    if (keys.is_object())
      for (const auto& [key, on] : keys.items())
        unit.charge_handled.push_back({word_of(counter, Counter::none), ability_id(key)});
}

template <SmallMap<UseKey, int, 2> BattleUnit::*Field>
constexpr UnitField uses(std::string_view name) {
  return {name,
          [](const BattleUnit& unit) {
            Json record = Json::object();
            for (const auto& [key, count] : unit.*Field) record[key.text()] = count;
            return record;
          },
          [](BattleUnit& unit, const Json& value) {
            if (!value.is_object()) return;
            (unit.*Field).clear();
            for (const auto& [key, count] : value.items()) (unit.*Field)[UseKey::from_text(key)] = small_number(count);
          },
          same<Field>};
}

// The evolution that a unit has taken. Records of equal content give one route, as with cards.

const Route* evolution_from(const Json& record) {
  if (!record.is_object() || record.empty()) return nullptr;
  static auto& routes = *new std::map<std::string, std::unique_ptr<const Route>>;
  auto& route = routes[canonical_json(record)];
  if (route) return route.get();
  auto made = std::make_unique<Route>();
  made->id = get_text(record, "id");
  made->name = get_text(record, "name");
  made->attack = find(record, "attack") ? small_number(record["attack"]) : 0;
  made->health = find(record, "health") ? small_number(record["health"]) : 0;
  for (const Json& entry : get_list(record, "keywords"))
    if (entry.is_string()) made->keywords.push_back(word_of(entry.get_ref<const std::string&>(), Keyword::none));
  for (const Json& entry : get_list(record, "abilities"))
    if (entry.is_object()) made->abilities.push_back(intern_ability(entry));
  route = std::move(made);
  return route.get();
}
Json read_evolution(const BattleUnit& unit) { return evolution_record(unit.evolution); }
void write_evolution(BattleUnit& unit, const Json& value) { unit.evolution = evolution_from(value); }

}  // namespace

const std::array<UnitField, 42> UNIT_FIELDS = {{
    number<&BattleUnit::owner>("owner"),
    number<&BattleUnit::slot>("slot"),
    number<&BattleUnit::attack>("attack"),
    number<&BattleUnit::temp_attack>("temp_attack"),
    number<&BattleUnit::max_hp>("max_hp"),
    number<&BattleUnit::hp>("hp"),
    number<&BattleUnit::shield>("shield"),
    number<&BattleUnit::poison>("poison"),
    number<&BattleUnit::burn>("burn"),
    number<&BattleUnit::stun>("stun"),
    number<&BattleUnit::silence>("silence"),
    number<&BattleUnit::vulnerable>("vulnerable"),
    number<&BattleUnit::immobile>("immobile"),
    flag<&BattleUnit::is_token>("is_token"),
    number<&BattleUnit::frostbite>("frostbite"),
    flag<&BattleUnit::barrier>("barrier"),
    flag<&BattleUnit::stealth>("stealth"),
    flag<&BattleUnit::reborn>("reborn"),
    number<&BattleUnit::aura>("aura"),
    module_state<&BattleUnit::module_state>("module_state"),
    module_state<&BattleUnit::equipment_state>("equipment_state"),
    number<&BattleUnit::kills>("kills"),
    number<&BattleUnit::kills_turn>("kills_turn"),
    number<&BattleUnit::turns_survived>("turns_survived"),
    number<&BattleUnit::temp_health>("temp_health"),
    keywords<&BattleUnit::temp_keywords>("temp_keywords"),
    keywords<&BattleUnit::granted_keywords>("granted_keywords"),
    {"upgrades", read_upgrades, write_upgrades, same<&BattleUnit::upgrades>},
    {"altered_by", read_altered, write_altered, same<&BattleUnit::altered_by>},
    {"counters", read_counters, write_counters, same<&BattleUnit::counters>},
    {"charge_handled", read_handled, write_handled, same<&BattleUnit::charge_handled>},
    uses<&BattleUnit::ability_uses>("ability_uses"),
    uses<&BattleUnit::ability_uses_turn>("ability_uses_turn"),
    {"evolution", read_evolution, write_evolution, same<&BattleUnit::evolution>},
    number<&BattleUnit::aura_health>("aura_health"),
    number<&BattleUnit::aura_withheld>("aura_withheld"),
    number<&BattleUnit::aura_armor>("aura_armor"),
    keywords<&BattleUnit::aura_keywords>("aura_keywords"),
    keywords<&BattleUnit::temp_states>("temp_states"),
    number<&BattleUnit::terror>("terror"),
    flag<&BattleUnit::prey>("prey"),
    number<&BattleUnit::contract>("contract"),
}};

int small_number(const Json& value) {
  constexpr double FAR = 1'000'000;  // beyond any number of a match
  return is_whole(value) ? static_cast<int>(std::clamp(value.get<double>(), -FAR, FAR)) : 0;
}

Json unit_record(const BattleUnit& unit) {
  Json record = {
      {"card", *unit.def->raw}, {"module", module_record(unit.module)}, {"equipment", module_record(unit.equipment)}};
  for (const UnitField& field : UNIT_FIELDS) record[std::string(field.name)] = field.read(unit);
  return record;
}

Json unit_changes(const BattleUnit& unit, const BattleUnit& before) {
  Json changes = Json::object();
  if (unit.def != before.def) changes["card"] = *unit.def->raw;
  if (unit.module != before.module) changes["module"] = module_record(unit.module);
  if (unit.equipment != before.equipment) changes["equipment"] = module_record(unit.equipment);
  for (const UnitField& field : UNIT_FIELDS)
    if (!field.same(unit, before)) changes[std::string(field.name)] = field.read(unit);
  return changes;
}

Unit unit_from_record(const Json& record, LayoutRef layout) {
  if (!record.is_object()) return nullptr;
  const int owner = static_cast<int>(std::clamp<int64_t>(get_int(record, "owner"), 0, 1));
  const int slot = static_cast<int>(std::clamp<int64_t>(get_int(record, "slot"), 0, layout->size - 1));
  Unit unit = BattleUnit::make(intern_card(get_record(record, "card")), owner, slot, layout);
  unit->module = module_from(get_record(record, "module"));
  unit->equipment = module_from(get_record(record, "equipment"));
  for (const UnitField& field : UNIT_FIELDS)
    if (const Json* value = find(record, field.name); value && field.name != "owner" && field.name != "slot")
      field.write(*unit, *value);
  return unit;
}

Json module_record(CardRef module) { return module ? *module->raw : Json::object(); }
CardRef module_from(const Json& record) {
  return record.is_object() && !record.empty() ? intern_card(record) : nullptr;
}

Json evolution_record(const Route* route) {
  if (!route) return Json::object();
  Json keywords = Json::array();
  for (Keyword keyword : route->keywords) keywords.push_back(text_of(keyword));
  return {{"id", route->id},         {"name", route->name},  {"attack", route->attack},
          {"health", route->health}, {"keywords", keywords}, {"abilities", ability_list(route->abilities)}};
}

// Orders

Json essence_record(const Essence& essence) {
  Json record = Json::object();
  for (EssenceKind color : ESSENCE_COLORS)
    if (at(essence, color) != 0) record[std::string(text_of(color))] = at(essence, color);
  return record;
}

Json essence_record(const Essence& essence, std::span<const EssenceKind> colors) {
  Json record = Json::object();
  for (EssenceKind color : colors) record[std::string(text_of(color))] = at(essence, color);
  return record;
}

Essence essence_from(const Json& record) {
  Essence essence{};
  for (EssenceKind color : ESSENCE_COLORS)
    if (const Json* points = find(record, text_of(color))) at(essence, color) = small_number(*points);
  return essence;
}

Json Order::record() const {
  Json record = {
      {"id", id},     {"kind", text_of(kind)},   {"card", *card->raw}, {"slot", slot}, {"target_side", target_side},
      {"cost", cost}, {"depends_on", depends_on}};
  if (foundry) record["foundry"] = true;
  if (has_essence) {
    record["essence"] = essence_record(essence);
    record["essence_real"] = essence_record(essence_real);
    Json& from = record["essence_from"] = Json::array();
    for (const CreditUse& use : essence_from)
      from.push_back(
          {{"order", use.order}, {"credit", use.credit}, {"color", text_of(use.color)}, {"amount", use.amount}});
  }
  if (!credit.empty()) {
    Json& promised = record["credit"] = Json::array();
    for (const Credit& entry : credit)
      promised.push_back({{"color", text_of(entry.color)},
                          {"amount", entry.amount},
                          {"any", entry.any},
                          {"source", entry.source.text()}});
  }
  if (route) record["route"] = route->id;
  if (drawn) {
    record["drawn"] = true;
    record["drawn_n"] = drawn_n;
    record["drawn_landed"] = drawn_landed;
  }
  return record;
}

Order Order::from_record(const Json& record) {
  const auto number = [](const Json& from, std::string_view key, int fallback = 0) {
    const Json* value = find(from, key);
    return value ? small_number(*value) : fallback;
  };
  Order order;
  order.id = number(record, "id");
  order.kind = word_of(get_text(record, "kind"), OrderKind::unit);
  order.card = intern_card(get_record(record, "card"));
  order.slot = number(record, "slot");
  order.target_side = number(record, "target_side");
  order.cost = number(record, "cost");
  order.depends_on = number(record, "depends_on", -1);
  order.foundry = get_bool(record, "foundry");
  order.has_essence = find(record, "essence") != nullptr;
  order.essence = qm::essence_from(get_record(record, "essence"));
  order.essence_real = qm::essence_from(get_record(record, "essence_real"));
  for (const Json& use : get_list(record, "essence_from"))
    if (const EssenceKind color = word_of(get_text(use, "color"), EssenceKind::none); is_color(color))
      order.essence_from.push_back({number(use, "order"), number(use, "credit"), color, number(use, "amount")});
  for (const Json& entry : get_list(record, "credit"))
    if (const EssenceKind color = word_of(get_text(entry, "color"), EssenceKind::none); is_color(color))
      order.credit.push_back(
          {color, number(entry, "amount"), get_bool(entry, "any"), UseKey::from_text(get_text(entry, "source"))});
  order.route = order.card->route(get_text(record, "route"));
  order.drawn = get_bool(record, "drawn");
  order.drawn_n = number(record, "drawn_n");
  order.drawn_landed = number(record, "drawn_landed");
  return order;
}

Json Played::record() const {
  return {{"card", *card->raw}, {"kind", text_of(kind)}, {"turn", turn}, {"slot", slot}, {"target_side", target_side}};
}

Played Played::from_record(const Json& record) {
  return {intern_card(get_record(record, "card")), word_of(get_text(record, "kind"), OrderKind::unit),
          static_cast<int>(get_int(record, "turn")), static_cast<int>(get_int(record, "slot")),
          static_cast<int>(get_int(record, "target_side"))};
}

}  // namespace qm
