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
#include "shell/settings/IConfigEventHandler.h"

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

// Plays the game's music, sound effects and voices. A sound is named by its path without the extension, such as
// "Sound/SE/Common/se_system_ok00". A request returns at once, and the sound starts when its clip is loaded. A missing
// sound stays silent. Requests do nothing before Setup, on a server, or for an empty path. The manager is part of the
// first scene.
//
// A request for an effect or a voice returns a `slotIndex`, or InvalidSlotIndex if nothing plays. The number identifies
// that one sound: after the sound has ended, the number does not affect a later sound in the same slot.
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

  // --- All kinds of sound. For SoundType::Env, these do nothing ---

  // Sets the master volume of a kind, also for the sounds that are playing.
  void SetVolume(SoundType soundType, float masterVolume);
  // For music, `slotIndex` is a BgmSlot.
  void StopSound(SoundType type, int slotIndex);
  void StopSounds(SoundType specificType);
  void StopAllSounds();
  // The number of slots.
  int GetAudioSourceNum(SoundType type) const;
  // Frees the cached built-in clips.
  struct ReleaseOptions {
    bool releaseClipFromSources = false;  // stops all effects and voices first, so that their clips are freed too
  };
  void ReleaseAllCacheResources(ReleaseOptions options);
  static std::string_view GetResourceFolder(SoundType soundType);
  static std::string_view GetFileNameFromFilePath(std::string_view filePath);

  // --- Settings. The built-in settings apply from Setup on. The served ones are added once there is a server ---

  // Rebuilds the tables, or waits for the load that is running. The old tables apply until the new ones are complete.
  Task<> LoadSettings();
  bool IsBgmSettingReady() const { return isBgmSettingReady; }
  bool IsSeVoiceSettingReady() const { return isSeVoiceSettingReady; }
  const SoundCommonSettings& CommonSettings() const { return *commonSettings; }
  // These return a default record for a path that is in no table, and null for an empty path. A record is valid until
  // the tables are rebuilt.
  const SoundDataBgm* GetSoundDataBgm(std::string_view filePath);
  const SoundDataSe* GetSoundDataSe(std::string_view filePath);
  const SoundDataVoice* GetSoundDataVoice(std::string_view filePath);
  // In seconds. Returns 0 unless the clip of the effect or voice is in memory.
  double GetClipDuration(std::string_view filePath) const;
  double GetClipDuration(SoundType type, int slotIndex) const;

  // --- Sound effects ---

  int PlaySe(std::string_view filePath, bool isLoop = false, Mixer mixer = Mixer::Auto);
  int PlaySe(std::string_view filePath, const Vec3& worldPosition, bool isLoop = false, Mixer mixer = Mixer::Auto);
  int PlaySe(std::string_view filePath, const SoundOptions& options);
  int PlaySeTimelineEvent(std::string_view filePath, float cutoffDistance, const Vec3& worldPosition, bool isLoop,
                          const PitchInfo& pitch);
  // Lets the loop finish its pass, and plays `filePath` from there without a gap. A cut-off of 0 selects the one in
  // SoundCommonSettings::player.
  int PlayLoopEndSe(int loopSlotIndex, std::string_view loopFilePath, std::string_view filePath,
                    float cutoffDistance = 0, Mixer mixer = Mixer::Auto);
  void StopSe(int slotIndex);
  void StopSe(std::string_view filePath);
  void StopSeIff(int slotIndex, std::string_view filePath);
  void StopAllSes();
  // Both are also true while the clip loads.
  bool IsPlayingSe(int slotIndex, std::string_view filePath, bool isLoop) const;
  bool IsPlayingSe(std::string_view filePath) const;
  void UpdateSeVoicePosition(int slotIndex, const Vec3& worldPosition, SoundType type = SoundType::Se);
  // Empty if there is none. The text is valid until the tables are rebuilt.
  std::string_view GetWalkGroundSeFilePath(Game::CharacterId characterId, Game::StageMaterial material,
                                           int index) const;

  // --- Voices ---

  int PlayVoice(std::string_view filePath, const SoundOptions& options = {});
  int PlayVoice(std::string_view filePath, const Vec3& worldPosition);
  int PlayVoiceTimelineEvent(std::string_view filePath, const PitchInfo& pitch);
  int PlayVoiceTimelineEvent(std::string_view filePath, float cutoffDistance, const Vec3& worldPosition,
                             const PitchInfo& pitch);
  void StopVoice(int slotIndex);
  void StopVoice(std::string_view filePath);
  void StopVoiceIff(int slotIndex, std::string_view filePath);
  void StopAllVoices();
  bool IsPlayingVoice(int slotIndex, std::string_view filePath) const;
  // The seconds that the line takes at its pitch. Returns 0 while the clip loads.
  float GetVoiceDuration(int slotIndex) const;
  int32_t GetSoundDataVoicePriority(std::string_view filePath);
  // The results of the following queries are valid until the tables are rebuilt. They are empty if there is no such
  // line.
  std::string_view GetVoiceVowel(std::string_view filePath);
  std::span<const SoundDataVoice> GetGroupVoiceDataList(Game::CharacterId characterId, VoiceGroupId groupId) const;
  int GetGroupVoiceCount(Game::CharacterId characterId, VoiceGroupId groupId) const;
  const SoundDataVoice* GetGroupVoiceData(Game::CharacterId characterId, VoiceGroupId groupId, int index) const;
  std::string_view GetGroupVoiceFilePath(Game::CharacterId characterId, VoiceGroupId groupId, int index) const;
  std::string_view GetRandomVoiceFilePath(Game::CharacterId characterId, VoiceGroupId groupId);
  float GetCooldownDuration(SoundDefine::SoundMotionGroup motionGroup) const;
  // The group's place in SoundDefine::SoundMotionGroups. Throws std::out_of_range for any other value.
  static size_t GetMotionGroupEnumIndex(SoundDefine::SoundMotionGroup motionGroup);

  // --- Music. Fades run in game time ---

  // PlayBgm does not replace a piece of higher priority; ForcePlayBgm does. Neither restarts the current piece.
  void PlayBgm(std::string_view filePath, BgmSlot slot = BgmSlot::Main1, float fadeInSec = 0, float startTimeSec = 0);
  void ForcePlayBgm(std::string_view filePath, BgmSlot slot = BgmSlot::Main1, float fadeInSec = 0,
                    float startTimeSec = 0);
  // Fades the current piece out, then fades the new one in.
  void ChangeBgm(std::string_view filePath, float fadeOutSec, float fadeInSec, BgmSlot slot = BgmSlot::Main1);
  void StopBgm(BgmSlot slot, float fadeOutSec);
  void StopAllBgms(float fadeOutSec);
  void SeekBgm(double playheadTime, BgmSlot slot = BgmSlot::Main1);
  void SetVolumeBgm(float masterVolume);
  bool IsPlayingBgm(BgmSlot slot) const;
  bool IsPlayingBgm(std::string_view filePath, BgmSlot slot = BgmSlot::Main1) const;
  // The last segment of the path; empty unless the slot plays.
  std::string_view GetPlayingBgmClipName(BgmSlot slot) const;
  double GetBgmCurrentPlayheadTime(BgmSlot slot) const;
  // Changes to the music that the current state, an IBgmChooser, names for this gang; 0 is the player's main gang.
  // Returns false if there is no such music.
  bool PlayBgmByCharacterAndDeliveryMode(int32_t characterId);
  void OnConfigToggleDeliveryMode() { PlayBgmByCharacterAndDeliveryMode(0); }

  // The position of the player that the camera follows. Emitters measure their distance from here.
  std::optional<Vec3> targetPosition;
  // Sounds and pitches have their own generator, so that they cannot change the course of a battle.
  Random random;

 private:
  // How far the sounds of one curve type carry.
  struct Source3DSettings {
    void Fields(FieldVisitor& f);

    SoundDefine::CurveType curveType = SoundDefine::CurveType::None;
    Rolloff rolloff;
  };
  // The sizes of the pools.
  struct SourceNum {
    void Fields(FieldVisitor& f);

    int se = 64;
    int voice = 4;
  };
  // A group of emitters with the same sound, of which only the nearest may play.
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
  // Null for music, for Env, and before Setup.
  SoundPool* PoolOf(SoundType type) const;
  void UpdateBgm();
  void UpdateSe();
  BgmPlayer& PlayerOf(BgmSlot slot) const;

  AssetRef<MixerSettings> masterMixer;
  AssetRef<BgmSettings> bgmSetting;  // these two are the built-in ones
  AssetRef<SeSettings> seSetting;
  Rolloff defaultRolloff;
  std::vector<Source3DSettings> source3dInfos;
  SourceNum audioSourceNum;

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
  std::vector<EmitterGroup> groupedSeEmitters;  // rebuilt every frame
};

}  // namespace Qel
