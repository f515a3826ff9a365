#pragma once

#include <vector>

#include "engine/gpu/Material.h"
#include "engine/object/Service.h"

namespace Qel {

// Knows the materials whose shaders are to be compiled beforehand, without keeping them alive. Those that are read from
// files are added by themselves.
class LoadedMaterials : public Service<LoadedMaterials> {
 public:
  void Add(Material& material) {
    std::erase(materials, nullptr);
    materials.push_back(&material);
    ++version;
  }

  // Some may have been freed.
  const std::vector<Ref<Material>>& All() const { return materials; }
  // Changes with every material that is added.
  int64_t Version() const { return version; }

 private:
  std::vector<Ref<Material>> materials;
  int64_t version = 0;
};

}  // namespace Qel
