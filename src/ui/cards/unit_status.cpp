#include "ui/cards/unit_status.h"

#include "core/battle/battle_state.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/text_colors.h"

namespace qm {

void add_live_fields(ShownStats& stats, const BattleUnit& unit) {
  if (unit.may_charge() || !unit.counters.empty() || !unit.def->counters.empty())
    if (std::vector<ChargeBar> bars = unit.charge_bars(); !bars.empty()) stats.charge_bars = std::move(bars);
  stats.evolution = unit.evolution;
}

std::vector<std::string> status_lines(const BattleUnit& unit) {
  std::vector<std::string> lines;
  const auto add = [&](bool applies, std::string_view category, auto text) {
    if (applies) lines.push_back(TextColors::tag(category, text()));
  };
  const auto counted = [](const char* key, int count) { return [=] { return tr(key, count); }; };
  const auto turns = [](const char* key, int count) { return [=] { return tr(key, BattleState::turns_text(count)); }; };
  const auto keyword = [](Keyword word) { return [=] { return EffectText::keyword_name(word); }; };
  add(unit.poison > 0, "poison", counted("effect.poison_n", unit.poison));
  add(unit.burn > 0, "burn", counted("effect.burn_n", unit.burn));
  add(unit.stun > 0, "stun", turns("battle.stun_s", unit.stun));
  add(unit.silence > 0, "silence", turns("battle.silence_s", unit.silence));
  add(unit.frostbite > 0, "stun", turns("effect.frostbite_s", unit.frostbite));
  add(unit.terror > 0, "stun", turns("effect.terror_s", unit.terror));
  add(unit.prey, "damage", [] { return tr("effect.prey_mark"); });
  add(unit.contract > 0, "neutral", counted("effect.contract_left_n", unit.contract));
  add(unit.barrier, "shield", keyword(Keyword::barrier));
  add(unit.stealth, "silence", keyword(Keyword::stealth));
  add(unit.reborn, "health", keyword(Keyword::reborn));
  return lines;
}

}  // namespace qm
