#pragma once

#include <vector>

#include "shell/storage/LocalSaveData.h"

namespace Qel {

// Which news the player has already seen on this device.
struct AnnounceSaveData : LocalSaveData<AnnounceSaveData> {
  static constexpr std::string_view SaveDataKey = "AnnounceSaveData";
  void Fields(FieldVisitor& f) {
    f("DisplayedNewsIds", displayedNewsIds);
    f("LastTimePopupOpened", lastTimePopupOpened);
  }
  bool HasSeen(int32_t newsId) const { return std::ranges::find(displayedNewsIds, newsId) != displayedNewsIds.end(); }

  std::vector<int32_t> displayedNewsIds;
  int64_t lastTimePopupOpened = 0;  // when the news came up by themselves, in Unix seconds
};

}  // namespace Qel
