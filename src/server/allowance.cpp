#include "server/allowance.h"

#include <arpa/inet.h>

#include <algorithm>

namespace qm {

std::string Allowance::network_of(const std::string& address) {
  constexpr size_t CUSTOMER_BYTES = 6;
  in6_addr number{};
  if (inet_pton(AF_INET6, address.c_str(), &number) != 1) return address;
  return {reinterpret_cast<const char*>(&number), CUSTOMER_BYTES};
}

double Allowance::Spent::left_at(double now, double all) const {
  return std::max(0.0, bytes - (now - since) * all / SECONDS);
}

bool Allowance::spend(const std::string& address, size_t bytes, double now) {
  _forget(now);
  Spent& own = _networks[network_of(address)];
  const double size = static_cast<double>(bytes), by_network = own.left_at(now, BYTES / SHARES) + size,
               by_all = _all.left_at(now, BYTES) + size;
  if (by_network > (BYTES - by_all) / SHARES) return false;
  own = {by_network, now};
  _all = {by_all, now};
  return true;
}

// Forgets networks whose allowance is full again.
void Allowance::_forget(double now) {
  constexpr double PAUSE = 60;
  if (now < _next_look) return;
  _next_look = now + PAUSE;
  std::erase_if(_networks, [now](const auto& entry) { return entry.second.left_at(now, BYTES / SHARES) <= 0; });
}

}  // namespace qm
