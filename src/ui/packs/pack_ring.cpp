/*
 * Turns entry numbers into angles and back on a ring of equal steps, where entry i stands at i *
 * step() + offset, so that a falling offset brings later entries to the front.
 */
#include "ui/packs/pack_ring.h"

#include <algorithm>
#include <cmath>

#include "base/random.h"

namespace qm {

namespace {
constexpr float FULL = 6.2831853f;
}

void PackRing::build(const std::vector<std::string>& finishes, int64_t seed) {
  _ids = finishes, offset = 0;
  if (_ids.empty()) return;
  Rng luck = seed >= 0 ? Rng(static_cast<uint64_t>(seed)) : Rng::random();
  while (_ids.size() < LEAST) _ids.push_back(finishes[luck.range(0, static_cast<int>(finishes.size()) - 1)]);
  luck.shuffle(_ids);
}

void PackRing::start_at(std::string_view finish) {
  const auto found = std::find(_ids.begin(), _ids.end(), finish);
  offset = found == _ids.end() ? 0 : -static_cast<float>(found - _ids.begin()) * step();
}

float PackRing::step() const { return FULL / static_cast<float>(std::max<size_t>(1, _ids.size())); }

int PackRing::front() const {
  const int count = static_cast<int>(_ids.size());
  if (count == 0) return 0;
  // Adding the count and taking the remainder again mends negative results: with 12 entries, an
  // offset of one step gives -1 and then 11.
  return (static_cast<int>(std::lround(-offset / step())) % count + count) % count;
}

const std::string& PackRing::front_id() const {
  static const std::string NONE;
  return _ids.empty() ? NONE : _ids[static_cast<size_t>(front())];
}

float PackRing::angle(int index) const {
  const float angle = static_cast<float>(index) * step() + offset;
  // Takes off whole turns, so 3.5 becomes about -2.78.
  return angle - FULL * std::floor((angle + FULL / 2) / FULL);
}

float PackRing::offset_of(int index) const {
  const float wanted = -static_cast<float>(index) * step();
  // Adds the whole turns that bring the target nearest to the present offset, so the ring turns by
  // half a turn at most.
  return wanted + std::round((offset - wanted) / FULL) * FULL;
}

float PackRing::offset_after(float speed) const {
  constexpr float LOOKS_AHEAD = 0.17f;  // seconds
  return std::round((offset + LOOKS_AHEAD * speed) / step()) * step();
}

}  // namespace qm
