/*
 * Indexes a skeleton's nodes by name and looks them up, returning null or throwing for a missing
 * one.
 */
#include "character/setups/NamedRecords.h"

#include <fmt/format.h>

#include "character/combine/MeshSkinningUtility.h"

namespace Qel {

NodesByName::NodesByName(SceneObject& root) : root(root) {
  for (const Ref<SceneObject>& node : MeshSkinningUtility::NodesOf(root, Inactive::Include)) Add(*node);
}

Ref<SceneObject> NodesByName::Find(std::string_view name) const {
  const auto found = nodes.find(name);
  // Records use an empty name for a null reference, so it must never match an unnamed node.
  return found == nodes.end() || name.empty() ? nullptr : found->second;
}

SceneObject& NodesByName::At(std::string_view name) const {
  const Ref<SceneObject> node = Find(name);
  if (!node) throw std::out_of_range(fmt::format("{} has no node {}", root.Path(), name));
  return *node;
}

}  // namespace Qel
