#pragma once

#include "shell/storage/LocalSaveData.h"

namespace Qel {

// The bullet that the tutorial's draw gave, for the lessons that point at it. 0 if there was no draw.
struct TutorialBulletGachaSaveData : LocalSaveData<TutorialBulletGachaSaveData> {
  static constexpr std::string_view SaveDataKey = "TutorialBulletGachaSaveData";
  void Fields(FieldVisitor& f) { f("gachaResult", gachaResult); }

  int32_t gachaResult = 0;
};

// The gang that the tutorial's draw gave. 0 if there was no draw.
struct TutorialGangGachaSaveData : LocalSaveData<TutorialGangGachaSaveData> {
  static constexpr std::string_view SaveDataKey = "TutorialGangGachaSaveData";
  void Fields(FieldVisitor& f) { f("gachaResult", gachaResult); }

  int32_t gachaResult = 0;
};

}  // namespace Qel
