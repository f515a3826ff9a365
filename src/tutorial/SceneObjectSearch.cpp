/*
 * Walks a slash-separated query through the scene tree, one segment at a time. Each segment is
 * parsed into a name pattern and an index, which pick one object from the current candidates; its
 * children are the candidates for the next segment. A pick is final: if its children hold no match
 * for the next segment, the search ends with null and tries no other branch.
 */
#include "tutorial/SceneObjectSearch.h"

#include <charconv>
#include <optional>

#include <fnmatch.h>

#include "engine/scene/Scene.h"

namespace Qel::SceneObjectSearch {
namespace {

using Objects = std::vector<Ref<SceneObject>>;

// An inactive object hides its whole subtree. Parents come before their children, and an index
// counts in this order.
void AddActive(SceneObject& object, Objects& objects) {
  if (!object.IsActive()) return;
  objects.emplace_back(&object);
  for (SceneObject& child : object.Children()) AddActive(child, objects);
}

// One segment of a query.
struct Segment {
  std::string name;
  int index = 0;  // among the objects that match the name
};

std::optional<Segment> TryParseNameAndIndex(std::string_view text) {
  constexpr std::string_view NotInNames = " \t\r\n[\\]^|}";
  const auto skipTo = [&](size_t position) { text.remove_prefix(std::min(position, text.size())); };
  skipTo(text.find_first_not_of(NotInNames));
  if (text.empty()) return std::nullopt;
  Segment segment{.name = std::string(text.substr(0, text.find_first_of(NotInNames)))};
  skipTo(text.find_first_not_of(" \t", segment.name.size()));
  // The last of several indexes counts.
  while (text.starts_with('[')) {
    const size_t end = text.find_first_not_of("0123456789", 1);
    if (end == 1 || end == std::string_view::npos || text[end] != ']') break;
    // For "[12]" `end` is 3, and the digits between give 12. A number too large for an int leaves
    // the index as it was.
    std::from_chars(text.data() + 1, text.data() + end, segment.index);
    skipTo(end + 1);
  }
  return segment;
}

bool EqualsName(const std::string& name, const std::string& searchName) {
  return fnmatch(searchName.c_str(), name.c_str(), FNM_NOESCAPE) == 0;
}

Ref<SceneObject> Choose(const Objects& candidates, std::string_view text) {
  std::optional<Segment> segment = TryParseNameAndIndex(text);
  if (!segment) return nullptr;
  for (const Ref<SceneObject>& candidate : candidates) {
    // The index falls only on a match: with "Card?[2]" it goes 2, 1, 0, so the third match is
    // returned.
    if (EqualsName(candidate->name, segment->name) && segment->index-- == 0) return candidate;
  }
  return nullptr;
}

Objects RootObjects() {
  Objects roots;
  for (const Ref<Scene>& scene : Scenes::I()->All()) {
    for (const Ref<SceneObject>& root : scene->Roots()) roots.push_back(root);
  }
  return roots;
}

Objects ActiveObjects() {
  Objects objects;
  for (const Ref<SceneObject>& root : RootObjects()) AddActive(*root, objects);
  return objects;
}

}  // namespace

Ref<SceneObject> FindObject(std::string_view query) {
  const bool fromRoot = query.starts_with('/');
  if (fromRoot) query.remove_prefix(1);
  Objects candidates = fromRoot ? RootObjects() : ActiveObjects();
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
