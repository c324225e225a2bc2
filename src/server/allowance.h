// Limits how much requests may write to this machine's disk. One network gets at most a share of what is left for all,
// so that a newcomer finds room even after others have used up theirs. Spent bytes come back evenly over a day. Players
// need only a small part.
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
    double left_at(double now, double all) const;  // the spent bytes that still count
  };
  void _forget(double now);

  std::map<std::string, Spent> _networks;
  Spent _all;
  double _next_look = 0;
};

}  // namespace qm
