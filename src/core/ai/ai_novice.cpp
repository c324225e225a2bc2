#include "core/ai/ai_novice.h"

#include <algorithm>

namespace qm {

namespace {

struct Option {
  int slot, side;
};

SmallVec<Option, 24> options_for(const BattleState& match, int seat, int hand_index) {
  SmallVec<Option, 24> options;
  const bool spell = match.players[seat].hand[hand_index]->is_spell();
  for (int side = spell ? 0 : -1; side <= (spell ? 1 : -1); ++side)
    for (int slot = 0; slot < match.field_size(); ++slot)
      if (!match.validate_order(seat, hand_index, slot, side)) options.push_back({slot, side});
  return options;
}

}  // namespace

int AINovice::play(BattleState& match, int seat, AIProfile& profile) {
  const PlayerState& player = match.players[seat];
  Cards cards = player.hand;
  profile.rng.shuffle(cards);
  int programmed = 0, refused = 0;
  for (CardRef card : cards) {
    if (programmed >= BattleState::MAX_ORDERS) break;
    if (profile.rng.real() < profile.traits().skip) continue;  // drawn for every card, also for one it cannot pay
    const auto place = std::find(player.hand.begin(), player.hand.end(), card);
    if (place == player.hand.end() || match.preview_cost(card, seat) > player.mana) continue;
    const int hand_index = static_cast<int>(place - player.hand.begin());
    const auto options = options_for(match, seat, hand_index);
    if (options.empty()) continue;
    const Option chosen = options[profile.rng.range(0, static_cast<int>(options.size()) - 1)];
    if (match.program_order(seat, hand_index, chosen.slot, chosen.side))
      ++refused;
    else
      ++programmed;
  }
  return refused;
}

}  // namespace qm
