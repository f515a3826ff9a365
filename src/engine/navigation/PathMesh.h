#pragma once

#include <memory>

#include "engine/base/Bytes.h"
#include "engine/object/Asset.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

namespace Detail {
struct NavMeshLayers;
}

// The size and abilities of the agent that a path mesh is baked for, and what it can walk on.
struct PathMeshSettings {
  void Fields(FieldVisitor& f);

  LayerMask layers = LayerMask::All();
  float radius = 0.4f;
  float height = 1.8f;
  float stepHeight = 0.3f;
  float steepestSlope = 45;
};

// The bytes of a .paths file, from the solid colliders at and below `root` that belong to no Rigidbody. It may be a
// template's. Throws std::runtime_error for senseless settings, and if there is nothing to walk on.
Bytes BakePathMesh(const SceneObject& root, const PathMeshSettings& settings);

// The walkable area of a stage (a navigation mesh): a .paths file, which the packer bakes. A PathSurface activates it.
class PathMesh : public Asset {
 public:
  // On any thread. Throws std::runtime_error for bad bytes.
  static std::shared_ptr<const Detail::NavMeshLayers> Decode(ByteView bytes);

  explicit PathMesh(std::shared_ptr<const Detail::NavMeshLayers> meshLayers) : meshLayers(std::move(meshLayers)) {}

  const std::shared_ptr<const Detail::NavMeshLayers> meshLayers;
};

// Makes its mesh the one that all paths are searched on, where it was baked. Of several, the last one counts.
class PathSurface : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  AssetRef<PathMesh> mesh;
};

}  // namespace Qel
