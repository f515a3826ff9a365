#pragma once

#include <vector>

#include "shell/storage/LocalSaveData.h"

namespace Qel {

// Which news the player has already seen on this device.
struct AnnounceSaveData : LocalSaveData<AnnounceSaveData> {
  static constexpr std::string_view SaveDataKey = "AnnounceSaveData";
  void Fields(FieldVisitor& f) { f("DisplayedNewsIds", displayedNewsIds); }

  std::vector<int32_t> displayedNewsIds;
};

}  // namespace Qel
