/*
 * Invites others to the custom room whose number is the dialog's input, by a shared link or by a
 * post on the timeline. Both ways take their words from one input field through Message, each with
 * its own standard text, and both run under WhileBusy on the view. Sharing ends by closing the
 * dialog, while posting closes it only after the server has accepted the post. MakeRoomLink needs
 * nothing from the dialog and can be called without it.
 */
#include "home/rooms/CustomBattleInvitationDialog.h"

#include "engine/fields/Fields.h"
#include "engine/task/Combine.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/net/HomeRequest.h"
#include "online/platform/DeviceUtility.h"
#include "online/platform/PlatformServiceManager.h"
#include "proto/home.pb.h"
#include "proto/tables/Hashtag.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/WordCheck.h"

namespace Qel {
namespace {

const Registered<CustomBattleInvitationDialogView, CustomBattleInvitationDialogPresenter> registered;

constexpr int RoomInvitation = 3;  // a type in the HashtagCatalog

}  // namespace

// The id is taken by value because the coroutine waits for the site's address before it uses it.
// Room 12345 gives the query Type=InviteCustomBattle&MatchingId=12345. An error caught by Try and
// an answer without a link both end as an empty string, so a caller has one case to test.
Task<std::string> MakeRoomLink(std::string roomId) {
  const std::string site = co_await StaticLinkCatalog::I()->GetUrl(IdStaticLink::UrlJyrnOfficial, /*load=*/true);
  const std::string link = fmt::format("{}/?Type=InviteCustomBattle&MatchingId={}", site, roomId);
  const auto shortLink = co_await Try(PlatformServiceManager::I()->CreateShortDynamicLink(link));
  co_return shortLink ? shortLink.value->value_or("") : "";
}

void CustomBattleInvitationDialogView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("messageInputField", messageInputField);
  f("postButton", postButton);
  f("shareOnSNSButton", shareOnSNSButton);
  f("closeButton", closeButton);
}

LoadSet CustomBattleInvitationDialogPresenter::RequiredMasterData() const {
  return {HashtagCatalog::I(), Texts(TextType::TextUIBattle), Texts(TextType::TextUICustomRoomIdInput)};
}

void CustomBattleInvitationDialogPresenter::Setup() {
  view->postButton->onClick.Add(this, [this] { WhileBusy(*view, Post()); });
  view->shareOnSNSButton->onClick.Add(this, [this] { WhileBusy(*view, Share()); });
  view->closeButton->onClick.Add(this, &CustomBattleInvitationDialogPresenter::OnPressBackKey);
}

std::string CustomBattleInvitationDialogPresenter::Message(TextUIBattle standard) const {
  const std::string& typed = view->messageInputField->GetText();
  return WordCheck::IsBlank(typed) ? TextOf(standard) : typed;
}

Task<> CustomBattleInvitationDialogPresenter::Share() {
  // Read before the wait, so what is typed while the link is being made does not count.
  const std::string message = Message(TextUIBattle::DEFAULT_BATTLE_INVITATION_MESSAGE_SNS);
  const std::string link = co_await MakeRoomLink(std::to_string(input));
  DeviceUtility::Share(message, link);
  CloseWith();
}

Task<> CustomBattleInvitationDialogPresenter::Post() {
  ::Home::PostTweet::Req request;
  request.set_message(Message(TextUIBattle::DEFAULT_BATTLE_INVITATION_MESSAGE_TIMELINE));
  // The hashtag is optional: if the catalog has none of this type, the post goes out without one.
  if (const auto* hashtag = HashtagCatalog::I()->GetByType(RoomInvitation)) request.add_hashtag(hashtag->id());
  const auto answer = co_await HomeRequest::I()->Send<::Home::PostTweet>(HomeRequestOption::Cancellation(), request);
  // A failed post leaves the dialog open with its text, so the player can press again.
  if (answer.Failed()) co_return;
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUIBattle::POST_BATTLE_INVITATION_ON_TIMELINE_SUCCESS),
                                               UI::Canvas::Modal);
  CloseWith();
}

}  // namespace Qel
