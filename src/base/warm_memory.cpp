#include "base/warm_memory.h"

#ifdef __GLIBC__
#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>
#endif

namespace qm {

namespace {
constexpr size_t LARGEST_KEPT = size_t{32} << 20;  // the library allows no more
}

WarmMemory::WarmMemory() {
#ifdef __GLIBC__
  if (++_living > 1) return;
  mallopt(M_MMAP_THRESHOLD, static_cast<int>(LARGEST_KEPT));
  mallopt(M_TRIM_THRESHOLD, 256 << 20);
#endif
}

WarmMemory::~WarmMemory() {
#ifdef __GLIBC__
  if (--_living > 0) return;
  give_back();
#endif
}

void WarmMemory::give_back() {
#ifdef __GLIBC__
  constexpr int LARGE = 256 << 10, ROOM = 128 << 20;
  mallopt(M_MMAP_THRESHOLD, LARGE);
  mallopt(M_TRIM_THRESHOLD, 1 << 20);
  mallopt(M_TOP_PAD, ROOM);
  malloc_trim(0);
  void* volatile grows = std::malloc(LARGE - 64);  // makes the heap grow, now with ROOM at its end
  std::free(grows);
  madvise(static_cast<char*>(sbrk(0)) - ROOM, ROOM, MADV_HUGEPAGE);  // fails without harm if the heap did not grow
#endif
}

// Allocates all blocks first, so that they are adjacent and merge when freed.
Task<> WarmMemory::set_aside(size_t bytes) {
  constexpr size_t PAGE = 4096, IN_A_FRAME = 128 * PAGE, BLOCK = LARGEST_KEPT / 2;
  hand_out();
  for (size_t taken = 0; taken < bytes; taken += BLOCK) _blocks.emplace_back(new char[BLOCK]);
  for (size_t i = 0; i < _blocks.size(); ++i)
    for (size_t part = 0; i < _blocks.size() && part < BLOCK; part += IN_A_FRAME) {
      for (size_t at = part; at < part + IN_A_FRAME; at += PAGE) static_cast<volatile char*>(_blocks[i].get())[at] = 0;
      co_await next_frame();
    }
}

}  // namespace qm
