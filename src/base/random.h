// Random numbers that repeat: one seed gives one match on every device and compiler. The state is copied by value.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace qm {

class Rng {  // PCG32
 public:
  Rng() : Rng(0) {}
  explicit Rng(uint64_t seed) { reseed(seed); }
  static Rng random();  // seeded by the system

  void reseed(uint64_t seed);
  uint32_t next();              // any 32 bits
  int range(int from, int to);  // both ends included, one draw; `from` when `to` is smaller
  double real();                // [0, 1)
  double real(double from, double to) { return from + (to - from) * real(); }
  bool chance(double share) { return real() < share; }

  // One draw an index, from the last down to 1.
  template <class List>
  void shuffle(List& list) {
    for (int i = static_cast<int>(list.size()) - 1; i > 0; --i) {
      using std::swap;
      swap(list[i], list[range(0, i)]);
    }
  }

  uint64_t state() const { return _state; }
  void set_state(uint64_t state) { _state = state; }
  bool operator==(const Rng&) const = default;

 private:
  uint64_t _state = 0;
};

// A hash of a short list of numbers and texts that never changes between builds; used as a seed.
class StableHash {
 public:
  StableHash& add(int64_t value);
  StableHash& add(std::string_view value);
  uint64_t value() const { return _hash; }

 private:
  uint64_t _hash = 14695981039346656037ull;
};
template <class... Values>
uint64_t stable_hash(const Values&... values) {
  StableHash hash;
  (hash.add(values), ...);
  return hash.value();
}
uint32_t hash32(std::string_view text);

}  // namespace qm
