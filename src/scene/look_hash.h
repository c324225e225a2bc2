// A hash of how something looks: things with equal hashes look the same.
#pragma once

#include <cstdint>
#include <cstring>
#include <type_traits>

namespace qm {

class LookHash {
 public:
  template <class T>
  LookHash& add(const T& value) {
    static_assert(std::is_trivially_copyable_v<T> && sizeof(T) % 4 == 0);
    uint32_t words[sizeof(T) / 4];
    std::memcpy(words, &value, sizeof(T));
    for (uint32_t word : words) _hash = (_hash ^ word) * 0x9E3779B97F4A7C15ull, _hash ^= _hash >> 32;
    return *this;
  }
  template <class List>
  LookHash& add_all(const List& values) {
    add(static_cast<uint64_t>(values.size()));
    for (const auto& value : values) add(value);
    return *this;
  }
  uint64_t value() const { return _hash; }

 private:
  uint64_t _hash = 11;
};

}  // namespace qm
