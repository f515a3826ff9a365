/*
 * Turns a player's look into asset paths. Model parts get theirs from the gang's name, the
 * variant, the kind, the part and the colour. Pictures start from the path in the gang's roster
 * record, to which the outfit's suffix is added.
 */
#include "core/game/Character.h"

#include <fmt/format.h>

namespace Qel::Game {
namespace {

// The head decides, as it fills the picture. The first outfit's pictures bear the gang's name alone.
std::string OutfitSuffix(const Character& look) {
  if (look.partsIds.empty() || look.colorIds.empty()) return {};
  // The lists are ordered by kind and Head is 0, so the front entries are the head's. Head 2 in
  // colour 1 gives "_002_01"; head 1 in colour 1 gives nothing.
  const int head = look.partsIds.front();
  const int color = look.colorIds.front();
  return head <= 1 && color <= 1 ? std::string() : fmt::format("_{:03}_{:02}", head, color);
}

std::string PictureInOutfit(const Character& look, std::string (CharacterRecord::*pathOf)() const) {
  const CharacterRecord* record = look.Record();
  return record ? (record->*pathOf)() + OutfitSuffix(look) : std::string();
}

}  // namespace

std::string_view CharacterParts::GetPartsKindShortName(Kind kind) {
  // "ac" is the eye's and not the accessory's: the assets are named so.
  constexpr std::array<std::string_view, PartsKindCount> Codes{"hd", "tp", "bm", "wpA", "wpB", "ac", "fc", "ex"};
  // A negative kind becomes a huge index, so the one comparison below catches both ends.
  const auto index = static_cast<size_t>(kind);
  return index < Codes.size() ? Codes[index] : Codes.front();
}

std::string CharacterParts::GetPath(CharacterId characterId, int characterVariant, Kind kind, int partsId,
                                    int colorId) {
  // Electra's head 1 in variant 1 and colour 1 gives
  // "Actors/ch_001_gl/ch_hd/ch_001_gl01_hd001_01".
  return fmt::format("Actors/{0}/ch_{1}/{0}{2:02}_{1}{3:03}_{4:02}", Character::GetCharacterName(characterId),
                     GetPartsKindShortName(kind), characterVariant, partsId, colorId);
}

std::string_view Character::GetCharacterShortName(Id id) {
  const CharacterRecord* record = Master::GetRecordById(id);
  return record ? record->shortName : std::string_view();
}

std::string Character::GetCurrentPartPath(Parts::Kind kind) const {
  const auto index = static_cast<size_t>(kind);
  // A part id of 0, for none, isn't filtered out: it yields a path with "000".
  return Parts::GetPath(characterId, characterVariant, kind, partsIds.at(index), colorIds.at(index));
}

std::string Character::FaceIconImagePath() const { return PictureInOutfit(*this, &CharacterRecord::FaceIconImagePath); }

std::string Character::PortraitImagePath() const { return PictureInOutfit(*this, &CharacterRecord::PortraitImagePath); }

std::string Character::WantedImagePath() const { return PictureInOutfit(*this, &CharacterRecord::WantedImagePath); }

}  // namespace Qel::Game
