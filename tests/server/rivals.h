// Two players for tests of matches: decks without a common card, and orders drawn by chance from what the rules allow.
#pragma once

#include <string>
#include <vector>

#include "base/random.h"
#include "core/catalogue/card_db.h"
#include "core/player/deck_store.h"
#include "net/remote_session.h"

namespace qm {

// Every second card of the catalogue: two players never hold the same one.
inline std::vector<std::string> rival_deck(int player, uint64_t seed) {
  Rng rng(seed * 2 + player);
  std::vector<std::string> names;
  const Cards& catalog = CardDB::load_cards();
  for (size_t i = static_cast<size_t>(player); i < catalog.size(); i += 2) names.push_back(catalog[i]->name);
  rng.shuffle(names);
  std::vector<std::string> deck;
  for (const std::string& name : names) {
    deck.push_back(name);
    const std::string problem = DeckStore::problem(deck);
    if (problem != "" && problem != "small") deck.pop_back();
    if (deck.size() == DeckStore::DECK_SIZE) break;
  }
  return deck;
}

struct Wish {
  int hand_index, slot, side;
};
// Orders that the session's mirror allows, in a random order.
inline std::vector<Wish> wishes(const MatchSession& session, int seat, Rng& rng) {
  std::vector<Wish> allowed;
  const int cards = static_cast<int>(session.state->players[seat].hand.size());
  for (int card = 0; card < cards; ++card)
    for (int slot = -1; slot < session.state->field_size(); ++slot)
      for (int side : {0, 1})
        if (session.validate_order(seat, card, slot, side).empty()) allowed.push_back({card, slot, side});
  rng.shuffle(allowed);
  return allowed;
}

}  // namespace qm
