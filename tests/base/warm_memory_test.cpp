/*
 * Counts page faults to see whether a large block comes from memory the process already holds.
 * Memory is set aside by a task, stays out of reach until hand_out, and must then serve large
 * blocks again and again.
 */
#include "base/warm_memory.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

namespace qm {
namespace {

#if defined(__has_feature)
// The address sanitizer brings its own malloc, for which the counts below would mean nothing.
#define QM_OWN_MALLOC __has_feature(address_sanitizer)
#else
#define QM_OWN_MALLOC 0
#endif

long pages_asked_for_by(size_t bytes) {
  const auto so_far = [] {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_minflt;
  };
  const long before = so_far();
  const std::unique_ptr<char[]> block(new char[bytes]);
  // Touches one byte in each 4096, as a page is asked for at its first use. The volatile write
  // cannot be optimized away.
  for (size_t at = 0; at < bytes; at += 4096) static_cast<volatile char*>(block.get())[at] = 1;
  return so_far() - before;
}

TEST(WarmMemory, ServesLargeBlocksWithoutTheSystem) {
#if !defined(__GLIBC__) || QM_OWN_MALLOC
  GTEST_SKIP() << "another library hands out memory";
#endif
  // 8 MiB are 2048 pages of 4096 bytes, far more than the 50 faults allowed for other causes.
  constexpr size_t PICTURE = 8 << 20;
  constexpr long FEW = 50;
  WarmMemory memory;
  TaskScope scope;
  scope.start(memory.set_aside(2 * PICTURE));
  while (!scope.idle()) Scheduler::main().step(0.01);
  EXPECT_GT(pages_asked_for_by(PICTURE), FEW) << "it is held until it is handed out";
  memory.hand_out();
  EXPECT_LT(pages_asked_for_by(PICTURE), FEW);
  EXPECT_LT(pages_asked_for_by(PICTURE), FEW) << "it stays";
}

}  // namespace
}  // namespace qm
