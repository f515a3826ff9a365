/*
 * Ties a GPU resource to the device generation in which it was made, so that its id counts only
 * while that device is current.
 */
#include "engine/gpu/Resource.h"

#include "engine/gpu/Gpu.h"

namespace Qel {

Resource::Resource(ResourceKind kind, ResourceId id) : kind(kind), id(id), generation(Gpu::DeviceGeneration()) {}

// Swapping hands the old resource to `other`, whose destructor deletes it.
Resource& Resource::operator=(Resource&& other) noexcept {
  std::swap(kind, other.kind);
  std::swap(id, other.id);
  std::swap(generation, other.generation);
  return *this;
}

Resource::~Resource() {
  // An id from an earlier device is not deleted, as the current one may use the same number for
  // something else.
  if (*this) Gpu::CurrentDevice()->Delete(kind, id);
}

Resource::operator bool() const { return id != 0 && generation == Gpu::DeviceGeneration(); }

}  // namespace Qel
