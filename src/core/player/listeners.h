// Who wants to hear of a change. A listener may leave, and take others with it, while the change is being told.
#pragma once

#include <functional>
#include <map>
#include <utility>

namespace qm {

class Listeners {
 public:
  int add(std::function<void()> listener) {  // the number to leave with
    static int last = 0;                     // one count for all, so that a number never comes back
    _listeners.emplace(++last, std::move(listener));
    return last;
  }
  void remove(int number) { _listeners.erase(number); }
  void tell() const {
    const auto told = _listeners;
    for (const auto& [number, listener] : told)
      if (_listeners.count(number)) listener();
  }

 private:
  std::map<int, std::function<void()>> _listeners;
};

}  // namespace qm
