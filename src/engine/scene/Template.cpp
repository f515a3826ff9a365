/*
 * Makes templates from live trees and live trees from originals. Each path copies the tree first
 * and places it last, because World::Place activates the copy and its components should wake with
 * their final name and pose.
 */
#include "engine/scene/Template.h"

#include "engine/scene/TreeCopier.h"
#include "engine/scene/World.h"

namespace Qel {
namespace {

SceneObject& Clone(const SceneObject& original, const Ref<SceneObject>& parent) {
  // The copy has to be of the parent's kind: under a template's node it becomes part of that
  // template.
  SceneObject& clone = TreeCopier::Copy(original, parent && parent->IsTemplate());
  clone.name += "(Clone)";
  return clone;
}

}  // namespace

AssetRef<Template> Template::CopyOf(const SceneObject& original) {
  return MakeAsset<Template>(&TreeCopier::Copy(original, /*asTemplate=*/true));
}

Ref<SceneObject> Instantiate(const SceneObject& original, Ref<SceneObject> parent) {
  SceneObject& clone = Clone(original, parent);
  World::I().Place(clone, parent.Get());
  return &clone;
}

Ref<SceneObject> Instantiate(const SceneObject& original, const Vec3& position, const Quat& rotation,
                             Ref<SceneObject> parent) {
  SceneObject& clone = Clone(original, parent);
  if (parent) {
    // The world pose is converted by hand because the copy has no parent yet. For a unit
    // quaternion the conjugate is the inverse.
    clone.SetLocalPose(parent->PointToLocal(position), glm::conjugate(parent->Rotation()) * rotation);
  } else {
    clone.SetLocalPose(position, rotation);
  }
  World::I().Place(clone, parent.Get());
  return &clone;
}

}  // namespace Qel
