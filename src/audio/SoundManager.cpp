/*
 * Creates the music players and the two source pools, fills the settings tables, and passes each
 * call on to the player or pool of its sound type. Setup builds everything from the built-in
 * settings, then starts LoadSettings, which waits for the asset server and replaces the tables.
 * Until Setup has made the pools, IsReady is false and PoolOf returns null, which turns calls into
 * no-ops. LoadTables is a coroutine, so lookups go on between its steps and must find usable
 * tables at each of them.
 */
#include "audio/SoundManager.h"

#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "audio/BgmPlayer.h"
#include "audio/SoundPool.h"
#include "audio/SoundTables.h"
#include "core/game/CharacterRecord.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/sound/Mixer.h"
#include "engine/sound/MixerSettings.h"
#include "shell/GameManager.h"
#include "shell/settings/AccountManager.h"

namespace Qel {
namespace {

const Registered<SoundManager> registered;

// Empty if the asset is missing: the sounds that it would list then play with their defaults.
template <class T>
Task<AssetRef<T>> LoadServed(std::string path) {
  // Held across the wait, so that the release goes to the same manager that did the load.
  const Ref<ResourceManager> resources = ResourceManager::I();
  const AssetRef<T> settings = co_await resources->LoadAsset<T>(path, "asset", /*enableCache=*/false);
  if (settings) {
    resources->ReleaseAsset(settings);  // once read, it no longer needs its bundle
  } else {
    Log::Debug("there are no sound settings at {}", path);
  }
  co_return settings;
}

}  // namespace

// The tables and the common settings exist from construction on, because the getters dereference
// them without a check.
SoundManager::SoundManager()
    : bgmDatas(std::make_unique<SoundTable<SoundDataBgm>>()),
      tables(std::make_unique<SeVoiceTables>()),
      commonSettings(MakeAsset<SoundCommonSettings>()) {}

// Defined here because the unique_ptr members need their complete types, which the header only
// declares.
SoundManager::~SoundManager() = default;

void SoundManager::Source3DSettings::Fields(FieldVisitor& f) {
  f("curveType", curveType);
  f("rolloff", rolloff);
}

void SoundManager::SourceNum::Fields(FieldVisitor& f) {
  f("se", se);
  f("voice", voice);
}

void SoundManager::Fields(FieldVisitor& f) {
  f("masterMixer", masterMixer);
  f("bgmSetting", bgmSetting);
  f("seSetting", seSetting);
  f("defaultRolloff", defaultRolloff);
  f("source3dInfos", source3dInfos);
  f("audioSourceNum", audioSourceNum);
}

// The boot waits for this manager, so it becomes ready even if its settings are broken.
void SoundManager::Setup() {
  // A second call would replace the playing sources and add the listeners again.
  if (IsReady()) return;
  bgmDatas->Add(bgmSetting.Get());
  tables->seDatas.Add(seSetting.Get());
  try {
    // Qualified, because plain Mixer means the enumeration inside this class.
    if (masterMixer) Qel::Mixer::I()->Configure(*masterMixer);
  } catch (const SoundError&) {
    Log::Failure(masterMixer->Path());
  }

  // The clips come before the pools, which receive them in MakePool.
  clips = MakeOwn<SoundClips>();
  // Max is the number of slots, so Main1 and Main2 get the indices 0 and 1.
  music.resize(static_cast<size_t>(BgmSlot::Max));
  for (Own<BgmPlayer>& player : music) player = MakeOwn<BgmPlayer>(MakeSource("Bgm"));
  // IsReady tests this member, so the manager counts as ready from here on. PoolOf then
  // dereferences both pools, so nothing may call it before the next line has run.
  effects = MakePool("Se", audioSourceNum.se);
  voices = MakePool("Voice", audioSourceNum.voice);

  Application::I()->pausedChanged.Add(this, [this](bool paused) {
    for (const Own<BgmPlayer>& player : music) player->SetPaused(paused);
    effects->SetSilent(paused);
    voices->SetSilent(paused);
  });
  AccountManager::AddConfigEventListener(this);
  // Applies the current volumes now instead of at the next change. The pools must exist by then,
  // or SetVolume would skip them.
  if (const Ref<AccountManager> account = AccountManager::I()) account->CallConfigChanged(this);
  LoadSettings().Ignore();
}

Ref<AudioSource> SoundManager::MakeSource(std::string name) {
  return SceneObject::Create(std::move(name), object)->Add<AudioSource>();
}

Own<SoundPool> SoundManager::MakePool(const std::string& name, int size) {
  std::vector<Ref<AudioSource>> sources;
  for (int i = 0; i < size; ++i) sources.push_back(MakeSource(name));
  return MakeOwn<SoundPool>(sources, clips.Get());
}

Task<> SoundManager::LoadSettings() {
  if (!IsReady() || GameManager::IsServer()) co_return;
  // A call during a load joins it; a call after it starts a new one. The wait below uses a copy of
  // the task, since another call may assign the member once the load is done.
  if (loadingTables.IsDone()) loadingTables = LoadTables().EndWith(this);
  co_await Task<>(loadingTables);
}

Task<> SoundManager::LoadTables() {
  // Only the flags are reset here. Lookups keep using the old tables.
  isBgmSettingReady = isSeVoiceSettingReady = false;
  while (!Assets::HasProviders() || !ResourceManager::I()) co_await NextFrame();

  const auto servedMusic = co_await LoadServed<BgmSettings>("Sound/Settings/BgmSettings");
  *bgmDatas = {};
  // There is no wait between emptying the music table and refilling it, so a lookup cannot find it
  // half built.
  bgmDatas->Add(bgmSetting.Get());
  bgmDatas->Add(servedMusic.Get());
  isBgmSettingReady = true;

  const auto common = co_await LoadServed<SoundCommonSettings>("Sound/Settings/SoundCommonSettings");
  // Keeps the previous object if the asset is missing, since CommonSettings() dereferences it. The
  // cooldown settings below may become empty instead.
  if (common) commonSettings = common;
  voiceCooldownSetting = co_await LoadServed<VoiceCooldownSettings>("Sound/Settings/VoiceCooldownSettings");

  // Filled aside, because the loads below suspend many times while the current tables are in use.
  auto built = std::make_unique<SeVoiceTables>();
  const auto servedEffects = co_await LoadServed<SeSettings>("Sound/Settings/SeSettings");
  built->seDatas.Add(seSetting.Get());
  built->seDatas.Add(servedEffects.Get());
  const auto footsteps = co_await LoadServed<WalkGroundSeSettings>("Sound/Settings/WalkGroundSeSettings");
  if (footsteps) built->footsteps.SetupWalkGroundSeDictionary(*footsteps);

  // `speakers` and `loads` run in parallel. Index 0 holds the common voices, and the third
  // character's lines are at index 3. An entry added to one list needs its partner in the other.
  std::vector<Game::CharacterId> speakers{CommonOrInvalidCharacterId};
  std::vector loads{LoadServed<VoiceSettings>("Sound/Settings/VoiceSettings")};
  for (const Game::CharacterRecord& gang : Game::CharacterRoster::Records()) {
    speakers.push_back(gang.characterId);
    loads.push_back(LoadServed<VoiceSettings>(gang.VoiceSettingsPath()));
  }
  const std::vector<AssetRef<VoiceSettings>> lines = co_await All(std::move(loads));
  for (size_t i = 0; i < lines.size(); ++i) {
    // A speaker without settings is skipped, and the index still matches the others.
    if (!lines[i]) continue;
    built->voiceDatas.Add(lines[i].Get());
    built->voiceGroups.SetupVoiceGroupIdDictionary(*lines[i], speakers[i]);
  }

  // Effects, footsteps and voices change over in one step. This frees the old tables and the
  // records that callers still point to.
  tables = std::move(built);
  // Gives failed sounds another chance, including missing ones, which RetryLater leaves marked as
  // failed.
  clips->ForgetFailures();
  isSeVoiceSettingReady = true;
}

// The pools go before the clips that they were given. Without `effects`, IsReady is false again.
void SoundManager::OnDestroy() {
  music.clear();
  effects.Reset();
  voices.Reset();
  clips.Reset();
}

void SoundManager::FrameStep() {
  if (!IsReady()) return;
  UpdateBgm();
  UpdateSe();
}

void SoundManager::OnConfigChanged(const Config& config) {
  SetVolume(SoundType::Bgm, config.sound.volumeBgm);
  SetVolume(SoundType::Se, config.sound.volumeSe);
  SetVolume(SoundType::Voice, config.sound.volumeVoice);
}

SoundPool* SoundManager::PoolOf(SoundType type) const {
  if (!IsReady()) return nullptr;
  if (type == SoundType::Se) return &*effects;
  return type == SoundType::Voice ? &*voices : nullptr;
}

// At most one branch acts: PoolOf returns null for music, and Env matches neither.
void SoundManager::SetVolume(SoundType soundType, float masterVolume) {
  if (soundType == SoundType::Bgm) SetVolumeBgm(masterVolume);
  if (SoundPool* const pool = PoolOf(soundType)) pool->SetMasterVolume(masterVolume);
}

void SoundManager::StopSound(SoundType type, int slotIndex) {
  // The range check also covers InvalidSlotIndex and the time before Setup, when `music` is empty.
  if (type == SoundType::Bgm && slotIndex >= 0 && slotIndex < std::ssize(music)) music[slotIndex]->Stop(0);
  if (SoundPool* const pool = PoolOf(type)) pool->Stop(slotIndex);
}

void SoundManager::StopSounds(SoundType specificType) {
  if (specificType == SoundType::Bgm) StopAllBgms(0);
  if (specificType == SoundType::Se) StopAllSes();
  if (specificType == SoundType::Voice) StopAllVoices();
}

void SoundManager::StopAllSounds() {
  for (const SoundType type : {SoundType::Bgm, SoundType::Se, SoundType::Voice}) StopSounds(type);
}

// Gives 0 before Setup, as `music` is empty and there is no pool, and also for Env.
int SoundManager::GetAudioSourceNum(SoundType type) const {
  if (type == SoundType::Bgm) return static_cast<int>(music.size());
  const SoundPool* const pool = PoolOf(type);
  return pool ? pool->Size() : 0;
}

void SoundManager::ReleaseAllCacheResources(ReleaseOptions options) {
  if (!IsReady()) return;
  if (options.releaseClipFromSources) {
    StopAllSes();
    StopAllVoices();
  }
  // Drops finished loads only. A clip that is still loading keeps its entry, so that a second
  // request joins the same load.
  clips->ReleaseBuiltinEffects();
}

std::string_view SoundManager::GetResourceFolder(SoundType soundType) {
  switch (soundType) {
    case SoundType::Bgm: return FolderPathBgm;
    case SoundType::Se: return FolderPathSe;
    case SoundType::Voice: return FolderPathVoice;
    default: return {};
  }
}

std::string_view SoundManager::GetFileNameFromFilePath(std::string_view filePath) {
  // Without a slash, rfind returns npos, and adding 1 wraps to 0, so the whole text is returned.
  // "Sound/SE/Common/se_system_ok00" gives "se_system_ok00".
  return filePath.substr(filePath.rfind('/') + 1);
}

const SoundDataBgm* SoundManager::GetSoundDataBgm(std::string_view filePath) {
  return filePath.empty() ? nullptr : &bgmDatas->Get(filePath);
}

const SoundDataSe* SoundManager::GetSoundDataSe(std::string_view filePath) {
  return filePath.empty() ? nullptr : &tables->seDatas.Get(filePath);
}

const SoundDataVoice* SoundManager::GetSoundDataVoice(std::string_view filePath) {
  return filePath.empty() ? nullptr : &tables->voiceDatas.Get(filePath);
}

bool SoundManager::Accepts(std::string_view filePath) const {
  return IsReady() && !filePath.empty() && !GameManager::IsServer();
}

// FindEffect starts no load, so asking for the length of an unloaded sound gives 0 however often
// it is repeated.
double SoundManager::GetClipDuration(std::string_view filePath) const {
  const AssetRef<AudioClip> clip = IsReady() ? clips->FindEffect(filePath) : nullptr;
  return clip ? clip->Seconds() : 0;
}

double SoundManager::GetClipDuration(SoundType type, int slotIndex) const {
  if (type == SoundType::Bgm)
    return slotIndex >= 0 && slotIndex < std::ssize(music) ? music[slotIndex]->ClipLength() : 0;
  const SoundPool* const pool = PoolOf(type);
  const AudioSource* const source = pool ? pool->SourceOf(slotIndex) : nullptr;
  // Covers a type without a pool, a slot without a source, and a source that has no clip.
  return source && source->clip ? source->clip->Seconds() : 0;
}

}  // namespace Qel
