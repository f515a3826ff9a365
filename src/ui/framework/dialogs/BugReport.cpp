/*
 * Waits for the result of sending, then for the player to close the dialog that words it, so the
 * caller resumes only after both.
 */
#include "ui/framework/dialogs/BugReport.h"

#include "online/masterdata/texts/SystemTextMaster.h"
#include "online/net/HomeWebSocket.h"
#include "ui/framework/dialogs/DialogHelper.h"

namespace Qel {

Task<bool> SendBugReport(std::string text, UI::Canvas canvas) {
  const bool isSent = co_await HomeWebSocket::I()->SendBugReport(std::move(text));
  co_await DialogHelper::ShowInformationDialog(
      SystemTextMaster::Translated(isSent ? "報告しました" : "サーバと接続していないため報告できません"), canvas);
  co_return isSent;
}

}  // namespace Qel
