/*
 * Asks the current game state which music suits a character and fades over to it, treating a
 * failed lookup as having no music.
 */
#include "app/GameManager.h"
#include "app/settings/AccountManager.h"
#include "app/states/GameState.h"
#include "app/user/UserManager.h"
#include "audio/IBgmChooser.h"
#include "audio/SoundManager.h"
#include "engine/base/Log.h"
#include "masterdata/catalogs/BattleCatalogs.h"
#include "masterdata/catalogs/GangCatalogs.h"
#include "proto/common.pb.h"
#include "proto/tables/Bgm.pb.h"

namespace Qel {
namespace {

constexpr std::string_view FolderPathBgm = "Sound/BGM/";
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
  // No id is a normal answer of the game state and passes quietly, unlike a missing row, which
  // throws.
  if (!id) return std::nullopt;
  return std::string(FolderPathBgm) + BgmCatalog::I()->GetById(*id).file();
}

}  // namespace

bool SoundManager::PlayBgmByCharacterAndDeliveryMode(int32_t characterId) {
  try {
    const std::optional<std::string> filePath = FindGangMusic(characterId);
    if (filePath) ChangeBgm(*filePath, FadeOutSeconds, FadeInSeconds);
    return filePath.has_value();
  } catch (const std::exception& error) {
    // The exception stops here, so callers see false both for a failed lookup and for a state that
    // chooses no music.
    Log::Debug("gang {} has no music: {}", characterId, error.what());
    return false;
  }
}

}  // namespace Qel
