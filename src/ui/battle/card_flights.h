// Cards on their way between deck, hand, board and graveyard. What has been drawn stays hidden in the hand until its
// flight has landed; without flights it shows at once.
#pragma once

#include <array>
#include <functional>
#include <set>
#include <utility>
#include <vector>

#include "base/task.h"
#include "core/battle/event.h"
#include "scene/tween.h"
#include "ui/battle/battle.h"

namespace qm {

struct BigCard;

class CardFlights {
 public:
  static constexpr double FLY_TIME = 0.32;
  static constexpr int LAYER = 45;

  explicit CardFlights(Battle& battle) : _battle(battle) {}

  // Draws
  void hold_draws(bool own, int count);
  void fly_draws(bool own, int landed, const Cards& discarded = {}, std::optional<Vec2> from = std::nullopt);
  // hold_draws and fly_draws
  void play_draw(bool own, int landed, const Cards& discarded = {}, std::optional<Vec2> from = std::nullopt);
  void follow_decks();       // after each redraw: cards that have left a deck fly
  void clear_draws();        // lands every flight at once
  int draw_flights() const;  // how many are under way

  // Around a playback
  Task<> play_fatigue(Event event);
  Task<> large_cards_gone();  // waits for the cards of fatigue and those that a full hand discards
  void clear_playback();      // all that a playback left on the screen
  void clear_traces();        // the same, but cards that fly still land, and the banner stays

  // The start of a turn
  static bool needs_start_playback(const Events& events, bool fatigue_too);
  Task<> play_start_events(Events events);

  // A copy of a card that flies and fades; null when nothing may fly
  CardView* fly_card(CardRef card, Vec2 from, const Rect& target, double time, float end_scale = 0.55f);

 private:
  void _fly_into_hand(bool own, int index, Vec2 from, double delay);
  Control& _spawn_flier(bool own, const std::string& back, Vec2 at, float scale);
  void _flip_face_up(Tween& flight, Control& flier, CardRef card, float scale);
  void _show_big_card(BigCard show);
  void _say_hand_is_full(bool own, const Cards& discarded);

  struct Zones {
    int deck = 0, hand = 0;  // `hand` includes the cards of pending orders
  };
  Battle& _battle;
  std::array<Zones, 2> _seen;  // as they were at the last redraw, by seat
  std::vector<Ref<Control>> _flights;
  std::set<std::pair<bool, int>> _flying;  // hand positions with a flight under way: own, index
  int _big_cards = 0;                      // large cards that have not burnt away yet
};

}  // namespace qm
