#include "core/catalogue/card_db.h"

#include <deque>
#include <unordered_map>

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/catalogue/card_sets.h"

namespace qm {

std::string CardDB::catalog_override;

namespace {

using NameIndex = std::unordered_map<std::string_view, CardRef>;  // the views point into the definitions

// One file as it was read. A changed file gets a new catalogue, so lists that were handed out stay valid.
struct Catalog {
  FileStamp stamp;
  Cards cards;
  NameIndex by_name;
};
using Catalogs = std::unordered_map<std::string, const Catalog*>;

struct Caches {
  Catalogs cards, modules;
  bool names_read = false;
  std::string names_from;  // the override that the index below was built with
  NameIndex names;
};
Caches& caches() {
  static Caches* all = [] {
    on_reset([] {
      CardDB::catalog_override.clear();
      caches() = {};
    });
    return new Caches;
  }();
  return *all;
}

std::string resolved(std::string_view path) {
  const bool replaced = path == CardDB::CATALOG_PATH && !CardDB::catalog_override.empty();
  return replaced ? CardDB::catalog_override : std::string(path);
}

// Paths in "data/" are found in the game's data folders; other paths are used as they are.
std::string located(const std::string& path) { return starts_with(path, "data/") ? data_path(path) : path; }

// Whole seconds and length: a change that keeps both goes unnoticed.
FileStamp stamp_of(const std::string& file) { return {modified_seconds(file), file_stamp(file).length}; }

// Keeps every catalogue ever read: callers may still hold lists of an older one.
Catalog& new_catalog() {
  static auto* all = new std::deque<Catalog>;
  return all->emplace_back();
}

const Catalog& nothing() {
  static const Catalog empty;
  return empty;
}

// The file's catalogue: the one read before while the file is unchanged, else what `make` builds from its entries.
// `subject` opens the two messages: "Card" or "Equipment".
template <class Make>
const Catalog& read_catalog(Catalogs& known, const std::string& path, const std::string& subject, Make make) {
  const std::string file = located(path);
  const FileStamp stamp = stamp_of(file);
  if (const auto found = known.find(file); found != known.end() && found->second->stamp == stamp) return *found->second;
  std::string text;
  if (stamp.length < 0 || !read_file(file, text)) {
    QM_ERROR("Cannot open " + lower(subject) + " data: " + path);
    return nothing();
  }
  Json entries = parse_json(text);
  if (!entries.is_array()) {
    QM_ERROR(subject + " data must be a JSON array: " + path);
    return nothing();
  }
  Catalog& catalog = new_catalog();
  catalog.stamp = stamp;
  catalog.cards = make(entries);
  for (CardRef card : catalog.cards) catalog.by_name[card->name] = card;
  known[file] = &catalog;
  return catalog;
}

const Catalog& card_catalog(std::string_view path) {
  return read_catalog(caches().cards, resolved(path), "Card", [](Json& entries) {
    Cards cards;
    for (Json& entry : entries)
      if (entry.is_object()) cards.push_back(intern_card(CardDB::normalize_card(std::move(entry))));
    return cards;
  });
}

CardRef look_up(const NameIndex& index, std::string_view name) {
  const auto found = index.find(name);
  return found == index.end() ? no_card() : found->second;
}

// Normalising: numbers become whole, and fields that every record has are filled in.

void make_whole(Json& record, const char* key) {
  if (const auto value = record.find(key); value != record.end() && value->is_number()) *value = get_int(record, key);
}
void make_all_whole(Json& record, const char* key) {
  const auto inner = record.find(key);
  if (inner == record.end() || !inner->is_object()) return;
  for (const auto& [name, value] : inner->items())
    if (value.is_number()) value = get_int(*inner, name);
}
void add_missing(Json& record, const char* key, Json value) {
  if (!record.contains(key)) record[key] = std::move(value);
}

void normalize_ability(Json& ability) {
  if (!ability.is_object()) return;
  add_missing(ability, "amount", 0);
  for (const char* key : {"amount", "cap", "threshold"}) make_whole(ability, key);
  make_all_whole(ability, "condition");
  make_all_whole(ability, "price");
  if (const auto limit = ability.find("limit"); limit != ability.end() && limit->is_object())
    make_whole(*limit, "count");
  if (const auto granted = ability.find("ability"); granted != ability.end()) normalize_ability(*granted);
  if (const auto parts = ability.find("effects"); parts != ability.end() && parts->is_array())
    for (Json& part : *parts) normalize_ability(part);
}

void normalize_abilities(Json& record) {
  if (const auto list = record.find("abilities"); list != record.end() && list->is_array())
    for (Json& ability : *list) normalize_ability(ability);
}

void normalize_route(Json& route) {
  if (!route.is_object()) return;
  make_all_whole(route, "cost");
  const auto effects = route.find("effects");
  if (effects == route.end() || !effects->is_array()) return;
  for (Json& effect : *effects) {
    if (!effect.is_object()) continue;
    make_whole(effect, "amount");
    make_whole(effect, "cap");
    if (const auto granted = effect.find("ability"); granted != effect.end()) normalize_ability(*granted);
  }
}

Json normalize_module(Json module) {
  make_whole(module, "deploy_cost");
  add_missing(module, "keywords", Json::array());
  add_missing(module, "abilities", Json::array());
  normalize_abilities(module);
  return module;
}

// Leaves out modules with a problem, since they would misbehave in a match. Problems of the whole list, such as a
// repeated name, are only reported.
Cards sound_modules(const Json& entries) {
  Cards modules;
  for (const Json& entry : entries)
    if (entry.is_object() && CardDB::equipment_problems(Json::array({entry})).empty())
      modules.push_back(intern_card(normalize_module(entry)));
  for (const std::string& problem : CardDB::equipment_problems(entries)) QM_ERROR("Equipment: " + problem);
  return modules;
}

}  // namespace

// Cards

const Cards& CardDB::load_cards(std::string_view path) { return card_catalog(path).cards; }

CardRef CardDB::find_card(std::string_view path, std::string_view name) {
  return look_up(card_catalog(path).by_name, name);
}

CardRef CardDB::card_named(std::string_view name) {
  Caches& cache = caches();
  if (!cache.names_read || cache.names_from != catalog_override) {
    cache.names = card_catalog(CATALOG_PATH).by_name;
    cache.names_from = catalog_override;
    cache.names_read = true;
  }
  return look_up(cache.names, name);
}

Json CardDB::normalize_card(Json record) {
  if (!record.is_object()) return record;
  for (const char* key : {"cost", "attack", "health"}) {
    add_missing(record, key, 0);
    make_whole(record, key);
  }
  add_missing(record, "keywords", Json::array());
  make_all_whole(record, "essence_cost");
  make_all_whole(record, "counters");
  if (const auto routes = record.find("evolutions"); routes != record.end() && routes->is_array())
    for (Json& route : *routes) normalize_route(route);
  normalize_abilities(record);
  return record;
}

Cards CardDB::deck_from_names(const Cards& cards, const std::vector<std::string>& names) {
  NameIndex index;
  for (CardRef card : cards) index[card->name] = card;
  Cards deck;
  for (const std::string& name : names)
    if (const auto found = index.find(name); found != index.end()) deck.push_back(found->second);
  return deck;
}

Cards CardDB::build_deck(const Cards& cards) {
  Cards deck;
  for (CardRef card : cards) deck.insert(deck.end(), static_cast<size_t>(copy_limit(card)), card);
  return deck;
}

int CardDB::copy_limit(CardRef card) {
  if (card->is_module()) return MODULE_COPIES;
  return card->is_spell() ? SPELL_COPIES : UNIT_COPIES;
}

// Equipment modules

const Cards& CardDB::load_equipment(std::string_view path) {
  return read_catalog(caches().modules, std::string(path), "Equipment", sound_modules).cards;
}

CardRef CardDB::equipment_named(std::string_view name) {
  if (name.empty()) return no_card();
  for (CardRef module : load_equipment())
    if (module->name == name) return module;
  return no_card();
}

EquipmentMap CardDB::equipment_by_name(const Cards& catalog) {
  EquipmentMap modules;
  for (CardRef module : catalog) modules[module->name] = module;
  return modules;
}

bool CardDB::equipment_fits(CardRef unit, CardRef module) {
  for (const auto* keywords : {&module->keywords, &module->incompatible_keywords})
    for (Keyword keyword : *keywords)
      if (unit->has_keyword(keyword)) return false;
  return true;
}

// Abilities

bool CardDB::is_standing(Trigger trigger, const Ability& part) {
  if (trigger == Trigger::passive) return true;
  return trigger == Trigger::on_edge && contains(STANDING_EFFECTS, part.effect) &&
         !contains(KEYWORD_STATES, part.keyword);
}

bool CardDB::scope_matches(ModuleScope scope, CardRef installed) {
  if (!installed || installed->empty()) return false;
  if (scope == ModuleScope::temporary) return installed->temporary;
  if (scope == ModuleScope::permanent) return !installed->temporary;
  return scope == ModuleScope::both;
}

// Essence

std::vector<CardDB::ColorChoice> CardDB::flexible_points(const Price& price) {
  std::vector<ColorChoice> points;
  for (const HybridPrice& hybrid : price.hybrids)
    points.insert(points.end(), static_cast<size_t>(std::max(0, hybrid.points)),
                  ColorChoice{hybrid.first, hybrid.second});
  const ColorChoice all(ESSENCE_COLORS.begin(), ESSENCE_COLORS.end());
  points.insert(points.end(), static_cast<size_t>(std::max(0, price.any)), all);
  return points;
}

ColorSet CardDB::essence_mask(const Cards& deck, const EquipmentMap& equipment) {
  ColorSet colors;
  bool any = false;
  const auto add = [&](CardRef card) {
    colors |= card->essence_colors;
    any = any || card->essence_any;
  };
  for (CardRef card : deck) {
    add(card);
    if (const auto worn = equipment.find(card->name); worn != equipment.end() && worn->second) add(worn->second);
  }
  return any ? colors | CardSets::colors() : colors;
}

ColorSet CardDB::essence_shown_colors(CardRef card, CardRef equipment) {
  return equipment ? card->shown_colors | equipment->shown_colors : card->shown_colors;
}

}  // namespace qm
