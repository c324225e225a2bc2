/*
 * Adds up damage per seat and card as events arrive, then turns the sums into rows for display.
 * add_event files an event under the seat that dealt the damage, total sums one seat's ledger, and
 * summary joins that ledger with the deck and the played cards by card name. Both queries use the
 * seat as an unchecked index, so it must be 0 or 1.
 */
#include "core/battle/match_stats.h"

#include <cmath>

namespace qm {

void MatchStats::add_event(const Event& event) {
  const bool base = event.kind == EventKind::base_hit;
  if (!base && !contains(UNIT_KINDS, event.kind)) return;
  const int amount = event.number("amount"), seat = event.number("src_player", event.number("from_player", -1));
  const std::string card = event.word("src_card");
  // Past this line the seat is a valid index and the amount is positive, so the ledger holds no
  // entry without damage.
  if (amount <= 0 || card.empty() || (seat != 0 && seat != 1)) return;
  auto& ledger = _ledger[seat];
  auto entry = std::find_if(ledger.begin(), ledger.end(), [&](const Dealt& dealt) { return dealt.card == card; });
  if (entry == ledger.end()) entry = ledger.insert(ledger.end(), {card});
  (base ? entry->base : entry->units) += amount;
}

int MatchStats::total(int seat) const {
  int total = 0;
  for (const Dealt& dealt : _ledger[seat]) total += dealt.units + dealt.base;
  return total;
}

MatchStats::Summary MatchStats::summary(int seat, const Cards& deck, const Cards& played, bool show_unplayed) const {
  std::vector<Row> rows;
  // The returned reference lasts only until the next call, because emplace_back may move the rows.
  const auto row_of = [&](const std::string& name, CardRef card) -> Row& {
    for (Row& row : rows)
      if (row.name == name) return row;
    Row& row = rows.emplace_back();
    row.name = name;
    row.card = card;
    row.copies = 0;
    return row;
  };
  for (CardRef card : deck) ++row_of(card->name, card).copies;
  for (CardRef card : played) row_of(card->name, card).played = true;
  Summary summary;
  for (const Dealt& dealt : _ledger[seat]) {
    Row& row = row_of(dealt.card, no_card());
    row.played = true;
    row.units = dealt.units;
    row.base = dealt.base;
    row.total = dealt.units + dealt.base;
    summary.units += dealt.units;
    summary.base += dealt.base;
  }
  summary.total = summary.units + summary.base;

  const auto share = [&](int part) {
    // Each share is rounded alone, so three equal cards get 33 each and not 100 together; without
    // damage it is 0.
    return summary.total ? static_cast<int>(std::lround(100.0 * part / summary.total)) : 0;
  };
  for (Row& row : rows) {
    if (!row.played && !show_unplayed) continue;
    row.copies = std::max(1, row.copies);
    row.pct = share(row.total);
    row.units_pct = share(row.units);
    row.base_pct = share(row.base);
    summary.rows.push_back(row);
  }
  // Ties keep the order in which the rows were made: deck, played cards, ledger.
  std::stable_sort(summary.rows.begin(), summary.rows.end(),
                   [](const Row& a, const Row& b) { return a.played != b.played ? a.played : a.total > b.total; });
  if (!summary.rows.empty()) summary.rows.front().mvp = summary.rows.front().total > 0;
  return summary;
}

}  // namespace qm
