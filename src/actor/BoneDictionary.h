#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "engine/base/Hash.h"
#include "engine/object/Ref.h"

namespace Qel {

class SceneObject;

// Finds the bones of a model by their names. Several bones may share a name; they keep the order in which they came.
class BoneDictionary {
 public:
  bool IsEmpty() const { return bones.empty(); }
  void Clear() { bones.clear(); }
  void Register(SceneObject& bone);
  // `root` and every active object below it, depth first.
  void RegisterTree(SceneObject& root);

  // The first bone of this name that still exists.
  Ref<SceneObject> Find(std::string_view name) const;
  // All that were registered under this name; some may be gone.
  std::span<const Ref<SceneObject>> All(std::string_view name) const;

 private:
  TextMap<std::vector<Ref<SceneObject>>> bones;
};

}  // namespace Qel
