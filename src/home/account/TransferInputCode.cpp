/*
 * Sends the typed name and code to the server together with the position that the screen was given
 * as its input, and stores the account that comes back. The screen closes with true only after the
 * account is stored, and with false if the player goes back. If the request fails, it stays open
 * with what was typed.
 */
#include "home/account/TransferInputCode.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "home/account/StoreAccount.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/net/ProtocolEx.h"
#include "online/platform/DeviceUtility.h"
#include "proto/home.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"

namespace Qel {
namespace {

const Registered<TransferInputCodeView, TransferInputCodePresenter> registered;

}  // namespace

void TransferInputCodeView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("iptPlayerName", iptPlayerName);
  f("iptCode", iptCode);
  f("btnTransfer", btnTransfer);
  f("btnBack", btnBack);
}

void TransferInputCodePresenter::Setup() {
  // WhileBusy gets the running task along with the view, as the transfer goes on long after the
  // click has returned.
  view->btnTransfer->onClick.Add(this, [this] { WhileBusy(*view, Transfer()); });
  view->btnBack->onClick.Add(this, [this] { CloseWith(false); });
}

Task<> TransferInputCodePresenter::Transfer() {
  // The code works only once, and it removes the account from the old device.
  const bool hasRoom = co_await CheckRoomForAccount();
  // Nothing has been sent yet, so the code can still be used later.
  if (!hasRoom) co_return;

  ::Home::TransferAccount::Req request;
  request.set_playername(view->iptPlayerName->GetText());
  request.set_transfercode(view->iptCode->GetText());
  *request.mutable_location() = input.ToProtocol();
  request.set_disablelocationcheck(LocationUtility::IsDisableLocationCheck());
  *request.mutable_deviceinfo() = DeviceUtility::GetDeviceInfo();
  request.set_deviceid(DeviceUtility::GetDeviceId());
  request.set_apptype(ProtocolEx::GetAppType());
  const auto response =
      co_await HomeRequest::I()->Send<::Home::TransferAccount>(HomeRequestOption::Cancellation(), std::move(request));

  if (response.Succeeded()) {
    // Storing comes before closing, because the result true tells the opener to log in with the
    // stored account.
    co_await StoreAccount(response.Body().usercode(), response.Body().userid());
    CloseWith(true);
  } else if (response.Result() == ::enm::ERROR_TRANSFER_NOT_FOUND) {
    // The server knows no such pair of name and code. The player can correct the fields and press
    // the button again.
    co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::TRANSFER_ERROR_NOT_FOUND), UI::Canvas::Modal);
  }
}

}  // namespace Qel
