#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "core/Singleton.h"
#include "engine/base/Hash.h"
#include "engine/gpu/Texture.h"
#include "engine/task/Task.h"

namespace Qel {

// Keeps the rotating banners and the tutorial's pictures: in memory for the run, and in files for a day. The first
// scene brings it.
class WebTextureCache : public Singleton<WebTextureCache> {
 public:
  void Fields(FieldVisitor& f) override;

  // Returns nothing if the picture can't be loaded.
  Task<AssetRef<Texture>> LoadTexture(std::string url, bool forceReload);
  // Calls `onLoaded` with that, unless `owner` is destroyed before.
  void LoadTexture(std::string url, const Object* owner, std::function<void(AssetRef<Texture>)> onLoaded,
                   bool forceReload);

  // Named by a digest of the whole address: its last part may be the same for many, or no name at all.
  std::filesystem::path GetLocalFilePath(std::string_view url) const;

 private:
  void OnStart() override;
  void OnDestroy() override { dictUrlToCache.clear(); }
  std::filesystem::path LocalCacheDirectory() const;

  int bannerCacheLifetime = 24;  // hours
  bool isAvailableCache = true;
  std::string bannerDirectoryName = "banner";

  TextMap<AssetRef<Texture>> dictUrlToCache;
};

}  // namespace Qel
