#include "audio/SoundClips.h"

#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Log.h"

namespace Qel {
namespace {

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

Task<AssetRef<AudioClip>> SoundClips::LoadEffect(std::string path) {
  if (const auto known = builtinEffects.find(path); known != builtinEffects.end()) co_return co_await known->second;
  if (const auto file = BuiltinAssets::I()->Resolve(path + ".wav")) {
    co_return co_await (builtinEffects[path] = LoadBuiltin(*file).EndWith(this));
  }
  if (!IsServerKnown()) co_return nullptr;
  co_return co_await ResourceManager::I()->GetOrLoadAsset<AudioClip>(std::move(path), "wav");
}

Task<AssetRef<AudioClip>> SoundClips::LoadMusic(std::string path) {
  if (const auto file = BuiltinAssets::I()->Resolve(path + ".ogg")) co_return co_await LoadBuiltin(*file);
  if (!IsServerKnown()) co_return nullptr;
  const Ref<ResourceManager> resources = ResourceManager::I();
  const AssetRef<AudioClip> clip = co_await resources->LoadAssetForBgm<AudioClip>(std::move(path), "ogg", false);
  if (clip) resources->ReleaseAssetBgm(clip);  // decoded, it needs its bundle no more
  co_return clip;
}

}  // namespace Qel
