#include "ui/battle/turn_playback.h"

#include <map>

#include "core/presentation/presentation_tokens.h"
#include "core/texts/text_colors.h"
#include "scene/stage.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/board_picture.h"
#include "ui/battle/card_flights.h"
#include "ui/battle/event_effects.h"
#include "ui/battle/event_sounds.h"
#include "ui/battle/feedback.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/board/battle_board.h"
#include "ui/effects/arrow_layer.h"
#include "ui/effects/arrow_ribbon.h"
#include "ui/hud/match_banner.h"
#include "ui/hud/player_hud.h"
#include "ui/hud/reserve_shelf.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

constexpr double AFTER_INSTALL = 0.3;
constexpr double STAGGER = 0.1;      // between events that belong together
constexpr const char* AIM = "play";  // key of the arrows and ribbons for the card being played

bool same_spell(const Event& a, const Event& b) {
  return a.word("src_card") == b.word("src_card") && a.number("src_player", -1) == b.number("src_player", -1);
}

// Events that take no time and show nothing
bool is_silent(const Event& event) {
  using enum EventKind;
  return event.kind == clash || event.kind == sync || event.kind == objective_progress;
}

// The next visible event; null: none
const Event* next_seen(const Events& events, size_t from) {
  const auto next = std::find_if(events.begin() + static_cast<long>(from), events.end(),
                                 [](const Event& event) { return !is_silent(event); });
  return next == events.end() ? nullptr : &*next;
}

// Whether `next` is the same kind of event for another unit, so that both can show at once.
bool goes_on(const Event& event, const Event& next) {
  using enum EventKind;
  constexpr std::array ALIKE = {death,  status,      buff,    debuff,  shield,  heal,   poison,  burn,
                                recoil, stealth_end, stunned, barrier, cleanse, charge, essence, energy};
  if (!contains(ALIKE, event.kind)) return false;
  const auto here = EventEffects::target_of(event), there = EventEffects::target_of(next);
  return next.kind == event.kind && (here.player != there.player || here.slot != there.slot);
}

// A barrier's event comes before the blow that it cancels, but on screen it breaks under that blow.
void put_barriers_after_blows(Events& events) {
  const auto fights = [](const Event& event) {
    return event.kind == EventKind::barrier || TurnPlayback::is_strike(event);
  };
  for (auto from = std::find_if(events.begin(), events.end(), fights); from != events.end();) {
    const auto to = std::find_if_not(from, events.end(), fights);
    const SnapshotRef last = std::prev(to)->snap;
    const auto barriers = std::stable_partition(from, to, TurnPlayback::is_strike);
    std::for_each(barriers, to, [&last](Event& barrier) { barrier.snap = last; });
    from = std::find_if(to, events.end(), fights);
  }
}

// Damage to a base lands after the fallen have left, but shows with its blow; snapshots in between take it off too.
void keep_blows_to_bases(Events& events) {
  SnapshotRef before;
  std::array<int, 2> damage{};  // that hasn't landed
  for (Event& event : events) {
    if (!event.snap) continue;
    for (int seat : {0, 1}) {
      const PlayerState& now = event.snap->players[seat];
      if (before && (now.base_hp() != before->players[seat].base_hp() ||
                     now.lives_taken() != before->players[seat].lives_taken()))
        damage[seat] = 0;
      if (damage[seat] == 0 || event.kind == EventKind::base_hit) continue;
      const auto struck = std::make_shared<Snapshot>(*event.snap);
      int& life = struck->players[seat].life_hp[now.life_index];
      life = std::max(life - damage[seat], 0);
      event.snap = struck;
    }
    if (event.kind != EventKind::base_hit) continue;
    before = event.snap;
    damage[event.player == 1] += event.number("amount");
  }
}

bool shows_card(const Event& event) {
  using enum EventKind;
  return event.card && (event.kind == spell || event.kind == install || event.kind == order_reveal);
}

// The pause after an event. The next event may begin within it if it starts slowly: an attacker draws back, a card
// slides in.
double pause_before(const Event* next, double seconds) {
  constexpr double GATHERS = 0.3, LEAST = 0.05;
  const bool gathers = next && (TurnPlayback::is_strike(*next) || shows_card(*next));
  return gathers ? std::max(seconds - GATHERS, std::min(seconds, LEAST)) : seconds;
}

}  // namespace

TurnPlayback::TurnPlayback(Battle& battle) : _battle(battle) {}

double TurnPlayback::token(std::string_view key) { return PresentationTokens::num(key); }

// Speed

bool TurnPlayback::can_skip() const { return _playing && !_skipping && !_battle.online && !_battle.is_over(); }

void TurnPlayback::skip() {
  if (can_skip()) hurry();
}

void TurnPlayback::hurry() {
  _skipping = true;
  apply_speed();
  _battle.ui.banner->skip();
  _battle.extras().cards->clear(CardShowPart::End::skipped);
  _battle.ui.skip_button->hide();
}

void TurnPlayback::cycle_speed() {
  speed_index = (speed_index + 1) % static_cast<int>(std::size(SPEEDS));
  apply_speed();
}

void TurnPlayback::apply_speed() {
  _battle.playback_speed = _skipping ? SKIP_SPEED : SPEEDS[speed_index].factor * _haste;
  _battle.extras().settings->refresh();
}

void TurnPlayback::_set_playing(bool on) {
  _playing = on;
  if (!on) {
    _skipping = false;
    _haste = 1;
    apply_speed();
    _battle.status().refresh_objectives(true);
  }
  _battle.ui.skip_button->set_visible(can_skip());
}

// The events

Task<> TurnPlayback::play(Events events) {
  constexpr double MANY = 22, MOST_HASTE = 1.5;
  _set_playing(true);
  const auto moments =
      std::count_if(events.begin(), events.end(), [](const Event& event) { return !is_silent(event); });
  _haste = std::clamp(static_cast<double>(moments) / MANY, 1.0, MOST_HASTE);
  _battle.playback_speed *= _haste;
  _battle.extras().essence->reset();
  _battle.extras().essence->sync();
  _battle.extras().cards->prepare(events);
  put_barriers_after_blows(events);
  keep_blows_to_bases(events);
  size_t at = 0;
  while (at < events.size()) {
    const Event* event = &events[at];
    _battle.screen.event_started.emit(event->kind);
    Beat group;
    if (is_strike(*event)) {
      while (at < events.size() && is_strike(events[at])) group.push_back(&events[at++]);
      Task<> strikes = _play_strikes(group, next_seen(events, at));
      co_await strikes;
    } else if (event->kind == EventKind::spell_hit) {
      while (at < events.size() && events[at].kind == EventKind::spell_hit && same_spell(events[at], *event))
        group.push_back(&events[at++]);
      Task<> hits = _play_spell_hits(group, next_seen(events, at));
      co_await hits;
    } else if (event->kind == EventKind::discard) {
      while (at < events.size() && events[at].kind == EventKind::discard && events[at].player == event->player)
        group.push_back(&events[at++]);
      Task<> discards = _play_discards(group);
      co_await discards;
    } else {
      Task<> show = _play_event(event, next_seen(events, ++at));
      co_await show;
    }
  }
  _clear_aim();
  const auto changes = [](const Event& event) { return event.player >= 0 && !is_silent(event); };
  _looks_back = !_skipping && std::any_of(events.begin(), events.end(), changes);
  _set_playing(false);
}

Task<> TurnPlayback::look_back(double seconds) {
  if (!_looks_back) co_return;
  const double end = Stage::get().time() + seconds * _battle.pace();
  _set_playing(true);
  while (!_skipping && Stage::get().time() < end) co_await next_frame();
  _set_playing(false);
}

void TurnPlayback::_clear_aim() {
  _battle.ui.arrows->clear_arrow(AIM);
  _battle.ui.ribbons->clear_key(AIM);
}

int TurnPlayback::lane_of(const Event& event) const {
  for (int slot : {event.number("from_slot", -1), event.slot, event.number("to_slot", -1)})
    if (slot >= 0) return _battle.layout->lane(slot);
  return -1;
}

void TurnPlayback::_note(const Event& event) {
  _battle.log().log(event);
  if (event.kind != EventKind::spell_hit) _clear_aim();  // the ribbon stays until its blow has been shown
  _battle.ui.board->focus_lane(lane_of(event));
}

Task<> TurnPlayback::_play_event(const Event* event, const Event* next) {
  StateDrawing& drawing = _battle.drawing();
  if (shows_card(*event)) {
    Task<> read = _battle.extras().cards->read();
    co_await read;
  } else if (event->slot >= 0 && !is_silent(*event)) {
    Task<> clear = _clear_way({event});
    co_await clear;
  }
  _battle.effects().play_preset(*event);
  if (event->kind == EventKind::clash) co_return;
  if (event->kind == EventKind::sync) {
    drawing.apply_snap(event->snap);
    co_return;
  }
  if (event->kind == EventKind::objective_progress) {
    const SlotView* view = _battle.slot_view(event->player, event->slot);
    const Vec2 from = view ? Fx::rect_of(*view).center() : _battle.screen.size() / 2;
    _battle.extras().objectives->fly_chip(*event, from, _battle.playback_speed);
    co_return;
  }
  _note(*event);
  constexpr std::array LATER = {EventKind::deploy, EventKind::install, EventKind::death, EventKind::fatigue};
  const bool own_turn = event->kind == EventKind::turn && !next;  // the turn is announced before its card is drawn
  if (!own_turn && !contains(LATER, event->kind)) drawing.apply_snap(event->snap);
  Task<double> show = _show(event);
  const double after = co_await show;
  if (after > 0) co_await pause(next && goes_on(*event, *next) ? STAGGER : pause_before(next, after));
  if (event->kind == EventKind::deploy && event->snap) {
    BoardPicture::Slot& slot = _battle.picture().at(event->player, event->slot);
    slot.pending.reset();
    slot.ghost = false;
    drawing.apply_snap(event->snap, false);
  }
}

// Shows an event's effect and returns the pause after it.
Task<double> TurnPlayback::_show(const Event* event) {
  using enum EventKind;
  EventEffects& effects = _battle.effects();
  Feedback& feedback = _battle.feedback();
  const double usual = token("motion.event.delay"), window_time = token("motion.window.delay");

  switch (event->kind) {
    case window:
      _battle.status().set_phase(event->text);
      feedback.announce(event->text, MatchBanner::kind_of_window(event->text));
      co_return window_time;
    case reveal: feedback.announce(event->text, "reveal"); co_return window_time;
    case objective: {
      const int winner = event->fields.value("cancelled", false) ? -1 : event->player;
      const Json reward = event->has("reward") ? event->fields["reward"] : Json();
      EventSounds::play(*event, _battle.local);
      _battle.extras().objectives->resolve(event->word("objective"), winner, reward);
      feedback.banner(event->text, "reveal");
      co_return window_time;
    }
    case moon_wake:
    case moon_phase: effects.play_moon(*event); co_return window_time;
    case essence:
    case essence_held:
    case essence_reveal: effects.play_essence(*event); co_return token("motion.essence.delay");
    case charge: effects.play_charge(*event); co_return token("motion.essence.delay");
    case discharge:
    case evolve: effects.play_charge(*event); co_return usual;
    case order_reveal: effects.reveal_placed(*event); co_return token("motion.reveal.delay");
    case install: {
      Task<> show = effects.play_install(*event);
      co_await show;
      _battle.drawing().apply_snap(event->snap, false);
      co_return AFTER_INSTALL;
    }
    case fatigue: {
      Task<> show = _battle.flights().play_fatigue(*event);
      co_await show;
      co_return usual;
    }
    case rift:
      _battle.status().refresh_lane_headers();
      effects.play_effect(*event);
      co_return usual;
    case game_over: co_return 0;  // the falling base has shown it already
    case life_lost: {
      Task<> show = effects.play_life_lost(*event);
      co_await show;
      co_return 0;
    }
    case reprisal: {
      Task<> show = effects.play_reprisal(*event);
      co_await show;
      co_return usual;
    }
    case given: effects.play_given(*event); co_return usual;
    case next_mana: effects.play_next_mana(*event); co_return usual;
    case death: {
      BoardPicture::Slot& slot = _battle.picture().at(event->player, event->slot);
      if (slot.vanished) co_return 0;  // it was dissolved already
      slot.ghost = true;
      effects.play_effect(*event);
      co_return token("motion.death.delay");
    }
    case deploy: effects.play_effect(*event); co_return token("motion.deploy.delay");
    case spell:
      effects.play_effect(*event);
      co_return token("motion.spell.delay") + (event->card ? token("motion.flip.time") : 0);
    case hire: _battle.ui.reserve->take_first(); [[fallthrough]];
    default: effects.play_effect(*event); co_return usual;
  }
}

// A spell hits all its targets together; units that fall dissolve at once.
Task<> TurnPlayback::_play_spell_hits(Beat hits, const Event* next) {
  EventSounds::strikes(hits, _battle.local);
  for (const Event* hit : hits) {
    if (hit != hits.front()) _battle.screen.event_started.emit(hit->kind);
    _battle.effects().play_preset(*hit);
    _note(*hit);
    const auto [player, slot] = EventEffects::target_of(*hit);
    if (const SlotView* view = _battle.slot_view(player, slot))
      _battle.feedback().shield_took(*view, _blow_of(*hit).shielded);
    _battle.drawing().apply_snap(hit->snap);
    _battle.effects().show_effect(*hit);
  }
  const auto falls = [this](const Event* hit) {
    const auto [player, slot] = EventEffects::target_of(*hit);
    if (!hit->snap || !_battle.slot_view(player, slot)) return false;
    const Unit& unit = hit->snap->units[player][slot];
    return unit && unit->hp <= 0;
  };
  const bool any = std::any_of(hits.begin(), hits.end(), falls);
  const double seen = token("motion.spell.delay");
  co_await pause(any ? seen : pause_before(next, seen));
  if (!any) co_return;
  bool fell[2] = {};
  for (const Event* hit : hits) {
    if (!falls(hit)) continue;
    const auto [player, slot] = EventEffects::target_of(*hit);
    _vanish(player, slot);
    fell[player == _battle.local] = true;
  }
  for (const bool own : {true, false})
    if (fell[own]) EventSounds::of_side(EventKind::death, own);
  co_await pause(pause_before(next, token("motion.death.delay")));
}

// Cards that a full hand discards are shown and named together.
Task<> TurnPlayback::_play_discards(Beat discards) {
  Task<> news = _battle.effects().news_gone();
  co_await news;
  const int player = discards.front()->player;
  Cards burnt;
  for (const Event* discard : discards) {
    if (discard != discards.front()) _battle.screen.event_started.emit(discard->kind);
    _battle.effects().play_preset(*discard);
    _note(*discard);
    _battle.drawing().apply_snap(discard->snap);
    if (!discard->snap) continue;
    const Cards& graveyard = discard->snap->players[player == 1].graveyard;
    if (!graveyard.empty()) burnt.push_back(graveyard.back());
  }
  _battle.effects().play_effect(*discards.front());
  _battle.flights().fly_draws(player == _battle.local, 0, burnt);
  co_await pause(token("motion.event.delay"));
  Task<> burning = _battle.flights().large_cards_gone();  // the large cards cover the board
  co_await burning;
}

void TurnPlayback::_vanish(int seat, int slot) {
  constexpr float SHAKE = 8;
  BoardPicture::Slot& marks = _battle.picture().at(seat, slot);
  marks.vanished = marks.ghost = true;
  SlotView& view = *_battle.slot_view(seat, slot);
  _battle.screen.unit_removed.emit(seat, slot);
  view.vanish(_battle.pace(), marks.tick_cause);
  _battle.feedback().burst(view, TextColors::color("damage"), 24, 1.4f);
  _battle.feedback().shake_board(SHAKE);
}

// Strikes

bool TurnPlayback::is_strike(const Event& event) {
  using enum EventKind;
  return event.kind == hit || event.kind == death_hit || event.kind == base_hit || event.kind == reflect;
}

std::vector<TurnPlayback::Beat> TurnPlayback::strike_beats(const Beat& strikes) {
  std::map<std::pair<int, int>, size_t> blows;  // blows of each attacker so far
  std::vector<Beat> beats;
  size_t current = 0;
  for (const Event* strike : strikes) {
    if (strike->kind == EventKind::hit || strike->kind == EventKind::base_hit)
      current = blows[{strike->number("from_player", -1), strike->number("from_slot", -1)}]++;
    if (beats.size() <= current) beats.resize(current + 1);
    beats[current].push_back(strike);
  }
  return beats;
}

Task<> TurnPlayback::_play_strikes(Beat batch, const Event* next) {
  constexpr double WEIGHT = 0.3;  // extra hold after a heavy blow
  _clear_aim();
  _battle.ui.board->focus_lane(-1);
  Task<> clear = _clear_way(batch);
  co_await clear;
  const std::vector<Beat> beats = strike_beats(batch);
  for (const Beat& beat : beats) {
    Task<> show = _play_beat(beat, batch);
    co_await show;
    if (!beat.empty() && beat.back()->kind == EventKind::death_hit)
      _battle.drawing().apply_snap(beat.back()->snap, false);
    const bool heavy = std::any_of(beat.begin(), beat.end(),
                                   [](const Event* strike) { return Fx::is_heavy(strike->number("amount")); });
    const double hold = token("motion.strike.hold") + (heavy ? WEIGHT : 0);
    co_await pause(&beat == &beats.back() ? pause_before(next, hold) : hold);
  }
}

Task<> TurnPlayback::_clear_way(Beat acting) {
  std::vector<Rect> places;
  const auto add = [&places](const Control* node) {
    if (node) places.push_back(Fx::rect_of(*node));
  };
  for (const Event* event : acting) {
    const auto [player, slot] = EventEffects::target_of(*event);
    add(_battle.node_for(player, slot));
    add(_battle.slot_view(event->number("from_player", -1), event->number("from_slot", -1)));
    if (const int lane = lane_of(*event); lane >= 0)
      for (const auto* names : {&_battle.ui.board->lane_headers, &_battle.ui.board->lane_rules})
        if (lane < static_cast<int>(names->size())) add((*names)[lane]);
  }
  _battle.ui.banner->make_way(places);
  Task<> uncover = _battle.extras().cards->uncover(places);
  co_await uncover;
}

// The event of an exchange comes before its damage lands and has the full amount. Most other damage is reported
// afterward, without what a shield absorbed.
TurnPlayback::Blow TurnPlayback::_blow_of(const Event& strike, int shielded_before) const {
  const int amount = strike.number("amount");
  const auto [player, slot] = EventEffects::target_of(strike);
  const SlotView* view = _battle.slot_view(player, slot);
  const int shield = view ? view->shown_stats().shield - shielded_before : 0;
  if (shield <= 0) return {amount, 0};
  const Unit after = strike.snap ? strike.snap->units[player][slot] : nullptr;
  if (const int lost = after ? shield - after->shield : 0; lost > 0)
    return {strike.kind == EventKind::death_hit ? amount : amount + lost, lost};
  const SlotView* source = _battle.slot_view(strike.number("from_player", -1), strike.number("from_slot", -1));
  const bool pierces = strike.kind == EventKind::hit && source && source->shown_unit() &&
                       source->shown_unit()->has_keyword(Keyword::piercing);
  return {amount, pierces ? 0 : std::min(shield, amount)};
}

Task<> TurnPlayback::_play_beat(Beat beat, Beat batch) {
  constexpr float ROW = -28;  // stacks the numbers over one target
  const auto source_of = [this](const Event& strike) {
    return _battle.slot_view(strike.number("from_player", -1), strike.number("from_slot", -1));
  };
  const auto target_node = [this](const Event& strike) {
    const auto [player, slot] = EventEffects::target_of(strike);
    return _battle.node_for(player, slot);
  };

  // Who attacks, and how
  std::map<SlotView*, CardMoment> moments;
  bool heavy = false;
  for (const Event* strike : beat) {
    heavy = heavy || Fx::is_heavy(strike->number("amount"));
    SlotView* source = strike->kind == EventKind::reflect ? nullptr : source_of(*strike);
    if (!source || moments.count(source)) continue;
    const CardMoment moment = CardMomentFx::value_for(
        _battle.effects().card_on(strike->number("from_player", -1), strike->number("from_slot", -1)), "attack");
    heavy = heavy || CardMomentFx::attack_of(moment) == "heavy";
    moments[source] = moment;
  }

  // All attackers lunge together; the first to strike starts the hits.
  std::vector<SlotView*> lunged;
  std::vector<std::pair<std::string, Ref<Control>>> styles;
  Completion<std::tuple<>> landed;
  for (const Event* strike : beat) {
    SlotView* source = strike->kind == EventKind::reflect ? nullptr : source_of(*strike);
    Control* target = target_node(*strike);
    if (!source || !target || std::find(lunged.begin(), lunged.end(), source) != lunged.end()) continue;
    if (lunged.empty()) landed = next_of(source->impacted);
    lunged.push_back(source);
    const CardMoment& moment = moments[source];
    const std::string style(CardMomentFx::attack_of(moment));
    source->lunge(Fx::rect_of(*target).center(), _battle.pace(), heavy, style);
    source->play_moment(CardMomentFx::sequences_of(moment), _battle.pace());
    if (!style.empty()) styles.emplace_back(style, Ref<Control>(target));
  }
  if (!lunged.empty()) co_await landed;
  for (const auto& [style, target] : styles)
    if (target) _battle.effects().moment_extras(style, *target);

  EventSounds::strikes(beat, _battle.local);
  std::map<Control*, int> shown, shields;
  for (const Event* strike : beat) {
    _battle.log().log(*strike);
    Control* target = target_node(*strike);
    if (!target) continue;
    const auto [amount, shielded] = _blow_of(*strike, shields[target]);
    shields[target] += shielded;
    _battle.feedback().impact(*target, TextColors::color("damage"), amount,
                              {0, ROW * static_cast<float>(shown[target]++)},
                              _battle.feedback().knock_direction(*strike), shielded);
    SlotView* source = strike->kind == EventKind::reflect ? nullptr : source_of(*strike);
    if (auto* hud = dynamic_cast<PlayerHud*>(target)) {
      hud->take_blow(amount);
      if (source) _battle.feedback().reach_base(*source, *hud, amount);
    }
    if (source) {
      std::vector<std::string_view> acting;
      for (const KeywordRow& row : KEYWORD_TABLE)
        if (row.traits.seen_in_blows) acting.push_back(row.id);
      const auto same_hit = [&](const Event* other) {
        return other->kind == EventKind::hit && source_of(*other) == source;
      };
      if (strike->kind == EventKind::base_hit && std::any_of(batch.begin(), batch.end(), same_hit))
        acting.push_back("overwhelm");
      source->keyword_acts(acting);
    }
    _battle.effects().play_preset(*strike);
    const auto [player, slot] = EventEffects::target_of(*strike);
    _battle.screen.strike_landed.emit(strike->number("from_player", -1), strike->number("from_slot", -1), player, slot,
                                      amount);
  }
}

}  // namespace qm
