/*
 * Lets the player change the name and the icon, and sends both in one request. Prepare fetches the
 * profile and remembers the old name, the old icon and the time of the last name change.
 * ProcessChangeProfile compares the form with these, checks a new name and gets its bill from
 * AskForName. ChangeProfile then sends the request and copies an accepted change into the local
 * user and the team. OK closes the screen if nothing differs or the server has accepted; otherwise
 * it stays open with what was entered.
 */
#include "home/account/ProfileEdit.h"

#include "core/OpenViewCancelledException.h"
#include "engine/fields/Fields.h"
#include "engine/text/RichText.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "home/account/ProfileForm.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/net/ServerDateTime.h"
#include "online/team/TeamManager.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/ProfileIcon.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"

namespace Qel {
namespace {

const Registered<ProfileEditView, ProfileEditPresenter> registered;

// Icons of this type are offered only if the profile lists their id; other types need no such
// entry.
constexpr int RewardIconType = 1;

// Returns the bill of a new name, an empty one if it is free, or nothing if the player doesn't want it or can't pay.
Task<std::optional<::common::Bill>> AskForName(std::string name, int64_t lastChange) {
  const ::ParamAll::Item& tuning = ParamAllCatalog::I()->GetByKey("ACCOUNT_PROFILE_01");
  const int64_t days = int64_t(tuning.param01());
  // The time in seconds that must pass between two free changes: 30 days give 2592000.
  const int64_t period = days * SecondsOfADay;
  const int price = int(tuning.param02());
  const int64_t now = ServerDateTime::I()->NowUnixTime();
  // The date in this question is when the next free change would be due if the name were changed
  // now. It is asked for a free change as well as for a paid one.
  const bool isWanted = co_await DialogHelper::ShowConfirmDialog(
      TextOf(TextUICommon::ACCOUNT_NAME_CHANGE_CONFIRM, RichText::Escape(name), days,
             ServerDateTime::FromUnixTimeToDateString(now + period), price),
      TextOf(TextUICommon::ACCOUNT_NAME_CHANGE_CONFIRM_OK), TextOf(TextUICommon::ACCOUNT_NAME_CHANGE_CONFIRM_CANCEL),
      UI::Canvas::Modal);
  if (!isWanted) co_return std::nullopt;
  const int64_t age = now - lastChange;  // negative if the clock was ahead at that time
  // With a period of 30 days, a change made exactly 30 days ago is free again, while one made 29
  // days ago leads to the question of payment. A last change that seems to lie in the future is
  // treated as free, so a clock that was ahead doesn't cost the player anything.
  if (age < 0 || age >= period) co_return ::common::Bill();

  const bool pays = co_await DialogHelper::ShowConfirmDialog(
      TextOf(TextUICommon::ACCOUNT_NAME_CHANGE_BY_PAYMENTATION_CONFIRM,
             ServerDateTime::FromUnixTimeToString(lastChange),
             ServerDateTime::FromUnixTimeToString(lastChange + period)),
      TextOf(TextUICommon::ACCOUNT_NAME_CHANGE_BY_PAYMENTATION_CONFIRM_OK),
      TextOf(TextUICommon::ACCOUNT_NAME_CHANGE_BY_PAYMENTATION_CONFIRM_CANCEL), UI::Canvas::Modal);
  if (!pays) co_return std::nullopt;
  // Looked at only after the player has agreed to pay. A balance equal to the price is enough.
  if (UserData::I()->BalanceFor(PaymentType::CreditCharged) >= price)
    co_return UserData::I()->CreateBillData(PaymentType::CreditCharged, price, 0);
  co_await DialogHelper::ShowShortOfMoneyDialog(
      TextOf(TextUICommon::ACCOUNT_NAME_CHANGE_BY_PAYMENTATION_ERROR_LACK_OF_GC), UI::Canvas::Modal);
  co_return std::nullopt;
}

// Returns whether the server has taken the change. Whoever shows the player then shows it too.
Task<bool> ChangeProfile(::Home::ChangeProfile::Req request) {
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::ChangeProfile>(HomeRequestOption::Cancellation(), request);
  // The local user and the team are left as they are unless the server has taken the change, so
  // they can't show a name or an icon that it refused.
  if (answer.Failed()) co_return false;
  ::common::User& user = UserManager::I()->User();
  const Ref<TeamManager> team = TeamManager::I();
  if (request.has_changename()) {
    user.mutable_profile()->set_name(request.changename().name());
    // A free change carries no bill. Protobuf then returns an empty default here, not null.
    UserData::I()->ConsumeAssets(user, request.changename().bill());
    if (team->IsTeaming()) team->ChangePlayerName(request.changename().name());
  }
  // Id 0 means that no icon was chosen, and the present one is kept.
  if (request.iconid() != 0) {
    user.mutable_profile()->set_icon(request.iconid());
    if (team->IsTeaming()) team->ChangeProfileIcon(request.iconid());
  }
  // Comes after both parts are written, so that the new name and the new icon are published
  // together.
  UserManager::I()->PublishUser();
  co_return true;
}

}  // namespace

void ProfileEditView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("form", form);
  f("OKButton", OKButton);
  f("CancelButton", CancelButton);
}

LoadSet ProfileEditPresenter::RequiredMasterData() const {
  return {ProfileIconCatalog::I(), NgWordCatalog::I(), ParamAllCatalog::I()};
}

void ProfileEditPresenter::Setup() {
  // An empty name can't be submitted. Prepare applies the same rule to the name that the form
  // starts with.
  view->form->iptName->onValueChanged.Add(
      this, [this](const std::string& name) { view->OKButton->SetInteractable(!name.empty()); });
  view->OKButton->onClick.Add(this, [this] { WhileBusy(*view, ProcessChangeProfile()); });
  view->CancelButton->onClick.Add(this, &ProfileEditPresenter::OnPressBackKey);
}

Task<> ProfileEditPresenter::Prepare() {
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetProfile>(HomeRequestOption::Cancellation(), {});
  // Without the profile there would be nothing to show or to compare with later, so the opening is
  // given up here.
  if (answer.Failed()) throw OpenViewCancelledException();
  const ::Home::GetProfile::Res& profile = answer.Body();
  nameBefore = profile.currentprofile().playername();
  iconBefore = profile.currentprofile().iconid();
  lastNameChange = profile.playernamelastupdate();

  std::vector<int32_t> ids;
  for (const auto* icon : ProfileIconCatalog::I()->SortedList()) {
    // A reward icon needs its id in the profile's list, and an icon marked as wanted is left out
    // even if it is owned.
    const bool isOwned = icon->type() != RewardIconType || std::ranges::count(profile.iconid(), icon->id()) > 0;
    if (isOwned && !icon->wanted()) ids.push_back(icon->id());
  }
  view->form->iptName->SetText(nameBefore);
  view->OKButton->SetInteractable(!nameBefore.empty());
  co_await view->form->ShowIcons(std::move(ids), iconBefore);
}

Task<> ProfileEditPresenter::ProcessChangeProfile() {
  const int32_t icon = view->form->chosenIconId;
  const bool isNewName = view->form->iptName->GetText() != nameBefore;
  // With icon 5 before, choosing 7 is a change, while 5 or no choice at all (0) is none.
  const bool isNewIcon = icon != 0 && icon != iconBefore;
  if (!isNewName && !isNewIcon) co_return CloseWith();

  ::Home::ChangeProfile::Req request;
  // Sent even if only the name is new. ChangeProfile then writes the same icon again, or skips it
  // if it is 0.
  request.set_iconid(icon);
  if (isNewName) {
    // Checked before AskForName, so the player isn't asked to confirm or pay for a name that the
    // form rejects.
    const std::string complaint = view->form->CheckName();
    if (!complaint.empty()) {
      co_await DialogHelper::ShowInformationDialog(complaint, UI::Canvas::Modal);
      co_return;
    }
    const std::string name = view->form->iptName->GetText();
    const std::optional<::common::Bill> bill = co_await AskForName(name, lastNameChange);
    // The player declined or can't pay. The whole request is dropped, a new icon included.
    if (!bill) co_return;
    request.mutable_changename()->set_name(name);
    // An empty bill stands for a free change, and the field is then left unset in the request.
    if (bill->has_billcredit()) *request.mutable_changename()->mutable_bill() = *bill;
  }
  const bool isChanged = co_await UserData::I()->Keep(ChangeProfile(std::move(request)));
  if (isChanged) CloseWith();
}

}  // namespace Qel
