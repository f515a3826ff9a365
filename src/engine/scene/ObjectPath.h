#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// An object as content names it: "." is the root, "Panel/Title" lies below it, "**/Title" anywhere below it.
inline Ref<SceneObject> FindByPath(SceneObject& root, std::string_view path) {
  constexpr std::string_view Anywhere = "**/";
  if (path == ".") return &root;
  if (!path.starts_with(Anywhere)) return root.FindChild(path);
  path.remove_prefix(Anywhere.size());
  const size_t slash = path.find('/');
  const Ref<SceneObject> found = root.FindDeepChild(path.substr(0, slash));
  return found && slash != path.npos ? found->FindChild(path.substr(slash + 1)) : found;
}

}  // namespace Qel
