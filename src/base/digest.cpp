#include "base/digest.h"

#include <array>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <random>

#if defined(__unix__) || defined(__APPLE__)
#include <unistd.h>
#if defined(__APPLE__)
#include <sys/random.h>
#endif
#endif

namespace qm {

namespace {

constexpr uint32_t turn_left(uint32_t value, int bits) { return value << bits | value >> (32 - bits); }
constexpr uint32_t turn_right(uint32_t value, int bits) { return value >> bits | value << (32 - bits); }

// Both digests read blocks of 64 bytes and end with the bit 1, zeros and the length in bits.
template <class Mix>
void each_block(std::string_view data, bool high_byte_first, Mix mix) {
  const auto words = [&](const unsigned char* bytes) {
    std::array<uint32_t, 16> block;
    for (size_t i = 0; i < 16; ++i, bytes += 4)
      block[i] = high_byte_first ? uint32_t{bytes[0]} << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3]
                                 : uint32_t{bytes[3]} << 24 | bytes[2] << 16 | bytes[1] << 8 | bytes[0];
    return block;
  };
  const auto* bytes = reinterpret_cast<const unsigned char*>(data.data());
  size_t at = 0;
  for (; at + 64 <= data.size(); at += 64) mix(words(bytes + at));
  unsigned char last[128] = {};
  const size_t rest = data.size() - at, size = rest < 56 ? 64 : 128;
  for (size_t i = 0; i < rest; ++i) last[i] = bytes[at + i];
  last[rest] = 0x80;
  const uint64_t bits = uint64_t{data.size()} * 8;
  for (size_t i = 0; i < 8; ++i)
    last[size - 8 + i] = static_cast<unsigned char>(bits >> (high_byte_first ? 56 - 8 * i : 8 * i));
  for (size_t i = 0; i < size; i += 64) mix(words(last + i));
}

template <size_t COUNT>
std::string hex_of(const std::array<uint32_t, COUNT>& state, bool high_byte_first) {
  std::string bytes;
  for (uint32_t word : state)
    for (int i = 0; i < 4; ++i) bytes += static_cast<char>(word >> (high_byte_first ? 24 - 8 * i : 8 * i));
  return to_hex(bytes);
}

// The first 32 bits of the fraction of the given root of the first 64 primes.
constexpr std::array<uint32_t, 64> SHA_STEPS = {
    0x428a2f98, 0x71374491, 0xb5c0fbcf, 0xe9b5dba5, 0x3956c25b, 0x59f111f1, 0x923f82a4, 0xab1c5ed5,
    0xd807aa98, 0x12835b01, 0x243185be, 0x550c7dc3, 0x72be5d74, 0x80deb1fe, 0x9bdc06a7, 0xc19bf174,
    0xe49b69c1, 0xefbe4786, 0x0fc19dc6, 0x240ca1cc, 0x2de92c6f, 0x4a7484aa, 0x5cb0a9dc, 0x76f988da,
    0x983e5152, 0xa831c66d, 0xb00327c8, 0xbf597fc7, 0xc6e00bf3, 0xd5a79147, 0x06ca6351, 0x14292967,
    0x27b70a85, 0x2e1b2138, 0x4d2c6dfc, 0x53380d13, 0x650a7354, 0x766a0abb, 0x81c2c92e, 0x92722c85,
    0xa2bfe8a1, 0xa81a664b, 0xc24b8b70, 0xc76c51a3, 0xd192e819, 0xd6990624, 0xf40e3585, 0x106aa070,
    0x19a4c116, 0x1e376c08, 0x2748774c, 0x34b0bcb5, 0x391c0cb3, 0x4ed8aa4a, 0x5b9cca4f, 0x682e6ff3,
    0x748f82ee, 0x78a5636f, 0x84c87814, 0x8cc70208, 0x90befffa, 0xa4506ceb, 0xbef9a3f7, 0xc67178f2};

}  // namespace

std::string md5(std::string_view data) {
  static const std::array<uint32_t, 64> steps = [] {
    std::array<uint32_t, 64> values;
    for (size_t i = 0; i < 64; ++i) values[i] = static_cast<uint32_t>(std::abs(std::sin(double(i + 1))) * 0x1p32);
    return values;
  }();
  static constexpr int TURNS[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};
  std::array<uint32_t, 4> state = {0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476};
  each_block(data, false, [&](const std::array<uint32_t, 16>& block) {
    auto [a, b, c, d] = state;
    for (size_t i = 0; i < 64; ++i) {
      const uint32_t mixes[4] = {(b & c) | (~b & d), (d & b) | (~d & c), b ^ c ^ d, c ^ (b | ~d)};
      const size_t words[4] = {i, 5 * i + 1, 3 * i + 5, 7 * i};
      const size_t round = i / 16;
      const uint32_t sum = a + mixes[round] + steps[i] + block[words[round] % 16];
      a = d, d = c, c = b;
      b += turn_left(sum, TURNS[round][i % 4]);
    }
    state[0] += a, state[1] += b, state[2] += c, state[3] += d;
  });
  return hex_of(state, false);
}

std::string sha256(std::string_view data) {
  std::array<uint32_t, 8> state = {0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a,
                                   0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19};
  each_block(data, true, [&](const std::array<uint32_t, 16>& block) {
    std::array<uint32_t, 64> w;
    for (size_t i = 0; i < 64; ++i) {
      if (i < 16) {
        w[i] = block[i];
        continue;
      }
      const uint32_t near = w[i - 2], far = w[i - 15];
      w[i] = w[i - 16] + (turn_right(far, 7) ^ turn_right(far, 18) ^ far >> 3) + w[i - 7] +
             (turn_right(near, 17) ^ turn_right(near, 19) ^ near >> 10);
    }
    auto [a, b, c, d, e, f, g, h] = state;
    for (size_t i = 0; i < 64; ++i) {
      const uint32_t one =
          h + (turn_right(e, 6) ^ turn_right(e, 11) ^ turn_right(e, 25)) + ((e & f) ^ (~e & g)) + SHA_STEPS[i] + w[i];
      const uint32_t two = (turn_right(a, 2) ^ turn_right(a, 13) ^ turn_right(a, 22)) + ((a & b) ^ (a & c) ^ (b & c));
      h = g, g = f, f = e, e = d + one, d = c, c = b, b = a, a = one + two;
    }
    const uint32_t sums[8] = {a, b, c, d, e, f, g, h};
    for (size_t i = 0; i < 8; ++i) state[i] += sums[i];
  });
  return hex_of(state, true);
}

std::string random_bytes(size_t count) {
  std::string bytes(count, '\0');
#if defined(__unix__) || defined(__APPLE__) || defined(__EMSCRIPTEN__)
  for (size_t at = 0; at < count; at += 256)
    if (getentropy(bytes.data() + at, count - at < 256 ? count - at : 256) != 0) std::abort();  // no secret is better
#else
  std::random_device source;
  for (char& c : bytes) c = static_cast<char>(source());
#endif
  return bytes;
}

std::string to_hex(std::string_view bytes) {
  static constexpr char DIGITS[] = "0123456789abcdef";
  std::string out;
  out.reserve(bytes.size() * 2);
  for (char c : bytes) {
    out += DIGITS[static_cast<unsigned char>(c) >> 4];
    out += DIGITS[c & 15];
  }
  return out;
}

}  // namespace qm
