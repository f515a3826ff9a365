#pragma once

#include "engine/fields/FieldIo.h"
#include "engine/object/Asset.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// A .prefab or .scene file in memory: a real tree that can be searched and read, but whose steps never run.
// docs/engine.md tells how the files are written.
class Template : public Asset {
 public:
  // An invalid field, component or child is logged under `origin` and skipped.
  static AssetRef<Template> FromJson(const Json& json, const std::string& origin,
                                     const FieldReader::AssetFinder& findAsset);
  // Creates a template from the current state of `original`.
  static AssetRef<Template> CopyOf(const SceneObject& original);

  explicit Template(Ref<SceneObject> root) : root(root) {}
  SceneObject& Root() const { return *root; }

 private:
  void OnDestroy() override { DestroyNow(root); }

  const Ref<SceneObject> root;
};

// Writes the format that Template::FromJson reads. References to objects outside the tree are lost.
Json TreeToJson(const SceneObject& root);

// Copies a template or a live object with its children, names the copy "<name>(Clone)" and activates it. The copy has
// the same local pose.
Ref<SceneObject> Instantiate(const SceneObject& original, Ref<SceneObject> parent = nullptr);
// The same at a pose in the world.
Ref<SceneObject> Instantiate(const SceneObject& original, const Vec3& position, const Quat& rotation,
                             Ref<SceneObject> parent = nullptr);

inline Ref<SceneObject> Instantiate(const AssetRef<Template>& original, Ref<SceneObject> parent = nullptr) {
  return Instantiate(original->Root(), parent);
}
inline Ref<SceneObject> Instantiate(const AssetRef<Template>& original, const Vec3& position, const Quat& rotation,
                                    Ref<SceneObject> parent = nullptr) {
  return Instantiate(original->Root(), position, rotation, parent);
}

}  // namespace Qel
