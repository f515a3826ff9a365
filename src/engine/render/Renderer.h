#pragma once

#include <vector>

#include "engine/gpu/Material.h"
#include "engine/render/Frustum.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class CameraFrame;
class DrawList;

// The base of whatever cameras draw in the world. A subclass tells where it is, and adds its triangles to the list of
// each camera that sees it or its shadow.
class Renderer : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  virtual Bounds WorldBounds() const = 0;
  // What is tested against each camera, each frame.
  virtual Sphere WorldSphere() const { return Sphere::Around(WorldBounds()); }
  // What it adds must stay as it is until that camera is done.
  virtual void Submit(const CameraFrame& frame, DrawList& list) = 0;

  // Some camera has seen it in the last frame that was drawn.
  bool IsVisible() const;

  // Null beyond the last.
  const Material* MaterialAt(size_t index) const { return index < materials.size() ? materials[index].Get() : nullptr; }
  // Returns a material that only this renderer uses; the first call replaces the shared one with a copy. Returns an
  // empty reference if the index is out of range.
  AssetRef<Material> OwnMaterial(size_t index = 0);
  const std::vector<AssetRef<Material>>& OwnMaterials();

  std::vector<AssetRef<Material>> materials;  // shared with others
  PropertyBlock properties;                   // for all its materials. With any, it is drawn by itself
  uint32_t renderingLayerMask = 1;            // read when a pass draws, so a pass may write it
  int sortingOrder = 0;                       // among the transparent things of one queue: before their distance
  bool castsShadows = true;                   // where its shader has a ShadowCaster pass

 private:
  friend class CameraFrame;

  int64_t seenInFrame = -2;
  std::vector<Ref<Material>> ownCopies;
};

}  // namespace Qel
