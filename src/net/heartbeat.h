// Tells one end of a connection when the other has been silent for too long, and when its own next ping is due.
#pragma once

namespace qm {

class Heartbeat {
 public:
  enum class Verdict { OK, PING, DEAD };

  explicit Heartbeat(double ping_every = 0, double dead_after = 30) : ping_every(ping_every), dead_after(dead_after) {}

  // `seconds` since the last tick; whether the other end was heard since then.
  Verdict tick(double seconds, bool heard) {
    since_ping += seconds;
    since_heard = heard ? 0 : since_heard + seconds;
    if (since_heard >= dead_after) return Verdict::DEAD;
    if (ping_every <= 0 || since_ping < ping_every) return Verdict::OK;
    since_ping = 0;
    return Verdict::PING;
  }
  void reset() { since_heard = since_ping = 0; }

  double ping_every;  // 0: never
  double dead_after;
  double since_heard = 0, since_ping = 0;
};

}  // namespace qm
