#pragma once

#include <string>
#include <vector>

#include "engine/task/Task.h"
#include "proto/Forward.h"
#include "ui/framework/dialogs/SimpleDialogResult.h"
#include "ui/framework/manager/UI.h"

namespace Qel {

class TextOnlyDialogPresenter;

// Asks the player something, or tells something, in one line:
//   if (co_await DialogHelper::ShowConfirmDialog("売りますか？", "売る", "やめる", UI::Canvas::Modal)) ...
// Every call has a dialog of its own, which goes when it has closed or its caller is cancelled. An answer is true only
// if the dialog was closed with OK; an empty caption hides its button. Use the System canvas to show above the cover.
namespace DialogHelper {

// While it is on, the simple dialogs look like a part of the game's phone.
bool SmartphoneMode();
void SetSmartphoneMode(bool on);

Task<bool> ShowInformationDialog(std::string message, std::string okText, UI::Canvas canvas);
Task<bool> ShowInformationDialog(std::string message, UI::Canvas canvas);
Task<bool> ShowConfirmDialog(std::string message, std::string okText, std::string cancelText, UI::Canvas canvas);
// A dialog with a third button in the corner. That button, the back key and a failure all return Close.
Task<SimpleDialogResult> ShowDialogExt1(std::string message, std::string okText, std::string cancelText,
                                        UI::Canvas canvas);
Task<bool> ShowErrorDialog(std::string subject, std::string content, UI::Canvas canvas);
Task<bool> ShowGetRewardDialog(std::string message, std::vector<::common::Reward> rewardList, UI::Canvas canvas);
// OK opens HomeUI::SHOP, an awaited screen without a result, and the answer comes when that has closed. If there
// is no such screen, the player is told.
Task<bool> ShowShortOfMoneyDialog(std::string message, UI::Canvas canvas);
// Returns the dialog when it is open; its CloseView ends it. Empty if it has failed to open.
Task<Ref<TextOnlyDialogPresenter>> ShowTextOnlyDialog(std::string message, UI::Canvas canvas, bool isSharedInstance);

}  // namespace DialogHelper

}  // namespace Qel
