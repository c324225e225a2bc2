// Sends anonymous statistics of matches: their mode, length and result. Also shows friends that a match is on.
#include "base/clock.h"
#include "core/player/match_config.h"
#include "platform/steam_platform.h"
#include "platform/telemetry.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/game_over.h"
#include "ui/extras/extras.h"

namespace qm {

namespace {

// match_started sets the time from which match_ended and match_left measure the duration, so it
// has to come first.
class ReportsOfMatch : public ReportPart {
 public:
  using ReportPart::ReportPart;

  void match_started(const std::string& mode) override {
    _began = steady_ms();
    SteamPlatform::instance()->set_status(SteamPlatform::PRESENCE_MATCH);
    Telemetry::track("match", "match_start",
                     {{"mode", mode}, {"board", _battle.layout->id}, {"view", MatchConfig::saved_view_mode()}});
  }
  void match_ended(const std::string& mode, int winner) override {
    // Worked out once, so that both events of a ranked match carry the same result.
    const std::string result = _result(winner);
    Telemetry::track("match", "match_end",
                     {{"mode", mode},
                      {"result", result},
                      {"turns", _turn()},
                      {"duration_s", _seconds()},
                      {"faction", Telemetry::dominant_faction(_battle.game_over().own_deck())}});
    if (mode == "ranked") Telemetry::track("match", "ranked_match", {{"result", result}, {"turns", _turn()}});
  }
  void match_left(const std::string& mode) override {
    Telemetry::track("match", "match_abandoned", {{"mode", mode}, {"turns", _turn()}, {"duration_s", _seconds()}});
  }

 private:
  // A draw is sorted out first. Online or against the AI the result is seen from the local seat:
  // with local 1 and winner 1 it is "win". Otherwise both players share the device and the seat
  // itself is named, 0 as "p1".
  std::string _result(int winner) const {
    if (winner == BattleState::DRAW) return "draw";
    if (_battle.online || _battle.vs_ai) return winner == _battle.local ? "win" : "loss";
    return winner == 0 ? "p1" : "p2";
  }
  // 0 if the match is left before there is a state.
  int _turn() const { return _battle.state() ? _battle.state()->turn : 0; }
  // Whole seconds, rounded down: 90500 ms give 90.
  int64_t _seconds() const { return (steady_ms() - _began) / 1000; }
  int64_t _began = 0;
};

}  // namespace

std::unique_ptr<ReportPart> make_reports(Battle& battle) { return std::make_unique<ReportsOfMatch>(battle); }

}  // namespace qm
