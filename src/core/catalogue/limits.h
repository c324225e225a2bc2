// The numbers that the game's rules and its data share.
#pragma once

namespace qm {

// Lives of a seat without a character
inline constexpr int MAX_LIFE = 20;
inline constexpr int DEFAULT_LIVES = 2;

// Bounds of a card record
inline constexpr int MAX_COST = 10;
inline constexpr int MAX_ATTACK = 20;
inline constexpr int MAX_HEALTH = 30;
inline constexpr int MAX_AMOUNT = 99;  // amounts, counts, caps, thresholds, counter values, points of a price
inline constexpr int MAX_CONTRACT = 9;
inline constexpr int SIEGE_MAX = 9;
inline constexpr int MAX_DEPLOY_COST_DELTA = 3;
inline constexpr int MAX_SOURCE_AMOUNT = 3;  // gain_counter
inline constexpr int MAX_ESSENCE_GAIN = 3;
inline constexpr int MAX_ESSENCE_MOVE = 5;  // convert_essence, steal_essence
inline constexpr int MAX_GIVEN = 8;         // give_card
inline constexpr int MAX_NEXT_TURN_MANA = 10;

// Copies of one card in a deck
inline constexpr int UNIT_COPIES = 2;
inline constexpr int SPELL_COPIES = 2;
inline constexpr int MODULE_COPIES = 1;

}  // namespace qm
