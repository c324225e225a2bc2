#include "ui/battle/card_flights.h"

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

void CardFlights::play_draw(bool own, int landed, const Cards& discarded, std::optional<Vec2> from) {
  if (Fx::flights_on()) hold_draws(own, landed);
  fly_draws(own, landed, discarded, from);
}

void CardFlights::follow_decks() {
  const Snapshot* held = _battle.picture().held();
  for (int seat = 0; seat < 2; ++seat) {
    const PlayerState& player = held ? held->players[seat] : _battle.state()->players[seat];
    const PlayerState::Known known = player.known_to_rival();
    const bool own = seat == _battle.local;
    const Zones now = own ? Zones{static_cast<int>(player.deck.size()),
                                  static_cast<int>(player.hand.size()) + player.cards_in_orders()}
                          : Zones{known.deck, known.hand};
    const Zones before = std::exchange(_seen[seat], now);
    const int taken = before.deck - now.deck;
    if (taken <= 0) continue;
    const int landed = std::clamp(now.hand - before.hand, 0, taken);
    if (!held && own && landed > 0)
      _battle.screen.after(_battle.ui.banner->remaining("turn"), [] { EventSounds::of_side(EventKind::draw, true); });
    // During playback, burnt cards have events of their own.
    play_draw(own, landed, held ? Cards() : last_of(player.graveyard, taken - landed));
  }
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
    const auto shown = [this, own, all = &card == &discarded.front() ? discarded : Cards()] {
      if (!all.empty()) _say_hand_is_full(own, all);
    };
    const auto burning = [this, own] { _battle.feedback().hit(*_battle.ui.grave(own), UITheme::MUTED); };
    _show_big_card({card, _battle.ui.deck(own)->top_centre(), delay, shown, burning});
  }
}

// Shown over the full hand, since both players' may be full
void CardFlights::_say_hand_is_full(bool own, const Cards& discarded) {
  constexpr float FROM_MIDDLE = 0.38f;  // of the window's height
  std::vector<std::string> names;
  for (CardRef card : discarded) names.push_back(I18n::card_name(card->name));
  const std::string why = tr(names.size() == 1 ? "battle.s_discards_s_hand_full" : "battle.s_discards_cards_hand_full",
                             _battle.side_name(_battle.seat_of(own)), join(names, ", "));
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
    flier.adopt(CardView::ghost_of(card, {.face_sway = 0}));
  });
  flight.to(OPEN * pace, part_of(scale_of(flier), &Vec2::x), scale).curve(Curve::back_out);
}

void CardFlights::_show_big_card(BigCard show) {
  show.gone = [this] { _big_cards = std::max(_big_cards - 1, 0); };
  if (Fx::flights_on() && _battle.extras().cards->big(show)) {
    ++_big_cards;
    return;
  }
  show.shown();
  if (show.burning) show.burning();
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

void CardFlights::clear_playback() {
  clear_draws();
  _battle.status().drop_coin();
  _battle.ui.banner->skip();
  for (const bool own : {true, false})
    for (SlotView* view : _battle.views_of(own)) view->cancel_reveal();
  clear_traces();
}

void CardFlights::clear_traces() {
  _battle.extras().cards->clear(CardShowPart::End::over);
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

Task<> CardFlights::play_start_events(Events events) {
  constexpr std::array QUIET = {EventKind::turn, EventKind::energy};
  const auto quiet = std::stable_partition(events.begin(), events.end(),
                                           [&QUIET](const Event& event) { return !contains(QUIET, event.kind); });
  _battle.log().log_all({quiet, events.end()});
  events.erase(quiet, events.end());
  Task<> show = _battle.playback().play(std::move(events));
  co_await show;
  Task<> burning = large_cards_gone();
  co_await burning;
}

Task<> CardFlights::large_cards_gone() {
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
  _show_big_card({FatigueCard::card_def(amount), _battle.ui.deck(own)->top_centre(),
                  _battle.ui.banner->remaining("turn"), resolve});
  co_await shown;
  if (_big_cards > 0) co_await _battle.playback().pause(TurnPlayback::token("motion.spell.delay"));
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
