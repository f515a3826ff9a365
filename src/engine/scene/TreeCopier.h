#pragma once

#include "engine/base/Recycled.h"
#include "engine/fields/FieldIo.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// Copies a tree with its stored fields, and redirects references within the tree to the copies. Use it through
// Instantiate.
class TreeCopier final : private Relinker {
 public:
  // The copy is not in a scene yet, and none of its steps has run.
  static SceneObject& Copy(const SceneObject& original, bool asTemplate);
  // Makes copies of the children of `original` roots of `scene`, and wakes them.
  static void CopyChildrenInto(const SceneObject& original, Scene& scene);

 private:
  template <class T>
  struct Pair {
    const T* original;
    T* copy;
  };

  SceneObject& CopyNode(const SceneObject& original, bool asTemplate);
  void Note(const Object& original, Object& copy);
  Object* CopyOf(const Object& original) const override;

  RecycledVector<Pair<Object>> copies;  // by Object::copyIndex
  RecycledVector<Pair<Component>> components;
};

}  // namespace Qel
