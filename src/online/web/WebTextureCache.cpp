/*
 * A picture is looked for in the map in memory, then in a file named after its URL, then on the
 * network, and what is found is stored in the places that lacked it. A forced reload skips both
 * lookups but still stores its result. All file work runs in jobs that go one at a time, so the
 * clean-up, the reads and the writes don't overlap. The map is touched only outside those jobs.
 */
#include "online/web/WebTextureCache.h"

#include "assets/Deliver.h"
#include "engine/base/Log.h"
#include "engine/crypto/Digest.h"
#include "engine/fields/Fields.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "engine/task/Jobs.h"
#include "online/web/WebUtility.h"

namespace Qel {
namespace {

const Registered<WebTextureCache> registered;

void ClearOldCache(const std::filesystem::path& folder, std::chrono::hours lifetime) {
  const auto oldest = std::chrono::file_clock::now() - lifetime;
  std::error_code ignored;  // a file that can't be removed is tried again at the next start
  for (const auto& file : std::filesystem::directory_iterator(folder, ignored)) {
    // If the time can't be read, last_write_time returns the smallest time there is, so such a
    // file counts as old. With a lifetime of 24, a file written 25 hours ago goes.
    if (file.last_write_time(ignored) <= oldest) std::filesystem::remove(file, ignored);
  }
}

// The files only save a download, so their errors are not fatal.
std::optional<Image> LoadLocalCache(const std::filesystem::path& path) {
  try {
    if (const std::optional<Bytes> file = ReadFile(path)) return Image::Decode(*file);
  } catch (const std::runtime_error& error) {
    Log::Warning("{}: {}", path.string(), error.what());
  }
  return std::nullopt;
}

void SaveLocalCache(const std::filesystem::path& path, const Image& pixels) {
  try {
    ReplaceFile(path, pixels.EncodePng());
  } catch (const std::runtime_error& error) {
    Log::Warning("{}", error.what());
  }
}

}  // namespace

void WebTextureCache::Fields(FieldVisitor& f) {
  f("bannerCacheLifetime", bannerCacheLifetime);
  f("isAvailableCache", isAvailableCache);
  f("bannerDirectoryName", bannerDirectoryName);
}

void WebTextureCache::OnStart() {
  if (!isAvailableCache) return;
  const std::chrono::hours lifetime(bannerCacheLifetime);
  // The folder and the lifetime are copied into the job, which therefore never touches this
  // component.
  RunJob([folder = LocalCacheDirectory(), lifetime] { ClearOldCache(folder, lifetime); }, JobOrder::OneAtATime)
      .Ignore();
}

std::filesystem::path WebTextureCache::LocalCacheDirectory() const { return Folders::Cache() / bannerDirectoryName; }

std::filesystem::path WebTextureCache::GetLocalFilePath(std::string_view url) const {
  return LocalCacheDirectory() / (Sha256Hex(AsBytes(url)) + ".png");
}

Task<AssetRef<Texture>> WebTextureCache::LoadTexture(std::string url, bool forceReload) {
  if (const auto known = dictUrlToCache.find(url); known != dictUrlToCache.end() && !forceReload)
    co_return known->second;

  const std::filesystem::path path = GetLocalFilePath(url);
  std::optional<Image> pixels;
  if (isAvailableCache && !forceReload) {
    pixels = co_await RunJob([path] { return LoadLocalCache(path); }, JobOrder::OneAtATime);
  }
  if (!pixels) {
    pixels = co_await WebUtility::LoadPixels(url, /*useCache=*/false);
    // A failure is not remembered: the next call tries again, and a failed reload leaves the
    // earlier texture in the map.
    if (!pixels) co_return nullptr;
    // Nobody waits for the write, so the caller gets the texture without a delay by the disk. The
    // job owns copies, as this coroutine may end first.
    if (isAvailableCache) RunJob([path, pixels] { SaveLocalCache(path, *pixels); }, JobOrder::OneAtATime).Ignore();
  }
  co_return dictUrlToCache[url] = MakeAsset<Texture>(*pixels);
}

void WebTextureCache::LoadTexture(std::string url, const Object* owner, std::function<void(AssetRef<Texture>)> onLoaded,
                                  bool forceReload) {
  Deliver(LoadTexture(std::move(url), forceReload), std::move(onLoaded)).EndWith(owner).Ignore();
}

}  // namespace Qel
