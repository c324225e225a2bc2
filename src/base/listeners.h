// The listeners to a change. Keep what `add` returns, usually as a member: when that is destroyed, the listener is
// removed. A listener may remove itself and others while it is being called.
#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace qm {

class Listening {
 public:
  Listening() = default;  // to nothing
  Listening(Listening&&) = default;
  Listening& operator=(Listening&&) = default;

 private:
  friend class Listeners;
  using Call = std::function<void()>;
  explicit Listening(std::shared_ptr<const Call> call) : _call(std::move(call)) {}
  std::shared_ptr<const Call> _call;
};

class Listeners {
 public:
  [[nodiscard]] Listening add(std::function<void()> listener) {
    std::erase_if(_calls, [](const auto& call) { return call.expired(); });
    auto call = std::make_shared<const Listening::Call>(std::move(listener));
    _calls.emplace_back(call);
    return Listening(std::move(call));
  }
  void tell() const {
    const auto told = _calls;
    for (const auto& listener : told)
      if (const auto call = listener.lock()) (*call)();
  }

 private:
  std::vector<std::weak_ptr<const Listening::Call>> _calls;
};

}  // namespace qm
