#pragma once

#include "engine/fields/FieldIo.h"
#include "engine/object/Asset.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// A .prefab or .scene file in memory: a real tree that can be searched and read, but whose steps never run.
// docs/engine.md tells how the files are written.
class Template : public Asset {
 public:
  // A mistake within costs a line in the log, and that field, component or child. `origin` is for the log.
  static AssetRef<Template> FromJson(const Json& json, const std::string& origin,
                                     const FieldReader::AssetFinder& findAsset);
  // A template of how `original` is now.
  static AssetRef<Template> CopyOf(const SceneObject& original);

  explicit Template(Ref<SceneObject> root) : root(root) {}
  SceneObject& Root() const { return *root; }

 private:
  void OnDestroy() override { DestroyNow(root); }

  const Ref<SceneObject> root;
};

// What Template::FromJson reads. References that leave the tree are lost.
Json TreeToJson(const SceneObject& root);

// Copies a template's tree or a living one, names it "<name>(Clone)" and wakes it. It keeps its local pose.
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
