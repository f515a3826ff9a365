#pragma once

#include "engine/gpu/Device.h"

namespace Qel {

// Owns one thing on the device. It reads as empty once that device has gone, so its holder simply makes the thing
// again: that is all it takes to survive a lost context.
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
