// Side objectives: what each step of the match counts for them, and who wins them.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"
#include "core/battle/unit_codec.h"

namespace qm {

namespace {

// Health below zero does not eat into the shield: a living unit with -3 health and 2 shield has
// strength 2.
int strength(const BattleUnit& unit) { return unit.dead ? 0 : std::max(0, unit.hp) + unit.shield; }

// Capped at the target, so a value of 7 for a target of 5 is shown as 5.
std::array<int, 2> progress_of(const BattleState& match, const ObjectiveDef& definition) {
  return {std::min(Objectives::value_of(match.metrics[0], definition), definition.target),
          std::min(Objectives::value_of(match.metrics[1], definition), definition.target)};
}

}  // namespace

// Notes the strength of every living unit before a step, for _obj_end to compare with afterwards.
// The mark refers to the unit and not to its slot, so a unit that died in between is still found.
ObjectiveMark BattleState::_obj_begin() const {
  ObjectiveMark mark;
  if (!objectives_enabled) return mark;
  for (const PlayerState& player : players)
    for (const Unit& unit : player.field)
      if (unit && !unit->dead) mark.push_back({unit, strength(*unit)});
  return mark;
}

// Closes the step that _obj_begin opened: credits losses and kills, refreshes the board metrics,
// then reports progress and decides the objectives.
void BattleState::_obj_end(const ObjectiveMark& mark, int actor, bool spell, int slot) {
  if (!objectives_enabled) return;
  for (const auto& [unit, before] : mark) {
    if (actor == unit->owner) continue;  // what a seat does to itself counts for nobody
    // Without an actor (a negative number) the rival of the damaged unit gets the credit: seat 1
    // for a unit of seat 0.
    Metrics& dealer = metrics[actor >= 0 ? actor : 1 - unit->owner];
    // A unit with 5 health and 2 shield starts at 7. Left at 4 it counts 3, killed it counts 7
    // however hard the blow was, and healed it counts 0.
    const int lost = std::max(0, before - strength(*unit));
    dealer[Metric::damage_total] += lost;
    dealer[Metric::damage_turn] += lost;
    // The mark holds only units that lived at its start, so a unit that was dead before is not
    // counted again.
    if (!unit->dead) continue;
    ++dealer[Metric::kills_total];
    ++dealer[Metric::kills_turn];
    if (spell) ++dealer[Metric::spell_kills];
  }
  // These metrics describe the present state and are overwritten for both seats, whoever acted.
  // Unlike the sums above, zones_full and board_full can fall again.
  for (const PlayerState& player : players) {
    Metrics& own = metrics[player.index];
    int full = 0;
    for (int lane = 0; lane < location_count(); ++lane)
      full += static_cast<int>(lane_units_of(player, lane).size()) == lane_slots(lane).count;
    own[Metric::zones_full] = full;
    own[Metric::board_full] = player.alive_count() >= field_size();
    own[Metric::rival_life_lost] = rival_of(player.index).lives_taken();
  }
  // Progress has to be reported before the check, because it skips objectives that are no longer
  // open; the step that wins one would otherwise go unreported.
  _obj_progress(slot);
  _obj_check();
}

// Only counts; progress and winners are worked out in _obj_end. Modules and evolutions add nothing
// but their mana cost.
void BattleState::_obj_count_order(int player, const Order& order) {
  if (!objectives_enabled) return;
  metrics[player][Metric::mana_spent] += order.cost;
  if (order.kind == OrderKind::spell) ++metrics[player][Metric::spells_cast];
  if (order.kind == OrderKind::unit) ++metrics[player][Metric::units_played];
}

void BattleState::_obj_progress(int slot) {
  // A simulation leaves `seen` alone as well as raising no events.
  if (sim_mode) return;
  for (OpenObjective& objective : objectives) {
    const ObjectiveDef* definition = Objectives::definition(objective.id);
    if (objective.state != ObjectiveState::open || !definition) continue;
    const std::array<int, 2> progress = progress_of(*this, *definition);
    for (int player : {0, 1}) {
      // `seen` is the highest progress reported so far. If a value goes from 2 to 1 and back to 2,
      // nothing is reported; a rise to 3 then reports a gain of 1.
      const int gained = progress[player] - objective.seen[player];
      if (gained <= 0) continue;
      _ev([&] {
        return Event(EventKind::objective_progress, "", player, slot)
            .with("objective", objective.id)
            .with("amount", gained)
            .with("progress", Json(progress))
            .with("target", definition->target);
      });
      objective.seen[player] = progress[player];
    }
  }
}

// Both seats reaching the target by the same check cancels the objective without a reward. The
// state changes before anything else, so a decided objective is not rewarded twice.
void BattleState::_obj_check() {
  for (OpenObjective& objective : objectives) {
    const ObjectiveDef* definition = Objectives::definition(objective.id);
    if (objective.state != ObjectiveState::open || !definition) continue;
    const bool met[] = {Objectives::is_met(metrics[0], *definition), Objectives::is_met(metrics[1], *definition)};
    if (met[0] && met[1]) {
      objective.state = ObjectiveState::cancelled;
      _ev([&] {
        return Event(EventKind::objective, tr("battle.objective_cancelled", I18n::objective_name(objective.id)))
            .with("objective", objective.id)
            .with("cancelled", true);
      });
    } else if (met[0] || met[1]) {
      objective.state = ObjectiveState::won;
      objective.winner = met[0] ? 0 : 1;
      _obj_reward(objective.winner, objective.reward);
      _ev([&] {
        const Json reward = reward_record(objective.reward);
        return Event(EventKind::objective,
                     tr("battle.objective_won", players[objective.winner].label(), I18n::objective_name(objective.id),
                        I18n::reward_text(reward)),
                     objective.winner)
            .with("objective", objective.id)
            .with("reward", reward);
      });
    }
  }
}

// With a full hand the reward card goes to the graveyard instead. An empty card means that there
// is nothing to give.
void BattleState::_obj_reward(int player, const std::string& card_name) {
  const CardRef card = Objectives::reward_card(card_name);
  if (card->empty()) return;
  PlayerState& seat = players[player];
  (seat.hand.size() < HAND_LIMIT ? seat.hand : seat.graveyard).push_back(card);
}

std::vector<ObjectiveView> BattleState::objective_view() const {
  // Views that are already there are returned as they stand, without a look at the metrics.
  if (!mirror_objectives.empty()) return mirror_objectives;
  std::vector<ObjectiveView> views;
  for (const OpenObjective& objective : objectives) {
    const ObjectiveDef* definition = Objectives::definition(objective.id);
    if (!definition) continue;
    ObjectiveView& view = views.emplace_back();
    view.id = objective.id;
    view.category = definition->category;
    view.target = definition->target;
    view.state = objective.state;
    view.winner = objective.winner;
    view.progress = progress_of(*this, *definition);
    // The reward stays hidden until the objective is won; record() leaves an empty one out.
    if (objective.state == ObjectiveState::won) view.reward = objective.reward;
  }
  return views;
}

Json ObjectiveView::record() const {
  Json record = {{"id", id},         {"category", category}, {"target", target}, {"state", text_of(state)},
                 {"winner", winner}, {"progress", progress}};
  if (!reward.empty()) record["reward"] = reward_record(reward);
  return record;
}

// Tolerates gaps: an unknown state keeps the default, a missing winner becomes -1, and progress
// entries beyond the second are ignored.
ObjectiveView ObjectiveView::from_record(const Json& record) {
  ObjectiveView view;
  view.id = get_text(record, "id");
  view.category = get_text(record, "category");
  view.target = static_cast<int>(get_int(record, "target"));
  for (ObjectiveState state : {ObjectiveState::won, ObjectiveState::cancelled})
    if (get_text(record, "state") == text_of(state)) view.state = state;
  view.winner = static_cast<int>(get_int(record, "winner", -1));
  const Json& progress = get_list(record, "progress");
  for (size_t player = 0; player < 2 && player < progress.size(); ++player)
    view.progress[player] = small_number(progress[player]);
  view.reward = get_text(get_record(record, "reward"), "card");
  return view;
}

}  // namespace qm
