/*
 * Asks the server for a transfer code while the screen is being prepared, and shows it with the
 * player's name. The position that the request needs is the screen's input. The copy buttons take
 * their text from the labels, so the labels are the one place where name and code are kept.
 */
#include "home/account/TransferIssueCode.h"

#include "engine/fields/Fields.h"
#include "engine/input/Clipboard.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "online/net/HomeRequest.h"
#include "proto/home.pb.h"

namespace Qel {
namespace {

const Registered<TransferIssueCodeView, TransferIssueCodePresenter> registered;

}  // namespace

void TransferIssueCodeView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("txtPlayerName", txtPlayerName);
  f("txtCode", txtCode);
  f("btnCopyPlayerName", btnCopyPlayerName);
  f("btnCopyCode", btnCopyCode);
  f("btnClose", btnClose);
}

void TransferIssueCodePresenter::Setup() {
  // The label is read at the time of the click, so the handler can be attached before Prepare has
  // filled it.
  view->btnCopyPlayerName->onClick.Add(this, [this] { Clipboard::Set(view->txtPlayerName->GetText()); });
  view->btnCopyCode->onClick.Add(this, [this] { Clipboard::Set(view->txtCode->GetText()); });
  view->btnClose->onClick.Add(this, &TransferIssueCodePresenter::OnPressBackKey);
}

Task<> TransferIssueCodePresenter::Prepare() {
  ::Home::IssueTransferCode::Req request;
  *request.mutable_location() = input.ToProtocol();
  request.set_disablelocationcheck(LocationUtility::IsDisableLocationCheck());
  const auto response =
      co_await HomeRequest::I()->Send<::Home::IssueTransferCode>(HomeRequestOption::Cancellation(), std::move(request));
  // The exception leaves Prepare, which keeps the screen from opening with empty labels.
  if (response.Failed()) throw response.Cause();
  view->txtPlayerName->SetText(response.Body().playername());
  view->txtCode->SetText(response.Body().transfercode());
}

}  // namespace Qel
