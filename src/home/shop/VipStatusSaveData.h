#pragma once

#include "shell/storage/LocalSaveData.h"

namespace Qel {

// Whether the player was told on this device that their membership ends soon, and that it has ended.
struct VipStatusSaveData : LocalSaveData<VipStatusSaveData> {
  static constexpr std::string_view SaveDataKey = "VipStatusSaveData";
  void Fields(FieldVisitor& f) {
    f("IsShowVipExpireDlg", isShowVipExpireDlg);
    f("IsShowVipExpireNoticeDlg", isShowVipExpireNoticeDlg);
  }

  bool isShowVipExpireDlg = false;
  bool isShowVipExpireNoticeDlg = false;
};

}  // namespace Qel
