#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// An object as content names it: "." is the root, "Panel/Title" lies below it, "**/Title" anywhere below it.
inline Ref<SceneObject> FindByPath(SceneObject& root, std::string_view path) {
  constexpr std::string_view Anywhere = "**/";
  if (path == ".") return &root;
  return path.starts_with(Anywhere) ? root.FindDeepChild(path.substr(Anywhere.size())) : root.FindChild(path);
}

}  // namespace Qel
