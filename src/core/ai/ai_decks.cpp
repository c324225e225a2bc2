/*
 * Sets up a computer opponent and the deck it brings. opponent() settles the personality first,
 * since pick() both looks decks up by it and mixes it into its generator. pick() then draws a
 * ready-made deck or has random_names() shuffle one out of the catalog. With the same seed, level,
 * personality and card data, the deck comes out the same.
 */
#include "core/ai/ai_decks.h"

#include "core/ai/ai_profile.h"
#include "core/player/deck_store.h"

namespace qm {

// The pointers lead into all(), so they hold only while that list stays as it is.
std::vector<const DeckRecord*> AIDecks::for_personality(std::string_view personality) {
  std::vector<const DeckRecord*> decks;
  for (const DeckRecord& deck : all())
    if (deck.personality == personality) decks.push_back(&deck);
  return decks;
}

// A listed personality passes through; any other text, even an empty one, asks for a draw that the
// seed alone decides.
std::string AIDecks::resolve_personality(std::string_view choice, int64_t seed) {
  if (contains(AIProfile::PERSONALITIES, choice)) return std::string(choice);
  constexpr std::array DRAWN = {AIProfile::AGGRESSIVE, AIProfile::CONTROL, AIProfile::TEMPO};
  return std::string(DRAWN[stable_hash(seed, "personality") % DRAWN.size()]);
}

std::vector<std::string> AIDecks::random_names(const Cards& catalog, Rng& rng) {
  Cards pool = CardDB::build_deck(catalog);
  rng.shuffle(pool);
  // A smaller pool is kept whole, so the deck can come out short.
  if (pool.size() > DeckStore::DECK_SIZE) pool.resize(DeckStore::DECK_SIZE);
  std::vector<std::string> names;
  for (CardRef card : pool) names.push_back(card->name);
  return names;
}

AIDecks::Pick AIDecks::pick(std::string_view level, std::string_view personality, int64_t seed, const Cards& catalog) {
  Rng rng(stable_hash(seed, "ai_deck", level, personality));
  const auto random = [&] {
    return Pick{std::string(RANDOM_ID), std::string(RANDOM_NAME_KEY),
                random_names(catalog.empty() ? CardDB::load_cards() : catalog, rng), Characters::default_loadout()};
  };
  // Other levels skip the call to real(), so their first number goes to the choice of the deck
  // below.
  if (level == AIProfile::NOVICE && rng.real() < NOVICE_RANDOM_SHARE) return random();
  std::vector<const DeckRecord*> decks = for_personality(personality.empty() ? AIProfile::BALANCED : personality);
  if (decks.empty()) decks = for_personality(AIProfile::BALANCED);
  if (decks.empty()) return random();
  const DeckRecord& deck = *decks[rng.range(0, static_cast<int>(decks.size()) - 1)];
  return {deck.id, deck.name_key, deck.names, Characters::fixed_loadout(deck.loadout.record())};
}

ComputerOpponent AIDecks::opponent(const std::string& level, const std::string& personality, int64_t seed) {
  ComputerOpponent opponent;
  opponent.level = level;
  opponent.personality = resolve_personality(personality, seed);
  opponent.seed = seed;
  opponent.budget_ms = AIProfile::platform_budget_ms();
  Pick deck = pick(level, opponent.personality, seed);
  opponent.deck_id = deck.id;
  opponent.deck_name_key = deck.name_key;
  opponent.deck = std::move(deck.names);
  opponent.loadout = std::move(deck.loadout);
  return opponent;
}

}  // namespace qm
