#pragma once

#include <vector>

#include "engine/app/Screen.h"
#include "engine/scene/Scene.h"

namespace Qel {

// A saved pose that can be restored. The scale is always the local one.
struct StoreTransform {
  Vec3 position;
  Quat rotation;
  Vec3 localScale{1, 1, 1};
};

StoreTransform SaveLocal(const SceneObject& object);
StoreTransform SaveWorld(const SceneObject& object);
void LoadLocal(SceneObject& object, const StoreTransform& pose);
void LoadWorld(SceneObject& object, const StoreTransform& pose);

// Whether `position` lies in or on the cube of side 1 that `box` places, turns and scales.
bool IsOBBInclude(const SceneObject& box, const Vec3& position);

void DestroyChildren(const SceneObject& parent);
void SetLayerRecursively(SceneObject& object, int layer);

// The active objects without a parent, of all scenes.
std::vector<Ref<SceneObject>> FindRootObjects();

// The components of one scene, root by root.
template <class T>
std::vector<Ref<T>> FindObjectsOfType(const Scene& scene, Inactive inactive) {
  std::vector<Ref<T>> found;
  for (const Ref<SceneObject>& root : scene.Roots()) {
    const std::vector<Ref<T>> below = root->GetAllInChildren<T>(inactive);
    found.insert(found.end(), below.begin(), below.end());
  }
  return found;
}

constexpr bool IsLandscape(ScreenOrientation orientation) {
  return orientation == ScreenOrientation::LandscapeLeft || orientation == ScreenOrientation::LandscapeRight;
}
// An unknown orientation counts as portrait.
constexpr bool IsPortrait(ScreenOrientation orientation) { return !IsLandscape(orientation); }

}  // namespace Qel
