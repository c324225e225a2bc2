// How much may be written to this machine's disk at the wish of those who ask. Nobody gets more than a share of what is
// left for all, so that a newcomer finds room also after others have taken what they could. What was spent comes back
// evenly over a day. Players need a small part of it.
#pragma once

#include <cstddef>
#include <map>
#include <string>

namespace qm {

class Allowance {
 public:
  static constexpr double BYTES = 256 << 20, SHARES = 32, SECONDS = 24 * 3600;

  // False: there is too little left, and nothing is spent.
  bool spend(const std::string& address, size_t bytes, double now);

  // What counts as one network: an IPv4 address, or all the IPv6 addresses that one customer may have.
  static std::string network_of(const std::string& address);

 private:
  struct Spent {
    double bytes = 0, since = 0;
    double left_at(double now, double all) const;  // of what was spent, what still counts
  };
  void _forget(double now);

  std::map<std::string, Spent> _networks;
  Spent _all;
  double _next_look = 0;
};

}  // namespace qm
