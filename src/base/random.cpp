/*
 * Draws repeatable numbers with PCG32 and computes FNV-1a hashes that can serve as seeds. Changing
 * a constant or a step changes the numbers that existing seeds give.
 */
#include "base/random.h"

#include "base/digest.h"
#include "base/platform.h"

namespace qm {

namespace {
constexpr uint64_t STEP = 6364136223846793005ull, STREAM = 1442695040888963407ull;
}

// With QUILLMARK_SEED set, every run draws the same numbers, so that a failing test fails again.
Rng Rng::random() {
  // Read once, so a later change of the variable has no effect.
  static const std::string repeated = environment("QUILLMARK_SEED");
  static uint64_t drawn = hash32(repeated);
  if (!repeated.empty()) return Rng(++drawn);
  uint64_t seed = 0;
  for (char c : random_bytes(8)) seed = seed << 8 | static_cast<unsigned char>(c);
  return Rng(seed);
}

void Rng::reseed(uint64_t seed) {
  _state = STREAM + seed;
  next();
}

uint32_t Rng::next() {
  const uint64_t old = _state;
  _state = old * STEP + STREAM;
  const uint32_t mixed = static_cast<uint32_t>((old >> 18 ^ old) >> 27), turn = static_cast<uint32_t>(old >> 59);
  // A rotation to the right. The mask turns a left shift by 32, which would be undefined, into 0
  // when turn is 0.
  return mixed >> turn | mixed << (-turn & 31);
}

int Rng::range(int from, int to) {
  if (to <= from) return from;
  // In 64 bits, because the full int range has 2^32 values.
  const uint64_t count = static_cast<uint64_t>(int64_t{to} - from) + 1;
  // For 1 to 6 the count is 6; a draw of 2147483648 gives 3 after the shift, and so 4.
  return static_cast<int>(from + static_cast<int64_t>(next() * count >> 32));
}

double Rng::real() { return next() * 0x1p-32; }

StableHash& StableHash::add(int64_t value) {
  for (int shift = 0; shift < 64; shift += 8)
    _hash = (_hash ^ (static_cast<uint64_t>(value) >> shift & 255)) * 1099511628211ull;
  return *this;
}

StableHash& StableHash::add(std::string_view value) {
  for (char c : value) _hash = (_hash ^ static_cast<unsigned char>(c)) * 1099511628211ull;
  return add(static_cast<int64_t>(value.size()));  // "ab", "c" and "a", "bc" differ
}

uint32_t hash32(std::string_view text) {
  uint32_t hash = 2166136261u;
  for (char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
  return hash;
}

}  // namespace qm
