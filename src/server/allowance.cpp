#include "server/allowance.h"

#include <arpa/inet.h>

#include <algorithm>

namespace qm {

std::string Allowance::network_of(const std::string& address, size_t bytes) {
  in6_addr number{};
  if (inet_pton(AF_INET6, address.c_str(), &number) != 1) return address;
  return {reinterpret_cast<const char*>(&number), bytes};
}

double Allowance::Spent::left_at(double now, double all) const {
  return std::max(0.0, bytes - (now - since) * all / SECONDS);
}

bool Allowance::spend(const std::string& address, size_t bytes, double now) {
  _forget(now);
  auto& [own, little] = _addresses[network_of(address, CONNECTION)];
  const double size = static_cast<double>(bytes), by_address = own.left_at(now, ADDRESS_BYTES) + size,
               needed = little.left_at(now, LITTLE_BYTES) + size, by_all = _all.left_at(now, ALL_BYTES) + size;
  if (by_address > ADDRESS_BYTES || by_all > ALL_BYTES + (needed > LITTLE_BYTES ? 0 : KEPT_BYTES)) return false;
  own = {by_address, now};
  little = {std::min(needed, LITTLE_BYTES), now};
  _all = {by_all, now};
  return true;
}

// Addresses whose allowance is whole again
void Allowance::_forget(double now) {
  constexpr double PAUSE = 60;
  if (now < _next_look) return;
  _next_look = now + PAUSE;
  std::erase_if(_addresses, [now](const auto& entry) { return entry.second.little.left_at(now, LITTLE_BYTES) <= 0; });
}

}  // namespace qm
