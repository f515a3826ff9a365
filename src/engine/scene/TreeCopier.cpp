/*
 * Copies trees in two passes: CopyNode first creates all objects and components, and then Copy
 * fills in the components' stored fields. By then each original in the tree has its counterpart,
 * so CopyOf can redirect a reference to an object that comes later in the tree.
 */
#include "engine/scene/TreeCopier.h"

#include "engine/scene/Scene.h"

namespace Qel {

SceneObject& TreeCopier::Copy(const SceneObject& original, bool asTemplate) {
  TreeCopier copier;
  SceneObject& root = copier.CopyNode(original, asTemplate);
  for (const auto& [from, to] : copier.components) {
    for (const auto& [offset, type] : from->Class().StoredFields(*from)) {
      type->copy(reinterpret_cast<char*>(to) + offset, reinterpret_cast<const char*>(from) + offset, copier);
    }
  }
  return root;
}

void TreeCopier::CopyChildrenInto(const SceneObject& original, Scene& scene) {
  SceneObject& holder = Copy(original, /*asTemplate=*/false);
  std::vector<Component*> woken;
  // The children are taken out of the holder first, so that destroying it leaves them alone.
  for (SceneObject* root : std::exchange(holder.children, {})) {
    root->Link(nullptr, &scene);
    root->SpreadActive(woken);
  }
  DestroyNow(&holder);
  // Woken only when all roots are linked and active, so code that runs on waking finds the whole
  // scene in place.
  for (Component* component : woken) component->Wake();
}

SceneObject& TreeCopier::CopyNode(const SceneObject& original, bool asTemplate) {
  SceneObject& copy = *new SceneObject(original.name, asTemplate);
  Note(original, copy);
  copy.tag = original.tag;
  copy.layer = original.layer;
  copy.side = original.side;
  copy.activeSelf = original.activeSelf;
  copy.localPosition = original.localPosition;
  copy.localRotation = original.localRotation;
  copy.localScale = original.localScale;

  copy.components.reserve(original.components.size());
  for (const Component* component : original.components) {
    // What is marked for destruction gets no copy, so CopyOf returns null for it.
    if (component->pendingDestroySelf) continue;
    Component& twin = copy.Attach(component->Class());
    twin.enabled = component->enabled;
    Note(*component, twin);
    components.push_back({component, &twin});
  }
  copy.children.reserve(original.children.size());
  for (const SceneObject& child : original.Children()) CopyNode(child, asTemplate).Link(&copy, nullptr);
  return copy;
}

void TreeCopier::Note(const Object& original, Object& copy) {
  // The index is stored in the original itself, which spares a map but outlives this copier.
  original.copyIndex = static_cast<uint32_t>(copies.size());
  copies.push_back({&original, &copy});
}

Object* TreeCopier::CopyOf(const Object& original) const {
  // An index left by an earlier copy may be in range here, so the entry must also name this very
  // object.
  const bool isOurs = original.copyIndex < copies.size() && copies[original.copyIndex].original == &original;
  return isOurs ? copies[original.copyIndex].copy : nullptr;
}

}  // namespace Qel
