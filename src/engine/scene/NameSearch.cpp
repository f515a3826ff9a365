/*
 * Walks the roots of all loaded scenes depth first and returns the first active object that
 * matches by its own name or by a path that starts with it.
 */
#include "engine/scene/NameSearch.h"

#include "engine/scene/Scene.h"

namespace Qel {
namespace {

Ref<SceneObject> FindAtOrBelow(SceneObject& object, std::string_view path) {
  if (!object.IsActive() || object.IsPendingDestroy()) return nullptr;
  if (object.name == path) return &object;
  // An equal name has returned above, so the index is in range: "Panel/Title" at "Panel" tests
  // index 5.
  if (path.starts_with(object.name) && path[object.name.size()] == '/') {
    const Ref<SceneObject> below = object.FindChild(path.substr(object.name.size() + 1));
    if (below && below->IsActive()) return below;
  }
  for (SceneObject& child : object.Children()) {
    if (const Ref<SceneObject> found = FindAtOrBelow(child, path)) return found;
  }
  return nullptr;
}

}  // namespace

Ref<SceneObject> FindObjectNamed(std::string_view name) {
  for (const Ref<Scene>& scene : Scenes::I()->All()) {
    for (const Ref<SceneObject>& root : scene->Roots()) {
      if (const Ref<SceneObject> found = FindAtOrBelow(*root, name)) return found;
    }
  }
  return nullptr;
}

}  // namespace Qel
