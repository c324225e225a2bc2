/*
 * Reads card records as an author wrote them and turns their fields into message text or yes-or-no
 * answers. The overloads with a key look up the field and pass it on, so a missing one gives the
 * fallback or false.
 */
#include "core/catalogue/checks.h"

namespace qm::checks {

std::string in_brackets(const std::vector<std::string_view>& texts) {
  std::string list;
  for (std::string_view text : texts) list.append(list.empty() ? "\"" : ", \"").append(text).append("\"");
  return "[" + list + "]";
}

std::string as_text(const Json& value) {
  return value.is_string() ? value.get_ref<const std::string&>() : canonical_json(value);
}

std::string as_text(const Json& record, std::string_view key, std::string_view fallback) {
  const Json* value = find(record, key);
  return value ? as_text(*value) : std::string(fallback);
}

bool in_range(const Json& value, int low, int high) {
  // Comparing as double lets 3.0 pass and keeps a number too big for int from wrapping into the
  // range.
  return is_whole(value) && value.get<double>() >= low && value.get<double>() <= high;
}

bool in_range(const Json& record, std::string_view key, int low, int high) {
  const Json* value = find(record, key);
  return value && in_range(*value, low, high);
}

bool is_filled_list(const Json* value) { return value && value->is_array() && !value->empty(); }
bool is_filled_record(const Json* value) { return value && value->is_object() && !value->empty(); }
bool is_blank(const Json* value) {
  return !value || !value->is_string() || trim(value->get_ref<const std::string&>()).empty();
}

// A passive part stands whatever its effect; an on_edge part needs a standing effect and a keyword
// that is no state.
bool is_standing(Trigger trigger, const Json& part) {
  if (trigger == Trigger::passive) return true;
  return trigger == Trigger::on_edge && contains(STANDING_EFFECTS, effect_of(part)) &&
         !contains(KEYWORD_STATES, word<Keyword>(part, "keyword"));
}

}  // namespace qm::checks
