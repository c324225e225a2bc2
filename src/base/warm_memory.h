// Fresh memory from the system is slow: it comes page by page, and for a large picture that takes longer than reading
// the file. While a WarmMemory exists, the memory of freed pictures is kept for new ones.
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

  // Call it before a fast scene: prepares memory, a little in each frame, and holds it until `hand_out`.
  Task<> set_aside(size_t bytes);
  void hand_out() { _blocks.clear(); }

  // Sets the heap for the time without a WarmMemory. It keeps room for the pictures of one screen, in large pages,
  // since fresh ones take half the time of opening a screen. Other large blocks go back to the system at once: their
  // gaps would make a long list of cards cost half as much again.
  static void give_back();

 private:
  std::vector<std::unique_ptr<char[]>> _blocks;
  static inline int _living = 0;
};

}  // namespace qm
