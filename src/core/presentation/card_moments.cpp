#include "core/presentation/card_moments.h"

#include <map>
#include <optional>

#include "base/files.h"
#include "base/json.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/presentation/presentation_file.h"

namespace qm {

std::string (*CardMoments::chosen_variant)(CardRef) = nullptr;

namespace {

using Moments = std::map<std::string, CardMoment, std::less<>>;  // by kind; an empty one removes the plain card's

struct State {
  bool loaded = false;
  std::map<std::string, Moments, std::less<>> cards;
  std::vector<std::string> problems;
};
State& state() {
  static State one;
  static const bool registered = (on_reset([] { CardMoments::reset(); }), true);
  (void)registered;
  return one;
}

const CardMoments::Option* option_of(std::string_view kind) {
  for (const auto& option : CardMoments::OPTIONS)
    if (option.kind == kind) return &option;
  return nullptr;
}

bool accepts(const CardMoments::Option& option, const Json& preset) {
  if (!preset.is_string()) return false;
  const auto& name = preset.get_ref<const std::string&>();
  return name.empty() || contains(option.presets, std::string_view(name));
}

std::string preset_names(const CardMoments::Option& option) {
  std::vector<std::string> names;
  for (std::string_view preset : option.presets)
    if (!preset.empty()) names.emplace_back(preset);
  return join(names, ", ");
}

CardMoment read_moment(const Json& value) {
  if (value.is_string()) return {value.get<std::string>(), {}};
  return {get_text(value, "preset"), CardMoments::clean_sequence(get_record(value, "sequence"))};
}

std::string value_error(const CardMoments::Option& option, const Json& value) {
  if (value.is_string()) return accepts(option, value) ? "" : "must be \"\" or one of " + preset_names(option);
  if (!value.is_object()) return "must be a preset name or an object {preset, sequence}";
  if (const Json* preset = find(value, "preset"); preset && !accepts(option, *preset))
    return "preset must be one of " + preset_names(option);
  if (const Json* sequence = find(value, "sequence"); sequence && !sequence->is_object())
    return "sequence must be an object {enter, hold, exit, tracks}";
  return read_moment(value).empty() ? "needs a preset or a sequence with tracks" : "";
}

// Visits every member of every card's record, with its problem if any. A record that is not an object has an empty
// kind.
template <class Visit>
void each_moment(const Json& document, Visit visit) {
  for (const auto& card : get_record(document, "cards").items()) {
    if (!card.value().is_object()) {
      visit(card.key(), std::string(), Json(), std::string("must be an object"));
      continue;
    }
    for (const auto& moment : card.value().items()) {
      const auto* option = option_of(moment.key());
      visit(card.key(), moment.key(), moment.value(),
            option ? value_error(*option, moment.value()) : std::string("unknown moment"));
    }
  }
}

std::string shown_variant(CardRef card, std::string_view asked) {
  if (!asked.empty()) return std::string(asked);
  if (card->raw) {
    if (std::string look = get_text(get_record(*card->raw, "look"), "variant"); !look.empty()) return look;
    if (std::string own = get_text(*card->raw, "variant"); !own.empty()) return own;
  }
  return CardMoments::chosen_variant ? CardMoments::chosen_variant(card) : "";
}

const CardMoment* find_moment(const std::string& card_key, std::string_view kind) {
  const auto& cards = state().cards;
  const auto record = cards.find(card_key);
  if (record == cards.end()) return nullptr;
  const auto moment = record->second.find(kind);
  return moment == record->second.end() ? nullptr : &moment->second;
}

}  // namespace

// Lookups

CardMoment CardMoments::moment_value(CardRef card, std::string_view kind, std::string_view variant) {
  if (card->empty() || !option_of(kind)) return {};
  if (!state().loaded) load_file();
  if (state().cards.empty()) return {};
  const std::string look = shown_variant(card, variant);
  const CardMoment* moment = look.empty() ? nullptr : find_moment(card->name + "::" + look, kind);
  if (!moment) moment = find_moment(card->name, kind);
  return moment ? *moment : CardMoment{};
}

std::string CardMoments::moment_for(CardRef card, std::string_view kind, std::string_view variant) {
  const CardMoment moment = moment_value(card, kind, variant);
  return moment.empty() ? "" : moment.preset.empty() ? std::string(SEQUENCE) : moment.preset;
}

bool CardMoments::has_moment(CardRef card, std::string_view kind, std::string_view variant) {
  return !moment_value(card, kind, variant).empty();
}

// The document

void CardMoments::load_file(const std::string& given) {
  const std::string path = given.empty() ? data_path(PATH) : given;
  auto document = PresentationFile::read(path, FORMAT, VERSION);
  if (!document.problems.empty()) {
    auto older = PresentationFile::read(path, FORMAT, 1);
    if (older.problems.empty()) document = std::move(older);
  }
  use(document.data);
  auto& problems = state().problems;
  problems.insert(problems.begin(), document.problems.begin(), document.problems.end());
}

void CardMoments::use(const Json& document) {
  state() = {true, {}, validate(document)};
  each_moment(document,
              [](const std::string& card, const std::string& kind, const Json& value, const std::string& problem) {
                if (problem.empty()) state().cards[card][kind] = read_moment(value);
              });
}

void CardMoments::reset() { state() = {}; }
const std::vector<std::string>& CardMoments::problems() { return state().problems; }

std::vector<std::string> CardMoments::validate(const Json& document) {
  if (const Json* cards = find(document, "cards"); cards && !cards->is_object()) return {"cards: must be an object"};
  std::vector<std::string> problems;
  each_moment(document, [&](const std::string& card, const std::string& kind, const Json&, const std::string& problem) {
    if (!problem.empty()) problems.push_back("cards." + card + (kind.empty() ? "" : "." + kind) + ": " + problem);
  });
  return problems;
}

MotionSequence CardMoments::clean_sequence(const Json& value) {
  MotionSequence sequence = read_motion(value, {SEQUENCE_LAYER});
  return sequence.empty() ? MotionSequence{} : sequence;
}

}  // namespace qm
