#pragma once

#include <array>
#include <deque>
#include <map>
#include <span>
#include <vector>

#include "core/game/Character.h"
#include "engine/object/Service.h"
#include "proto/tables/Forward.h"

namespace Qel {

// The costume parts by gang and kind, as a model is assembled from them. The GangPartsDataCatalog builds it anew with
// its rows; as with those, what was handed out before stays valid.
class CharacterMaster final : public Service<CharacterMaster> {
 public:
  // What one gang can wear of one kind, in the order of the rows. Each look-up returns null when nothing fits.
  struct Part {
    struct Data {
      int variationId = 0;
      int colorId = 0;
      std::vector<Game::PartsKind> disableParts;  // the kinds that it hides
    };

    const Data* GetData(int variationId, int colorId) const;
    const Data* GetDataByIndexOrFirst(int index) const;
    const Data* RandomData() const;

    std::vector<Data> datas;
  };

  struct Character {
    // Throws std::out_of_range for a value that is no kind.
    const Part& GetPart(Game::PartsKind kind) const { return parts.at(static_cast<size_t>(kind)); }

    std::array<Part, Game::PartsKindCount> parts;
  };

  // Throws std::out_of_range for a row of no kind, and then stays as it was.
  void SetupPartsData(std::span<const ::GangPartsData::Item* const> rows);
  // Null for a gang without parts.
  const Character* GetCharacter(Game::CharacterId id) const;

  // A bot's look: one of the gangs that bots may get, in random parts. In the default ones while there are no rows.
  Game::Character CreateRandomCharacter() const;

 private:
  std::deque<std::map<Game::CharacterId, Character>> versions{1};
};

}  // namespace Qel
