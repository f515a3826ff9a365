/*
 * Groups the rows of the parts table by character and kind of part, and draws random looks from
 * them. SetupPartsData builds a complete new version and appends it; GetCharacter reads the latest
 * one, and CreateRandomCharacter picks among what that character offers.
 */
#include "online/masterdata/CharacterMaster.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <sstream>

#include "engine/base/Random.h"
#include "proto/tables/GangPartsData.pb.h"

namespace Qel {
namespace {

std::optional<Game::PartsKind> KindNamed(std::string_view word) {
  int number = 0;
  const auto [end, error] = std::from_chars(word.begin(), word.end(), number);
  // Counts as a number only if all of the word was read: "2" does, while "2x" is looked up as a
  // name.
  const auto kind = error == std::errc() && end == word.end() ? static_cast<Game::PartsKind>(number)
                                                              : EnumNamed<Game::PartsKind>(word);
  // The cast to an unsigned type turns a negative number into a huge one, so a single comparison
  // checks both ends of the range.
  return kind && static_cast<size_t>(*kind) < Game::PartsKindCount ? kind : std::nullopt;
}

// Reads "Bottom, Face" or "2,6". Unknown names are skipped.
std::vector<Game::PartsKind> ReadKinds(const std::string& list) {
  std::vector<Game::PartsKind> kinds;
  std::istringstream pieces(list);
  for (std::string piece; std::getline(pieces >> std::ws, piece, ',');) {
    // Spaces before a piece are skipped by std::ws, those after it are cut here: "Bottom , Face"
    // gives "Bottom" and "Face". For a piece of blanks only, npos + 1 is 0 and all of it goes.
    piece.erase(piece.find_last_not_of(" \t") + 1);
    if (const auto kind = KindNamed(piece)) kinds.push_back(*kind);
  }
  return kinds;
}

}  // namespace

auto CharacterMaster::Part::GetData(int variationId, int colorId) const -> const Data* {
  const auto found = std::ranges::find_if(
      datas, [=](const Data& data) { return data.variationId == variationId && data.colorId == colorId; });
  return found == datas.end() ? nullptr : &*found;
}

auto CharacterMaster::Part::GetDataByIndexOrFirst(int index) const -> const Data* {
  if (datas.empty()) return nullptr;
  // An index outside the list falls back to the first entry: with 3 entries, both -1 and 3 give
  // entry 0.
  return &datas[index >= 0 && index < std::ssize(datas) ? index : 0];
}

auto CharacterMaster::Part::RandomData() const -> const Data* {
  return GetDataByIndexOrFirst(Random::Shared().Range(0, static_cast<int>(datas.size())));
}

void CharacterMaster::SetupPartsData(std::span<const ::GangPartsData::Item* const> rows) {
  std::map<Game::CharacterId, Character> characters;
  for (const ::GangPartsData::Item* row : rows) {
    // The character is created at its first row. A type beyond the known parts makes at() throw,
    // and since the version is appended only at the end, the former one then stays current.
    Part& part = characters[static_cast<Game::CharacterId>(row->gangid())].parts.at(row->type());
    Part::Data& data = part.datas.emplace_back(Part::Data{row->variation(), row->color()});
    if (!row->disableparts().empty()) data.disableParts = ReadKinds(row->disableparts());
  }
  versions.push_back(std::move(characters));
}

auto CharacterMaster::GetCharacter(Game::CharacterId id) const -> const Character* {
  // Needs at least one SetupPartsData before it, as back() on an empty container is undefined.
  const auto found = versions.back().find(id);
  return found == versions.back().end() ? nullptr : &found->second;
}

Game::Character CharacterMaster::CreateRandomCharacter() const {
  const auto& gangs = Game::Character::AvailableRandomCharacterIdTable;
  Game::Character look{.characterId = gangs[Random::Shared().Range(0, static_cast<int>(gangs.size()))]};
  const Character* offered = GetCharacter(look.characterId);
  for (size_t kind = 0; offered && kind < offered->parts.size(); ++kind) {
    // Variation and colour are taken from the same entry, so the pair is one that exists. Drawn
    // separately, they could form a combination that the table lacks.
    const Part::Data* data = offered->parts[kind].RandomData();
    look.partsIds[kind] = data ? data->variationId : 0;
    look.colorIds[kind] = data ? data->colorId : 0;
  }
  return look;
}

}  // namespace Qel
