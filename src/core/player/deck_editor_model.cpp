#include "core/player/deck_editor_model.h"

#include <algorithm>
#include <utility>

#include "core/catalogue/card_sets.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"

namespace qm {

namespace {

constexpr DeckStore::ProblemText PROBLEM_TEXT[] = {
    {"small", "deck_editor.deck_needs_exactly_n_cards"},
    {"large", "deck_editor.deck_needs_exactly_n_cards"},
    {"copies", "deck_editor.card_above_copy_limit"},
    {"unreleased", "deck_editor.card_not_released"},
};

std::string problem_text(std::string_view problem) {
  return tr(DeckStore::text_key(PROBLEM_TEXT, problem), DeckStore::DECK_SIZE);
}
std::string deck_problem(std::string_view problem) {
  return tr(DeckStore::text_key(DeckStore::DECK_PROBLEM_TEXT, problem));
}
std::string equipment_problem(std::string_view problem) {
  return tr(DeckStore::text_key(DeckStore::EQUIPMENT_PROBLEM_TEXT, problem));
}

CardRef named(const Cards& cards, std::string_view name) {
  for (CardRef card : cards)
    if (card->name == name) return card;
  return no_card();
}

}  // namespace

DeckEditorModel::DeckEditorModel() : _modules(CardSets::pool(CardDB::load_equipment())), _data(DeckStore::load_data()) {
  _open(_data.active);
  _decks_file = DeckStore::watch([this] {
    if (!_writing) _reload();
  });
}

// ---- What there is to build with ----

CardRef DeckEditorModel::card_named(std::string_view name) const { return CardDB::card_named(name); }
CardRef DeckEditorModel::module_named(std::string_view name) const { return named(_modules, name); }

int DeckEditorModel::copies_allowed(CardRef card) {
  return Economy::usable(ProgressionData::card_item(card->name), CardDB::copy_limit(card));
}

// ---- Files and answers ----

void DeckEditorModel::_reload() {
  _data = DeckStore::load_data();
  _open(_data.find(_deck.name) ? _deck.name : _data.decks.front().name);
  _listeners.tell();
}

bool DeckEditorModel::_write() {
  _writing = true;
  const bool ok = DeckStore::save_data(_data);
  _writing = false;
  return ok;
}

// A preset has nothing to store.
bool DeckEditorModel::_store() {
  if (is_preset()) return true;
  if (Deck* stored = _data.find(_deck.name)) {
    stored->cards = _deck.cards;
    stored->equipment = DeckStore::clean_equipment(_deck.cards, _deck.equipment, catalog(), _modules);
  }
  return _write();
}

bool DeckEditorModel::_answer(bool done, std::string text, Tone tone) {
  _status = {std::move(text), tone};
  _listeners.tell();
  return done;
}

// The change stays in memory, and the next write that succeeds stores it.
bool DeckEditorModel::_written(bool ok, std::string text) {
  return ok ? _answer(true, std::move(text)) : _answer(true, tr("deck_editor.could_not_write_deck_file"), Tone::bad);
}

bool DeckEditorModel::_refuse_preset() { return _refuse(tr("deck_editor.preset_deck_read_only")); }

// ---- Decks ----

// Equipment that no longer fits is left out, and stored so with the next change.
void DeckEditorModel::_open(const std::string& name) {
  const Deck* deck = _data.find(name);
  _deck = deck ? *deck : Deck{name};
  _status = {};
  if (!DeckStore::equipment_problem_for(_deck.cards, _deck.equipment, catalog(), _modules).empty()) {
    _deck.equipment = DeckStore::clean_equipment(_deck.cards, _deck.equipment, catalog(), _modules);
    _status.text = tr("deck_editor.some_equipment_no_longer_fits");
  }
  if (is_preset()) _status.text = tr("deck_editor.preset_deck_read_only");
}

void DeckEditorModel::select(const std::string& name) {
  _open(name);
  _listeners.tell();
}

bool DeckEditorModel::create_deck() {
  size_t number = _data.decks.size() + 1;
  const auto name = [&] { return fill("Deck %d", {number}); };
  while (_data.find(name())) ++number;
  _data.decks.push_back({name(), {}, {}, Characters::default_loadout(), ""});
  const bool saved = _write();
  _open(name());
  return _written(saved, tr("deck_editor.new_deck_created_add_cards"));
}

bool DeckEditorModel::use_deck() {
  if (DeckStore::is_draft(_deck.cards))
    return _refuse(tr("deck_editor.draft_cannot_be_used", size(), DeckStore::DECK_SIZE));
  if (const std::string problem = DeckStore::problem(_deck.cards, catalog()); !problem.empty())
    return _refuse(problem_text(problem));
  if (const std::string lacking = Economy::deck_problem(_data, _deck.name); !lacking.empty()) return _refuse(lacking);
  const std::string before = std::exchange(_data.active, _deck.name);
  if (!(is_preset() ? _write() : _store())) {
    _data.active = before;
    return _refuse(tr("deck_editor.could_not_write_deck_file"));
  }
  if (on_used) on_used(cards());
  return _answer(true, tr("deck_editor.using_s_next_match", DeckStore::display_name(_deck.name)));
}

bool DeckEditorModel::duplicate_deck() {
  const std::string source = is_preset() ? DeckStore::display_name(_deck.name) : _deck.name;
  const std::string name = DeckStore::unique_name(_data, without_isolates(tr("deck_editor.s_copy", source)));
  if (const std::string problem = DeckStore::duplicate_deck(_data, _deck.name, name); !problem.empty())
    return _refuse(deck_problem(problem));
  Deck& copy = _data.decks.back();
  copy.cards = _deck.cards;
  copy.equipment = _deck.equipment;
  const std::string copied = copy.name;
  const bool saved = _write();
  _open(copied);
  return _written(saved, tr("deck_editor.deck_duplicated_as_s", copied));
}

bool DeckEditorModel::refuse_rename() {
  if (is_preset()) _refuse(deck_problem("preset"));
  if (is_base()) _refuse(deck_problem("base"));
  return is_preset() || is_base();
}

bool DeckEditorModel::rename_deck(const std::string& name) {
  if (const std::string problem = DeckStore::rename_deck(_data, _deck.name, name); !problem.empty())
    return _refuse(deck_problem(problem));
  _deck.name = trim(name);
  const bool saved = _write();
  return _written(saved, tr("deck_editor.deck_renamed_s", _deck.name));
}

bool DeckEditorModel::delete_deck() {
  if (is_preset()) return _refuse(deck_problem("preset"));
  if (!DeckStore::delete_deck(_data, _deck.name)) return _refuse(tr("deck_editor.you_need_at_least_one"));
  const bool saved = _write();
  _open(_data.decks.front().name);
  return _written(saved, tr("deck_editor.deck_deleted"));
}

bool DeckEditorModel::set_featured(const std::string& deck, const std::string& card) {
  if (!DeckStore::set_featured(_data, deck, card)) return false;
  const bool saved = _write();
  return _written(saved, "");
}

// ---- Cards ----

Cards DeckEditorModel::sorted_cards() const {
  struct Named {
    CardRef card;
    std::string name;
  };
  std::vector<Named> held;
  for (CardRef card : catalog())
    if (copies_of(card->name) > 0) held.push_back({card, plain(I18n::card_name(card->name))});
  std::stable_sort(held.begin(), held.end(), [](const Named& a, const Named& b) {
    return a.card->cost != b.card->cost ? a.card->cost < b.card->cost : natural_less(a.name, b.name);
  });
  Cards sorted;
  for (const Named& each : held) sorted.push_back(each.card);
  return sorted;
}

int DeckEditorModel::copies_of(std::string_view card) const {
  return static_cast<int>(std::count(_deck.cards.begin(), _deck.cards.end(), card));
}

bool DeckEditorModel::can_add(std::string_view name) const {
  const CardRef card = card_named(name);
  return !card->empty() && !is_preset() && !is_full() && copies_of(name) < copies_allowed(card);
}

// Checks the copies first: a card at its limit is refused for that, even when the deck is full.
bool DeckEditorModel::add_card(const std::string& name) {
  const CardRef card = card_named(name);
  if (card->empty()) return false;
  if (is_preset()) return _refuse_preset();
  const int allowed = copies_allowed(card);
  if (copies_of(name) >= allowed)
    return _refuse(allowed < CardDB::copy_limit(card) ? tr("deck_editor.s_owned_copies", I18n::card_name(name), allowed)
                                                      : tr("deck_editor.s_at_copy_limit", I18n::card_name(name)));
  if (is_full()) return _refuse(tr("deck_editor.deck_can_have_at_most", DeckStore::DECK_SIZE));
  _deck.cards.push_back(name);
  return _written(_store(), "");
}

bool DeckEditorModel::remove_card(const std::string& name) {
  const auto copy = std::find(_deck.cards.begin(), _deck.cards.end(), name);
  if (copy == _deck.cards.end()) return false;
  if (is_preset()) return _refuse_preset();
  _deck.cards.erase(copy);
  const std::string module = equipment_of_unit(name);
  _deck.equipment = DeckStore::drop_removed(_deck.cards, _deck.equipment);
  const bool freed = !module.empty() && equipment_of_unit(name).empty();
  return _written(_store(),
                  freed ? tr("deck_editor.s_left_deck_s_free", I18n::card_name(name), I18n::card_name(module)) : "");
}

// ---- Equipment ----

std::string DeckEditorModel::equipment_of_unit(std::string_view unit) const {
  const auto worn = _deck.equipment.find(unit);
  return worn == _deck.equipment.end() ? "" : worn->second;
}

std::vector<std::string> DeckEditorModel::free_units(CardRef module) const {
  std::vector<std::string> units;
  for (CardRef card : catalog())
    if (card->is_unit() && copies_of(card->name) > 0 && equipment_of_unit(card->name).empty() &&
        (!module || module->empty() || CardDB::equipment_fits(card, module)))
      units.push_back(card->name);
  return units;
}

bool DeckEditorModel::assign_equipment(const std::string& unit, const std::string& module, bool move) {
  if (is_preset()) return _refuse_preset();
  if (is_base()) return _refuse(tr("card_detail.base_deck_has_no_equipment"));
  if (module_named(module)->empty()) return _refuse(equipment_problem("unknown_module"));
  const std::string unit_name = I18n::card_name(unit), module_name = I18n::card_name(module);
  if (!Economy::owns(ProgressionData::module_item(module))) return _refuse(tr("deck_editor.s_not_owned", module_name));
  const DeckStore::Assignment result =
      DeckStore::assign_equipment(_deck.cards, _deck.equipment, unit, module, catalog(), _modules, move);
  if (!result.problem.empty()) return _refuse(equipment_problem(result.problem));
  _deck.equipment = result.equipment;
  return _written(_store(), result.moved_from.empty() ? tr("deck_editor.s_now_carries_s", unit_name, module_name)
                                                      : tr("deck_editor.s_moved_from_s_s", module_name,
                                                           I18n::card_name(result.moved_from), unit_name));
}

bool DeckEditorModel::remove_equipment(const std::string& unit) {
  const std::string module = equipment_of_unit(unit);
  if (module.empty() || is_preset()) return false;
  _deck.equipment.erase(unit);
  return _written(_store(), tr("deck_editor.s_no_longer_carries_s", I18n::card_name(unit), I18n::card_name(module)));
}

// ---- Messages ----

DeckEditorModel::Message DeckEditorModel::validity() const {
  const std::string problem = DeckStore::problem(_deck.cards, catalog());
  if (problem.empty()) return {tr("deck_editor.deck_valid"), Tone::good};
  if (!DeckStore::is_draft(_deck.cards)) return {problem_text(problem), Tone::bad};
  const char* key = _data.active == _deck.name ? "deck_editor.draft_active" : "deck_editor.draft_saved";
  return {tr(key, size(), DeckStore::DECK_SIZE)};
}

}  // namespace qm
