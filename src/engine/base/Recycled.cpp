#include "engine/base/Recycled.h"

#include <cstdlib>
#include <memory_resource>
#include <thread>

#include "engine/base/Log.h"

namespace Qel {
namespace {

constexpr size_t LargestKept = 1 << 16;  // in bytes

std::pmr::memory_resource& Pool() {
#if __has_feature(address_sanitizer)
  // No pool, or the sanitizer would not see a use after the end. The pool of the game allows only one thread, so that
  // is checked here.
  static const std::thread::id mainThread = std::this_thread::get_id();
  if (std::this_thread::get_id() != mainThread) {
    Log::Error("another thread than the main one uses the recycling pool");
    std::abort();
  }
  return *std::pmr::new_delete_resource();
#else
  // It is never destroyed, since a static list may give its memory back at any time.
  static auto* const pool = new std::pmr::unsynchronized_pool_resource({.largest_required_pool_block = LargestKept});
  return *pool;
#endif
}

}  // namespace

void* TakeRecycled(size_t bytes) { return Pool().allocate(bytes); }

void Recycle(void* memory, size_t bytes) { Pool().deallocate(memory, bytes); }

}  // namespace Qel
