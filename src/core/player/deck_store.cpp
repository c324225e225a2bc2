#include "core/player/deck_store.h"

#include <algorithm>
#include <unordered_map>

#include "base/files.h"
#include "base/platform.h"
#include "core/battle/battle_state.h"
#include "core/catalogue/card_renames.h"
#include "core/catalogue/card_sets.h"
#include "core/i18n.h"
#include "core/player/conquest_path.h"
#include "core/player/economy.h"
#include "core/player/saved_record.h"

namespace qm {

namespace {

Listeners& watchers() {
  static Listeners all;
  return all;
}

FileStamp known_file;  // as this window last wrote or noticed it

FileStamp stamp_now() {
  FileStamp stamp = file_stamp(DeckStore::path());
  stamp.fresh = false;  // no player saves in two windows within one tick of the file system's clock
  return stamp;
}

bool write_decks(const DeckData& data) {
  Json record = data.rest;
  // The mark belongs to the file: decks that were loaded before it was set must not erase it.
  const Json before = load_json(DeckStore::path());
  if (const Json* mark = find(before, DeckStore::SYNC_MARK)) record[std::string(DeckStore::SYNC_MARK)] = *mark;
  record["active"] = data.active;
  for (const char* key : {"decks", "equipment", "characters", "reprisals", "featured"}) record[key] = Json::object();
  for (const Deck& deck : data.decks) {
    if (DeckStore::is_preset(deck.name)) continue;
    record["decks"][deck.name] = deck.cards;
    if (!deck.equipment.empty()) record["equipment"][deck.name] = deck.equipment;
    record["characters"][deck.name] = deck.loadout.character;
    record["reprisals"][deck.name] = deck.loadout.reprisals;
    if (!deck.featured.empty()) record["featured"][deck.name] = deck.featured;
  }
  if (!save_record(DeckStore::path(), record, true)) return false;
  known_file = stamp_now();
  watchers().tell();
  return true;
}

// Reading the file

// Every deck is a list of names. Anything else would read as an empty deck, and replace the player's on the account.
bool has_sound_decks(const Json& record) {
  const Json* decks = find(record, "decks");
  const auto is_text = [](const Json& name) { return name.is_string(); };
  const auto is_deck = [&](const Json& cards) {
    return cards.is_array() && std::all_of(cards.begin(), cards.end(), is_text);
  };
  return !decks || (decks->is_object() && std::all_of(decks->begin(), decks->end(), is_deck));
}

std::vector<std::string> read_cards(const Json& list) {
  std::vector<std::string> names;
  if (list.is_array())
    for (const Json& name : list)
      if (name.is_string()) names.push_back(CardRenames::current(name.get_ref<const std::string&>()));
  return names;
}

Equipment read_equipment(const Json& record) {
  Equipment equipment;
  const Json renamed = CardRenames::keys(record);
  for (const auto& [unit, module] : renamed.items())
    if (module.is_string()) equipment[unit] = CardRenames::current(module.get_ref<const std::string&>());
  return equipment;
}

Loadout read_loadout(const Json& record, const std::string& deck) {
  return Characters::fixed_loadout(Json{{"character", get_text(get_record(record, "characters"), deck)},
                                        {"reprisals", get_list(get_record(record, "reprisals"), deck)}});
}

Deck read_deck(const Json& record, const std::string& name, const Json& cards) {
  return {name, read_cards(cards), read_equipment(get_record(get_record(record, "equipment"), name)),
          read_loadout(record, name), CardRenames::current(get_text(get_record(record, "featured"), name))};
}

// Preset decks

Deck preset_deck(const DeckRecord& record) {
  return {std::string(DeckStore::PRESET_PREFIX) + record.id, record.names, record.equipment,
          Characters::fixed_loadout(record.loadout.record()), ""};
}

void add_presets(DeckData& data, const Cards& cards) {
  for (const auto* records : {&computer_decks(), &test_decks()}) {
    for (const DeckRecord& record : *records) {
      if (!DeckStore::problem(record.names, cards).empty() || !DeckStore::preset_unlocked(record.id)) continue;
      Deck deck = preset_deck(record);
      if (Deck* same = data.find(deck.name))
        *same = std::move(deck);
      else
        data.decks.push_back(std::move(deck));
    }
  }
}

const DeckRecord* preset_record(std::string_view name) {
  if (!DeckStore::is_preset(name)) return nullptr;
  name.remove_prefix(DeckStore::PRESET_PREFIX.size());
  for (const auto* records : {&test_decks(), &computer_decks()})
    for (const DeckRecord& record : *records)
      if (record.id == name) return &record;
  return nullptr;
}

CardRef card_in(const Cards& cards, std::string_view name) {
  for (CardRef card : cards)
    if (card->name == name) return card;
  return nullptr;
}

}  // namespace

const Deck* DeckData::find(std::string_view name) const {
  for (const Deck& deck : decks)
    if (deck.name == name) return &deck;
  return nullptr;
}
Deck* DeckData::find(std::string_view name) { return const_cast<Deck*>(std::as_const(*this).find(name)); }

// Deck rules

std::string DeckStore::problem(const std::vector<std::string>& names, const Cards& cards) {
  if (names.size() < DECK_SIZE) return "small";
  if (names.size() > DECK_SIZE) return "large";
  std::unordered_map<std::string_view, int> copies;
  for (const std::string& name : names) ++copies[name];
  for (CardRef card : cards) {
    const auto held = copies.find(card->name);
    if (held == copies.end()) continue;
    if (held->second > CardDB::copy_limit(card)) return "copies";
    if (!CardSets::card_released(card)) return "unreleased";
  }
  return "";
}

std::string DeckStore::online_problem(const DeckData& data) {
  const Deck* deck = data.find(data.active);
  return deck && is_complete(deck->cards) ? "" : "incomplete";
}

std::vector<std::string> DeckStore::default_names(const Cards& cards) {
  static constexpr std::pair<std::string_view, int> BASE_DECK[] = {
      {"Pyromancer", 2},    {"Tide Crab", 2},      {"Wild Druid", 2},    {"Thorn Warden", 2}, {"Crimson Duelist", 1},
      {"Assault Golem", 2}, {"Tide Warden", 1},    {"Lesser Dragon", 1}, {"Flare", 2},        {"Ember Spark", 1},
      {"Mend", 1},          {"Tidal Blessing", 1}, {"Seismic Slam", 1},  {"Thunder Stun", 1}, {"Liquid Shield", 1},
      {"Overload Core", 1}, {"Ward Sigil", 1},     {"Voltic Stalker", 2}};
  std::vector<std::string> names;
  for (CardRef card : cards)
    for (const auto& [name, copies] : BASE_DECK)
      if (card->name == name) names.insert(names.end(), std::min(copies, CardDB::copy_limit(card)), card->name);
  return names;
}

// The decks file

std::string DeckStore::path() { return user_path(FILE); }
DeckData DeckStore::load_data() {
  DeckData data = normalize_data(load_saved_record(path(), has_sound_decks));
  data.unread = is_unread(path());
  return data;
}

bool DeckStore::save_data(const DeckData& data) {
  if (data.unread || !write_decks(data)) return false;
  if (on_saved) on_saved();
  return true;
}

DeckData DeckStore::normalize_data(const Json& record) {
  const Cards& cards = CardDB::load_cards();
  DeckData data;
  for (const auto& [name, list] : get_record(record, "decks").items())
    if (!is_preset(name)) data.decks.push_back(read_deck(record, name, list));
  if (data.decks.empty()) {
    data.active = DEFAULT_NAME;
    data.decks.push_back({data.active, default_names(cards), {}, Characters::default_loadout(), ""});
  } else {
    data.active = get_text(record, "active");
    for (const auto& [key, value] : record.items())
      if (!contains(
              std::array<std::string_view, 6>{"active", "decks", "equipment", "characters", "reprisals", "featured"},
              std::string_view(key)))
        data.rest[key] = value;
  }
  Deck* base = data.find(DEFAULT_NAME);
  if (base && !is_draft(base->cards) && !problem(base->cards, cards).empty()) base->cards = default_names(cards);
  for (Deck& deck : data.decks)
    if (!contains(deck.cards, deck.featured)) deck.featured.clear();
  add_presets(data, cards);
  if (!data.find(data.active)) data.active = data.decks.front().name;
  return data;
}

Listening DeckStore::watch(std::function<void()> changed) { return watchers().add(std::move(changed)); }

void DeckStore::hear_others() {
  const FileStamp now = stamp_now();
  if (now == known_file || now.length < 0) return;  // a lost file is written anew by the next save
  known_file = now;
  watchers().tell();
}

// The copy on the player's account

Json DeckStore::export_account(const DeckData& data) {
  Json copy = {
      {"decks", Json::object()}, {"equipment", Json::object()}, {"active", is_preset(data.active) ? "" : data.active}};
  const Loadout usual = Characters::default_loadout();
  for (const Deck& deck : data.decks) {
    if (is_preset(deck.name)) continue;
    copy["decks"][deck.name] = deck.cards;
    if (!deck.equipment.empty()) copy["equipment"][deck.name] = deck.equipment;
    if (!deck.featured.empty()) copy["featured"][deck.name] = deck.featured;
    if (deck.loadout == usual) continue;
    copy["characters"][deck.name] = deck.loadout.character;
    copy["reprisals"][deck.name] = deck.loadout.reprisals;
  }
  return copy;
}

void DeckStore::import_account(const Json& copy) {
  Json record = Json::object();
  for (const char* key : {"active", "decks", "equipment", "characters", "reprisals", "featured"})
    if (const Json* value = qm::find(copy, key)) record[key] = *value;
  write_decks(normalize_data(record));
}

// The deck of the next match

MatchDeck DeckStore::choose_match_deck(const DeckData& data) {
  const Cards& cards = CardDB::load_cards();
  const std::string preset = option("--deck");  // of this run
  const std::string name = preset.empty() ? data.active : std::string(PRESET_PREFIX) + preset;
  const Deck* deck = data.find(name);
  if (!deck || !problem(deck->cards, cards).empty())
    return {CardDB::deck_from_names(cards, default_names(cards)), {}, Characters::default_loadout(), true, name};
  return {CardDB::deck_from_names(cards, deck->cards),
          equipment_modules(clean_equipment(deck->cards, deck->equipment, cards)), deck->loadout, false, deck->name};
}

// Names

std::string DeckStore::rename_deck(DeckData& data, std::string_view old_name, std::string_view wanted) {
  const std::string new_name(trim(wanted));
  Deck* deck = data.find(old_name);
  if (!deck) return "missing";
  if (new_name.empty()) return "empty";
  if (old_name == DEFAULT_NAME) return "base";
  if (is_preset(old_name)) return "preset";
  if (new_name == old_name) return "";
  if (data.find(new_name)) return "exists";
  if (is_preset(new_name)) return "preset";  // it would count as a preset and never be saved
  if (data.active == old_name) data.active = new_name;
  deck->name = new_name;
  return "";
}

std::string DeckStore::duplicate_deck(DeckData& data, std::string_view source, std::string_view wanted) {
  const std::string new_name(trim(wanted));
  const Deck* deck = data.find(source);
  if (!deck) return "missing";
  if (new_name.empty()) return "empty";
  if (data.find(new_name)) return "exists";
  if (is_preset(new_name)) return "preset";
  Deck copy = *deck;
  copy.name = new_name;
  data.decks.push_back(std::move(copy));
  return "";
}

bool DeckStore::delete_deck(DeckData& data, std::string_view name) {
  Deck* deck = data.find(name);
  if (!deck || is_preset(name) || own_deck_count(data) <= 1) return false;
  const bool was_active = data.active == name;
  data.decks.erase(data.decks.begin() + (deck - data.decks.data()));
  if (was_active) data.active = data.decks.front().name;
  return true;
}

std::string DeckStore::unique_name(const DeckData& data, const std::string& wanted) {
  std::string name = wanted;
  for (int number = 2; data.find(name); ++number) name = wanted + " " + std::to_string(number);
  return name;
}

int DeckStore::own_deck_count(const DeckData& data) {
  return static_cast<int>(
      std::count_if(data.decks.begin(), data.decks.end(), [](const Deck& deck) { return !is_preset(deck.name); }));
}

std::string DeckStore::display_name(std::string_view name) {
  const std::string plain = plain_name(name);
  return is_preset(name) && name != DEFAULT_NAME ? tr("deck.preset_label", plain) : plain;
}

std::string DeckStore::plain_name(std::string_view name) {
  constexpr size_t LONGEST = 60;  // characters; screens are as wide as the names on them
  if (name == DEFAULT_NAME) return tr("deck.base_deck");
  if (!is_preset(name)) return length(name) > LONGEST ? cut(name, 0, LONGEST - 1) + "…" : std::string(name);
  const DeckRecord* record = preset_record(name);
  return tr(record ? std::string_view(record->name_key) : name);
}

// A player with a collection earns the deck of a conquest node by winning it; other presets are free.
bool DeckStore::preset_unlocked(std::string_view id) {
  return !Economy::limited() || !ConquestPath::node(id) || ConquestPath::won_from(Economy::collection()).count(id) > 0;
}

// Loadouts

Loadout DeckStore::loadout_of(const DeckData& data, std::string_view name) {
  if (const Deck* deck = data.find(name)) return deck->loadout;
  const DeckRecord* record = preset_record(name);
  return record ? Characters::fixed_loadout(record->loadout.record()) : Characters::default_loadout();
}

std::string DeckStore::put_loadout(DeckData& data, std::string_view name, const Loadout& loadout) {
  if (is_preset(name)) return tr("deck.preset_deck_cannot_be_changed");
  Deck* deck = data.find(name);
  if (!deck) return tr("deck.deck_does_not_exist");
  std::string problem = Characters::loadout_problem(loadout.record());
  if (problem.empty()) deck->loadout = loadout;
  return problem;
}

// Equipment

Equipment DeckStore::equipment_of(const DeckData& data, std::string_view name) {
  const Deck* deck = data.find(name);
  return deck ? deck->equipment : Equipment{};
}

void DeckStore::set_equipment(DeckData& data, std::string_view name, const std::string& unit,
                              const std::string& module) {
  Equipment equipment = equipment_of(data, name);
  if (module.empty())
    equipment.erase(unit);
  else
    equipment[unit] = module;
  put_equipment(data, name, equipment);
}

void DeckStore::put_equipment(DeckData& data, std::string_view name, const Equipment& equipment) {
  Deck* deck = data.find(name);
  if (deck && !is_preset(name)) deck->equipment = equipment;
}

std::string DeckStore::holder_of(const Equipment& equipment, std::string_view module) {
  for (const auto& [unit, worn] : equipment)
    if (worn == module) return unit;
  return "";
}

DeckStore::Assignment DeckStore::assign_equipment(const std::vector<std::string>& names, const Equipment& equipment,
                                                  const std::string& unit, const std::string& module,
                                                  const Cards& cards, const Cards& modules, bool move) {
  Assignment result{equipment, "", ""};
  if (module.empty()) {
    result.equipment.erase(unit);
  } else {
    const std::string holder = holder_of(equipment, module);
    if (!holder.empty() && holder != unit) {
      if (!move) return {equipment, "module_twice", ""};
      result.equipment.erase(holder);
      result.moved_from = holder;
    }
    result.equipment[unit] = module;
  }
  const std::string problem = equipment_problem_for(names, result.equipment, cards, modules);
  return problem.empty() ? result : Assignment{equipment, problem, ""};
}

std::string DeckStore::equipment_problem(const Cards& deck, const Json& equipment, const Cards& modules) {
  if (!equipment.is_object()) return "bad_shape";
  std::vector<CardRef> used;
  for (const auto& [unit_name, module_name] : equipment.items()) {
    if (!module_name.is_string()) return "bad_shape";
    const CardRef unit = card_in(deck, unit_name);
    if (!unit) return "not_in_deck";
    if (!unit->is_unit()) return "not_unit";
    const CardRef module = card_in(modules, module_name.get_ref<const std::string&>());
    if (!module) return "unknown_module";
    if (!CardDB::equipment_fits(unit, module)) return "incompatible";
    if (contains(used, module)) return "module_twice";
    used.push_back(module);
  }
  return "";
}

std::string DeckStore::equipment_problem_for(const std::vector<std::string>& names, const Json& equipment,
                                             const Cards& cards, const Cards& modules) {
  return equipment_problem(CardDB::deck_from_names(cards, names), equipment, modules);
}

Equipment DeckStore::drop_removed(const std::vector<std::string>& names, const Equipment& equipment) {
  Equipment kept;
  for (const auto& [unit, module] : equipment)
    if (contains(names, unit)) kept[unit] = module;
  return kept;
}

Equipment DeckStore::clean_equipment(const std::vector<std::string>& names, const Json& equipment, const Cards& cards,
                                     const Cards& modules) {
  const Cards deck = CardDB::deck_from_names(cards, names);
  std::map<std::string, Json> by_unit;  // if two units wear a module, the first by name keeps it
  if (equipment.is_object())
    for (const auto& [unit, module] : equipment.items()) by_unit[unit] = module;
  Json kept = Json::object();
  for (const auto& [unit, module] : by_unit) {
    kept[unit] = module;
    if (!equipment_problem(deck, kept, modules).empty()) kept.erase(unit);
  }
  return kept.get<Equipment>();
}

EquipmentMap DeckStore::equipment_modules(const Equipment& equipment, const Cards& modules) {
  EquipmentMap worn;
  for (const auto& [unit, name] : equipment)
    if (CardRef module = card_in(modules, name)) worn[unit] = module;
  return worn;
}

UnitStats DeckStore::stats_with(CardRef unit, CardRef module) {
  const UnitPreview worn = BattleState::stats_with(unit, module);
  return {worn.atk, worn.hp, worn.shield};
}

// The card that stands for a deck

std::string DeckStore::featured_of(const DeckData& data, std::string_view name, const Cards& cards) {
  const Deck* deck = data.find(name);
  if (!deck) return "";
  if (contains(deck->cards, deck->featured)) return deck->featured;
  CardRef costliest = nullptr;
  for (CardRef card : cards)
    if ((!costliest || card->cost > costliest->cost) && contains(deck->cards, card->name)) costliest = card;
  return costliest ? costliest->name : "";
}

bool DeckStore::set_featured(DeckData& data, std::string_view name, const std::string& card) {
  Deck* deck = data.find(name);
  if (!deck || is_preset(name) || !contains(deck->cards, card)) return false;
  deck->featured = card;
  return true;
}

}  // namespace qm
