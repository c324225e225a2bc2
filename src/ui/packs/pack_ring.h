// The ring of wrappers from which a player takes a pack: which finishes stand on it, how far it is turned, and which
// one is at the front. It knows nothing of how it is shown.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace qm {

class PackRing {
 public:
  static constexpr int LEAST = 12;  // fewer finishes stand there several times

  // Every finish at least once, in an order of luck; the same seed from 0 on gives the same one.
  void build(const std::vector<std::string>& finishes, int64_t seed);
  void start_at(std::string_view finish);  // or at the first entry
  const std::vector<std::string>& ids() const { return _ids; }
  bool empty() const { return _ids.empty(); }

  float offset = 0;  // radians; it runs on without bounds
  int front() const;
  const std::string& front_id() const;
  float step() const;            // between two entries
  float angle(int index) const;  // from the front, -pi to pi; to the right of it above 0

  // Offsets to turn to
  float offset_of(int index) const;       // of an entry, the short way from here; any whole number, counted around
  float offset_after(float speed) const;  // the entry that a release at this speed comes to rest at

 private:
  std::vector<std::string> _ids;
};

}  // namespace qm
