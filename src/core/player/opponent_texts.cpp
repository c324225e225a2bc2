#include "core/player/opponent_texts.h"

#include "core/i18n.h"
#include "core/player/deck_records.h"

namespace qm {

namespace {

template <size_t Count>
std::string text_in(const std::array<KeyedText, Count>& table, std::string_view word) {
  for (const auto& [name, key] : table)
    if (name == word) return tr(key);
  return tr(table.front().second);
}

}  // namespace

std::string level_text(std::string_view level) { return text_in(LEVEL_KEYS, level); }
std::string style_text(std::string_view personality) { return text_in(STYLE_KEYS, personality); }

std::string computer_deck_name(std::string_view id) {
  const DeckRecord& deck = computer_deck(id);
  return deck.name_key.empty() ? std::string(id) : tr(deck.name_key);
}

}  // namespace qm
