#include "audio/SoundManager.h"

#include "app/GameManager.h"
#include "app/settings/AccountManager.h"
#include "audio/BgmPlayer.h"
#include "audio/SePool.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/sound/Mixer.h"
#include "engine/sound/MixerSettings.h"

namespace Qel {
namespace {

const Registered<SoundManager> registered;

}  // namespace

void SoundManager::Fields(FieldVisitor& f) {
  f("masterMixer", masterMixer);
  f("bgmSetting", bgmSetting);
  f("seSetting", seSetting);
  f("seRolloff", seRolloff);
  f("seSourceCount", seSourceCount);
}

// The boot waits for it, so it gets ready whatever is wrong with its settings.
void SoundManager::Setup() {
  if (!bgmSetting) bgmSetting = MakeAsset<BgmSettings>();
  if (!seSetting) seSetting = MakeAsset<SeSettings>();
  try {
    if (masterMixer) Qel::Mixer::I()->Configure(*masterMixer);
  } catch (const SoundError&) {
    Log::Failure(masterMixer->Path());
  }

  music.resize(static_cast<size_t>(BgmSlot::Max));
  for (Own<BgmPlayer>& player : music) player = MakeOwn<BgmPlayer>(MakeSource("Bgm"));
  std::vector<Ref<AudioSource>> sources;
  for (int i = 0; i < seSourceCount; ++i) sources.emplace_back(MakeSource("Se"))->rolloff = seRolloff;
  effects = MakeOwn<SePool>(sources);

  Application::I()->pausedChanged.Add(this, [this](bool paused) {
    for (const Own<BgmPlayer>& player : music) player->SetPaused(paused);
  });
  AccountManager::AddConfigEventListener(this);
  if (const Ref<AccountManager> account = AccountManager::I()) account->CallConfigChanged(this);
}

Ref<AudioSource> SoundManager::MakeSource(std::string name) {
  return SceneObject::Create(std::move(name), object)->Add<AudioSource>();
}

void SoundManager::OnDestroy() {
  music.clear();
  effects.Reset();
}

void SoundManager::FrameStep() {
  for (const Own<BgmPlayer>& player : music) player->Step(Time::Delta());
}

void SoundManager::OnConfigChanged(const Config& config) {
  for (const Own<BgmPlayer>& player : music) player->SetMasterVolume(config.sound.volumeBgm);
  if (effects) effects->SetMasterVolume(config.sound.volumeSe);
}

bool SoundManager::Accepts(std::string_view filePath) const {
  return IsReady() && !filePath.empty() && !GameManager::IsServer();
}

int SoundManager::PlaySe(std::string_view filePath, bool isLoop, Mixer mixer) {
  if (!Accepts(filePath)) return InvalidSlotIndex;
  return effects->Play(seSetting->Get(filePath), {std::nullopt, isLoop, mixer}).value_or(InvalidSlotIndex);
}

int SoundManager::PlaySe(std::string_view filePath, const Vec3& worldPosition, bool isLoop, Mixer mixer) {
  if (!Accepts(filePath)) return InvalidSlotIndex;
  return effects->Play(seSetting->Get(filePath), {worldPosition, isLoop, mixer}).value_or(InvalidSlotIndex);
}

void SoundManager::StopSe(int slotIndex) {
  if (IsReady()) effects->Stop(slotIndex);
}

void SoundManager::StopSeIff(int slotIndex, std::string_view filePath) {
  if (IsReady() && effects->IsPlaying(slotIndex, filePath)) effects->Stop(slotIndex);
}

bool SoundManager::IsPlayingSe(std::string_view filePath) const { return IsReady() && effects->IsPlaying(filePath); }

BgmPlayer& SoundManager::PlayerOf(BgmSlot slot) const { return *music.at(static_cast<size_t>(slot)); }

void SoundManager::PlayBgm(std::string_view filePath, BgmSlot slot, float fadeInSec, float startTimeSec,
                           bool isForcePlay) {
  if (Accepts(filePath)) PlayerOf(slot).Play({bgmSetting->Get(filePath), fadeInSec, startTimeSec, isForcePlay});
}

void SoundManager::ChangeBgm(std::string_view filePath, float fadeOutSec, float fadeInSec, BgmSlot slot) {
  if (Accepts(filePath)) PlayerOf(slot).Change({bgmSetting->Get(filePath), fadeInSec}, fadeOutSec);
}

void SoundManager::StopBgm(BgmSlot slot, float fadeOutSec) {
  if (IsReady()) PlayerOf(slot).Stop(fadeOutSec);
}

bool SoundManager::IsPlayingBgm(BgmSlot slot) const { return IsReady() && PlayerOf(slot).IsPlaying(); }

}  // namespace Qel
