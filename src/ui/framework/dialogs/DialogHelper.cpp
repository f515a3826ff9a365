/*
 * Builds dialogs from plain arguments and turns their results into answers. The simple dialogs
 * pass through Ask, and those with a yes-or-no answer also through AskForOk. The shop and the
 * text-only dialog are managed here directly: each is obtained from the UI manager, guarded by a
 * Finally that releases it, and then run. ShowShortOfMoneyDialog chains a confirmation with a
 * visit to the shop.
 */
#include "ui/framework/dialogs/DialogHelper.h"

#include "engine/base/Log.h"
#include "engine/object/Service.h"
#include "online/masterdata/texts/SystemTextMaster.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/common.pb.h"
#include "ui/framework/dialogs/SimpleDialog.h"
#include "ui/framework/dialogs/TextOnlyDialog.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel::DialogHelper {
namespace {

constexpr int ErrorPicture = 3;

struct DialogStyle : Service<DialogStyle> {
  bool isSmartphone = false;
};

// A dialog must have its button even before the texts are loaded.
std::string CloseCaption() {
  const std::string& caption = TextOf(TextUICommon::TX_HOME_COMMON_CLOSE);
  return caption.empty() ? std::string(SystemTextMaster::GetText(SystemTextId::Close)) : caption;
}

Task<SimpleDialogResult> Ask(SimpleDialogContent content, UI::Canvas canvas) {
  // The mode is read once per call, so switching it changes the next dialog and not one that is
  // already open.
  const HomeUI id = SmartphoneMode() ? HomeUI::SIMPLE_DIALOG_SMART_PHONE : HomeUI::SIMPLE_DIALOG;
  const auto answer = co_await UIManagerExtension::Show<SimpleDialogPresenter>(canvas, id, nullptr, std::move(content));
  // A dialog that failed looks like one closed without a choice, so AskForOk makes it false and
  // callers need no error path.
  co_return answer.succeeded ? answer.result : SimpleDialogResult::Close;
}

Task<bool> AskForOk(SimpleDialogContent content, UI::Canvas canvas) {
  const SimpleDialogResult result = co_await Ask(std::move(content), canvas);
  co_return result == SimpleDialogResult::OK;
}

// Uses a private instance, because money may also run short inside the shop.
Task<> VisitShop(UI::Canvas canvasOfMessage) {
  const auto adding =
      co_await Try(UIManagerExtension::Add<AnsweringPresenter<Unit>>(UI::Canvas::Modal, HomeUI::SHOP, {}));
  // The failure is logged and told to the player instead of being passed on, so the caller carries
  // on as after a normal visit.
  if (!adding) {
    Log::Warning("the shop: {}", Log::Describe(adding.failure));
    co_await ShowInformationDialog(SystemTextMaster::Translated("ショップを開けませんでした。"), canvasOfMessage);
    co_return;
  }
  const Ref<AnsweringPresenter<Unit>> shop = *adding.value;
  // Runs on every way out, also when the waiting caller is cancelled. On the normal way it comes
  // after FinishClosing, so the shop isn't released in the middle of its closing animation.
  const Finally release([shop] { UIManagerExtension::Release(shop); });
  co_await shop->Run();
  // Tested again because the shop may have gone while Run was waiting.
  if (shop) co_await shop->FinishClosing();
}

// A shared dialog is released when it has finished closing, so it can't be reused until then.
Task<> LetSharedTextOnlyDialogClose() {
  const auto dialog = UIManagerExtension::Find<TextOnlyDialogPresenter>(HomeUI::TEXT_ONLY_DIALOG, nullptr);
  // Only a dialog that is just closing is waited for. One that is open or opening is left as it is
  // and can be shared at once.
  if (dialog && dialog->View()->State() == BaseView::ViewState::CLOSE) co_await dialog->View()->WaitUntilStill();
}

}  // namespace

bool SmartphoneMode() { return DialogStyle::I()->isSmartphone; }

void SetSmartphoneMode(bool on) { DialogStyle::I()->isSmartphone = on; }

Task<bool> ShowInformationDialog(std::string message, std::string okText, UI::Canvas canvas) {
  return AskForOk({.message = std::move(message), .buttonOkText = std::move(okText)}, canvas);
}

Task<bool> ShowInformationDialog(std::string message, UI::Canvas canvas) {
  return ShowInformationDialog(std::move(message), CloseCaption(), canvas);
}

Task<bool> ShowConfirmDialog(std::string message, std::string okText, std::string cancelText, UI::Canvas canvas) {
  return AskForOk({.message = message, .buttonOkText = okText, .buttonCancelText = cancelText}, canvas);
}

Task<SimpleDialogResult> ShowDialogExt1(std::string message, std::string okText, std::string cancelText,
                                        UI::Canvas canvas) {
  return Ask({.message = message, .buttonOkText = okText, .buttonCancelText = cancelText, .enableCloseButton = true},
             canvas);
}

Task<bool> ShowErrorDialog(std::string subject, std::string content, UI::Canvas canvas) {
  return AskForOk({.message = std::move(subject),
                   .buttonOkText = CloseCaption(),
                   .topImageId = ErrorPicture,
                   .isErrorMode = true,
                   .content = std::move(content)},
                  canvas);
}

Task<bool> ShowGetRewardDialog(std::string message, std::vector<::common::Reward> rewardList, UI::Canvas canvas) {
  return AskForOk({.message = message, .buttonOkText = CloseCaption(), .rewardList = std::move(rewardList)}, canvas);
}

Task<bool> ShowShortOfMoneyDialog(std::string message, UI::Canvas canvas) {
  const bool goesShopping = co_await ShowConfirmDialog(
      std::move(message), TextOf(TextUICommon::TX_HOME_COMMON_GO_TO_SHOP), CloseCaption(), canvas);
  if (goesShopping) co_await VisitShop(canvas);
  // Tells what the player chose, not what came of it: it is true even if the shop could not be
  // opened, and says nothing about a purchase.
  co_return goesShopping;
}

Task<Ref<TextOnlyDialogPresenter>> ShowTextOnlyDialog(std::string message, UI::Canvas canvas, bool isSharedInstance) {
  using Dialog = TextOnlyDialogPresenter;
  if (isSharedInstance) co_await LetSharedTextOnlyDialogClose();
  // Register gives callers the shared dialog, while Add makes one for this call alone.
  const auto get = isSharedInstance ? &UIManagerExtension::Register<Dialog> : &UIManagerExtension::Add<Dialog>;
  const Ref<Dialog> dialog = co_await get(canvas, HomeUI::TEXT_ONLY_DIALOG, nullptr);
  const auto release = [dialog] { UIManagerExtension::Release(dialog); };
  // Declared before the guard, which reads it by reference when this coroutine ends. Until it is
  // true, a failure or a cancelled caller releases the dialog here; afterwards only OnClosed does.
  bool isHandedOver = false;
  const Finally releaseUnlessHandedOver([&] {
    if (!isHandedOver) release();
  });
  co_await dialog->SetParameter({std::move(message)}).SetHandler({.OnClosed = release}).Run();
  if (dialog) co_await dialog->View()->WaitUntilStill();  // a shared one may be opening for another caller
  // The dialog may have been closed or destroyed during the wait. Then the guard releases it and
  // the caller gets an empty Ref instead of a dialog that is on its way out.
  isHandedOver = dialog && dialog->View()->IsVisible();
  co_return isHandedOver ? dialog : nullptr;
}

}  // namespace Qel::DialogHelper
