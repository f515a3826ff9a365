#pragma once

#include "engine/gpu/Device.h"

namespace Qel {

// Owns one GPU resource. It becomes empty when its device is destroyed, and its holder then creates the resource again.
// That is how a lost context is recovered.
class Resource {
 public:
  Resource() = default;
  Resource(ResourceKind kind, ResourceId id);
  Resource(Resource&& other) noexcept { *this = std::move(other); }
  Resource& operator=(Resource&& other) noexcept;
  ~Resource();

  explicit operator bool() const;
  ResourceId Id() const { return id; }

 private:
  ResourceKind kind = ResourceKind::Texture;
  ResourceId id = 0;
  uint32_t generation = 0;
};

}  // namespace Qel
