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
  static constexpr double KEPT_BYTES = 128 << 20;   // beside those, for whoever needs little
  static constexpr double LITTLE_BYTES = 64 << 10;  // a day: a newcomer's account and decks

  // False: there is too little left, and nothing is spent.
  bool spend(const std::string& address, size_t bytes, double now);

  // Addresses of the newer kind count by their first bytes: a connection has 2^64 of them, a customer up to 2^80.
  static constexpr size_t CONNECTION = 8, CUSTOMER = 6;
  static std::string network_of(const std::string& address, size_t bytes);

 private:
  struct Spent {
    double bytes = 0, since = 0;
    double left_at(double now, double all) const;  // of what was spent, what still counts
  };
  struct Address {
    Spent own, little;
  };
  void _forget(double now);

  std::map<std::string, Address> _addresses;  // by connection
  Spent _all;
  double _next_look = 0;
};

}  // namespace qm
