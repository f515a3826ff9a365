#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "audio/SoundSettings.h"
#include "core/IGameSystem.h"
#include "core/Singleton.h"
#include "engine/base/Random.h"
#include "engine/object/Own.h"
#include "engine/sound/Rolloff.h"
#include "shell/settings/Config.h"

namespace Qel {

class AudioSource;
class BgmPlayer;
struct MixerSettings;
class SeEmitter;
struct SeVoiceTables;
class SoundClips;
class SoundPool;
template <class Data>
class SoundTable;

// How the game plays music, sound effects and voices: by path without extension, such as
// "Sound/SE/Common/se_system_ok00". A request returns at once, and the sound begins when its clip is there; one that
// is missing stays silent. Before Setup, on a server and for an empty path, requests do nothing. The first scene
// brings it.
//
// An effect or a voice is known by the `slotIndex` that its request returns, which is InvalidSlotIndex if nothing
// plays. The number means that one sound: once it is over, the number stops and moves nothing else.
class SoundManager : public Singleton<SoundManager>, public IGameSystem, public IConfigEventHandler {
 public:
  using BgmSlot = SoundDefine::BgmSlot;
  using Mixer = SoundDefine::Mixer;
  using SoundType = SoundDefine::SoundType;
  using VoiceGroupId = SoundDefine::VoiceGroupId;

  static constexpr int InvalidSlotIndex = -1;
  static constexpr int WalkGroundIndexFootstep1 = 0;
  static constexpr int WalkGroundIndexFootstep2 = 1;
  static constexpr auto CommonOrInvalidCharacterId = static_cast<Game::CharacterId>(-1);  // owns the common voices
  static constexpr std::string_view FolderPathBgm = "Sound/BGM/";
  static constexpr std::string_view FolderPathSe = "Sound/SE/";
  static constexpr std::string_view FolderPathVoice = "Sound/VOICE/";

  SoundManager();
  ~SoundManager() override;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void Setup() override;
  bool IsReady() const override { return bool(effects); }
  void OnConfigChanged(const Config& config) override;
  void StopAllSounds();

  // --- Settings. The built-in ones hold from Setup on; the served ones are added as soon as there is a server ---

  // Rebuilds the tables, or joins the load that is running. The old tables hold until the new ones are complete.
  Task<> LoadSettings();
  bool IsBgmSettingReady() const { return isBgmSettingReady; }
  bool IsSeVoiceSettingReady() const { return isSeVoiceSettingReady; }
  const SoundCommonSettings& CommonSettings() const { return *commonSettings; }
  // In seconds; 0 unless the clip is in memory.
  double GetClipDuration(std::string_view filePath) const;

  // --- Sound effects ---

  int PlaySe(std::string_view filePath, bool isLoop = false, Mixer mixer = Mixer::Auto);
  int PlaySe(std::string_view filePath, const Vec3& worldPosition, bool isLoop = false, Mixer mixer = Mixer::Auto);
  int PlaySe(std::string_view filePath, const SoundOptions& options);
  int PlaySeTimelineEvent(std::string_view filePath, float cutoffDistance, const Vec3& worldPosition, bool isLoop,
                          const PitchInfo& pitch);
  // Lets the loop finish its pass, and plays `filePath` from there without a gap. A cut-off of 0 means the players'.
  int PlayLoopEndSe(int loopSlotIndex, std::string_view loopFilePath, std::string_view filePath,
                    float cutoffDistance = 0, Mixer mixer = Mixer::Auto);
  void StopSe(int slotIndex);
  void StopSe(std::string_view filePath);
  void StopSeIff(int slotIndex, std::string_view filePath);
  void StopAllSes();
  // Both hold while the sound loads, too.
  bool IsPlayingSe(int slotIndex, std::string_view filePath, bool isLoop) const;
  bool IsPlayingSe(std::string_view filePath) const;
  void UpdateSeVoicePosition(int slotIndex, const Vec3& worldPosition, SoundType type = SoundType::Se);
  // Empty if there is none. The text lives until the tables are rebuilt.
  std::string_view GetWalkGroundSeFilePath(Game::CharacterId characterId, Game::StageMaterial material,
                                           int index) const;

  // --- Voices ---

  int PlayVoice(std::string_view filePath, const SoundOptions& options = {});
  int PlayVoice(std::string_view filePath, const Vec3& worldPosition);
  int PlayVoiceTimelineEvent(std::string_view filePath, float cutoffDistance, const Vec3& worldPosition,
                             const PitchInfo& pitch);
  void StopVoice(int slotIndex);
  void StopVoice(std::string_view filePath);
  void StopVoiceIff(int slotIndex, std::string_view filePath);
  void StopAllVoices();
  bool IsPlayingVoice(int slotIndex, std::string_view filePath) const;
  // The seconds that it takes at its pitch; 0 while it loads.
  float GetVoiceDuration(int slotIndex) const;
  int32_t GetSoundDataVoicePriority(std::string_view filePath);
  // What these three return lives until the tables are rebuilt.
  std::string_view GetVoiceVowel(std::string_view filePath);
  std::span<const SoundDataVoice> GetGroupVoiceDataList(Game::CharacterId characterId, VoiceGroupId groupId) const;
  std::string_view GetRandomVoiceFilePath(Game::CharacterId characterId, VoiceGroupId groupId);
  float GetCooldownDuration(SoundDefine::SoundMotionGroup motionGroup) const;
  // The group's place in SoundDefine::SoundMotionGroups. Throws std::out_of_range for any other value.
  static size_t GetMotionGroupEnumIndex(SoundDefine::SoundMotionGroup motionGroup);

  // --- Music. Fades run in game time ---

  // Unless it is forced, it doesn't replace a piece of higher priority.
  void PlayBgm(std::string_view filePath, BgmSlot slot = BgmSlot::Main1, float fadeInSec = 0, float startTimeSec = 0,
               bool isForcePlay = false);
  void ChangeBgm(std::string_view filePath, float fadeOutSec, float fadeInSec, BgmSlot slot = BgmSlot::Main1);
  void StopBgm(BgmSlot slot, float fadeOutSec);
  void StopAllBgms(float fadeOutSec);
  void SeekBgm(double playheadTime, BgmSlot slot = BgmSlot::Main1);
  bool IsPlayingBgm(BgmSlot slot) const;
  bool IsPlayingBgm(std::string_view filePath, BgmSlot slot = BgmSlot::Main1) const;
  // The last segment of the path; empty unless the slot plays.
  std::string_view GetPlayingBgmClipName(BgmSlot slot) const;
  double GetBgmCurrentPlayheadTime(BgmSlot slot) const;
  // Changes to the music that the current state, an IBgmChooser, names for this gang; 0 is the player's main gang.
  // False if there is none.
  bool PlayBgmByCharacterAndDeliveryMode(int32_t characterId);
  void OnConfigToggleDeliveryMode() { PlayBgmByCharacterAndDeliveryMode(0); }

  // Where the player stands whom the battle view follows. Emitters measure their distance from here.
  std::optional<Vec3> targetPosition;
  // For every choice of sound and pitch, so that what is heard can't change a battle.
  Random random;

 private:
  // How far the sounds of one curve type carry.
  struct Source3DSettings {
    void Fields(FieldVisitor& f);

    SoundDefine::CurveType curveType = SoundDefine::CurveType::None;
    Rolloff rolloff;
  };
  // The emitters of one sound of which only the nearest may play.
  struct EmitterGroup {
    SeEmitter* nearest;
    float squaredDistance;
  };

  void OnDestroy() override;
  bool Accepts(std::string_view filePath) const;
  Ref<AudioSource> MakeSource(std::string name);
  Own<SoundPool> MakePool(const std::string& name, int size);
  Task<> LoadTables();
  int Play(SoundPool& pool, const SoundData3DBase& data, const SoundOptions& options, double startTime = 0);
  void StepEmitters();
  BgmPlayer& PlayerOf(BgmSlot slot) const;

  AssetRef<MixerSettings> masterMixer;
  AssetRef<BgmSettings> bgmSetting;  // these two are the built-in ones
  AssetRef<SeSettings> seSetting;
  Rolloff defaultRolloff;
  std::vector<Source3DSettings> source3dInfos;
  int seSourceCount = 64;
  int voiceSourceCount = 4;

  std::unique_ptr<SoundTable<SoundDataBgm>> bgmDatas;
  std::unique_ptr<SeVoiceTables> tables;
  AssetRef<SoundCommonSettings> commonSettings;
  AssetRef<VoiceCooldownSettings> voiceCooldownSetting;
  Task<> loadingTables;
  bool isBgmSettingReady = false;
  bool isSeVoiceSettingReady = false;

  Own<SoundClips> clips;
  std::vector<Own<BgmPlayer>> music;
  Own<SoundPool> effects;
  Own<SoundPool> voices;
  std::vector<EmitterGroup> emitterGroups;  // only used within a step
};

}  // namespace Qel
