#include "actor/BoneDictionary.h"

#include "engine/scene/SceneObject.h"

namespace Qel {

void BoneDictionary::Register(SceneObject& bone) {
  std::vector<Ref<SceneObject>>& named = bones[bone.name];
  if (std::ranges::find(named, Ref(&bone)) == named.end()) named.emplace_back(&bone);
}

void BoneDictionary::RegisterTree(SceneObject& root) {
  Register(root);
  // By the objects' own switches: a model may be set up while the whole of it is switched off.
  for (SceneObject& child : root.Children()) {
    if (child.IsActiveSelf()) RegisterTree(child);
  }
}

Ref<SceneObject> BoneDictionary::Find(std::string_view name) const {
  for (const Ref<SceneObject>& bone : All(name)) {
    if (bone) return bone;
  }
  return nullptr;
}

std::span<const Ref<SceneObject>> BoneDictionary::All(std::string_view name) const {
  const auto found = bones.find(name);
  if (found == bones.end()) return {};
  return found->second;
}

}  // namespace Qel
