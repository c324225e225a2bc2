// The ring of wrappers from which a player takes a pack: which finishes stand on it, how far it is turned, and which
// one is at the front. It knows nothing of how it is shown.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace qm {

class PackRing {
 public:
  static constexpr int LEAST = 12;  // with fewer finishes, some appear several times

  // Every finish at least once, in random order. A seed from 0 on always gives the same order.
  void build(const std::vector<std::string>& finishes, int64_t seed);
  void start_at(std::string_view finish);  // or at the first entry
  const std::vector<std::string>& ids() const { return _ids; }
  bool empty() const { return _ids.empty(); }

  float offset = 0;  // radians, not limited to one turn
  int front() const;
  const std::string& front_id() const;
  float step() const;            // between two entries
  float angle(int index) const;  // from the front, -pi to pi; positive to the right

  // Offsets to turn to
  float offset_of(int index) const;       // of an entry, the short way around; `index` wraps around
  float offset_after(float speed) const;  // of the entry where a release at this speed comes to rest

 private:
  std::vector<std::string> _ids;
};

}  // namespace qm
