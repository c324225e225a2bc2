#include "core/texts/search_text.h"

#include "base/text.h"

namespace qm {

std::string search_text(std::string_view text) {
  constexpr char32_t FIRST = U'à';
  constexpr std::u32string_view PLAIN = U"aaaaaaæceeeeiiiiðnooooo÷øuuuuyþy";  // for it and the letters that follow
  std::vector<char32_t> points = code_points(lower(text));
  for (char32_t& point : points)
    if (point >= FIRST && point < FIRST + PLAIN.size()) point = PLAIN[point - FIRST];
  return from_code_points(points);
}

}  // namespace qm
