// One match on the server, from the opening hands to its end. Clients only send requests: the rules engine here
// decides, and each seat is told what it may know. Connections are numbers here; messages go out through `send`.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "core/ai/ai_player.h"
#include "core/battle/battle_state.h"
#include "server/card_stats.h"
#include "server/contender.h"

namespace qm {

class HostedMatch {
 public:
  static constexpr double MULLIGAN_SECONDS = 60, PLANNING_SECONDS = 90;
  static constexpr double TUTORIAL_SECONDS = 3600;  // in place of both: there is much to read, and nobody waits
  static constexpr double READY_SECONDS = 15;       // from a turn's events to the moment in which both can show them
  static double playback_seconds(size_t events);    // how long a turn plays at the slowest speed
  static constexpr double RETURN_SECONDS = 60;      // for a lost player to come back
  static constexpr double KEPT_SECONDS = 60;        // a finished match is kept, so that a returning player sees its end
  static constexpr int COMPUTER_BUDGET_MS = 10;     // for the plan of a turn
  static constexpr double THINK_MS = 3;             // of these at a time, since all other matches wait meanwhile

  using Send = std::function<void(Door::Guest guest, std::string text)>;
  HostedMatch(std::string id, std::array<Contender, 2> players, Send send);
  // Against a computer, for a campaign challenge or the tutorial. Null: there is no such opponent.
  static std::unique_ptr<HostedMatch> against_computer(std::string id, Contender player, Send send);
  void begin();

  // What players do. A seat whose connection is lost counts as ready and as having played back until the next planning.
  void take(int seat, const Json& request);
  void lose(int seat);
  void take_back(int seat, const Contender& from, bool resume);  // `resume` false: the game was restarted

  // Time. The computer's plan and resolving a turn are heavy. Each call of `work` does a part of them; the owner makes
  // one call at a time while a match `has_work`.
  void tick();
  bool has_work() const { return _phase == Phase::locked; }
  void work();
  void end_if_decided();  // also while the last turn is still being watched

  // Questions
  bool is_over() const { return _phase == Phase::over; }
  bool is_forgotten() const;
  int seat_of(const std::string& account) const;  // -1: does not play here
  int seat_with(const std::string& token) const;
  const Contender& player(int seat) const { return _seats[seat].player; }
  Json result() const;  // for the progression service

  const std::string id;
  BattleState state;
  CardStats stats;
  bool reported = false;  // by the owner, once it is over

 private:
  enum class Phase { mulligan, planning, locked, ready, playing, over };
  struct Seat {
    Contender player;
    bool computer = false;
    AIPlayer ai;
    bool chose = false;                  // its opening hand
    bool ready = false, played = false;  // the last turn
    int shown = 0;                       // the last turn that its game has shown, or missed while it was away
    double lost_since = -1;              // -1: it is connected
    int early_kills = 0;                 // at the start of turns, which the goals of a match do not count
  };

  void _setup();
  void _wish(int seat, const Json& request, std::string_view kind);  // while orders are planned
  Refusal _ask_engine(int seat, const Json& request, std::string_view kind);
  void _lock(int seat);
  void _resolve();
  void _choose_hand(int seat, const Json& request);
  void _note_playback(int seat, const Json& request, std::string_view kind);
  void _go_on();  // when no seat is waited for any more
  void _plan();
  void _forfeit(int seat);
  void _end();

  void _enter(Phase phase, double seconds);
  double _time_for(double seconds) const { return _scripted ? TUTORIAL_SECONDS : seconds; }  // to choose
  double _seconds_left() const;
  std::string_view _phase_for(int seat) const;
  SharedLooks _open_looks(int seat) const;
  Json _view(int seat) const;
  Json _start_message(int seat) const;
  void _send(int seat, Json message);  // with the phase
  void _send_plain(int seat, const Json& message);
  void _tell_rival(int seat, std::string_view status, double seconds_left);

  std::array<Seat, 2> _seats;
  Send _to_guest;
  Phase _phase = Phase::mulligan;
  double _deadline = 0, _began = 0;
  int _resolved = 0;     // the last turn that has been
  double _playback = 0;  // seconds that it may take to play
  int _gave_up = -1;
  bool _scripted = false;  // the tutorial: the same every time
};

}  // namespace qm
