/*
 * Leaves materials shared until a caller wants its own, and judges visibility by frame number.
 */
#include "engine/render/Renderer.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"

namespace Qel {

void Renderer::Fields(FieldVisitor& f) {
  f("materials", materials);
  f("renderingLayerMask", renderingLayerMask);
  f("sortingOrder", sortingOrder);
  f("castsShadows", castsShadows);
}

// Something seen in frame 99 still counts in frame 100, but not in 101. The initial -2 fails even
// in frame 0.
bool Renderer::IsVisible() const { return seenInFrame >= Time::FrameCount() - 1; }

AssetRef<Material> Renderer::OwnMaterial(size_t index) {
  if (index >= materials.size() || !materials[index]) return nullptr;
  AssetRef<Material>& material = materials[index];
  // A material assigned later isn't among the copies, so it gets copied too.
  if (std::ranges::count(ownCopies, Ref(material.Get())) == 0) {
    material = material->Copy();
    std::erase(ownCopies, nullptr);
    ownCopies.push_back(material.Get());
  }
  return material;
}

const std::vector<AssetRef<Material>>& Renderer::OwnMaterials() {
  for (size_t i = 0; i < materials.size(); ++i) OwnMaterial(i);
  return materials;
}

}  // namespace Qel
