// How much may be written to this machine's disk at the wish of those who ask. Each address has an allowance and all of
// them together have one; what was spent comes back evenly over a day. Players need a small part of it.
#pragma once

#include <cstddef>
#include <map>
#include <string>

namespace qm {

class Allowance {
 public:
  static constexpr double ADDRESS_BYTES = 8 << 20, ALL_BYTES = 128 << 20, SECONDS = 24 * 3600;
  static constexpr double LITTLE_BYTES = 64 << 10;  // that each address has in any case: a newcomer's account and decks

  // False: there is too little left, and nothing is spent.
  bool spend(const std::string& address, size_t bytes, double now);

  static std::string network_of(const std::string& address);  // one connection has 2^64 addresses of the newer kind

 private:
  struct Spent {
    double bytes = 0, since = 0;
    double left_at(double now, double all) const;  // of what was spent, what still counts
  };
  void _forget(double now);

  std::map<std::string, Spent> _addresses;  // by network
  Spent _all;
  double _next_look = 0;
};

}  // namespace qm
