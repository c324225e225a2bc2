#include "core/catalogue/vocab.h"

#include <deque>

namespace qm::vocab_detail {

struct Extras {
  std::deque<std::string> texts;  // a deque: the texts never move
};

uint16_t extra_word(Extras*& table, size_t known, std::string_view text) {
  // Texts may come from a peer: beyond this many, the rest count as "not given" instead of filling the memory.
  constexpr size_t MOST_EXTRAS = 4096;
  if (!table) table = new Extras;
  for (size_t i = 0; i < table->texts.size(); ++i)
    if (table->texts[i] == text) return static_cast<uint16_t>(known + i);
  if (table->texts.size() >= MOST_EXTRAS) return 0;
  table->texts.emplace_back(text);
  return static_cast<uint16_t>(known + table->texts.size() - 1);
}

std::string_view extra_text(const Extras* table, size_t known, uint16_t value) {
  const size_t index = value - known;
  return table && index < table->texts.size() ? std::string_view(table->texts[index]) : std::string_view();
}

}  // namespace qm::vocab_detail
