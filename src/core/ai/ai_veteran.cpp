/*
 * Searches the subsets of the affordable hand cards for the best-scoring turn. Planner first turns
 * both fields into small Piece models and works out what each card can do, then walks the subsets
 * as bit masks. Each subset gets its own copy of the starting Board, on which units, modules and
 * spells are placed greedily in that order, each step changing the Board that the next one reads
 * and adding to a shared gain. A subset with a card that finds no place is dropped whole. The rest
 * are scored with mana, lethal and objective terms and kept in order.
 */
#include "core/ai/ai_veteran.h"

#include <algorithm>
#include <limits>

#include "core/ai/ai_essence.h"
#include "core/ai/ai_objectives.h"
#include "core/ai/ai_player.h"

namespace qm {

namespace {

// What one slot looks like to the planner.
struct Piece {
  // A default Piece stands for an empty slot, and its zero attack and health let it pass through
  // the sums below without special cases.
  bool here = false;
  bool quick = false, barrier = false, stun = false, terror = false, prey = false;
  bool afflicted = false;  // with poison or burn
  int atk = 0, hp = 0, abilities = 0;
  int full = 0;  // what a heal can bring `hp` to
  double value = 0;
};
using Row = std::array<Piece, MAX_SLOTS>;

struct Target {
  int slot, side;
};
// Units fill `pieces` and `gains`, spells fill `targets`. A module uses none of them, because its
// worth depends on the host it gets in the combination.
struct HandCard {
  CardRef card;
  int cost;                             // as previewed
  double essence;                       // its score for the seat's essence
  std::array<Piece, MAX_SLOTS> pieces;  // of a unit in each slot
  std::array<double, MAX_SLOTS> gains;  // of placing it there
  std::vector<Target> targets;          // of a spell, on the match as it is
};

int strike(const Piece& piece) { return piece.stun ? 0 : piece.atk; }
// Terror silences the strike only against a higher attack: with attack 2 it deals 0 to a unit with
// attack 3, but 2 to a unit with attack 2.
int strike(const Piece& piece, const Piece& at) { return piece.terror && at.atk > piece.atk ? 0 : strike(piece); }

struct Exchange {
  bool mine_dies, theirs_dies;
};
// Both strikes are first judged as simultaneous, then a quick attack is allowed to cancel the
// answer. If a quick 3/2 meets a plain 2/3, both would die, but the quick one kills first and
// survives. When both or neither are quick, both results stand.
Exchange exchange(const Piece& mine, const Piece& theirs) {
  const auto dies = [](const Piece& struck, int hit) {
    // Prey adds 1 to a hit that lands, so 2 damage kills a marked unit with 3 health. The test for
    // a positive hit keeps that extra point from killing when the striker is stunned or held by
    // terror.
    return hit > 0 && !struck.barrier && hit + struck.prey >= struck.hp;
  };
  Exchange result = {dies(mine, strike(theirs, mine)), dies(theirs, strike(mine, theirs))};
  if (mine.quick && !theirs.quick && result.theirs_dies)
    result.mine_dies = false;
  else if (theirs.quick && !mine.quick && result.mine_dies)
    result.theirs_dies = false;
  return result;
}

class Planner {
 public:
  using Candidate = AIVeteran::Candidate;

  // The order of the body matters: _read_card calls _slot_term, which needs the base health, the
  // weights and the rival's row of _board, so the hand is read last.
  Planner(const BattleState& match, int seat, const AIProfile& profile)
      : _match(match),
        _seat(seat),
        _me(match.players[seat]),
        _foe(match.players[1 - seat]),
        _size(match.field_size()),
        _profile(profile),
        _traits(profile.traits()),
        _objectives(match.objectives_enabled && AIObjectives::valued_by(profile.level)),
        _essence(AIEssence::context(match, seat, profile.values_evolutions)) {
    const auto last_life = [](const PlayerState& player) {
      return player.life_index + 1 == static_cast<int>(player.life_hp.size());
    };
    _my_base = _me.base_hp();
    _foe_base = _foe.base_hp();
    _my_final = last_life(_me);
    _foe_final = last_life(_foe);
    // Attack counts for more against a last life and defence for more on one's own: before traits,
    // the weights rise from 0.7 to 1.2 and from 1.0 to 1.5.
    _w_att = (_foe_final ? 1.2 : 0.7) * _traits.att;
    _w_def = (_my_final ? 1.5 : 1.0) * _traits.def;
    for (int slot = 0; slot < _size; ++slot) {
      _board.mine[slot] = _piece_of(_me.field[slot]);
      _board.theirs[slot] = _piece_of(_foe.field[slot]);
      // This is wider than `mine[slot].here`: a blocked slot, or one that still holds a dead unit,
      // has an empty Piece but takes no new unit.
      _board.occupied[slot] = _me.field[slot] || match.slot_blocked(_me, slot);
      _board.has_module[slot] = _me.field[slot] && _me.field[slot]->module;
    }
    // Cards too expensive on their own are left out, which keeps the number of subsets down.
    // Indexes into _hand therefore differ from indexes into the player's hand.
    for (size_t i = 0; i < _me.hand.size(); ++i) {
      const int cost = match.preview_cost(_me.hand[i], seat);
      if (cost <= _me.mana) _read_card(static_cast<int>(i), cost);
    }
  }

  // Every combination of the cards, kept by score.
  std::vector<Candidate> best(int limit) {
    std::vector<Candidate> kept;
    int assembled = 0, index = 0;
    // Bit i stands for _hand[i], so mask 5 means cards 0 and 2. The mask has 32 bits and _hand
    // must stay shorter than that. Mask 0, playing nothing, comes first and competes like the
    // others.
    for (uint32_t subset = 0; subset < uint32_t{1} << _hand.size(); ++subset) {
      // The clock is read only when the count of assembled subsets is a multiple of 8, so the
      // first eight are tried even with no time left. Stopping early loses the high masks, those
      // with the later cards.
      if (assembled > 0 && assembled % 8 == 0 && _profile.out_of_time()) break;
      int cost = 0, count = 0;
      for (size_t i = 0; i < _hand.size(); ++i)
        if (subset >> i & 1) cost += _hand[i].cost, ++count;
      // These limits are checked before `assembled` goes up, so subsets that are too dear or too
      // long do not count towards the clock check.
      if (cost > _me.mana || count > BattleState::MAX_ORDERS) continue;
      ++assembled;
      Candidate candidate;
      if (!_assemble(subset, _me.mana - cost, candidate)) continue;
      candidate.index = index++;
      _keep(kept, std::move(candidate), limit);
    }
    // If subsets were tried but none was kept, the caller still gets one entry with no orders. Its
    // score of minus infinity tells it apart from a real plan to play nothing.
    if (kept.empty() && assembled > 0) kept.push_back({{}, -std::numeric_limits<double>::infinity(), 0});
    return kept;
  }

 private:
  // Copied for each combination, so everything in it must be a plain value; trying one subset must
  // not leave traces for the next.
  struct Board {
    Row mine, theirs;
    std::array<bool, MAX_SLOTS> occupied{}, has_module{};
    std::array<bool, MAX_SLOTS> served{};  // a unit on the board takes only one module a turn, whatever it replaces
  };

  // Insertion into a list sorted from high to low. The strict comparison puts a tie behind the
  // earlier candidate. With a limit of 2 and scores 5 and 3, a 4 pushes out the 3, while another 3
  // is dropped.
  static void _keep(std::vector<Candidate>& kept, Candidate candidate, int limit) {
    size_t place = kept.size();
    while (place > 0 && candidate.score > kept[place - 1].score) --place;
    if (static_cast<int>(place) >= limit) return;
    if (static_cast<int>(kept.size()) == limit) kept.pop_back();
    kept.insert(kept.begin() + place, std::move(candidate));
  }

  // ----- Reading the match

  static Piece _piece_of(const Unit& unit) {
    Piece piece;
    if (!unit || unit->dead) return piece;
    piece.here = true;
    piece.atk = unit->atk();
    // Shield is folded into health, as both must be used up before the unit dies. `full` includes
    // it too, so that a heal stops at the right height: 3 of 5 health with shield 2 reads as 5 of
    // 7.
    piece.hp = unit->hp + unit->shield;
    piece.full = unit->max_hp + unit->shield;
    piece.quick = unit->has_keyword(Keyword::quick_attack);
    piece.barrier = unit->barrier || unit->has_keyword(Keyword::barrier);
    piece.stun = unit->stun > 0;
    piece.terror = unit->terror > 0;
    piece.prey = unit->prey;
    piece.value = AIEval::unit_value(*unit);
    piece.afflicted = unit->poison + unit->burn > 0;
    piece.abilities = static_cast<int>(unit->def->abilities.size());
    return piece;
  }

  // Models a unit not yet played. The slot matters only for the edge bonus, which raises both
  // attack and value. `full` stays 0, so a heal leaves such a piece as it is.
  Piece _piece_of(CardRef card, int slot) const {
    int edge = 0;
    if (_match.layout->edge(slot))
      for (AbilityRef ability : card->abilities)
        if (ability->trigger == Trigger::on_edge &&
            (ability->effect == Effect::buff_attack || ability->effect == Effect::edge_bonus))
          edge += ability->amount;
    Piece piece;
    piece.here = true;
    piece.atk = card->attack + edge;
    piece.hp = card->health;
    piece.quick = card->has_keyword(Keyword::quick_attack);
    piece.barrier = card->has_keyword(Keyword::barrier);
    piece.value = AIEval::card_value(card) + edge;
    piece.abilities = static_cast<int>(card->abilities.size());
    return piece;
  }

  void _read_card(int hand_index, int cost) {
    HandCard& entry = _hand.emplace_back();
    const CardRef card = entry.card = _me.hand[hand_index];
    entry.cost = cost;
    entry.essence = AIEssence::card_score(_essence, card);
    if (card->is_unit()) {
      // The part of the gain that is the same in every slot: half the card's value less a fifth of
      // its cost, scaled by the unit trait, plus its essence score.
      const double worth = (AIEval::card_value(card) * 0.5 - card->cost * 0.2) * _traits.unit + entry.essence;
      for (int slot = 0; slot < _size; ++slot) {
        const Piece& facing = _board.theirs[slot];
        entry.pieces[slot] = _piece_of(card, slot);
        // The gain is the difference from leaving the slot empty, so blocking counts by itself:
        // facing a strike of 2 with _w_def at 1, an empty slot is worth -2 and filling it starts
        // by winning those 2 back. These gains stay valid because units and modules never change
        // the rival's row, and spells come later.
        entry.gains[slot] = _slot_term(entry.pieces[slot], facing) - _slot_term({}, facing) + worth;
      }
    } else if (!card->is_module()) {
      entry.targets = _legal_targets(hand_index, card);
    }
  }

  std::vector<Target> _legal_targets(int hand_index, CardRef card) const {
    std::vector<Target> targets;
    const auto add = [&](int slot, int side) {
      // validate_play gives something true when it refuses, hence the negation.
      if (!_match.validate_play(_seat, hand_index, slot, side)) targets.push_back({slot, side});
    };
    // A spell without a target still needs one entry in the list, or _place_spell would find
    // nothing to choose; slot 0 on the own side serves for that.
    if (card->target == SpellTarget::none_) {
      add(0, _seat);
      return targets;
    }
    for (int side : {0, 1})
      for (int slot = 0; slot < _size; ++slot) add(slot, side);
    return targets;
  }

  // ----- One combination

  bool _assemble(uint32_t subset, int mana_left, Candidate& candidate) const {
    Board board = _board;
    Plan plan;
    // Cards are sorted by kind because later kinds build on earlier ones: a module may need a unit
    // of this plan as its host, and a spell is judged on the board that both leave behind.
    SmallVec<const HandCard*, 8> units, modules, spells;
    for (size_t i = 0; i < _hand.size(); ++i) {
      if (!(subset >> i & 1)) continue;
      const CardRef card = _hand[i].card;
      (card->is_unit() ? units : card->is_module() ? modules : spells).push_back(&_hand[i]);
    }
    double gain = 0;
    // Each call places one card and removes it from the list. Failure gives up the whole subset,
    // which loses nothing, since the same cards without the one that did not fit form a subset of
    // their own.
    while (!units.empty())
      if (!_place_unit(units, board, plan, mana_left, gain)) return false;
    while (!modules.empty())
      if (!_place_module(modules, board, plan, gain)) return false;
    for (const HandCard* spell : spells)
      if (!_place_spell(*spell, board, plan, gain)) return false;
    std::optional<Plan> arranged = AIEssence::arrange(_match, _seat, plan);
    if (!arranged) return false;
    // The lethal term is taken once, from the finished board, because single placements cannot
    // tell whether the combination as a whole kills or saves.
    candidate.score =
        gain + AIEval::mana_efficiency(_me, mana_left) * AIEval::WEIGHTS.mana * _traits.mana + _lethal_term(board);
    if (_objectives) candidate.score += AIObjectives::bonus(_match, _seat, plan);
    candidate.orders = std::move(*arranged);
    return true;
  }

  // Picks the best pair of unit and slot among all that remain, not the best slot for the next
  // unit. On a tie the earlier card, then the lower slot, wins.
  bool _place_unit(SmallVec<const HandCard*, 8>& units, Board& board, Plan& plan, int& mana_left, double& gain) const {
    int best = -1, best_slot = 0, best_extra = 0;
    double best_gain = 0;
    // Worked out anew for every placement, as each unit placed may block a strike or open an
    // attack.
    const int deadly = _deadly(board), missing = _missing(board);
    for (uint32_t i = 0; i < units.size(); ++i) {
      const CardRef card = units[i]->card;
      for (int slot = 0; slot < _size; ++slot) {
        if (board.occupied[slot]) continue;
        double here = units[i]->gains[slot];
        // The bonus grows with the share of the deadly damage that the slot stops. With 5 base
        // health and 7 unblocked damage, `deadly` is 3: blocking a strike of 3 or more earns the
        // full 40, blocking a strike of 1 about 13.
        if (deadly > 0) here += AIVeteran::LETHAL * std::min(strike(board.theirs[slot]), deadly) / deadly;
        const bool wins = missing > 0 && !board.theirs[slot].here && strike(units[i]->pieces[slot]) >= missing;
        if (wins) here += AIVeteran::LETHAL;
        if (best >= 0 && here <= best_gain) continue;
        const int second = _match.extra_slot(card, slot);
        if (second >= 0 && board.occupied[second]) continue;
        // The subset was paid for at previewed costs, but the real cost depends on the slot and on
        // discounts already used in the plan. A card previewed at 2 that costs 3 here needs 1 more
        // from the mana left over.
        const int extra = planned_cost(_match, _seat, card, slot, plan) - units[i]->cost;
        if (extra > mana_left) continue;
        best = static_cast<int>(i);
        best_slot = slot;
        best_extra = extra;
        best_gain = here;
      }
    }
    if (best < 0) return false;
    const HandCard& unit = *units[best];
    board.mine[best_slot] = unit.pieces[best_slot];
    board.occupied[best_slot] = true;
    if (const int second = _match.extra_slot(unit.card, best_slot); second >= 0) board.occupied[second] = true;
    // Adds the plain gain, not `best_gain`: the lethal bonuses only steer the choice of slot, and
    // _lethal_term counts them for the final board.
    gain += unit.gains[best_slot];
    mana_left -= best_extra;
    // The order is marked as using the foundry when the price paid is below the printed cost;
    // planned_cost reads that mark for later units in the same lane.
    plan.push_back({unit.card, best_slot, -1, unit.cost + best_extra < unit.card->cost, {}, {}});
    units.remove_at(best);
    return true;
  }

  bool _place_module(SmallVec<const HandCard*, 8>& modules, Board& board, Plan& plan, double& gain) const {
    int best = -1, best_slot = 0;
    double best_gain = 0;
    Piece best_piece;
    for (uint32_t i = 0; i < modules.size(); ++i) {
      const CardRef card = modules[i]->card;
      for (int slot = 0; slot < _size; ++slot) {
        const Piece &host = board.mine[slot], &facing = board.theirs[slot];
        if (!host.here || board.served[slot]) continue;
        if (board.has_module[slot] && !BattleState::replaces_module(card)) continue;
        // Only barrier and quick attack change the model of the host. Everything else a module
        // brings goes into `worth`.
        Piece piece = host;
        piece.barrier = piece.barrier || card->has_keyword(Keyword::barrier);
        piece.quick = piece.quick || card->has_keyword(Keyword::quick_attack);
        // Modules prefer hosts with high attack: on a host with attack 4, a module of cost 2 is
        // worth 1.5 + 1.2 - 0.6 = 2.1 before keywords and abilities.
        const double worth = 1.5 + host.atk * 0.3 - card->cost * 0.3 + AIEval::keyword_value(card->keywords) * 0.5 +
                             static_cast<double>(card->abilities.size()) * 0.5;
        const double here =
            _slot_term(piece, facing) - _slot_term(host, facing) + worth * _traits.module + modules[i]->essence;
        if (best >= 0 && here <= best_gain) continue;
        best = static_cast<int>(i);
        best_slot = slot;
        best_gain = here;
        best_piece = piece;
      }
    }
    if (best < 0) return false;
    board.mine[best_slot] = best_piece;
    board.has_module[best_slot] = true;
    // True only for a unit that stood there before this turn. A unit placed by this plan may take
    // a further module, provided that one replaces the first.
    board.served[best_slot] = static_cast<bool>(_me.field[best_slot]);
    gain += best_gain;
    plan.push_back({modules[best]->card, best_slot, -1, false, {}, {}});
    modules.remove_at(best);
    return true;
  }

  bool _place_spell(const HandCard& spell, Board& board, Plan& plan, double& gain) const {
    const bool revives = spell.card->target == SpellTarget::empty_ally_slot, destroys = AIPlayer::_destroys(spell.card);
    const Target* best = nullptr;
    // Starting at minus infinity with a strict comparison means that a WASTED target is never
    // chosen, even after the essence score is added.
    double best_gain = WASTED;
    for (const Target& target : spell.targets) {
      // The targets were checked on the match before the plan, so a slot that was empty then may
      // by now hold a unit of this combination.
      if (revives && board.occupied[target.slot]) continue;
      double here = _spell_gain(spell.card, target, board);
      if (here > 0) here *= _traits.spell;
      here += spell.essence;
      // A destroying spell must show a positive gain to be cast at all; other spells may be placed
      // at a loss, which then lowers the score of the subset.
      if ((destroys && here <= 0) || here <= best_gain) continue;
      best = &target;
      best_gain = here;
    }
    if (!best) return false;
    _apply_spell(spell.card, *best, board);
    if (revives) board.occupied[best->slot] = true;
    gain += best_gain;
    plan.push_back({spell.card, best->slot, best->side, false, {}, {}});
    return true;
  }

  // ----- What a board is worth

  double _slot_term(const Piece& mine, const Piece& theirs) const {
    // Strikes on a base are capped at the health it has left, so overkill is worth nothing extra.
    if (!mine.here) return theirs.here ? -std::min(strike(theirs), _my_base) * _w_def : 0;
    if (!theirs.here) return std::min(strike(mine), _foe_base) * _w_att * AIVeteran::FILL;
    const Exchange result = exchange(mine, theirs);
    double term = 0;
    if (result.theirs_dies) term += theirs.value * 0.8 * _traits.trade;
    if (result.mine_dies) term -= mine.value * 0.8 * _traits.loss;
    // When both survive, the higher attack has a slight edge: 4 against 2 gives 0.4.
    if (!result.mine_dies && !result.theirs_dies) term += 0.2 * (mine.atk - theirs.atk);
    return term;
  }

  double _board_term(const Board& board) const {
    double term = 0;
    for (int slot = 0; slot < _size; ++slot) term += _slot_term(board.mine[slot], board.theirs[slot]);
    return term;
  }

  // Runs over all MAX_SLOTS; slots beyond the field size keep their default Piece and add 0.
  static int _unopposed(const Row& attackers, const Row& defenders) {  // their strikes on the base
    int damage = 0;
    for (size_t slot = 0; slot < attackers.size(); ++slot)
      if (!defenders[slot].here) damage += strike(attackers[slot]);
    return damage;
  }

  // Damage that must be stopped to save the seat's last life.
  int _deadly(const Board& board) const { return _my_final ? _unopposed(board.theirs, board.mine) - _my_base + 1 : 0; }

  // Damage that the seat still lacks to take the rival's last life.
  int _missing(const Board& board) const { return _foe_final ? _foe_base - _unopposed(board.mine, board.theirs) : 0; }

  // Both terms may apply at once: if each side would take the other's last life, the two weights
  // of 40 cancel out.
  double _lethal_term(const Board& board) const {
    const int dealt = _unopposed(board.mine, board.theirs), taken = _unopposed(board.theirs, board.mine);
    double term = 0;
    if (dealt >= _foe_base) term += _foe_final ? AIVeteran::LETHAL : 2.0;
    if (taken >= _my_base) term -= _my_final ? AIVeteran::LETHAL : 1.5;
    return term;
  }

  // ----- Spells

  static constexpr double WASTED = -std::numeric_limits<double>::infinity();  // a spell with nobody to act on

  // Tries the spell on the caller's board, compares the terms before and after, and puts the row
  // back, so that the next target is judged on the same board. Every path that applies the spell
  // must restore it.
  double _spell_gain(CardRef card, const Target& target, Board& board) const {
    const double start = -card->cost * 0.25;
    if (card->target == SpellTarget::none_) return start + _global_value(card, board);
    if (card->target == SpellTarget::empty_ally_slot) return start + 2.2;
    const bool own = target.side == _seat;
    Row& row = own ? board.mine : board.theirs;
    if (!row[target.slot].here) return WASTED;
    // Moving a unit affects two slots, so such spells are measured over the whole board and need
    // the whole row saved.
    const bool wide = std::any_of(card->abilities.begin(), card->abilities.end(), [](AbilityRef ability) {
      return ability->effect == Effect::move_lane || ability->effect == Effect::return_to_hand;
    });
    const auto measure = [&] {
      return wide ? _board_term(board) : _slot_term(board.mine[target.slot], board.theirs[target.slot]);
    };
    const double before = measure();
    if (!wide) {  // only this slot changes
      const Piece old = row[target.slot];
      const double flat = _apply_spell(card, target, board), after = measure();
      const bool killed = !row[target.slot].here;
      row[target.slot] = old;
      // The term of an emptied slot says nothing about the unit that stood there, so killing a
      // rival's unit is credited here: a value of 5 adds 4.
      return start + after - before + flat + (killed && !own ? old.value * 0.8 : 0);
    }
    const Row old = row;
    const double flat = _apply_spell(card, target, board), after = measure();
    row = old;
    return start + after - before + flat;
  }

  // Changes the model; gives the part of the spell's value that the model cannot show.
  double _apply_spell(CardRef card, const Target& target, Board& board) const {
    if (card->target == SpellTarget::none_ || card->target == SpellTarget::empty_ally_slot) return 0;
    const bool own = target.side == _seat;
    Row& row = own ? board.mine : board.theirs;
    const Piece& facing = (own ? board.theirs : board.mine)[target.slot];
    if (!row[target.slot].here) return 0;
    // Effects work on a copy, so several abilities of one card add up before the result is written
    // back once at the end.
    Piece piece = row[target.slot];
    double flat = 0;
    for (AbilityRef ability : card->abilities) {
      if (ability->effect == Effect::move_lane) {
        const int place = _free_slot_towards(ability->lane, target.slot, row);
        if (place < 0) {
          flat -= 2.0;
          continue;
        }
        // Returns right after the move, because the write at the end of the function would put the
        // unit back into its old slot as well and leave it on the board twice.
        row[target.slot] = {};
        row[place] = piece;
        return flat;
      }
      flat += _apply_effect(*ability, piece, own, facing);
      // A change in the unit's value counts for the caster on an own unit and against the caster
      // on a rival's.
      for (AbilityRef part : ability->effects)
        if (AIEval::changes_target(*part)) flat += _mutate(*part, target.slot, piece) * (own ? 1 : -1);
    }
    row[target.slot] = piece.hp > 0 ? piece : Piece();
    return flat;
  }

  // Changes `piece` for whatever the slot terms can measure and returns only what they cannot, so
  // that an effect is not counted twice.
  double _apply_effect(const Ability& ability, Piece& piece, bool own, const Piece& facing) const {
    const int amount = ability.amount;
    switch (ability.effect) {
      case Effect::composed: return AIEval::cast_value(ability, own);
      case Effect::mana_crystal: return _crystal_value();
      case Effect::damage:
        if (piece.barrier)
          piece.barrier = false;
        else
          piece.hp -= amount;
        return 0;
      case Effect::damage_lane: return piece.hp -= amount, 1.0;
      // The outer maximum keeps a heal from lowering health that a buff has raised above `full`: 7
      // with a `full` of 5 stays 7, while 2 healed by 4 becomes 5.
      case Effect::heal: return piece.hp = std::max(piece.hp, std::min(piece.hp + amount, piece.full)), 0;
      case Effect::shield:
      case Effect::buff_health: return piece.hp += amount, 0;
      case Effect::buff_attack: return piece.atk += amount, 0;
      case Effect::burn:
      case Effect::poison: return 1.5;
      case Effect::stun: return piece.stun = true, 0;
      case Effect::terror: return piece.terror = true, 0.3;
      case Effect::mark_prey: return piece.prey = true, 0.5;
      case Effect::frostbite: return piece.atk = 0, 0.3;
      case Effect::vulnerable: return piece.hp -= 1, 0.5;
      case Effect::debuff_health: return piece.hp = std::max(piece.hp - amount, 1), 0;
      case Effect::destroy: return piece.hp = 0, -piece.value * 0.8 * _traits.loss;
      case Effect::debuff_attack: return piece.atk = std::max(piece.atk - amount, 0), 0.3;
      case Effect::silence: return 1.0 + piece.abilities * 0.8;
      case Effect::immobilize: return 0.8;
      case Effect::push: return 1.0;
      // The exchange clears the flag, so a second cleanse on the same card earns nothing.
      case Effect::cleanse: return std::exchange(piece.afflicted, false) ? 2.0 : 0;
      case Effect::proliferate: return piece.afflicted ? 1.2 : 0;
      case Effect::grant_keyword:
        if (ability.keyword == Keyword::quick_attack) piece.quick = true;
        if (ability.keyword == Keyword::barrier) piece.barrier = true;
        return 1.0 + AIEval::keyword_worth(ability.keyword) * 0.5;
      case Effect::grant_ability: return 1.5;
      case Effect::swap_stats: {
        const int attack = piece.atk;
        piece.atk = piece.hp;
        // At least 1 health is left, otherwise a unit without attack would count as killed: 0/4
        // becomes 4/1.
        piece.hp = std::max(attack, 1);
        return 0;
      }
      case Effect::return_to_hand: {
        // Danger must be judged before the health is set to 0, which is how _apply_spell learns
        // that the slot is now empty. Saving an own unit of value 4 with 2 abilities gives 5.2 +
        // 0.8 = 6.
        const bool danger = own && facing.here && !facing.stun && facing.atk >= piece.hp;
        piece.hp = 0;
        if (!own) return -piece.value * 0.5;
        return danger ? piece.value * 1.3 + 0.4 * piece.abilities : 0;
      }
      default: return 0;
    }
  }

  double _mutate(const Ability& part, int slot, Piece& piece) const {  // gives the change in the unit's value
    const double before = piece.value;
    // The new form starts from the card's printed values, so damage, stun and other states of the
    // old unit disappear from the model.
    piece = _piece_of(part.given ? part.given : CardDB::card_named(part.card), slot);
    return (piece.value - before) * 0.8;
  }

  // Gives the first slot free of units in the lane the move leads to, or -1 if the move leads
  // nowhere or that lane is full.
  int _free_slot_towards(LaneMove move, int slot, const Row& row) const {
    const int own = _match.layout->lane(slot), lane = _match.lane_towards(move, own);
    if (lane != own)
      for (int place : _match.lane_slots(lane))
        if (!row[place].here) return place;
    return -1;
  }

  double _crystal_value() const { return _me.bonus_mana >= 1 || _me.max_mana >= BattleState::MAX_MANA ? 1.0 : 2.5; }

  // Values a spell without a target by fixed rates per effect; the board is only read, and
  // _apply_spell leaves it unchanged for such cards too.
  double _global_value(CardRef card, const Board& board) const {
    const auto here = [](const Piece& piece) { return piece.here; };
    const auto units = std::count_if(board.mine.begin(), board.mine.end(), here);
    if (AIPlayer::_finds_nobody(card, units > 0, std::any_of(board.theirs.begin(), board.theirs.end(), here)))
      return WASTED;
    double value = 0;
    for (AbilityRef ability : card->abilities) {
      const int amount = ability->amount;
      switch (ability->effect) {
        case Effect::composed: value += AIEval::cast_value(*ability, true); break;
        case Effect::draw_cards: value += 1.0 * amount; break;
        case Effect::mana_crystal: value += _crystal_value(); break;
        case Effect::damage_enemy_base: value += 0.4 * amount; break;
        // Only health that is really missing counts: healing 5 on a base at 18 of 20 gives 0.25 *
        // 2 = 0.5.
        case Effect::heal_base: value += 0.25 * std::min(amount, _me.life_max[_me.life_index] - _my_base); break;
        case Effect::buff_all_own: value += 0.5 * amount * units; break;
        case Effect::grant_keyword_all_own: value += 0.6 * units; break;
        case Effect::damage_all:
          for (int slot = 0; slot < _size; ++slot) {
            // Damage beyond the unit's health is not counted, and a kill adds most of its value: 2
            // damage to a unit with 2 health and value 5 gives 0.8 + 4 = 4.8, but 0.8 if it had 3
            // health.
            const auto loss = [&](const Piece& piece) {
              return piece.here ? 0.4 * std::min(amount, piece.hp) + (piece.hp <= amount ? piece.value * 0.8 : 0) : 0;
            };
            value += loss(board.theirs[slot]) - loss(board.mine[slot]);
          }
          break;
        default: break;
      }
    }
    return value;
  }

  // The match and the profile are held by reference, so a Planner must not outlive the call that
  // made it.
  const BattleState& _match;
  const int _seat;
  const PlayerState &_me, &_foe;
  const int _size;
  const AIProfile& _profile;
  const AIProfile::Traits& _traits;
  const bool _objectives;
  const EssenceContext _essence;
  int _my_base, _foe_base;
  bool _my_final, _foe_final;
  double _w_att, _w_def;
  Board _board;  // before any card is played
  std::vector<HandCard> _hand;
};

}  // namespace

std::optional<Plan> AIVeteran::plan(const BattleState& match, int seat, const AIProfile& profile) {
  std::vector<Candidate> best = candidates(match, seat, profile, 1);
  // An empty list means that not a single subset was tried. If some were tried and none worked,
  // the result is a plan without orders instead.
  if (best.empty()) return std::nullopt;
  return std::move(best.front().orders);
}

std::vector<AIVeteran::Candidate> AIVeteran::candidates(const BattleState& match, int seat, const AIProfile& profile,
                                                        int limit) {
  return Planner(match, seat, profile).best(limit);
}

}  // namespace qm
