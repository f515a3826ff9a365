#pragma once

#include <string_view>
#include <vector>

#include "app/settings/Config.h"
#include "audio/SoundDefine.h"
#include "core/IGameSystem.h"
#include "core/Singleton.h"
#include "core/fx/FxServices.h"
#include "engine/object/Asset.h"
#include "engine/object/Own.h"
#include "engine/sound/Rolloff.h"

namespace Qel {

class AudioSource;
class BgmPlayer;
class BgmSettings;
struct MixerSettings;
class SePool;
class SeSettings;

// How the game plays music and sound effects: by path without extension, such as "Sound/SE/Common/se_system_ok00".
// A request returns at once, and the sound begins when its clip is there; one that is missing stays silent. Before
// Setup, on a server and for an empty path, requests do nothing. The first scene brings it.
class SoundManager : public Singleton<SoundManager>, public IGameSystem, public IConfigEventHandler, public IFxSounds {
 public:
  using Mixer = SoundDefine::Mixer;
  using BgmSlot = SoundDefine::BgmSlot;

  static constexpr int InvalidSlotIndex = -1;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void Setup() override;
  bool IsReady() const override { return bool(effects); }
  bool IsBgmSettingReady() const { return IsReady(); }
  void OnConfigChanged(const Config& config) override;

  // Both give the sound's slot, or InvalidSlotIndex.
  int PlaySe(std::string_view filePath, bool isLoop = false, Mixer mixer = Mixer::Auto);
  int PlaySe(std::string_view filePath, const Vec3& worldPosition, bool isLoop = false, Mixer mixer = Mixer::Auto);
  void PlayFxSound(std::string_view path, const Vec3& position) override { PlaySe(path, position); }
  void StopSe(int slotIndex);
  // Leaves alone another sound that has taken the slot meanwhile.
  void StopSeIff(int slotIndex, std::string_view filePath);
  // Also while it loads.
  bool IsPlayingSe(std::string_view filePath) const;

  // Unless it is forced, it doesn't replace a piece of higher priority. Fades run in game time.
  void PlayBgm(std::string_view filePath, BgmSlot slot = BgmSlot::Main1, float fadeInSec = 0, float startTimeSec = 0,
               bool isForcePlay = false);
  void ChangeBgm(std::string_view filePath, float fadeOutSec, float fadeInSec, BgmSlot slot = BgmSlot::Main1);
  void StopBgm(BgmSlot slot, float fadeOutSec);
  bool IsPlayingBgm(BgmSlot slot) const;
  // Changes to the music that the current state, an IBgmChooser, names for this gang; 0 is the player's main gang.
  // False if there is none.
  bool PlayBgmByCharacterAndDeliveryMode(int32_t characterId);
  void OnConfigToggleDeliveryMode() { PlayBgmByCharacterAndDeliveryMode(0); }

 private:
  void OnDestroy() override;
  bool Accepts(std::string_view filePath) const;
  Ref<AudioSource> MakeSource(std::string name);
  BgmPlayer& PlayerOf(BgmSlot slot) const;

  AssetRef<MixerSettings> masterMixer;
  AssetRef<BgmSettings> bgmSetting;
  AssetRef<SeSettings> seSetting;
  Rolloff seRolloff;
  int seSourceCount = 64;

  std::vector<Own<BgmPlayer>> music;
  Own<SePool> effects;
};

}  // namespace Qel
