#pragma once

#include <vector>

#include "engine/render/Renderer.h"

namespace Qel::RendererExtensions {

// The renderer's own copies of its materials. Empty slots, such as a missing trail material, are left out.
inline std::vector<AssetRef<Material>> GetMaterialsSafe(Renderer& renderer) {
  std::vector<AssetRef<Material>> materials = renderer.OwnMaterials();
  std::erase_if(materials, [](const AssetRef<Material>& material) { return !material; });
  return materials;
}

}  // namespace Qel::RendererExtensions
