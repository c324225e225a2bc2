#include "ui/decks/catalogue_filter.h"

#include "core/i18n.h"
#include "core/player/progression_data.h"
#include "ui/cards/card_view.h"
#include "ui/detail/deck_curve.h"

namespace qm {

CatalogueFilter::CatalogueFilter(const DeckEditorModel& deck)
    : _deck(deck), _cards(_know(deck.catalog())), _modules(_know(deck.equipment_catalog())) {}

std::vector<CatalogueFilter::Known> CatalogueFilter::_know(const Cards& cards) {
  std::vector<Known> known;
  for (CardRef card : cards)
    known.push_back(
        {card, plain(card->name + "\n" + I18n::card_name(card->name)),
         card->equipment ? ProgressionData::module_item(card->name) : ProgressionData::card_item(card->name)});
  return known;
}

void CatalogueFilter::set_search(std::string_view text) { _search = plain(trim(text)); }

void CatalogueFilter::clear() {
  faction = equipment = ALL;
  cost = -1;
  _search.clear();
}

bool CatalogueFilter::_passes(const Known& known) const {
  const CardRef card = known.card;
  return (kind == "cards" || kind == text_of(card->type)) && (faction == ALL || faction == text_of(card->faction)) &&
         (cost < 0 || cost == DeckCurve::bucket_of(card->cost)) && known.names.find(_search) != std::string::npos &&
         (!in_deck_only || _deck.copies_of(card->name) > 0) && filters.matches(card, known.item);
}

bool CatalogueFilter::_module_passes(const Known& known) const {
  const bool carried = !_deck.holder_of(known.card->name).empty();
  return (equipment == ALL || carried == (equipment == "used")) && known.names.find(_search) != std::string::npos &&
         filters.matches(CardView::equipment_card(known.card), known.item);
}

Cards CatalogueFilter::listed() const {
  Cards found;
  for (const Known& known : lists_equipment() ? _modules : _cards)
    if (lists_equipment() ? _module_passes(known) : _passes(known)) found.push_back(known.card);
  return found;
}

std::string CatalogueFilter::caption() const {
  std::string text = tr("filter.title");
  for (const auto& [key, name] : KINDS)
    if (key == kind) text += " · " + tr(name);
  const int active = filters.active_count() + (faction != ALL) + (cost >= 0) + !_search.empty();
  return active > 0 ? text + fill(" (%d)", {active}) : text;
}

}  // namespace qm
