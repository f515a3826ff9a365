#include "engine/datagram/Library.h"

#include <cstddef>
#include <memory_resource>
#include <new>

#include <enet/enet.h>

namespace Qel {
namespace {

// Precedes each block, because ENet doesn't pass the size when it frees one.
struct alignas(std::max_align_t) Header {
  size_t bytes;
};

// The sanitizer must see every free, so it gets no pool. Never destroyed: a static may still own a host.
std::pmr::memory_resource& Memory() {
  static std::pmr::memory_resource* const memory =
      __has_feature(address_sanitizer) ? std::pmr::new_delete_resource() : new std::pmr::synchronized_pool_resource;
  return *memory;
}

void* Allocate(size_t size) noexcept {
  const size_t bytes = sizeof(Header) + size;
  try {
    return new (Memory().allocate(bytes)) Header{bytes} + 1;
  } catch (const std::bad_alloc&) {
    return nullptr;
  }
}

void Free(void* block) noexcept {
  if (!block) return;
  Header* header = static_cast<Header*>(block) - 1;
  Memory().deallocate(header, header->bytes);
}

}  // namespace

bool StartDatagramLibrary() {
  static const ENetCallbacks callbacks{.malloc = &Allocate, .free = &Free};
  static const bool isStarted = enet_initialize_with_callbacks(ENET_VERSION, &callbacks) == 0;
  return isStarted;
}

}  // namespace Qel
