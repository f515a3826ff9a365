#pragma once

#include <vector>

#include "shell/storage/LocalSaveData.h"

namespace Qel {

// What the bullet menu keeps on this device.
struct BulletMenuSaveData : LocalSaveData<BulletMenuSaveData> {
  static constexpr std::string_view SaveDataKey = "BulletMenuSaveData";

  // Which cards the list shows. None is every card.
  struct Filter {
    void Fields(FieldVisitor& f) {
      f("paramType", paramType);
      f("category", category);
    }
    bool IsSet() const { return paramType != 0 || category != 0; }

    int32_t paramType = 0;  // a Game::Card::ParamType that the card raises
    int32_t category = 0;   // a Game::Card::Category
  };

  void Fields(FieldVisitor& f) {
    f("DisplayedBulletIdList", displayedBulletIdList);
    f("Filtering", filtering);
  }

  std::vector<int32_t> displayedBulletIdList;  // the player has seen these among the own cards
  Filter filtering;
};

}  // namespace Qel
