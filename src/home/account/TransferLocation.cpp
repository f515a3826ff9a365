/*
 * Leads the player through a transfer in two screens, for both the device that gives the account
 * away and the one that receives it. The first screen opens the second, which finds the position
 * and passes it on to the screen that issues or takes the code. The mode is handed along as input,
 * and the results travel back the same way: the first screen closes only when the second reports
 * that the transfer has come to its end.
 */
#include "home/account/TransferLocation.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "home/account/LocationMeasuring.h"
#include "home/account/TransferInputCode.h"
#include "home/account/TransferIssueCode.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/platform/DeviceUtility.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"

namespace Qel {
namespace {

using UIManagerExtension::Show;

const Registered<TransferLocationView, TransferLocationPresenter> registered;
const Registered<TransferPreparationView, TransferPreparationPresenter> registeredPreparation;

}  // namespace

void TransferLocationView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("btnLocation", btnLocation);
  f("btnTransfer", btnTransfer);
  f("btnClose", btnClose);
}

LoadSet TransferLocationPresenter::RequiredMasterData() const {
  return {ParamAllCatalog::I(), ParamClientCatalog::I()};
}

void TransferLocationPresenter::Setup() {
  view->btnTransfer->onClick.Add(this, [this] { WhileBusy(*view, Transfer()); });
  view->btnLocation->onClick.Add(this, [this] { WhileBusy(*view, ShowOnMap()); });
  view->btnClose->onClick.Add(this, &TransferLocationPresenter::OnPressBackKey);
}

Task<> TransferLocationPresenter::Prepare() {
  // Without a location check the position isn't needed, so there is nothing to show on the map.
  view->btnLocation->SetInteractable(!LocationUtility::IsDisableLocationCheck());
  // There is nothing to wait for, so this is no coroutine and hands back an empty task.
  return {};
}

Task<> TransferLocationPresenter::Transfer() {
  const auto end =
      co_await Show<TransferPreparationPresenter>(UI::Canvas::Modal, HomeUI::TRANSFER_PREPARATION, view->owner, input);
  // The end of the transfer closes this screen in both modes, but only the receiving device has a
  // new account to log in with. After IssueCode the result is therefore false. If the transfer was
  // broken off, the screen stays open for another try.
  if (end.result) CloseWith(input == TransferMode::InputCode);
}

Task<> TransferLocationPresenter::ShowOnMap() {
  const auto place = co_await TransferLocationMeasuringPresenter::FindPlace(view->owner);
  // Without a place, or once the map is open, nothing is left to do. Only a map that fails to open
  // is reported.
  if (!place || DeviceUtility::OpenMapApplication(place->latitude, place->longitude)) co_return;
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::OPEN_MAP_APP_ERROR), UI::Canvas::Modal);
}

void TransferPreparationView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("groupIssue", groupIssue);
  f("groupInput", groupInput);
  f("btnIssue", btnIssue);
  f("btnInput", btnInput);
  f("btnClose", btnClose);
}

void TransferPreparationPresenter::Setup() {
  // Both buttons do the same. Prepare shows just the one that suits the mode, and GoOn chooses the
  // way by `input`.
  view->btnIssue->onClick.Add(this, [this] { WhileBusy(*view, GoOn()); });
  view->btnInput->onClick.Add(this, [this] { WhileBusy(*view, GoOn()); });
  view->btnClose->onClick.Add(this, &TransferPreparationPresenter::OnPressBackKey);
}

Task<> TransferPreparationPresenter::Prepare() {
  const bool issues = input == TransferMode::IssueCode;
  view->groupIssue->SetActive(issues);
  view->btnIssue->object->SetActive(issues);
  view->groupInput->SetActive(!issues);
  view->btnInput->object->SetActive(!issues);
  return {};
}

Task<> TransferPreparationPresenter::GoOn() {
  // This screen must be gone before the next ones open in its place. The presenter lives on
  // meanwhile, and its result is still to be set.
  co_await FinishClosing();
  const auto place = co_await TransferLocationMeasuringPresenter::FindPlace(view->owner);
  if (!place) {
    // No position was found, so the player is back at the explanation and can try again or close
    // it.
    co_await view->Open();
  } else if (input == TransferMode::IssueCode) {
    co_await Show<TransferIssueCodePresenter>(UI::Canvas::Modal, HomeUI::TRANSFER_ISSUE_CODE, view->owner, *place);
    // The view is already closed, so the result is set directly and not through CloseWith. Issuing
    // counts as finished once the code's screen has been closed.
    SetResult(true);
  } else {
    const auto transferred =
        co_await Show<TransferInputCodePresenter>(UI::Canvas::Modal, HomeUI::TRANSFER_INPUT_CODE, view->owner, *place);
    // False if the player left without an account. This screen isn't opened again then, and the
    // first one is still there.
    SetResult(transferred.result);
  }
}

}  // namespace Qel
