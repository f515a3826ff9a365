/*
 * Builds the graph of which assets in a group need which, from the references found in their JSON.
 * The constructor gives each asset an entry in needs, even one that names nothing, and only then
 * looks for cycles, because the search fetches its targets with at(). FoldersNeededBy walks the
 * finished graph.
 */
#include "tools/pack/References.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/assets/AssetGroup.h"
#include "engine/assets/AssetReader.h"

namespace Qel::Packing {
namespace {

bool EndsWithAny(std::string_view path, std::initializer_list<std::string_view> extensions) {
  return std::ranges::any_of(extensions, [path](std::string_view extension) { return path.ends_with(extension); });
}

// Any file that parses as JSON may refer to other assets, unless it is loaded as plain text.
std::vector<std::string> NamedIn(const std::string& path, ByteView bytes, std::vector<std::string>& problems) {
  if (EndsWithAny(path, {".txt", ".json", ".bytes"})) return {};
  try {
    return AssetPathsIn(Json::Parse(AsText(bytes)));
  } catch (const JsonError& error) {
    if (EndsWithAny(path, {".prefab", ".scene", ".asset", ".mat"})) problems.push_back(path + ": " + error.what());
    return {};
  }
}

// Whether the reference means this asset: by its path, or by its folder.
bool Means(const std::string& reference, const std::string& path) {
  return reference.ends_with('/') ? FolderOf(path) == reference && !path.ends_with(AssetGroupFileName)
                                  : path == reference;
}

std::vector<std::string> Meant(const std::string& reference, const AssetFiles& assets) {
  std::vector<std::string> paths;
  // In the sorted map, the paths that start with the reference follow each other, so the loop can
  // stop at the first that doesn't. For "Fx/" it visits "Fx/a.prefab" and "Fx/skill/hit.prefab",
  // and Means keeps the first alone, as the second lies in a deeper folder.
  for (auto asset = assets.lower_bound(reference); asset != assets.end(); ++asset) {
    if (!asset->first.starts_with(reference)) break;
    if (Means(reference, asset->first)) paths.push_back(asset->first);
  }
  return paths;
}

}  // namespace

References::References(const AssetFiles& assets, const SourceTree& builtin, std::vector<std::string>& problems) {
  for (const auto& [path, bytes] : assets) {
    std::vector<std::string>& needed = needs[path];
    for (const std::string& reference : NamedIn(path, bytes, problems)) {
      const std::vector<std::string> meant = Meant(reference, assets);
      needed.insert(needed.end(), meant.begin(), meant.end());
      const auto isMeant = [&](const std::string& other) { return Means(reference, other); };
      // A built-in asset settles the reference but isn't added to the needs: it has no entry
      // there, and at() would throw.
      if (meant.empty() && std::ranges::none_of(builtin.Paths(), isMeant)) {
        problems.push_back(fmt::format("{}: @{} is neither in this group nor built in", path, reference));
      }
    }
  }
  std::set<std::string> cleared;
  std::vector<std::string> way;
  for (const auto& [path, needed] : needs) FindCycles(path, way, cleared, problems);
}

void References::FindCycles(const std::string& path, std::vector<std::string>& way, std::set<std::string>& cleared,
                            std::vector<std::string>& problems) const {
  // A path is cleared after all its needs, so one that is reached again by another branch ends
  // here and isn't taken for a cycle. If a needs b and b needs a, the second visit to a still
  // finds it in the way and reports "a > b > a".
  if (cleared.contains(path)) return;
  if (const auto start = std::ranges::find(way, path); start != way.end()) {
    problems.push_back(fmt::format("{}: it needs itself ({} > {})", path, fmt::join(start, way.end(), " > "), path));
    return;
  }
  way.push_back(path);
  for (const std::string& need : needs.at(path)) FindCycles(need, way, cleared, problems);
  way.pop_back();
  cleared.insert(path);
}

std::set<std::string> References::FoldersNeededBy(const std::string& folder) const {
  std::vector<std::string> open;
  for (const auto& [path, needed] : needs) {
    if (FolderOf(path) == folder) open.push_back(path);
  }
  std::set<std::string> seen;
  std::set<std::string> folders;
  while (!open.empty()) {
    const std::string path = std::move(open.back());
    open.pop_back();
    // Makes the walk end even where assets need each other, since cycles are reported as problems
    // but stay in the graph.
    if (!seen.insert(path).second) continue;
    folders.insert(FolderOf(path));
    open.insert(open.end(), needs.at(path).begin(), needs.at(path).end());
  }
  folders.erase(folder);
  return folders;
}

}  // namespace Qel::Packing
