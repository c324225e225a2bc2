// Puts a number on a position, a unit, a card or an ability for the computer opponents. Pure functions, no state.
#pragma once

#include "core/battle/battle_state.h"

namespace qm {

// How much each term of a position counts.
struct EvalWeights {
  double life = 0.5, base = 0.3, board = 1.0, mana = 1.5, hand = 0.4, initiative = 0.5;
  bool operator==(const EvalWeights&) const = default;
};

class AIEval {
 public:
  static constexpr EvalWeights WEIGHTS{};
  static constexpr double PRICE_WORTH = 0.1;  // taken off for each essence point of an ability's price
  static constexpr double CAST_WEIGHT = 2.0, CHARGE_WEIGHT = 0.6, CHARGE_CAP = 3.0;
  // Effects that help their target
  static constexpr std::array HELPFUL = {
      Effect::heal,    Effect::shield,        Effect::buff_attack,       Effect::buff_health, Effect::grant_keyword,
      Effect::cleanse, Effect::grant_ability, Effect::reactivate_module, Effect::ritual,      Effect::plated,
      Effect::banner,  Effect::reduce_damage, Effect::combo_attack,      Effect::mutate};

  // A position, for one seat
  static double evaluate(const BattleState& match, int seat, int mana_left = 0, const EvalWeights& weights = WEIGHTS);
  static int life_pool(const PlayerState& player);  // health left over all lives
  static double board_presence(const PlayerState& player);
  static double mana_efficiency(const PlayerState& player, int mana_left);  // share of the turn's mana that is used
  static int initiative(const BattleState& match, int seat) { return match.reveal_first == seat ? 1 : -1; }

  // Units and cards
  static double unit_value(const BattleUnit& unit);
  static double card_value(CardRef card);  // of a unit card not yet played
  template <class List>
  static double keyword_value(const List& keywords) {
    double value = 0;
    for (Keyword keyword : keywords) value += keyword_worth(keyword);
    return value;
  }
  static double keyword_worth(Keyword keyword);
  static double contract_factor(int turns);
  static double siege_value(int siege) { return siege > 0 ? 0.5 * siege : 0.0; }

  // Abilities
  static double charge_value(CardRef card);
  static double composed_value(CardRef card);
  static double cast_value(const Ability& ability, bool own_side);
  // Whether a mutation helps or harms depends on the unit that it changes, so only a caller that knows the unit can
  // value it.
  static bool changes_target(const Ability& part) {
    return part.effect == Effect::mutate && part.target == Aim::chosen;
  }
};

}  // namespace qm
