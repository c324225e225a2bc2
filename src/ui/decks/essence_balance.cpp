/*
 * Weighs the essence a deck makes against what it spends, card by card. `of` walks the deck once:
 * for each copy it collects the abilities that give essence, reduces them to a set of colors and
 * adds one to the tally of each, then does the same for the prices. Units also add their charge
 * bars, merged by counter. `warnings` works from the finished tallies alone.
 */
#include "ui/decks/essence_balance.h"

#include <algorithm>

#include "core/battle/battle_unit.h"
#include "core/battle/order.h"
#include "core/catalogue/card_sets.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"

namespace qm {

namespace {

// Goes down into granted abilities and those of summoned tokens, so that chain has to end
// somewhere. It appends to `found` without clearing it, which lets `of` add a module's abilities
// to the card's own.
void gather(const std::vector<AbilityRef>& abilities, std::vector<AbilityRef>& found) {
  for (AbilityRef ability : abilities) {
    if (ability->is_essence()) found.push_back(ability);
    if (ability->granted) gather({ability->granted}, found);
    if (ability->token) gather(ability->token->abilities, found);
  }
}

// "any" counts for every color in use.
ColorSet colors_of(const std::vector<AbilityRef>& gains) {
  ColorSet colors;
  for (AbilityRef gain : gains) {
    colors.add(gain->essence);
    if (gain->essence == EssenceKind::any) colors |= CardSets::colors();
  }
  return colors;
}

// A price in two colors counts for both.
void add_spent(const Price& price, ColorSet& colors) {
  for (EssenceKind color : ESSENCE_COLORS)
    if (at(price.fixed, color) > 0) colors.add(color);
  for (const HybridPrice& hybrid : price.hybrids) colors.add(hybrid.first), colors.add(hybrid.second);
}

// `colors` is a set, so a card with two abilities of one color adds 1 to that color, not 2.
void count(Essence& cards, ColorSet colors) {
  for (EssenceKind color : colors.list()) ++at(cards, color);
}

void add_bars(std::vector<EssenceBalance::Bar>& bars, CardRef card, CardRef module) {
  const Unit unit = BattleUnit::make(card, 0, 0, BoardLayout::classic());
  unit->equipment = module;
  for (const ChargeBar& charge : unit->charge_bars()) {
    auto bar =
        std::find_if(bars.begin(), bars.end(), [&](const auto& known) { return known.counter == charge.counter; });
    if (bar == bars.end()) bar = bars.insert(bars.end(), {charge.counter});
    ++bar->cards;
    bar->sources += static_cast<int>(charge.sources.size());
    bar->discharges += static_cast<int>(charge.discharges.size());
    // Thresholds 3 and 5, followed by 5 and 2 from another card, become 2, 3, 5.
    for (int threshold : charge.thresholds)
      if (!contains(bar->thresholds, threshold)) bar->thresholds.push_back(threshold);
    std::sort(bar->thresholds.begin(), bar->thresholds.end());
  }
}

}  // namespace

std::vector<AbilityRef> EssenceBalance::generators(CardRef card) {
  std::vector<AbilityRef> found;
  gather(card->abilities, found);
  return found;
}

EssenceBalance EssenceBalance::of(const Cards& deck, const EquipmentMap& modules) {
  EssenceBalance balance;
  balance.colors = CardDB::essence_mask(deck, modules);
  for (CardRef card : deck) {
    // Modules are looked up by card name, so each copy of a card is counted with the same one.
    const auto worn = modules.find(card->name);
    const CardRef module = worn == modules.end() ? nullptr : worn->second;
    std::vector<AbilityRef> gains = generators(card);
    if (module) gather(module->abilities, gains);
    balance.generator_cards += !gains.empty();
    count(balance.sources, colors_of(gains));

    // A card with evolutions counts as a consumer even if playing it costs no essence.
    balance.consumer_cards += card->essence_cost.present || !card->evolutions.empty();
    ColorSet spent;
    add_spent(card->essence_cost, spent);
    for (const Route& route : card->evolutions) add_spent(route.cost, spent);
    count(balance.consumers, spent);
    if (card->is_unit()) add_bars(balance.bars, card, module);
  }
  return balance;
}

std::vector<std::string> EssenceBalance::warnings() const {
  std::vector<std::string> texts;
  // A color that the deck does not spend gives no warning. With MIN_SOURCES at 4, three sources
  // warn and four do not.
  for (EssenceKind color : ESSENCE_COLORS)
    if (at(consumers, color) > 0 && at(sources, color) < MIN_SOURCES)
      texts.push_back(tr("deck_editor.warn_few_sources", EffectText::essence_name(text_of(color)), at(sources, color),
                         MIN_SOURCES));
  if (consumer_cards > generator_cards)
    texts.push_back(tr("deck_editor.warn_more_consumers", consumer_cards, generator_cards));
  return texts;
}

}  // namespace qm
