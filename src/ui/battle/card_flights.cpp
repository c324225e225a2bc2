#include "ui/battle/card_flights.h"

#include "base/clock.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/text_colors.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/board_picture.h"
#include "ui/battle/event_effects.h"
#include "ui/battle/event_sounds.h"
#include "ui/battle/feedback.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/battle_board.h"
#include "ui/board/hand_fan.h"
#include "ui/cards/card_view.h"
#include "ui/effects/arrow_layer.h"
#include "ui/effects/arrow_ribbon.h"
#include "ui/hud/card_pile.h"
#include "ui/hud/match_banner.h"
#include "ui/hud/pending_orders.h"
#include "ui/hud/player_hud.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

Cards last_of(const Cards& cards, int count) {
  const size_t taken = std::min(cards.size(), static_cast<size_t>(std::max(count, 0)));
  return {cards.end() - static_cast<long>(taken), cards.end()};
}

}  // namespace

// ----- Draws

void CardFlights::hold_draws(bool own, int count) { _battle.ui.fan(own)->hold_back_last(count); }

void CardFlights::play_draw(bool own, int landed, const Cards& discarded) {
  if (Fx::flights_on()) hold_draws(own, landed);
  fly_draws(own, landed, discarded);
}

void CardFlights::fly_draws(bool own, int landed, const Cards& discarded, std::optional<Vec2> from) {
  if (!_battle.screen.in_tree()) return;
  const HandFan& fan = *_battle.ui.fan(own);
  const int count = std::max(landed, 0) + static_cast<int>(discarded.size());
  const std::vector<double> starts = HandFan::flight_plan(count);
  const double lead = _battle.ui.banner->remaining("turn"), pace = _battle.pace();
  size_t next = 0;
  for (int index : fan.held_indices()) {
    if (next >= static_cast<size_t>(std::max(landed, 0))) break;
    if (!_flying.insert({own, index}).second) continue;
    _fly_into_hand(own, index, from.value_or(_battle.ui.deck(own)->top_centre()), starts[next++] * pace + lead);
  }
  for (const CardRef& card : discarded) {
    const double delay = (starts.empty() ? 0 : starts[std::min(next++, starts.size() - 1)]) * pace + lead;
    const auto shown = [this, own, card, first = &card == &discarded.front()] {
      if (first) _say_hand_is_full(own, card);
    };
    const auto burning = [this, own] { _battle.feedback().hit(*_battle.ui.grave(own), UITheme::MUTED); };
    _show_big_card({card, _battle.ui.deck(own)->top_centre(), delay, shown, burning, nullptr});
  }
}

// Over the hand that is full: both players' may be
void CardFlights::_say_hand_is_full(bool own, CardRef card) {
  constexpr float FROM_MIDDLE = 0.38f;  // of the window's height
  const std::string why =
      tr("battle.s_discards_s_hand_full", _battle.side_name(_battle.seat_of(own)), I18n::card_name(card->name));
  const float way = (own ? FROM_MIDDLE : -FROM_MIDDLE) * _battle.screen.size().y;
  _battle.feedback().float_text(_battle.screen, why, "neutral", 1, {0, way});
}

void CardFlights::_fly_into_hand(bool own, int index, Vec2 from, double delay) {
  const auto landed = [this, own, index] {
    _flying.erase({own, index});
    _battle.ui.fan(own)->reveal(index);
  };
  const std::string back = _battle.session->cosmetic(_battle.seat_of(own)).card_back;
  const CardRef card = own && _battle.hand_is_open() ? _battle.hand_card(index) : no_card();
  if (_battle.extras().table->fly_to_hand({own, index, card, back, from, delay, _battle.pace(), landed})) return;
  const HandFan::Target target = _battle.ui.fan(own)->slot_target(index);
  const double time = FLY_TIME * _battle.pace();
  Control& flier = _spawn_flier(own, back, from, CardPile::CARD_SCALE);
  TweenRef flight = make_tween(flier);
  flight->wait(delay).call([&flier] { flier.set_alpha(1); });
  flight->to(time, position_of(flier), target.centre - flier.size() / 2).curve(Curve::cubic_out);
  flight->with().to(time, scale_of(flier), Vec2(target.scale, target.scale)).curve(Curve::cubic_out);
  flight->with().to(time, rotation_of(flier), target.tilt * 3.14159265f / 180);
  if (!card->empty()) _flip_face_up(*flight, flier, card, target.scale);
  flight->call([landed, &flier] {
    landed();
    flier.free_later();
  });
}

Control& CardFlights::_spawn_flier(bool own, const std::string& back, Vec2 at, float scale) {
  Control& flier = *_battle.screen.adopt(CardView::back(back, own ? UITheme::PLAYER : UITheme::ENEMY), -1).as_control();
  flier.set_mark("draw_flight", true);
  flier.set_pointer_below(Pointer::ignore);
  flier.set_size(CardView::SIZE);
  flier.set_pivot(CardView::SIZE / 2);
  flier.set_scale({scale, scale});
  flier.set_position(at - CardView::SIZE / 2);
  flier.set_layer(LAYER);
  flier.set_alpha(0);
  std::erase_if(_flights, [](const Ref<Control>& flight) { return !flight; });
  _flights.push_back(flier);
  return flier;
}

// A local card shows its face as it arrives.
void CardFlights::_flip_face_up(Tween& flight, Control& flier, CardRef card, float scale) {
  constexpr double CLOSE = 0.07, OPEN = 0.1;
  const double pace = _battle.pace();
  flight.to(CLOSE * pace, part_of(scale_of(flier), &Vec2::x), 0.0f).curve(Curve::sine_in);
  flight.call([&flier, card] {
    for (const auto& child : flier.children())
      if (Control* part = child->as_control()) part->hide();
    flier.adopt(CardView::ghost_of(card, {}, nullptr, 0));
  });
  flight.to(OPEN * pace, part_of(scale_of(flier), &Vec2::x), scale).curve(Curve::back_out);
}

void CardFlights::_show_big_card(const BigCard& show) {
  if (Fx::flights_on() && _battle.extras().cards->big(show)) return;
  for (const auto& call : {show.shown, show.burning, show.gone})
    if (call) call();
}

void CardFlights::clear_draws() {
  for (const Ref<Control>& flight : _flights)
    if (flight) flight->free_later();
  _flights.clear();
  _battle.extras().table->clear_flights();
  _flying.clear();
  _big_cards = 0;
  for (const bool own : {true, false}) _battle.ui.fan(own)->release_all();
}

int CardFlights::draw_flights() const {
  const auto flies = [](const Ref<Control>& flight) { return flight.alive(); };
  return static_cast<int>(std::count_if(_flights.begin(), _flights.end(), flies)) +
         _battle.extras().table->flight_count();
}

// ----- Around a playback

CardFlights::Counts CardFlights::counts() const {
  Counts counts;
  for (int seat = 0; seat < 2; ++seat) {
    counts.hand[seat] = static_cast<int>(_battle.state()->players[seat].hand.size());
    counts.deck[seat] = static_cast<int>(_battle.state()->players[seat].deck.size());
  }
  return counts;
}

void CardFlights::hold_playback_draws(const Counts& before, const SnapshotRef& numbers) {
  if (!Fx::flights_on() || !numbers) return;
  const Counts now = counts();
  for (int seat = 0; seat < 2; ++seat)
    _battle.picture().deck_account[seat] = static_cast<int>(numbers->players[seat].deck.size());
  // The rival's hand grows only with the events; its cards are held back then.
  hold_draws(true, std::max(now.hand[_battle.local] - before.hand[_battle.local], 0));
}

void CardFlights::on_draw_event(const Event& event) {
  if ((event.player != 0 && event.player != 1) || !event.snap) return;
  const PlayerState& player = event.snap->players[event.player];
  int& account = _battle.picture().deck_account[event.player];
  const int taken = account - static_cast<int>(player.deck.size());
  account = static_cast<int>(player.deck.size());
  const bool own = event.player == _battle.local;
  if (event.kind == EventKind::discard)
    fly_draws(own, 0, last_of(player.graveyard, 1));
  else if (own)
    fly_draws(own, taken);
  else
    play_draw(own, taken);
}

void CardFlights::animate_growth(const Counts& before, const Events& told) {
  const Counts now = counts();
  for (int seat = 0; seat < 2; ++seat) {
    const bool own = seat == _battle.local;
    Cards burnt;  // by what was told: units that have fallen since lie above them
    for (const Event& event : told)
      if (event.kind == EventKind::discard && event.player == seat && event.snap)
        for (CardRef card : last_of(event.snap->players[seat].graveyard, 1)) burnt.push_back(card);
    const int drawn = std::max(before.deck[seat] - now.deck[seat] - static_cast<int>(burnt.size()), 0);
    const int landed = _battle.online && !own ? std::min(drawn, _battle.ui.rival_fan->card_count())
                                              : std::clamp(now.hand[seat] - before.hand[seat], 0, drawn);
    if (own && landed > 0 && Fx::flights_on())
      _battle.screen.after(_battle.ui.banner->remaining("turn"), [] { EventSounds::of_side(EventKind::draw, true); });
    play_draw(own, landed, burnt);
  }
}

void CardFlights::clear_playback() {
  clear_draws();
  _battle.extras().cards->clear(CardShowPart::End::over);
  _battle.status().drop_coin();
  _battle.ui.banner->skip();
  for (const bool own : {true, false})
    for (SlotView* view : _battle.views_of(own)) view->cancel_reveal();
  _battle.ui.ribbons->clear_all();
  _battle.ui.pending->invalidate();
  _battle.ui.arrows->clear_all();
  _battle.ui.board->focus_lane(-1);
  _battle.drawing().refresh();
}

// ----- The start of a turn

bool CardFlights::needs_start_playback(const Events& events, bool fatigue_too) {
  using enum EventKind;
  constexpr std::array ACTS = {reprisal, spell_hit, base_damage, death};
  return std::any_of(events.begin(), events.end(), [&](const Event& event) {
    return contains(ACTS, event.kind) || TurnPlayback::is_strike(event) || (fatigue_too && event.kind == fatigue);
  });
}

// All but the cards that are drawn: those fly in afterwards.
Task<> CardFlights::play_start_events(Events events) {
  using enum EventKind;
  constexpr std::array QUIET = {turn, energy, draw, discard};
  const auto quiet = std::stable_partition(events.begin(), events.end(),
                                           [&QUIET](const Event& event) { return !contains(QUIET, event.kind); });
  _battle.log().log_all({quiet, events.end()});
  events.erase(quiet, events.end());
  Task<> show = _battle.playback().play(std::move(events));
  co_await show;
  while (_big_cards > 0) co_await next_frame();
}

// Drawing from an empty deck: the card that rises from it, then the damage.
Task<> CardFlights::play_fatigue(Event event) {
  const bool own = event.number("to_player", event.player) == _battle.local;
  const int amount = event.number("amount");
  Completion<> shown;
  const auto resolve = [this, event, own, amount, shown] {
    EventSounds::play(event, _battle.local);
    _battle.drawing().show_numbers(event.snap);
    _battle.feedback().impact(*_battle.ui.hud(own), TextColors::color("damage"), amount);
    _battle.feedback().hit(*_battle.ui.deck(own), TextColors::color("damage"));
    shown.finish();
  };
  ++_big_cards;
  _show_big_card({FatigueCard::card_def(amount), _battle.ui.deck(own)->top_centre(),
                  _battle.ui.banner->remaining("turn"), resolve, nullptr,
                  [this] { _big_cards = std::max(_big_cards - 1, 0); }});
  co_await shown;
  if (_big_cards > 0) co_await _battle.playback().pause(TurnPlayback::token("motion.spell.delay"));
}

// ----- Spells that draw when they are programmed

void CardFlights::watch_draw() {
  _watch = Watch{static_cast<int>(_battle.me().deck.size()), static_cast<int>(_battle.me().hand.size()),
                 steady_ms() + DRAW_PROBE_MSEC};
}

void CardFlights::show_watched_draw() {
  if (!_watch) return;
  if (steady_ms() > _watch->until) return _watch.reset();
  const PlayerState& me = _battle.me();
  const int taken = _watch->deck - static_cast<int>(me.deck.size());
  if (taken <= 0) return;
  const int landed = std::clamp(static_cast<int>(me.hand.size()) - (_watch->hand - 1), 0, taken);  // the spell left it
  _watch.reset();
  play_draw(true, landed, last_of(me.graveyard, taken - landed));
}

// ----- Copies that fly

CardView* CardFlights::fly_card(CardRef card, Vec2 from, const Rect& target, double time, float end_scale) {
  constexpr int FLYING_LAYER = 90;
  if (!Fx::flights_on()) return nullptr;
  CardView& copy = _battle.screen.adopt(CardView::ghost_of(card));
  copy.set_pivot(CardView::SIZE / 2);
  copy.set_position(from - CardView::SIZE / 2);
  copy.set_layer(FLYING_LAYER);
  const double length = time / std::max(_battle.playback_speed, 0.1);
  tween(copy)
      .to(length, position_of(copy), target.center() - CardView::SIZE / 2)
      .curve(Curve::cubic_in_out)
      .with()
      .to(length, scale_of(copy), Vec2(end_scale, end_scale))
      .curve(Curve::cubic_in)
      .with()
      .to(length * 0.4, alpha_of(copy), 0.0f)
      .delay(length * 0.6)
      .call([&copy] { copy.free_later(); });
  return &copy;
}

}  // namespace qm
