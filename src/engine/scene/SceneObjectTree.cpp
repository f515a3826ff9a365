/*
 * Moves objects within the scene tree and looks them up by index or name. A root stands in the
 * list of its scene and a child in that of its parent, so Link and Unlink must keep the object's
 * own pointers and that one list in step. SetParent builds on this pair: it checks first, changes
 * the links, restores the pose if asked, and tells components last, when the tree is consistent
 * again. Indexes skip objects marked for destruction, though these stay in the lists until they
 * are destroyed.
 */
#include <algorithm>

#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

void SceneObject::SetParent(Ref<SceneObject> newParent, Keep keep) {
  SceneObject* const next = newParent.Get();
  SceneObject* const previous = parent;
  if (next == previous) return;
  if (ending) throw std::logic_error(Path() + " is being destroyed");
  if (next && next->IsBelow(*this)) throw std::logic_error(Path() + " can't stand below itself");
  // A null parent counts as outside a template, so a template's child can't be detached either.
  if (isTemplate != (next && next->isTemplate)) throw std::logic_error(Path() + " can't enter or leave a template");

  // World values and the scene must be read before Unlink, which clears the pointers they are
  // derived from.
  const Vec3 position = Position();
  const Quat rotation = Rotation();
  const Vec3 scale = WorldScale();
  Scene* const home = OwningScene().Get();
  Unlink();
  Link(next, next ? nullptr : home);
  MarkMoved();
  if (keep == Keep::WorldPose) {
    SetPose(position, rotation);
    const Vec3 now = WorldScale();
    for (int axis = 0; axis < 3; ++axis) {
      // World scale 2 under a parent of scale 4 first becomes 8, so the local scale 2 is
      // multiplied by 2/8 to 0.5. An axis with zero world scale can't be corrected and keeps its
      // local value.
      if (now[axis] != 0) localScale[axis] *= scale[axis] / now[axis];
    }
    MarkMoved();
  }

  PropagatePendingDestroy();
  const bool wasActive = active;
  UpdateActive();
  if (wasActive) TellAllBelow(&Component::OnHierarchyChanged);
  if (previous) previous->Tell(&Component::OnChildrenChanged);
  if (next) next->Tell(&Component::OnChildrenChanged);
}

bool SceneObject::IsBelow(const SceneObject& ancestor) const {
  // An object counts as below itself, which also makes SetParent refuse an object as its own
  // parent.
  return this == &ancestor || (parent && parent->IsBelow(ancestor));
}

Ref<Scene> SceneObject::OwningScene() const { return parent ? parent->OwningScene() : scene; }

// Null for the root of a template.
RecycledVector<SceneObject*>* SceneObject::Siblings() const {
  if (parent) return &parent->children;
  return scene ? &scene->roots : nullptr;
}

void SceneObject::Link(SceneObject* newParent, Scene* newScene) {
  parent = newParent;
  scene = newScene;
  if (auto* siblings = Siblings()) siblings->push_back(this);
}

void SceneObject::Unlink() {
  if (auto* siblings = Siblings()) {
    // Search from the back, where the short-lived objects are.
    siblings->erase(std::find(siblings->rbegin(), siblings->rend(), this).base() - 1);
  }
  parent = nullptr;
  scene = nullptr;
}

size_t SceneObject::ChildCount() const { return std::ranges::count(children, false, &SceneObject::pendingDestroySelf); }

Ref<SceneObject> SceneObject::Child(size_t index) const {
  for (SceneObject& child : Children()) {
    if (index-- == 0) return &child;
  }
  return nullptr;
}

size_t SceneObject::SiblingIndex() const {
  const auto* siblings = Siblings();
  if (!siblings) return 0;
  return std::ranges::count(siblings->begin(), std::ranges::find(*siblings, this), false,
                            &SceneObject::pendingDestroySelf);
}

void SceneObject::SetSiblingIndex(size_t index) {
  auto* siblings = Siblings();
  if (!siblings) return;
  // Removed first, so that `index` means the final position. In [A, marked, B], index 1 places the
  // object right before B, and an index past the end appends it.
  std::erase(*siblings, this);
  const auto place = std::ranges::find_if(
      *siblings, [&index](const SceneObject* sibling) { return !sibling->pendingDestroySelf && index-- == 0; });
  siblings->insert(place, this);
  if (parent) parent->Tell(&Component::OnChildrenChanged);
}

Ref<SceneObject> SceneObject::FindChild(std::string_view path) const {
  const size_t slash = path.find('/');
  for (SceneObject& child : Children()) {
    // Only the first child with a matching name is followed: if it lacks the rest of the path, a
    // later child of the same name isn't tried.
    if (child.name != path.substr(0, slash)) continue;
    return slash == std::string_view::npos ? &child : child.FindChild(path.substr(slash + 1));
  }
  return nullptr;
}

Ref<SceneObject> SceneObject::FindDeepChild(std::string_view childName) const {
  // Direct children come before deeper ones, but then the first child's whole subtree is searched
  // before the second child's children.
  for (SceneObject& child : Children()) {
    if (child.name == childName) return &child;
  }
  for (const SceneObject& child : Children()) {
    if (const Ref<SceneObject> found = child.FindDeepChild(childName)) return found;
  }
  return nullptr;
}

}  // namespace Qel
