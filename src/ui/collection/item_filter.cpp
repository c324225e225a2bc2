/*
 * Builds a sorted list of all published items once, with the kind, faction, card and searchable
 * names of each, and then answers every query by running through it. `visible_items` keeps that
 * order, so filtering needs no further sorting.
 */
#include "ui/collection/item_filter.h"

#include <algorithm>
#include <tuple>

#include "core/i18n.h"
#include "core/player/card_news.h"
#include "core/player/progression_data.h"
#include "ui/detail/deck_curve.h"
#include "ui/detail/face_card.h"
#include "ui/detail/item_texts.h"

namespace qm {

namespace {

auto place_of(const std::string& id, const std::string& kind) {
  const auto& kinds = ItemTexts::KIND_KEYS;
  // A kind that isn't in the table gets the position past its end and sorts after all others.
  // Within a kind the rarity decides, then the id.
  const auto at = std::find_if(kinds.begin(), kinds.end(), [&](const auto& each) { return each.first == kind; });
  return std::tuple(at - kinds.begin(), ItemTexts::rarity_rank(ProgressionData::rarity_of(id)), id);
}

}  // namespace

ItemFilter::ItemFilter() {
  for (const std::string& id : ProgressionData::published_items()) {
    const std::string faction = ProgressionData::faction_of(id);
    // Name and id share one text so that a single search covers both; the line break keeps a match
    // from running from one into the other.
    _items.push_back({id, ProgressionData::kind_of(id), faction.empty() ? "neutral" : faction, face_card(id),
                      plain(ItemTexts::display_name(id)) + "\n" + plain(ProgressionData::local_id(id))});
  }
  std::sort(_items.begin(), _items.end(),
            [](const Known& a, const Known& b) { return place_of(a.id, a.kind) < place_of(b.id, b.kind); });
}

void ItemFilter::set_search(std::string_view text) { _search = plain(trim(text)); }

void ItemFilter::clear() {
  faction = ALL;
  cost = -1;
  _search.clear();
}

bool ItemFilter::_passes(const Known& item) const {
  // An empty search is found in any text and so lets everything pass. Once a cost is chosen, items
  // without a card drop out.
  return (kind == ALL || kind == item.kind) && (faction == ALL || faction == item.faction) &&
         (cost < 0 || (!item.card->empty() && cost == DeckCurve::bucket_of(item.card->cost))) &&
         item.names.find(_search) != std::string::npos && filters.matches(item.card, item.id) &&
         (!news_only || CardNews::badge_wanted(item.id));
}

std::vector<std::string> ItemFilter::visible_items() const {
  std::vector<std::string> ids;
  for (const Known& item : _items)
    if (_passes(item)) ids.push_back(item.id);
  return ids;
}

std::string ItemFilter::caption() const {
  // Each condition that holds adds 1: a faction, a cost and one drawer filter give " (3)". The
  // kind isn't counted, as the caption names it.
  const int active = filters.active_count() + (faction != ALL) + (cost >= 0) + !_search.empty();
  const std::string text = tr("filter.title") + " · " + ItemTexts::kind_text(kind);
  return active > 0 ? text + fill(" (%d)", {active}) : text;
}

Cards ItemFilter::cards() const {
  Cards cards;
  for (const Known& item : _items) cards.push_back(item.card);
  return cards;
}

}  // namespace qm
