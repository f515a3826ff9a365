/*
 * Tracks a folder of bundle files with two sets of names, those stored and those used in this run,
 * so that lookups need no disk access. The sets change on the caller's side, while the jobs that
 * read, write and delete files work on copies and run one at a time. A removal therefore takes a
 * name out of the sets first and deletes the file later, and Store has to look again after its
 * wait.
 */
#include "assets/groups/BundleCache.h"

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/net/Url.h"
#include "engine/storage/Files.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

constexpr char BeforeVersion = '@';

std::set<std::string> NamesIn(const std::filesystem::path& folder) {
  std::set<std::string> names;
  // With an error code, a folder that doesn't exist gives an empty set instead of an exception.
  std::error_code noFolder;
  for (const auto& file : std::filesystem::directory_iterator(folder, noFolder)) names.insert(file.path().filename());
  return names;
}

struct Sweep {
  uintmax_t freedBytes = 0;
  std::vector<std::string> stuck;
};

Sweep RemoveAllBut(const std::filesystem::path& folder, const std::set<std::string>& kept) {
  Sweep sweep;
  for (const std::string& name : NamesIn(folder)) {
    if (kept.contains(name)) continue;
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(folder / name, error);
    if (!error && std::filesystem::remove(folder / name, error)) {
      sweep.freedBytes += size;
    } else {
      sweep.stuck.push_back(name);
    }
  }
  return sweep;
}

}  // namespace

// A new version gets a new file, so an old file can't pass for it. KeepOnly's log splits at the
// first '@' and relies on the escaped name having none.
std::string BundleCache::FileName(const AssetCatalogEntry& entry) {
  return EscapeUrl(entry.name) + BeforeVersion + entry.hash;
}

Task<> BundleCache::WhenReady() {
  if (!scanning) scanning = Scan();
  return scanning;
}

Task<> BundleCache::Scan() {
  // This replaces the whole set, so a name added during the scan would be lost.
  files = co_await RunJob([folder = folder] { return NamesIn(folder); }, JobOrder::OneAtATime);
}

std::filesystem::path BundleCache::Use(const AssetCatalogEntry& entry) {
  return folder / *used.insert(FileName(entry)).first;
}

Task<Bundle::Shared> BundleCache::Store(AssetCatalogEntry entry, Bytes file) {
  auto store = [path = Use(entry), crc = entry.crc, file = std::move(file),
                isServer = Application::I()->isServer]() -> Bundle::Shared {
    // Checked before the write, so that wrong bytes don't reach the folder.
    Bundle::Check(file, crc);
    try {
      ReplaceFile(path, file);
    } catch (const std::system_error& error) {
      if (!isServer) throw;
      Log::Warning("a bundle is kept in memory: {}", error.what());
      return Bundle::FromBytes(file, crc);
    }
    return nullptr;
  };
  const Bundle::Shared unwritten = co_await RunJob(std::move(store), JobOrder::OneAtATime);
  const bool isKnown = used.contains(FileName(entry));  // else a newer catalogue has removed it
  if (isKnown && !unwritten) files.insert(FileName(entry));
  co_return unwritten;
}

void BundleCache::KeepOnly(const std::vector<const AssetCatalogEntry*>& entries) {
  Names kept;
  for (const AssetCatalogEntry* entry : entries) kept.insert(FileName(*entry));
  // Its absence from `used` is what tells a Store in progress that its version is gone.
  for (Names* names : {&files, &used}) std::erase_if(*names, [&](const auto& name) { return !kept.contains(name); });

  auto sweep = [folder = folder, kept = std::move(kept)] {
    for (const std::string& name : RemoveAllBut(folder, kept).stuck) {
      // For "map@1f3" this logs the name map and the hash 1f3.
      const size_t end = name.find(BeforeVersion);
      Log::Warning("Failed to clear other cached versions. (name={}, hash={})", name.substr(0, end),
                   name.substr(end + 1));
    }
  };
  RunJob(std::move(sweep), JobOrder::OneAtATime).Ignore();
}

void BundleCache::ClearUnused() {
  std::erase_if(files, [this](const std::string& name) { return !used.contains(name); });
  auto sweep = [folder = folder, kept = used] {
    const Sweep result = RemoveAllBut(folder, kept);
    if (!result.stuck.empty()) Log::Error("Failed to clear AssetBundle caches.");
    Log::Info("{} bytes are freed.", result.freedBytes);
  };
  RunJob(std::move(sweep), JobOrder::OneAtATime).Ignore();
}

}  // namespace Qel
