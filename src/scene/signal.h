// Tells its listeners that something happened. A listener that belongs to a node is gone with that node; listeners may
// connect, disconnect, free the receiver or the sender while the signal is being sent.
#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <tuple>
#include <vector>

#include "base/task.h"
#include "scene/ref.h"

namespace qm {

using ConnectionId = uint64_t;

template <class... Args>
class Signal {
 public:
  using Listener = std::function<void(Args...)>;

  ConnectionId connect(Listener listener) { return _add(nullptr, false, std::move(listener)); }
  ConnectionId connect(Node& receiver, Listener listener) { return _add(&receiver, false, std::move(listener)); }
  ConnectionId once(Listener listener) { return _add(nullptr, true, std::move(listener)); }
  ConnectionId once(Node& receiver, Listener listener) { return _add(&receiver, true, std::move(listener)); }
  void disconnect(ConnectionId id) {
    if (!_list) return;
    for (auto& entry : _list->entries)
      if (entry->id == id) entry->gone = true;
    _list->sweep();
  }
  void disconnect_all() {
    if (!_list) return;
    for (auto& entry : _list->entries) entry->gone = true;
    _list->sweep();
  }
  bool connected() const {
    return _list &&
           std::any_of(_list->entries.begin(), _list->entries.end(), [](const auto& one) { return one->live(); });
  }

  void emit(Args... args) const {
    if (!_list || _list->entries.empty()) return;
    const std::shared_ptr<List> keep = _list;   // the sender may be freed by a listener
    const size_t count = keep->entries.size();  // a listener that connects now hears the next signal
    ++keep->sending;
    for (size_t i = 0; i < count; ++i) {
      Entry& entry = *keep->entries[i];
      if (!entry.live()) continue;
      if (entry.one_shot) entry.gone = true;
      entry.listener(args...);
    }
    --keep->sending;
    keep->sweep();
  }
  void operator()(Args... args) const { emit(args...); }

 private:
  struct Entry {
    ConnectionId id;
    Ref<Node> receiver;
    bool bound, one_shot, gone;
    Listener listener;
    bool live() const { return !gone && (!bound || receiver.alive()); }
  };
  struct List {
    std::vector<std::unique_ptr<Entry>> entries;
    int sending = 0;  // entries stay where they are until every sending is over
    void sweep() {
      if (sending == 0) std::erase_if(entries, [](const auto& entry) { return !entry->live(); });
    }
  };

  ConnectionId _add(Node* receiver, bool one_shot, Listener listener) {
    if (!_list) _list = std::make_shared<List>();
    if (_list->entries.size() == _list->entries.capacity()) _list->sweep();
    static ConnectionId last = 0;
    const bool bound = receiver != nullptr;
    _list->entries.push_back(
        std::make_unique<Entry>(Entry{++last, Ref<Node>(receiver), bound, one_shot, false, std::move(listener)}));
    return last;
  }
  std::shared_ptr<List> _list;
};

// Waits for the next time that the signal is sent; gives its arguments:
//   auto picked = next_of(list.on_selected);
//   auto [index] = co_await picked;
template <class... Args>
Completion<std::tuple<std::decay_t<Args>...>> next_of(Signal<Args...>& signal) {
  Completion<std::tuple<std::decay_t<Args>...>> sent;
  signal.once([sent](Args... args) { sent.finish(std::tuple<std::decay_t<Args>...>(args...)); });
  return sent;
}

}  // namespace qm
