/*
 * Turns the state of a unit in battle into the texts and boxes beside its card. The helpers first
 * collect lines, leaving out what does not apply, and the sections then join them into rich text.
 * add_cards shows whole cards, while add_state stacks the evolution, charges, numbers, effects and
 * modules in that order. The unit is only read, and the texts hold its values at the time of the
 * call, so they must be built again after a change.
 */
#include "ui/detail/unit_info.h"

#include "core/battle/battle_state.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/explain.h"
#include "core/texts/text_colors.h"
#include "ui/cards/card_view.h"
#include "ui/cards/module_chip.h"
#include "ui/cards/unit_status.h"
#include "ui/detail/card_info.h"
#include "ui/detail/info_parts.h"
#include "ui/hud/charge_bar_view.h"

namespace qm {

namespace {

using Lines = std::vector<std::string>;

// The symbol is put in before coloring, so it takes the same tone as the text.
std::string number_line(std::string_view category, const std::string& text, std::string_view tone) {
  return TextColors::stat_bbcode(fill("%s %s", {TextColors::symbol(category), text}), tone);
}

// Splits the attack into its origins. The permanent part is the difference from the card's
// definition: 5 on a card of 3 gives 2. Parts of zero are left out, while negative ones stay.
Lines attack_changes(const BattleUnit& unit) {
  Lines changes;
  const auto add = [&](const char* key, int by) {
    if (by != 0) changes.push_back(tr(key, by));
  };
  add("card_detail.mod_permanent", unit.attack - unit.def->attack);
  add("card_detail.mod_this_turn", unit.temp_attack);
  add("card_detail.mod_banner", unit.aura);
  add("card_detail.mod_edge", unit.edge_bonus());
  return changes;
}

Lines number_lines(const BattleUnit& unit) {
  const int attack = unit.def->attack, health = unit.def->health;
  Lines lines = {number_line("attack", tr("card_detail.attack_now", unit.atk(), attack),
                             TextColors::stat_tone(unit.atk(), attack))};
  // The breakdown follows the attack line directly, and is missing when nothing has changed.
  if (const Lines changes = attack_changes(unit); !changes.empty())
    lines.push_back(TextColors::span(TextColors::MUTED_HEX, tr("card_detail.attack_modifiers", join(changes, ", "))));
  lines.push_back(number_line("health", tr("card_detail.health_now", unit.hp, unit.max_hp, health),
                              TextColors::health_tone(unit.hp, unit.max_hp, health)));
  const auto add = [&](const char* category, const char* key, int amount) {
    // Only amounts above zero get a line: 4 health of 7 shows a damage of 3, full health shows
    // none.
    if (amount > 0) lines.push_back(TextColors::tag(category, tr(key, amount)));
  };
  add("damage", "card_detail.damage_taken", unit.max_hp - unit.hp);
  add("health", "card_detail.temp_health", unit.temp_health);
  add("shield", "card_detail.shield_n", unit.shield);
  // Kills and survived turns are shown even when they are zero.
  lines.push_back(tr("card_detail.kills_n", unit.kills));
  lines.push_back(tr("card_detail.turns_survived_n", unit.turns_survived));
  return lines;
}

// Extends the shared status lines with keywords and timed conditions. The value is worked out
// before add looks at its condition, so the calls for it also run with empty keyword lists.
Lines effect_lines(const BattleUnit& unit) {
  Lines lines = status_lines(unit);
  const auto add = [&](bool applies, const char* category, const char* key, const std::string& value) {
    if (applies) lines.push_back(TextColors::tag(category, tr(key, value)));
  };
  add(!unit.granted_keywords.empty(), "keyword", "card_detail.granted_keywords",
      CardInfo::keyword_names(unit.granted_keywords));
  add(!unit.temp_keywords.empty(), "keyword", "card_detail.temp_keywords", CardInfo::keyword_names(unit.temp_keywords));
  add(unit.vulnerable > 0, "debuff", "card_detail.vulnerable_s", BattleState::turns_text(unit.vulnerable));
  add(unit.immobile > 0, "debuff", "card_detail.immobile_s", BattleState::turns_text(unit.immobile));
  return lines;
}

void add_evolution(Column& in, const Route& taken) {
  Column& box = InfoParts::section(in, tr("card_detail.evolution"), TextColors::color("buff"));
  InfoParts::rich(box, EffectText::bbcode(EffectText::evolution_lines(taken)), 18);
}

// Returns before the section is made, so a unit without charges gets no empty heading.
void add_charges(Column& in, const std::vector<ChargeBar>& bars) {
  if (bars.empty()) return;
  Column& box = InfoParts::section(in, tr("card_detail.charges"), TextColors::color("energy"));
  for (const ChargeBar& bar : bars) {
    InfoParts::wrapped(box, ChargeBarView::describe(bar), 18, UITheme::TEXT);
    box.add<ChargeBarView>(bar);
    InfoParts::note(box, ChargeBarView::tip(bar), 15);
  }
}

// Unlike the charges, this section is there for a unit without effects too, and then says so. The
// definitions below explain the terms used.
void add_effects(Column& in, const BattleUnit& unit) {
  Column& box = InfoParts::section(in, tr("card_detail.status_effects"), UITheme::ENEMY);
  const Lines lines = effect_lines(unit);
  InfoParts::rich(box, lines.empty() ? tr("card_detail.none") : join(lines, "\n"));
  Terms terms = Explain::keys_for_unit(unit);
  // Keeps the terms with these two prefixes, since other kinds do not belong under status effects.
  std::erase_if(terms, [](const std::string& term) {
    return !starts_with(term, "statuses:") && !starts_with(term, "keywords:");
  });
  if (!terms.empty()) InfoParts::rich(box, Explain::definitions_bbcode(terms), 17);
}

// Equipment and module are separate slots, each with its own state; the note appears only when
// both are empty.
void add_modules(Column& in, const BattleUnit& unit) {
  Column& box = InfoParts::section(in, tr("card_detail.installed_modules"), UITheme::EQUIPMENT);
  if (unit.equipment) CardInfo::add_module(box, unit.equipment, ModuleChip::PERMANENT, unit.equipment_state);
  if (unit.module) CardInfo::add_module(box, unit.module, ModuleChip::TACTICAL, unit.module_state);
  if (!unit.equipment && !unit.module) InfoParts::note(box, tr("card_detail.no_modules"), 18);
}

}  // namespace

ShownStats UnitInfo::shown_stats(const BattleUnit& unit) {
  ShownStats stats;
  stats.atk = unit.atk(), stats.hp = unit.hp, stats.shield = unit.shield;
  add_live_fields(stats, unit);
  return stats;
}

// Collects the spells first, because the row is added only if there is something to put in it.
// Names that lead to an empty card are dropped.
void UnitInfo::add_cards(Column& in, const BattleUnit& unit) {
  Cards spells;
  for (NameId spell : unit.altered_by)
    if (const CardRef card = CardDB::card_named(name_of(spell)); !card->empty()) spells.push_back(card);
  if (!unit.equipment && spells.empty()) return;
  Row& row = in.add<Row>(InfoParts::GAP);
  if (unit.equipment) {
    Column& box = InfoParts::section(row, tr("card_detail.permanent_module_card"), UITheme::EQUIPMENT);
    // The section returns its inner box, but the row lays out the box's parent, so that one is
    // told to expand. It takes the spare width only when no spells stand beside it.
    box.parent()->as_control()->expand(spells.empty(), false);
    CardInfo::card_strip(box, {CardView::equipment_card(unit.equipment)}, "ModuleCard");
  }
  if (spells.empty()) return;
  Column& box = InfoParts::section(row, tr("card_detail.altered_by_spells"), UITheme::ACCENT);
  CardInfo::card_strip(box, spells, "SpellCard");
}

void UnitInfo::add_state(Column& in, const BattleUnit& unit) {
  // The evolution is a pointer that may be null, so it is checked here before add_evolution gets a
  // reference.
  if (unit.evolution) add_evolution(in, *unit.evolution);
  add_charges(in, ChargeBarView::shown(unit.charge_bars()));
  Column& numbers = InfoParts::section(in, tr("card_detail.stats"), UITheme::ACCENT);
  InfoParts::rich(numbers, join(number_lines(unit), "\n"));
  add_effects(in, unit);
  add_modules(in, unit);
}

}  // namespace qm
