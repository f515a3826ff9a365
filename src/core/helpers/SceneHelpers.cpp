/*
 * Saves and restores poses, and applies changes or searches across the object tree. A
 * StoreTransform doesn't record its space, so what SaveLocal returns belongs to LoadLocal, and
 * what SaveWorld returns to LoadWorld.
 */
#include "core/helpers/SceneHelpers.h"

namespace Qel {

StoreTransform SaveLocal(const SceneObject& object) {
  return {object.LocalPosition(), object.LocalRotation(), object.LocalScale()};
}

StoreTransform SaveWorld(const SceneObject& object) {
  return {object.Position(), object.Rotation(), object.LocalScale()};
}

void LoadLocal(SceneObject& object, const StoreTransform& pose) {
  object.SetLocalPose(pose.position, pose.rotation);
  object.SetLocalScale(pose.localScale);
}

void LoadWorld(SceneObject& object, const StoreTransform& pose) {
  object.SetPose(pose.position, pose.rotation);
  object.SetLocalScale(pose.localScale);
}

bool IsOBBInclude(const SceneObject& box, const Vec3& position) {
  // Turning the offset back into the box's own axes reduces the test to an axis-aligned one.
  // Extents are half sizes: a box scaled to 4 reaches 2 from its middle.
  const Vec3 local = glm::inverse(box.Rotation()) * (position - box.Position());
  return Bounds{.extents = box.WorldScale() * 0.5f}.Contains(local);
}

void DestroyChildren(const SceneObject& parent) {
  for (SceneObject& child : parent.Children()) Destroy(&child);
}

void SetLayerRecursively(SceneObject& object, int layer) {
  // The object itself changes too, before everything below it.
  object.SetLayer(layer);
  for (SceneObject& child : object.Children()) SetLayerRecursively(child, layer);
}

std::vector<Ref<SceneObject>> FindRootObjects() {
  std::vector<Ref<SceneObject>> roots;
  for (const Ref<Scene>& scene : Scenes::I()->All()) {
    for (const Ref<SceneObject>& root : scene->Roots()) {
      // The list is the caller's own copy, so it stays as it is when scenes gain or lose roots
      // later.
      if (root->IsActive()) roots.push_back(root);
    }
  }
  return roots;
}

}  // namespace Qel
