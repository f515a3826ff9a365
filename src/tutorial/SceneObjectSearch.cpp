#include "tutorial/SceneObjectSearch.h"

#include <charconv>

#include <fnmatch.h>

#include "engine/scene/Scene.h"

namespace Qel::SceneObjectSearch {
namespace {

using Objects = std::vector<Ref<SceneObject>>;

void AddActive(SceneObject& object, Objects& objects) {
  if (!object.IsActive()) return;
  objects.emplace_back(&object);
  for (SceneObject& child : object.Children()) AddActive(child, objects);
}

Ref<SceneObject> Choose(const Objects& candidates, std::string_view segment) {
  segment.remove_prefix(std::min(segment.find_first_not_of(' '), segment.size()));
  const std::string pattern(segment.substr(0, segment.find_first_of(" [")));
  if (pattern.empty()) return nullptr;
  int index = 0;
  if (const size_t bracket = segment.rfind('['); bracket != std::string_view::npos) {
    std::from_chars(segment.data() + bracket + 1, segment.data() + segment.size(), index);
  }
  for (const Ref<SceneObject>& candidate : candidates) {
    if (fnmatch(pattern.c_str(), candidate->name.c_str(), FNM_NOESCAPE) == 0 && index-- == 0) return candidate;
  }
  return nullptr;
}

}  // namespace

Ref<SceneObject> FindObject(std::string_view query) {
  const bool fromRoot = query.starts_with('/');
  if (fromRoot) query.remove_prefix(1);
  Objects candidates;
  for (const Ref<Scene>& scene : Scenes::I()->All()) {
    for (const Ref<SceneObject>& root : scene->Roots()) {
      if (fromRoot) {
        candidates.push_back(root);
      } else {
        AddActive(*root, candidates);
      }
    }
  }
  for (;;) {
    const size_t slash = query.find('/');
    const Ref<SceneObject> found = Choose(candidates, query.substr(0, slash));
    if (!found || slash == std::string_view::npos) return found;
    query.remove_prefix(slash + 1);
    candidates.clear();
    for (SceneObject& child : found->Children()) candidates.emplace_back(&child);
  }
}

}  // namespace Qel::SceneObjectSearch
