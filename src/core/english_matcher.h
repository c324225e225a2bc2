// Finds the text with placeholders that an English sentence was made from, and the values in it. I18n owns one.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace qm {

class EnglishMatcher {
 public:
  struct Capture {
    std::string_view text;
    bool whole_number;
  };
  struct Match {
    int id = -1;  // -1: no text explains the sentence
    std::vector<Capture> captures;
  };

  // Texts without placeholders, with "%%", or with less than four characters around the placeholders are passed over.
  void add(int id, std::string_view text);
  void finish();  // after the last text: the most literal ones come first
  Match match(std::string_view sentence) const;

 private:
  // A text is literal, placeholder, literal, ..., literal.
  struct Slot {
    std::string before;
    bool whole_number = false, plus = false;  // %d, %+d
    bool may_be_empty = false;                // a plural ending
  };
  struct Template {
    int id = -1;
    std::vector<Slot> slots;
    std::string end;
    size_t literal = 0, texts = 0;
    std::string_view start() const { return slots.front().before; }
  };
  class Attempt;

  std::vector<Template> _templates;
  std::vector<uint16_t> _by_first_byte[256];  // templates that can begin with the byte, in order
};

}  // namespace qm
