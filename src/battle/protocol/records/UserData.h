#pragma once

#include "battle/protocol/fields/Fields.h"
#include "core/game/CharacterId.h"

namespace Qel::Game {
struct Character;
}

namespace Qel::Packet {

// A participant's look.
struct CharacterData {
  Game::CharacterModelType modelType{};
  Game::CharacterId characterId{};
  int32_t characterVariant = 0;
  List<int32_t> partsIds;  // by part kind: the variation worn, not the id of its row
  List<int32_t> colorIds;  // by part kind
  Text uniqueModelPath;    // for a model that is not combined from parts

  static CharacterData FromData(const Game::Character& character);
  // None of the defaults of a new character survive.
  Game::Character ToData() const;
  bool operator==(const CharacterData&) const = default;
};

// The loaded cards: three lists by card slot, in which a missing entry counts as 0.
struct RevolverData {
  List<int32_t> ids;
  List<int32_t> levels;
  List<int32_t> limitBreakCounts;

  bool operator==(const RevolverData&) const = default;
};

// The team that a user formed in the lobby.
struct TeamInfo {
  int64_t teamId = 0;  // 0 for none

  bool operator==(const TeamInfo&) const = default;
};

// Who a participant is and what they bring.
struct UserData {
  int64_t userId = 0;
  Text name;
  int32_t iconId = 0;
  Shared<CharacterData> characterData;
  Shared<RevolverData> revolverData;
  int32_t battleRankId = 0;
  int32_t battlePoint = 0;
  int32_t bestRankId = 0;
  Maybe<TeamInfo> teamInfo;

  bool operator==(const UserData&) const = default;
};

}  // namespace Qel::Packet
