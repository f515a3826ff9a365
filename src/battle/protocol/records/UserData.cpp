#include "battle/protocol/records/UserData.h"

#include "core/game/Character.h"

namespace Qel::Packet {

CharacterData CharacterData::FromData(const Game::Character& character) {
  return {.modelType = character.modelType,
          .characterId = character.characterId,
          .characterVariant = character.characterVariant,
          .partsIds = character.partsIds,
          .colorIds = character.colorIds,
          .uniqueModelPath = character.uniqueModelPath.empty() ? Text() : character.uniqueModelPath};
}

Game::Character CharacterData::ToData() const {
  return {.modelType = modelType,
          .characterId = characterId,
          .characterVariant = characterVariant,
          .partsIds = partsIds,
          .colorIds = colorIds,
          .uniqueModelPath = uniqueModelPath.value_or("")};
}

}  // namespace Qel::Packet
