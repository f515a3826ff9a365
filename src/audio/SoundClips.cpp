#include "audio/SoundClips.h"

#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Log.h"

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

}  // namespace

AssetRef<AudioClip> SoundClips::FindEffect(std::string_view path) const {
  if (const auto known = builtinEffects.find(path); known != builtinEffects.end()) {
    return known->second.IsDone() ? known->second.Result() : nullptr;
  }
  return ResourceManager::IsValid() ? ResourceManager::I()->GetAsset<AudioClip>(path) : nullptr;
}

Task<AssetRef<AudioClip>> SoundClips::LoadEffect(std::string path) {
  if (const auto known = builtinEffects.find(path); known != builtinEffects.end()) co_return co_await known->second;
  for (const char* kind : EffectKinds) {
    if (const auto file = BuiltinAssets::I()->Resolve(path + '.' + kind)) {
      co_return co_await (builtinEffects[path] = LoadBuiltin(*file).EndWith(this));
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
  if (failed.insert(path).second) Log::Warning("the sound {} is missing and stays silent", path);
  co_return nullptr;
}

Task<AssetRef<AudioClip>> SoundClips::LoadMusic(std::string path) {
  if (const auto file = BuiltinAssets::I()->Resolve(path + ".ogg")) co_return co_await LoadBuiltin(*file);
  if (!IsServerKnown()) co_return nullptr;
  const Ref<ResourceManager> resources = ResourceManager::I();
  const AssetRef<AudioClip> clip = co_await resources->LoadAssetForBgm<AudioClip>(std::move(path), "ogg", false);
  if (clip) resources->ReleaseAssetBgm(clip);  // once decoded, it no longer needs its bundle
  co_return clip;
}

}  // namespace Qel
