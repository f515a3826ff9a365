/*
 * Indexes the files of mounted folders by lower-case path and serves their bytes to AssetStore.
 * Lookups go through the sorted map, while the stored File keeps the path as it is written on
 * disk.
 */
#include "engine/assets/BuiltinAssets.h"

#include <algorithm>
#include <cctype>

#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

std::string InSmallLetters(std::string_view text) {
  std::string result(text);
  // std::tolower is undefined for negative values, which a plain char can have, hence the inner
  // cast.
  for (char& letter : result) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
  return result;
}

}  // namespace

BuiltinAssets::BuiltinAssets() { Mount(Folders::Program() / "builtin"); }

void BuiltinAssets::Mount(const std::filesystem::path& folder) {
  if (!std::filesystem::is_directory(folder)) throw AssetError(folder.string() + ": there is no such folder");
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    if (!entry.is_regular_file()) continue;
    const std::string path = entry.path().lexically_relative(folder);
    // Assigning replaces an entry with the same key, so the folder mounted last wins.
    files[InSmallLetters(path)] = {path, entry.path()};
  }
}

std::optional<std::string> BuiltinAssets::Resolve(std::string_view name) const {
  const std::string key = InSmallLetters(name);
  if (const auto exact = files.find(key); exact != files.end()) return exact->second.path;
  // The dot keeps longer names out: "ui/button" finds "ui/button.png", but not "ui/buttons.png".
  // If several extensions exist, the first in sorted order is taken.
  const std::string stem = key + '.';
  const auto next = files.lower_bound(stem);
  if (next != files.end() && next->first.starts_with(stem)) return next->second.path;
  return std::nullopt;
}

std::optional<std::string> BuiltinAssets::FindFile(std::string_view fileName) const {
  for (const auto& [key, file] : files) {
    if (file.location.filename() == fileName) return file.path;
  }
  return std::nullopt;
}

Task<AssetData> BuiltinAssets::Fetch(std::string path) {
  // FileAt runs before the job starts and its result is copied, so the job never touches the map,
  // which Mount may change.
  return RunJob([file = FileAt(path)] { return Read(file); });
}

std::vector<std::string> BuiltinAssets::List(const std::string& folder) const {
  const std::string prefix = InSmallLetters(folder);
  std::vector<std::string> paths;
  for (auto entry = files.lower_bound(prefix); entry != files.end() && entry->first.starts_with(prefix); ++entry) {
    // Only direct members count: for "ui/", "ui/a.png" is listed and "ui/icons/b.png" is not. The
    // order of the map gives the sorted result that List promises.
    if (entry->first.find('/', prefix.size()) == std::string::npos) paths.push_back(entry->second.path);
  }
  return paths;
}

const BuiltinAssets::File& BuiltinAssets::FileAt(const std::string& path) const {
  const auto found = files.find(InSmallLetters(path));
  if (found == files.end()) throw AssetError(path + ": there is no such built-in asset");
  return found->second;
}

AssetData BuiltinAssets::Read(const File& file) {
  std::optional<Bytes> bytes = ReadFile(file.location);
  if (!bytes) throw AssetError(file.path + ": the file has gone");
  return AssetData::Owning(file.path, std::move(*bytes));
}

}  // namespace Qel
