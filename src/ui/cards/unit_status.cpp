/*
 * Translates the state of a unit in battle into what the interface shows. states_of() gathers the
 * active states once, in a fixed order, as a category, a count and a full text; status_lines() and
 * status_signs() only format that list, so they agree on what is listed and in which order. The
 * charge bars and the evolution go into ShownStats instead.
 */
#include "ui/cards/unit_status.h"

#include "core/battle/battle_state.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/text_colors.h"

namespace qm {

void add_live_fields(ShownStats& stats, const BattleUnit& unit) {
  // Counters may come from the unit itself or from its definition. When no bars result, the field
  // stays unset rather than holding an empty list, so ShownStats::empty() can still be true.
  if (unit.may_charge() || !unit.counters.empty() || !unit.def->counters.empty())
    if (std::vector<ChargeBar> bars = unit.charge_bars(); !bars.empty()) stats.charge_bars = std::move(bars);
  stats.evolution = unit.evolution;
}

namespace {

struct Status {
  std::string_view category;
  int count;         // points or turns; 0: it has no count
  std::string text;  // the full text
};

std::vector<Status> states_of(const BattleUnit& unit) {
  std::vector<Status> states;
  // The number is kept apart from the text as well, because the short signs print it without the
  // words. Zero or less adds nothing.
  const auto counted = [&](int count, std::string_view category, const char* key) {
    if (count > 0) states.push_back({category, count, tr(key, count)});
  };
  const auto lasting = [&](int turns, std::string_view category, const char* key) {
    if (turns > 0) states.push_back({category, turns, tr(key, BattleState::turns_text(turns))});
  };
  // A count of 0 marks a state without a number, so its sign is the symbol alone.
  const auto keyword = [&](bool applies, std::string_view category, Keyword word) {
    if (applies) states.push_back({category, 0, EffectText::keyword_name(word)});
  };
  counted(unit.poison, "poison", "effect.poison_n");
  counted(unit.burn, "burn", "effect.burn_n");
  lasting(unit.stun, "stun", "battle.stun_s");
  lasting(unit.silence, "silence", "battle.silence_s");
  // Frostbite and terror borrow the category of stun and with it the color and symbol. Only their
  // full texts tell the three apart.
  lasting(unit.frostbite, "stun", "effect.frostbite_s");
  lasting(unit.terror, "stun", "effect.terror_s");
  if (unit.prey) states.push_back({"damage", 0, tr("effect.prey_mark")});
  counted(unit.contract, "neutral", "effect.contract_left_n");
  keyword(unit.barrier, "shield", Keyword::barrier);
  keyword(unit.stealth, "silence", Keyword::stealth);
  keyword(unit.reborn, "health", Keyword::reborn);
  return states;
}

}  // namespace

std::vector<std::string> status_lines(const BattleUnit& unit) {
  std::vector<std::string> lines;
  for (const Status& state : states_of(unit)) lines.push_back(TextColors::tag(state.category, state.text));
  return lines;
}

std::vector<std::string> status_signs(const BattleUnit& unit) {
  constexpr std::string_view NO_SIGN = "●";  // for a state that has only a color
  std::vector<std::string> signs;
  for (const Status& state : states_of(unit)) {
    const std::string_view sign = TextColors::symbol(state.category);
    // The no-break space keeps a number on the same line as its symbol: 3 poison is the symbol,
    // the space and "3".
    const std::string count = state.count > 0 ? "\u00a0" + std::to_string(state.count) : "";
    signs.push_back(TextColors::tag(state.category, std::string(sign.empty() ? NO_SIGN : sign) + count, false));
  }
  return signs;
}

}  // namespace qm
