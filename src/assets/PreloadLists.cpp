/*
 * Builds the lists of steps that the preload packs run. Nothing is loaded here: a list is a fresh
 * vector of paths, which ResourceManager::Fill walks and hands to RunStep, and the helpers at the
 * top fix where a step loads from and with which extension. The lists for the home, battle and
 * gacha screens are constant, while those for gangs and enemies are put together from a roster
 * record or an enemy's settings row.
 */
#include "assets/PreloadLists.h"

namespace Qel::PreloadLists {
namespace {

// The path must end in '/', because LoadAssetsInDir appends to it directly: "Bullet/" becomes the
// group "Bullet/_group", and a member named "a" is cached as "Bullet/a".
PreloadStep Directory(std::string path) { return {PreloadStep::Source::Directory, std::move(path)}; }
PreloadStep Prefab(std::string path) { return {PreloadStep::Source::Single, std::move(path), "prefab"}; }
PreloadStep Picture(std::string path) { return {PreloadStep::Source::Single, std::move(path), "png"}; }
PreloadStep Settings(std::string path) { return {PreloadStep::Source::Single, std::move(path), "asset"}; }
// Leaves `kind` empty, since built-in templates are looked up by their path alone.
PreloadStep Interface(std::string path) { return {PreloadStep::Source::Template, std::move(path)}; }

}  // namespace

PreloadList HomeCommon() {
  return {
      Directory("Sound/SE/Common/"),           Directory("Fx/fx_home/"),
      Directory("Fx/battle_common/"),          Prefab("Actors/Common/shadow_effect"),
      Prefab("Actors/Common/decal_shadow"),    Picture("UI/Revolver/ui_Bullet_dummy"),
      Picture("UI/Revolver/ui_BulletS_dummy"), Interface("UI/Home/Components/UICamera3D"),
  };
}

// On a server, Fill leaves out the steps whose path starts with "Sound/", so that prefix must stay
// on sound directories.
PreloadList BattleCommon() {
  return {
      Directory("Sound/SE/Common/"),
      Directory("Sound/SE/Battle/"),
      Directory("Fx/battle_common/"),
      Directory("Fx/fx_battle_result/"),
      Directory("Fx/fx_default_impact/"),
      Directory("Fx/fx_handgun_00/"),
      Directory("Fx/skill/"),
      Directory("Bullet/"),
      Prefab("Actors/Common/shadow_effect"),
      Prefab("Actors/Common/decal_shadow"),
      Prefab("Actors/Common/PlayerActionChecker"),
      Picture("UI/Revolver/ui_Bullet_dummy"),
      Picture("UI/Revolver/ui_BulletS_dummy"),
      Settings("System/TreasureChestSettings"),
      Directory("Props/TreasureChest/"),
      Interface("UI/Battle/UIFloatTreasureChest"),
      Interface("UI/Battle/UIFloatEnemyStatus"),
      Interface("UI/Battle/UIFloatPlayerStatus"),
      Interface("UI/Battle/UIFloatPlayerBadge"),
      Interface("UI/Battle/UIFloatPlayerTopPlayerSign"),
      Interface("UI/Battle/UIFloatObjectStatus"),
      Interface("UI/Battle/UIFloatChatBalloon"),
      Interface("UI/Battle/UIFloatTreasureChestTargetSign"),
      Interface("UI/Battle/UIFloatGetBigMoney"),
      Interface("UI/Battle/UIFloatGetMoney"),
      Interface("UI/Battle/UIFloatDamageHeadShot"),
      Interface("UI/Battle/UIFloatDamage"),
      Interface("UI/Battle/UIBattleDamageDirection"),
  };
}

PreloadList BulletGacha() { return {Directory("Fx/fx_bullet_gacha/")}; }

PreloadList GangGacha() { return {Directory("Fx/fx_gang_gacha/")}; }

PreloadList GangForHome(Game::CharacterId id) {
  // An id outside the roster throws here, before a step exists. Inside Fill that makes the whole
  // pack fail, rather than reaching whoever asked for it.
  const Game::CharacterRecord& record = Game::CharacterRoster::At(id);
  return {
      Directory(record.FxRootPath()),
      Directory(record.VoiceHomeRootPath()),
      Prefab(record.HomeActorPrefabPath()),
      Settings(record.HomeSettingsPath()),
  };
}

PreloadList GangForBattle(const Game::Character& gang, bool includeGangSkillCameraPrefab) {
  const Game::CharacterRecord& record = Game::CharacterRoster::At(gang.characterId);
  PreloadList list{
      Directory(record.FxRootPath()),
      Directory(record.SeRootPath()),
      Directory(record.VoiceBattleRootPath()),
      Prefab(record.SpecialSkillEventObjectPath()),
  };
  // A gang's pack is filled once while it is held, so the flag of the call that creates the pack
  // decides whether these two are loaded.
  if (includeGangSkillCameraPrefab) {
    list.push_back(Prefab(record.SpecialSkillEventCutInCameraObjectPath()));
    list.push_back(Prefab(record.SpecialSkillEventCutInUIObjectPath()));
  }
  // A combined character uses the actor prefab of its roster record. Other model types bring their
  // own path in `uniqueModelPath`.
  const bool isCombined = gang.modelType == Game::CharacterModelType::Combined;
  list.push_back(Prefab(isCombined ? record.BattleActorPrefabPath() : gang.uniqueModelPath));
  list.push_back(Settings(record.ActionSettingsPath()));
  return list;
}

// Different enemy types name the same effect directory here, so several packs can hold one group
// at a time. GiveBack relies on the group's reference count to keep the shared members.
PreloadList Enemy(const EnemyAssetPaths& paths, bool isDrone) {
  return {
      Settings(paths.actionSettingsPath),
      Directory(isDrone ? "Fx/fx_drone_00/" : "Fx/fx_elite_00/"),
      Prefab(paths.modelPath),
  };
}

}  // namespace Qel::PreloadLists
