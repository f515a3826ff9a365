/*
 * Runs the sign-up form from the choice of icons to the stored account. Prepare offers the free
 * icons, and the button starts Register, which checks the name, asks the server, stores the
 * account and closes the screen. Only then is accountStored set, which releases whoever awaits
 * WaitForRegistered. A refused name or a failed request leaves the form open for another try.
 */
#include "app/introduction/AccountCreate.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/graphics/Text.h"
#include "home/account/ProfileForm.h"
#include "home/account/StoreAccount.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/platform/DeviceUtility.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/tables/ProfileIcon.pb.h"
#include "ui/framework/screens/WhileBusy.h"

namespace Qel {
namespace {

const Registered<AccountCreateView, AccountCreatePresenter> registered;

constexpr int FreeIconType = 0;  // the others are rewards

}  // namespace

void AccountCreateView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("form", form);
  f("btnRegister", btnRegister);
}

void AccountCreatePresenter::Setup() {
  // WaitForRegistered reads this with value(), which throws while it is empty, so it must not be
  // called before Setup.
  accountStored.emplace(this);
  view->btnRegister->onClick.Add(this, [this] { WhileBusy(*view, Register()); });
}

LoadSet AccountCreatePresenter::RequiredMasterData() const { return {ProfileIconCatalog::I(), NgWordCatalog::I()}; }

Task<> AccountCreatePresenter::Prepare() {
  std::vector<int32_t> ids;
  for (const auto* icon : ProfileIconCatalog::I()->SortedList()) {
    if (icon->type() == FreeIconType && !icon->wanted()) ids.push_back(icon->id());
  }
  // The second argument is the first free icon's id, or 0 if there is none, as ids[0] must not be
  // read from an empty list.
  return view->form->ShowIcons(ids, ids.empty() ? 0 : ids[0]);
}

void AccountCreatePresenter::OnPressBackKey() {
  ToastUtility::ShowToastMessage(TextOf(TextUICommon::BACK_KEY_IS_INVALID));
}

Task<> AccountCreatePresenter::Register() {
  const std::string complaint = view->form->CheckName();
  // Set for a good name too: the empty text clears an earlier complaint.
  view->form->txtComplaint->SetText(complaint);
  if (!complaint.empty()) co_return;
  const Ref<UserManager> user = UserManager::I();
  ::Home::Register::Req request;
  request.set_name(view->form->iptName->GetText());
  request.set_iconid(view->form->chosenIconId);
  *request.mutable_deviceinfo() = DeviceUtility::GetDeviceInfo();
  request.set_deviceid(DeviceUtility::GetDeviceId());
  request.set_cancelusercode(user->UserCode());
  request.set_debug(user->startedByDebugBoot);
  if (!user->isRecoveringAccount) request.set_debugusercode(user->UserCode());
  const auto response =
      co_await HomeRequest::I()->Send<::Home::Register>(HomeRequestOption::Cancellation(), std::move(request));
  if (response.Failed()) co_return;

  // The recovery flag falls only after the new code is on the device. If storing fails, the flag
  // stays and the screen is not closed.
  co_await StoreAccount(response.Body().usercode(), response.Body().userid());
  user->isRecoveringAccount = false;
  co_await FinishClosing();
  accountStored->Set();
}

}  // namespace Qel
