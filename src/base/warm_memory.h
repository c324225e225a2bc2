// Memory that the system has just handed out is slow at first: it comes page by page, and for a large picture that
// takes longer than reading it. While one of these exists, the memory of freed pictures is kept for new ones.
#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "base/task.h"

namespace qm {

class WarmMemory {
 public:
  WarmMemory();
  ~WarmMemory();
  WarmMemory(const WarmMemory&) = delete;
  WarmMemory& operator=(const WarmMemory&) = delete;

  // Ahead of a quick scene: memory is made ready, a little in each frame, and held until it is needed.
  Task<> set_aside(size_t bytes);
  void hand_out() { _blocks.clear(); }

  // The rule while none lives: the heap keeps room for the pictures of one screen, in large pages, since getting fresh
  // ones takes half the time in which a screen opens. Large blocks beyond that go back to the system at once: the gaps
  // that they would leave make a long list of cards cost half as much again.
  static void give_back();

 private:
  std::vector<std::unique_ptr<char[]>> _blocks;
  static inline int _living = 0;
};

}  // namespace qm
