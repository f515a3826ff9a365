#include "audio/SoundClips.h"

#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "assets/groups/WebRequestUtility.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Log.h"
#include "engine/bundle/AssetCatalog.h"
#include "engine/task/Awaiters.h"

namespace Qel {
namespace {

constexpr const char* EffectKinds[] = {"ogg", "wav"};

bool IsServerKnown() { return Assets::HasProviders() && ResourceManager::I(); }

Task<AssetRef<AudioClip>> LoadBuiltin(std::string file) {
  try {
    co_return co_await BuiltinAssets::I()->Load<AudioClip>(std::move(file));
  } catch (const std::exception&) {
    Log::Failure("a sound stays silent");
    co_return nullptr;
  }
}

// Call it after a load has failed. Loads the sound again to learn the reason, and returns whether a later load may
// succeed. ResourceManager logs a file that is damaged or unreachable, but not a missing one.
Task<bool> IsWorthRetrying(std::string path) {
  try {
    for (const char* kind : EffectKinds) {
      const AssetRef<AudioClip> clip = co_await DefaultAssets::LoadAssetAsync<AudioClip>(
          fmt::format("{}{}.{}", BUNDLE_ASSET_UPPER_PATH, path, kind));
      if (!clip) continue;
      DefaultAssets::UnloadAsset(clip);
      co_return true;
    }
  } catch (const WebRequestException&) {
    co_return true;
  } catch (const std::exception&) {
    co_return false;
  }
  Log::Warning("the sound {} is missing and stays silent", path);
  co_return false;
}

}  // namespace

AssetRef<AudioClip> SoundClips::FindEffect(std::string_view path) const {
  if (const auto known = cacheClips.find(path); known != cacheClips.end()) {
    return known->second.IsDone() ? known->second.Result() : nullptr;
  }
  return ResourceManager::IsValid() ? ResourceManager::I()->GetAsset<AudioClip>(path) : nullptr;
}

Task<AssetRef<AudioClip>> SoundClips::LoadEffect(std::string path) {
  if (const auto known = cacheClips.find(path); known != cacheClips.end()) co_return co_await known->second;
  for (const char* kind : EffectKinds) {
    if (const auto file = BuiltinAssets::I()->Resolve(path + '.' + kind)) {
      co_return co_await (cacheClips[path] = LoadBuiltin(*file).EndWith(this));
    }
  }
  if (!IsServerKnown()) co_return nullptr;
  try {
    for (const char* kind : EffectKinds) {
      const AssetRef<AudioClip> clip = co_await ResourceManager::I()->GetOrLoadAsset<AudioClip>(path, kind);
      if (clip) co_return clip;
    }
  } catch (const std::exception&) {
    // This request joined another load of the same path, which reports the failure.
  }
  if (failed.insert(path).second) RetryLater(path).EndWith(this).Ignore();
  co_return nullptr;
}

Task<> SoundClips::RetryLater(std::string path) {
  constexpr float SecondsBetweenTries = 5;
  if (!co_await IsWorthRetrying(path)) co_return;
  co_await NextTime(SecondsBetweenTries);
  failed.erase(path);
}

void SoundClips::ReleaseBuiltinEffects() {
  std::erase_if(cacheClips, [](const auto& entry) { return entry.second.IsDone(); });
}

Task<AssetRef<AudioClip>> SoundClips::LoadMusic(std::string path) {
  if (const auto file = BuiltinAssets::I()->Resolve(path + ".ogg")) co_return co_await LoadBuiltin(*file);
  if (!IsServerKnown()) co_return nullptr;
  const Ref<ResourceManager> resources = ResourceManager::I();
  const AssetRef<AudioClip> clip = co_await resources->LoadAssetForBgm<AudioClip>(path, "ogg", /*enableCache=*/false);
  if (!clip) co_await IsWorthRetrying(path);   // only to log a missing file
  if (clip) resources->ReleaseAssetBgm(clip);  // once decoded, it no longer needs its bundle
  co_return clip;
}

}  // namespace Qel
