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
  static constexpr int64_t DRAW_PROBE_MSEC = 4000;

  explicit CardFlights(Battle& battle) : _battle(battle) {}

  // Draws
  void hold_draws(bool own, int count);
  void fly_draws(bool own, int landed, const Cards& discarded = {}, std::optional<Vec2> from = std::nullopt);
  void play_draw(bool own, int landed, const Cards& discarded = {});  // both
  void clear_draws();                                                 // every flight has landed
  int draw_flights() const;                                           // that are under way

  // Around a playback
  struct Counts {
    std::array<int, 2> hand{}, deck{};
  };
  Counts counts() const;  // of the live match, by seat
  void hold_playback_draws(const Counts& before, const SnapshotRef& numbers);
  void on_draw_event(const Event& event);                         // "draw" and "discard"
  void animate_growth(const Counts& before, const Events& told);  // cards drawn at the start of a turn, with its events
  void clear_playback();                                          // all that a playback left on the screen

  // The start of a turn
  static bool needs_start_playback(const Events& events, bool fatigue_too);
  Task<> play_start_events(Events events);
  Task<> play_fatigue(Event event);

  // A spell that draws does so when it is programmed: its cards fly at the next redraw.
  void watch_draw();
  void forget_watch() { _watch.reset(); }
  void show_watched_draw();

  // A copy of a card that flies and fades; null when nothing may fly
  CardView* fly_card(CardRef card, Vec2 from, const Rect& target, double time, float end_scale = 0.55f);

 private:
  void _fly_into_hand(bool own, int index, Vec2 from, double delay);
  Control& _spawn_flier(bool own, const std::string& back, Vec2 at, float scale);
  void _flip_face_up(Tween& flight, Control& flier, CardRef card, float scale);
  void _show_big_card(const BigCard& show);
  void _say_hand_is_full(bool own, CardRef card);

  struct Watch {
    int deck, hand;
    int64_t until;
  };
  Battle& _battle;
  std::vector<Ref<Control>> _flights;
  std::set<std::pair<bool, int>> _flying;  // hand positions with a flight under way: own, index
  std::optional<Watch> _watch;
  int _big_cards = 0;  // that have not burnt away yet
};

}  // namespace qm
