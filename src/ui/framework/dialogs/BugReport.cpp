#include "ui/framework/dialogs/BugReport.h"

#include "online/masterdata/texts/SystemTextMaster.h"
#include "online/net/HomeWebSocket.h"
#include "ui/framework/dialogs/DialogHelper.h"

namespace Qel {

Task<bool> SendBugReport(std::string text, UI::Canvas canvas) {
  const bool isOpen = HomeWebSocket::I()->IsOpen();
  if (isOpen) HomeWebSocket::I()->SendBugReport(text);
  co_await DialogHelper::ShowInformationDialog(
      SystemTextMaster::Translated(isOpen ? "報告しました" : "サーバと接続していないため報告できません"), canvas);
  co_return isOpen;
}

}  // namespace Qel
