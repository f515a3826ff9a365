#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "core/game/CharacterRecord.h"

namespace Qel::Game {

// The pieces that a gang's model is assembled from: Character::Parts.
struct CharacterParts {
  using Kind = PartsKind;

  // Returns the head's name for an invalid kind.
  static std::string_view GetPartsKindShortName(Kind kind);
  // Of one part's template. Throws std::out_of_range for an id outside the roster.
  static std::string GetPath(CharacterId characterId, int characterVariant, Kind kind, int partsId, int colorId);
};

// One player's gang and look. It travels from the home into the battle, and on to the actor.
struct Character {
  using Id = CharacterId;
  using Master = CharacterRoster;
  using ModelType = CharacterModelType;
  using Parts = CharacterParts;
  using Team = CharacterTeam;

  // The gangs that a bot may get.
  static constexpr std::array AvailableRandomCharacterIdTable{Id::Electra, Id::Diesel, Id::Anti, Id::Judgement};

  // "gl"; empty for an id outside the roster.
  static std::string_view GetCharacterShortName(Id id);
  // Returns a name such as "ch_001_gl". Throws std::out_of_range for an id outside the roster.
  static std::string GetCharacterName(Id id) { return Master::At(id).CharacterName(); }

  // Null for a gang outside the roster.
  const CharacterRecord* Record() const { return Master::GetRecordById(characterId); }
  // Throws std::out_of_range for a kind beyond the two lists.
  std::string GetCurrentPartPath(Parts::Kind kind) const;
  // The gang's pictures in the outfit that it wears. Empty for a gang outside the roster.
  std::string FaceIconImagePath() const;
  std::string PortraitImagePath() const;
  std::string WantedImagePath() const;

  void Fields(auto& f) {
    f("modelType", modelType);
    f("characterId", characterId);
    f("characterVariant", characterVariant);
    f("partsIds", partsIds);
    f("colorIds", colorIds);
    f("uniqueModelPath", uniqueModelPath);
  }
  bool operator==(const Character&) const = default;

  ModelType modelType = ModelType::Combined;
  Id characterId = Id::Electra;
  int32_t characterVariant = 1;
  std::vector<int32_t> partsIds{1, 1, 1, 1, 1, 1, 1, 0};  // by kind; 0 for none
  std::vector<int32_t> colorIds{1, 1, 1, 1, 1, 1, 1, 1};
  std::string uniqueModelPath;  // unless the model is Combined
};

}  // namespace Qel::Game
