#pragma once

#include "shell/storage/LocalSaveData.h"

namespace Qel {

// What the player was told about the end of the present membership. Buying a membership sets both back.
struct VipStatusSaveData : LocalSaveData<VipStatusSaveData> {
  static constexpr std::string_view SaveDataKey = "VipStatusSaveData";
  void Fields(FieldVisitor& f) {
    f("IsShowVipExpireDlg", isShowVipExpireDlg);
    f("IsShowVipExpireNoticeDlg", isShowVipExpireNoticeDlg);
  }

  bool isShowVipExpireDlg = false;        // that it has ended
  bool isShowVipExpireNoticeDlg = false;  // that it ends soon
};

}  // namespace Qel
