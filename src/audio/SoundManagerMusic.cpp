/*
 * Controls the background music through one BgmPlayer for each slot. Calls for a single slot first
 * test the path or whether the manager is ready, then hand the request to that slot's player,
 * which does the fading and seeking. UpdateBgm has to run regularly, since it passes the elapsed
 * time on to the players. The last method lets the current game state choose the piece for a
 * character and sends it through ChangeBgm.
 */
#include "audio/BgmPlayer.h"
#include "audio/IBgmChooser.h"
#include "audio/SoundManager.h"
#include "engine/base/Log.h"
#include "engine/frame/Time.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"
#include "proto/tables/Bgm.pb.h"
#include "shell/GameManager.h"
#include "shell/GameState.h"
#include "shell/settings/AccountManager.h"

namespace Qel {
namespace {

constexpr float FadeOutSeconds = 0.25f;
constexpr float FadeInSeconds = 1;

// Throws if a manager, a table or a row is missing.
std::optional<std::string> FindGangMusic(int32_t characterId) {
  const Ref<IBgmChooser> chooser = GameManager::I()->currentGameState.As<IBgmChooser>();
  if (!chooser) return std::nullopt;
  // An id of 0 stands for the user's main character.
  if (characterId == 0) characterId = UserManager::I()->GetMainCharacter().id();
  const bool isDeliveryMode = AccountManager::I()->config.sound.isDeliveryMode;
  const std::optional<int32_t> id = chooser->ChooseBgmId(GangDataCatalog::I()->GetById(characterId), isDeliveryMode);
  if (!id) return std::nullopt;
  return std::string(SoundManager::FolderPathBgm) + BgmCatalog::I()->GetById(*id).file();
}

}  // namespace

// The call to at() throws std::out_of_range if the slot has no player, so callers test first. The
// loops over all players need no such test, as an empty list does nothing.
BgmPlayer& SoundManager::PlayerOf(BgmSlot slot) const { return *music.at(static_cast<size_t>(slot)); }

void SoundManager::UpdateBgm() {
  for (const Own<BgmPlayer>& player : music) player->Step(Time::Delta());
}

void SoundManager::PlayBgm(std::string_view filePath, BgmSlot slot, float fadeInSec, float startTimeSec) {
  if (Accepts(filePath)) PlayerOf(slot).Play({*GetSoundDataBgm(filePath), fadeInSec, startTimeSec});
}

void SoundManager::ForcePlayBgm(std::string_view filePath, BgmSlot slot, float fadeInSec, float startTimeSec) {
  if (!Accepts(filePath)) return;
  // Differs from PlayBgm only in isForcePlay; the record, fade and start time are passed on alike.
  PlayerOf(slot).Play(
      {.data = *GetSoundDataBgm(filePath), .fadeInSec = fadeInSec, .startTimeSec = startTimeSec, .isForcePlay = true});
}

void SoundManager::ChangeBgm(std::string_view filePath, float fadeOutSec, float fadeInSec, BgmSlot slot) {
  if (Accepts(filePath)) PlayerOf(slot).Change({*GetSoundDataBgm(filePath), fadeInSec}, fadeOutSec);
}

void SoundManager::StopBgm(BgmSlot slot, float fadeOutSec) {
  if (IsReady()) PlayerOf(slot).Stop(fadeOutSec);
}

void SoundManager::StopAllBgms(float fadeOutSec) {
  for (const Own<BgmPlayer>& player : music) player->Stop(fadeOutSec);
}

void SoundManager::SeekBgm(double playheadTime, BgmSlot slot) {
  if (IsReady()) PlayerOf(slot).Seek(playheadTime);
}

void SoundManager::SetVolumeBgm(float masterVolume) {
  for (const Own<BgmPlayer>& player : music) player->SetMasterVolume(masterVolume);
}

bool SoundManager::IsPlayingBgm(BgmSlot slot) const { return IsReady() && PlayerOf(slot).IsPlaying(); }

bool SoundManager::IsPlayingBgm(std::string_view filePath, BgmSlot slot) const {
  // The path is compared only while the slot plays, so a piece that has stopped does not count.
  return IsPlayingBgm(slot) && PlayerOf(slot).FilePath() == filePath;
}

std::string_view SoundManager::GetPlayingBgmClipName(BgmSlot slot) const {
  return IsPlayingBgm(slot) ? GetFileNameFromFilePath(PlayerOf(slot).FilePath()) : std::string_view();
}

double SoundManager::GetBgmCurrentPlayheadTime(BgmSlot slot) const {
  // A result of 0 may mean the very start of a piece or a manager that is not ready.
  return IsReady() ? PlayerOf(slot).PlayheadTime() : 0;
}

bool SoundManager::PlayBgmByCharacterAndDeliveryMode(int32_t characterId) {
  try {
    const std::optional<std::string> filePath = FindGangMusic(characterId);
    if (filePath) ChangeBgm(*filePath, FadeOutSeconds, FadeInSeconds);
    // True means that a piece was chosen. ChangeBgm checks the path itself and may still leave the
    // music as it was.
    return filePath.has_value();
  } catch (const std::exception& error) {
    Log::Debug("gang {} has no music: {}", characterId, error.what());
    return false;
  }
}

}  // namespace Qel
