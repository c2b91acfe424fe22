/*
 * Makes glibc's heap grow in large steps and asks the kernel for huge pages over the grown range;
 * without glibc it does nothing.
 */
#include "platform/system/memory.h"

#include <cstdint>
#include <cstdlib>

#ifdef __GLIBC__
#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>
#endif

void platform::useLargePages() {
#ifdef __GLIBC__
  constexpr int GROWTH = 64 << 20, LARGEST_BLOCK = 32 << 20;  // larger blocks get pages of their own
  mallopt(M_MMAP_THRESHOLD, LARGEST_BLOCK);
  mallopt(M_TRIM_THRESHOLD, 2 * GROWTH);
  mallopt(M_TOP_PAD, GROWTH);

  const auto pageSize = std::uintptr_t(sysconf(_SC_PAGESIZE));
  // Rounded up, since madvise() wants the start of a page: with pages of 4096, 10000 becomes
  // 12288. Static, so that later calls cover everything from the first call's place on.
  static const auto begin = (std::uintptr_t(sbrk(0)) + pageSize - 1) / pageSize * pageSize;
  // Below the threshold for blocks of their own, so it comes from the heap and can make that grow.
  void* volatile growing = std::malloc(LARGEST_BLOCK / 2);  // volatile, or the compiler leaves it out
  std::free(growing);
  const auto end = std::uintptr_t(sbrk(0));
  if (end > begin) madvise(reinterpret_cast<void*>(begin), end - begin, MADV_HUGEPAGE);
#endif
}
