#pragma once

#include <span>
#include <string>
#include <string_view>

#include "core/game/CharacterId.h"

namespace Qel::Game {

// One gang of the roster, and where its assets lie. The paths have no extension; those of folders end in '/'.
struct CharacterRecord {
  // "ch_001_gl"
  std::string CharacterName() const;

  std::string BattleActorPrefabPath() const;
  std::string HomeActorPrefabPath() const;
  std::string ActionSettingsPath() const;
  std::string VoiceSettingsPath() const;
  std::string HomeSettingsPath() const;
  std::string UIEventSettingsPath() const;

  std::string FxRootPath() const;
  std::string SeRootPath() const;
  std::string VoiceBattleRootPath() const;
  std::string VoiceHomeRootPath() const;

  std::string SpecialSkillEventObjectPath() const;
  std::string SpecialSkillEventCutInCameraObjectPath() const;
  std::string SpecialSkillEventCutInUIObjectPath() const;
  std::string BattleResultMVPEventObjectPath() const;
  std::string GangGachaResultObjectPath() const;
  std::string BulletGachaEventObjectPath() const;
  std::string BulletGachaEventCutInCameraObjectPath() const;
  static std::string BulletGachaEventCutInUIObjectPath();

  std::string FaceIconImagePath() const;
  std::string MapIconPath() const { return FaceIconImagePath(); }
  std::string PortraitImagePath() const;
  std::string GangActionIconImagePath() const;
  std::string WantedImagePath() const;

  CharacterId characterId;
  std::string_view shortName;  // "gl"
  std::string_view name;       // what the player reads
  CharacterTeam characterTeam;
  bool hasWeaponParts = true;
};

// All gangs: Character::Master.
struct CharacterRoster {
  using Record = CharacterRecord;

  // In the order in which they are shown, which is not that of their ids.
  static std::span<const Record> Records();
  // Null for an id outside the roster.
  static const Record* GetRecordById(CharacterId id);
  // Throws std::out_of_range for an id outside the roster.
  static const Record& At(CharacterId id);
};

}  // namespace Qel::Game
