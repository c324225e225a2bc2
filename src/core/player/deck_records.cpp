#include "core/player/deck_records.h"

#include "base/files.h"
#include "base/json.h"
#include "base/platform.h"

namespace qm {

namespace {

struct Files {
  std::vector<DeckRecord> computer, test;
};
Files& files() {
  static Files read;
  static const bool registered = (on_reset([] { files() = {}; }), true);
  (void)registered;
  return read;
}

DeckRecord read_deck(const Json& entry) {
  DeckRecord deck;
  deck.id = get_text(entry, "id");
  deck.personality = get_text(entry, "personality", "balanced");
  deck.name_key = get_text(entry, "name_key");
  for (const auto& card : get_record(entry, "cards").items()) {
    const int copies = static_cast<int>(get_int(get_record(entry, "cards"), card.key()));
    deck.cards.emplace_back(card.key(), copies);
    for (int i = 0; i < copies; ++i) deck.names.push_back(card.key());
  }
  for (const auto& unit : get_record(entry, "equipment").items())
    if (unit.value().is_string()) deck.equipment[unit.key()] = unit.value();
  deck.loadout.character = get_text(entry, "character");
  for (const Json& reprisal : get_list(entry, "reprisals"))
    if (reprisal.is_string()) deck.loadout.reprisals.push_back(reprisal);
  return deck;
}

const std::vector<DeckRecord>& decks_in(std::vector<DeckRecord>& decks, std::string_view path) {
  if (!decks.empty()) return decks;
  const Json file = load_json(data_path(path));
  for (const Json& entry : get_list(file, "decks")) decks.push_back(read_deck(entry));
  return decks;
}

}  // namespace

const std::vector<DeckRecord>& computer_decks() { return decks_in(files().computer, COMPUTER_DECKS_PATH); }
const std::vector<DeckRecord>& test_decks() { return decks_in(files().test, TEST_DECKS_PATH); }

const DeckRecord& computer_deck(std::string_view id) {
  static const DeckRecord none;
  for (const DeckRecord& deck : computer_decks())
    if (deck.id == id) return deck;
  return none;
}

}  // namespace qm
