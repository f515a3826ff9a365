/*
 * Lets the player hand out the own friend code, follow somebody by theirs, and page through lists
 * of other players. The presenter asks the server for the code and gives it to the invitation
 * panel, which decides from it and from the entered text which buttons can be pressed. The list
 * panels load nothing here until a tab is selected.
 */
#include "home/community/FollowMenu.h"

#include <algorithm>

#include "engine/fields/Fields.h"
#include "engine/input/Clipboard.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/community/FriendCode.h"
#include "home/community/RelationshipPanels.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeRequestHelper.h"
#include "online/platform/DeviceUtility.h"
#include "online/platform/PlatformServiceManager.h"
#include "proto/home.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/CorrectedInputField.h"
#include "ui/framework/widgets/TabPanels.h"

namespace Qel {
namespace {

const Registered<InvitationPanel, FollowMenuView, FollowMenuPresenter> registered;

// The server takes capitals for small letters.
bool IsSameCode(std::string_view a, std::string_view b) {
  // Codes of different lengths are never equal; "AB12" and "ab12" are. The characters are taken as
  // unsigned because std::tolower is undefined for negative values other than EOF.
  return std::ranges::equal(a, b, [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

}  // namespace

void InvitationPanel::Fields(FieldVisitor& f) {
  f("friendCodeText", friendCodeText);
  f("copyButton", copyButton);
  f("shareButton", shareButton);
  f("friendCodeInputField", friendCodeInputField);
  f("registerButton", registerButton);
}

void InvitationPanel::OnCreate() {
  copyButton->onClick.Add(this, [this] { WhileBusy(*this, CopyFriendCode()); });
  shareButton->onClick.Add(this, [this] { WhileBusy(*this, ShareInvitation()); });
  registerButton->onClick.Add(this, [this] { WhileBusy(*this, FollowByFriendCode(friendCodeInputField->Text())); });
  friendCodeInputField->onValueChanged.Add(this, [this] { UpdateRegisterButton(); });
}

void InvitationPanel::Show(std::string newFriendCode) {
  friendCode = std::move(newFriendCode);
  friendCodeText->SetText(friendCode);
  copyButton->SetInteractable(!friendCode.empty());
  shareButton->SetInteractable(!friendCode.empty());
  // Whether the entered text may be registered depends on the own code too, so a new one has to be
  // checked against it.
  UpdateRegisterButton();
}

void InvitationPanel::UpdateRegisterButton() const {
  const std::string& entered = friendCodeInputField->Text();
  // Nobody follows themselves: with the own code "AB12", entering "ab12" leaves the button off.
  // While the own code is empty, any text that isn't empty will do.
  registerButton->SetInteractable(!entered.empty() && !IsSameCode(entered, friendCode));
}

Task<> InvitationPanel::CopyFriendCode() {
  Clipboard::Set(friendCode);
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUIFollow::COPIED_FRIEND_CODE_MSG), UI::Canvas::Modal);
}

Task<> InvitationPanel::ShareInvitation() {
  // Reported at each press, before it is known whether a link can be made. The answer is neither
  // awaited nor looked at.
  HomeRequestHelper::Request(IdMission::TargetSendInvitation).Ignore();
  // A link that was made is used again for later shares. A failure leaves the string empty, so the
  // message is shared without a link this time, and the next press tries anew.
  if (shortDynamicLinkUrl.empty()) {
    const std::string site = co_await StaticLinkCatalog::I()->GetUrl(IdStaticLink::UrlJyrnOfficial, /*load=*/true);
    const std::string invitation = site + "/?Type=InviteGame&FriendCode=" + friendCode;
    shortDynamicLinkUrl = (co_await PlatformServiceManager::I()->CreateShortDynamicLink(invitation)).value_or("");
  }
  DeviceUtility::Share(TextOf(TextUIFollow::DEFAULT_GAME_INVITATION_MESSAGE_SNS), shortDynamicLinkUrl);
}

void FollowMenuView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("tabs", tabs);
  f("invitationPanel", invitationPanel);
  f("followListPanels", followListPanels);
  f("closeButton", closeButton);
}

LoadSet FollowMenuPresenter::RequiredMasterData() const {
  return {BattleRankCatalog::I(), GangDataCatalog::I(), ProfileIconCatalog::I(), ParamAllCatalog::I(),
          Texts(TextType::TextUIFollow)};
}

void FollowMenuPresenter::Setup() {
  view->closeButton->onClick.Add(this, &FollowMenuPresenter::OnPressBackKey);
  // Goes by which panels are active, not by the tab's index, since a tab such as the invitation
  // has no list. This needs the tabs to switch their panels before they call onSelected. Selecting
  // a tab again starts it from the first page.
  view->tabs->onSelected.Add(this, [this] {
    for (const Ref<FollowListPanel>& panel : view->followListPanels) {
      if (panel->object->IsActive()) panel->ShowFirstPage();
    }
  });
}

Task<> FollowMenuPresenter::Prepare() {
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetFriendCode>(HomeRequestOption::Cancellation(), {});
  // A failed request counts as an empty code: the menu opens all the same, with copying and
  // sharing off, and codes of others can still be entered.
  view->invitationPanel->Show(answer.Succeeded() ? answer.Body().friendcode() : "");
}

}  // namespace Qel
