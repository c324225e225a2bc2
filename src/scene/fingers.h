// Numbers the fingers on a screen from 0: the system's own numbers are long, and new for each touch.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace qm {

class Fingers {
 public:
  // The number of a finger that comes down, moves or goes up; -1 if it was never seen to come down.
  int number(int64_t id, bool down, bool up) {
    auto place = std::find(_ids.begin(), _ids.end(), id);
    if (place == _ids.end() && down) {
      place = std::find(_ids.begin(), _ids.end(), FREE);
      if (place == _ids.end()) place = _ids.insert(place, id);
      *place = id;
    }
    if (place == _ids.end()) return -1;
    if (up) *place = FREE;
    return static_cast<int>(place - _ids.begin());
  }

 private:
  static constexpr int64_t FREE = -1;
  std::vector<int64_t> _ids;  // in the order of their numbers
};

}  // namespace qm
