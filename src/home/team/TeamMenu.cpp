/*
 * Drives the team menu's three panels for joining, inviting and seeing the members. The presenter
 * ties the action buttons to coroutines that run under WhileBusy, ask TeamManager or the server
 * for the change and may close the view. What the view shows of the team is read from TeamManager
 * in ShowTeam and ShowMembers, which run again on the team's events, so the actions needn't
 * refresh the panels themselves. The invitation field holds a draft that SaveAndClose stores.
 */
#include "home/team/TeamMenu.h"

#include "engine/animation/Animator.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/platform/DeviceUtility.h"
#include "online/platform/PlatformServiceManager.h"
#include "online/team/TeamManager.h"
#include "online/user/UserData.h"
#include "proto/home.pb.h"
#include "proto/tables/Hashtag.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/CorrectedInputField.h"
#include "ui/framework/widgets/NumberPad.h"
#include "ui/framework/widgets/TabPanels.h"
#include "ui/framework/widgets/WordCheck.h"

namespace Qel {
namespace {

const Registered<TeamMenuView, TeamMenuPresenter> registered;

constexpr int TeamInvitationHashtag = 1;  // its type

Task<bool> Confirm(TextUITeam question, TextUITeam yes, TextUITeam no) {
  return DialogHelper::ShowConfirmDialog(TextOf(question), TextOf(yes), TextOf(no), UI::Canvas::Modal);
}

// What WordCheck takes for blank gives way to the standard text, so that Post and Share have words
// to send when the player typed none.
std::string OrDefault(const std::string& message, TextUITeam standard) {
  return WordCheck::IsBlank(message) ? TextOf(standard) : message;
}

}  // namespace

void TeamMenuView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("tabs", tabs);
  f("toggleButtons", toggleButtons);
  f("panelInAnimator", panelInAnimator);
  f("closeButton", closeButton);
  f("backToGameButton", backToGameButton);
  f("joinPad", joinPad);
  f("joinButton", joinButton);
  f("createTeamPanel", createTeamPanel);
  f("inviteTeamId", inviteTeamId);
  f("createButton", createButton);
  f("invitation", invitation);
  f("postButton", postButton);
  f("shareOnSNSButton", shareOnSNSButton);
  f("lockImages", lockImages);
  f("leaveTeamId", leaveTeamId);
  f("members", members);
  f("leaveTeamButton", leaveTeamButton);
}

void TeamMenuView::SetTeamIdDigits(int digits) const {
  for (const Ref<DigitCells>& number : {joinPad->cells, inviteTeamId, leaveTeamId}) number->SetCount(digits);
}

void TeamMenuView::ShowTeam() const {
  const Ref<TeamManager> team = TeamManager::I();
  const bool isTeaming = team->IsTeaming();
  // Joining is open without a team, the member list with one. The invite tab isn't touched here,
  // as its panel serves both states.
  toggleButtons[JoinPanel]->SetInteractable(!isTeaming);
  toggleButtons[MembersPanel]->SetInteractable(isTeaming);

  createTeamPanel->SetActive(!isTeaming);
  inviteTeamId->object->Parent()->SetActive(isTeaming);
  for (const Ref<DigitCells>& number : {inviteTeamId, leaveTeamId}) {
    number->Show(isTeaming ? std::to_string(team->TeamId()) : "");
  }
  // Runs at each change of the team, so a draft being typed must survive. The stored message
  // replaces it just when the field is empty or there is no team.
  if (!isTeaming || invitation->Text().empty()) invitation->Field()->SetText(team->InvitationMessage());
  invitation->Field()->SetInteractable(isTeaming);
  postButton->SetInteractable(isTeaming);
  shareOnSNSButton->SetInteractable(isTeaming);
  for (const Ref<SceneObject>& lock : lockImages) lock->SetActive(!isTeaming);
  ShowMembers();
}

void TeamMenuView::ShowMembers() const {
  const std::vector<TeamManager::Member> players = TeamManager::I()->TeamPlayerList();
  for (size_t i = 0; i < members.size(); ++i) {
    // The cards are fixed in number: those past the last player are hidden, and players past the
    // last card aren't shown. With four cards and two players, cards 0 and 1 stay.
    members[i]->object->SetActive(i < players.size());
    if (i >= players.size()) continue;
    ::common::Profile profile;
    // The card takes a profile, so one is built from the member. Just name, icon and gang are
    // filled in; the user id stays unset.
    profile.set_name(players[i].playername());
    profile.set_icon(players[i].icon());
    profile.set_gangid(players[i].gang().id());
    members[i]->Show(profile);
  }
}

void TeamMenuView::ChangePanel(int panel) {
  // The index is kept up to date even while the view is hidden, when nothing plays. Going from
  // JoinPanel (0) to MembersPanel (2) plays FromRight, from 2 back to InvitePanel (1) FromLeft,
  // and the same panel again plays nothing.
  const int previous = std::exchange(activePanelIdx, panel);
  if (IsVisible() && panel != previous) panelInAnimator->Play(panel > previous ? "FromRight" : "FromLeft");
}

LoadSet TeamMenuPresenter::RequiredMasterData() const {
  return {ProfileIconCatalog::I(), GangDataCatalog::I(),   BattleChatCatalog::I(), BattleEmotionCatalog::I(),
          HashtagCatalog::I(),     StaticLinkCatalog::I(), ParamAllCatalog::I(),   Texts(TextType::TextUITeam)};
}

void TeamMenuPresenter::Setup() {
  for (const Ref<Button>& button : {view->closeButton, view->backToGameButton})
    button->onClick.Add(this, [this] { WhileBusy(*view, SaveAndClose()); });
  view->joinButton->onClick.Add(this, [this] { WhileBusy(*view, Join()); });
  view->createButton->onClick.Add(this, [this] { WhileBusy(*view, Create()); });
  view->postButton->onClick.Add(this, [this] { WhileBusy(*view, Post()); });
  view->shareOnSNSButton->onClick.Add(this, [this] { WhileBusy(*view, Share()); });
  view->leaveTeamButton->onClick.Add(this, [this] { WhileBusy(*view, Leave()); });
  view->tabs->onSelected.Add(this, [this](int panel) { view->ChangePanel(panel); });
  view->joinPad->onChanged.Add(this, [this] { view->joinButton->SetInteractable(!view->joinPad->IsEmpty()); });

  const Ref<TeamManager> team = TeamManager::I();
  team->OnTeamChanged.Add(this, [this] { view->ShowTeam(); });
  // A member who comes or goes changes the cards alone, so the invitation and the tabs are left as
  // they are.
  team->OnTeamMemberJoined.Add(this, [this](const auto&) { view->ShowMembers(); });
  team->OnTeamMemberLeft.Add(this, [this](int64_t) { view->ShowMembers(); });
}

Task<> TeamMenuPresenter::Prepare() {
  // The team's chat opens with the team, and needs it.
  co_await UserData::I()->LoadBattleChat(/*forceReload=*/false);
  view->SetTeamIdDigits(TeamManager::TeamIdNumOfDigits());
  view->joinPad->Clear();
  view->ShowTeam();
  // Chooses a tab that ShowTeam has just left open for this state.
  view->tabs->Select(TeamManager::I()->IsTeaming() ? TeamMenuView::MembersPanel : TeamMenuView::JoinPanel);
}

Task<> TeamMenuPresenter::Join() {
  const auto response = co_await UserData::I()->Keep(TeamManager::I()->JoinTeamByInputId(view->joinPad->Value()));
  // After a success the menu closes and the check below ends the method. Of the failures, just the
  // unknown number gets a dialog here.
  if (response.Succeeded()) co_await SaveAndClose();
  if (response.Result() != ::enm::ERROR_HOME_TEAM_NOT_FOUND) co_return;
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUITeam::JOIN_TEAM_NOT_FOUND), UI::Canvas::Modal);
}

Task<> TeamMenuPresenter::Create() {
  using enum TextUITeam;
  if (!co_await Confirm(CREATE_TEAM_CONFIRM, CREATE_TEAM_CONFIRM_YES, CREATE_TEAM_CONFIRM_NO)) co_return;
  co_await UserData::I()->Keep(TeamManager::I()->CreateTeam());
}

Task<> TeamMenuPresenter::Post() {
  using enum TextUITeam;
  // Copied before the dialogs, so the text sent is the one that stood there when the button was
  // pressed.
  const std::string message = OrDefault(view->invitation->Text(), DEFAULT_TEAM_INVITATION_MESSAGE_TIMELINE);
  if (!co_await Confirm(POST_TEAM_INVITATION_ON_TIMELINE_CONFIRM, POST_TEAM_INVITATION_ON_TIMELINE_CONFIRM_YES,
                        POST_TEAM_INVITATION_ON_TIMELINE_CONFIRM_NO))
    co_return;

  ::Home::PostTweet::Req request;
  request.set_message(message);
  // Without such a row in the catalog the post goes out with no hashtag.
  if (const auto* hashtag = HashtagCatalog::I()->GetByType(TeamInvitationHashtag)) request.add_hashtag(hashtag->id());
  const auto response = co_await HomeRequest::I()->Send<::Home::PostTweet>(HomeRequestOption::Cancellation(), request);
  if (response.Failed()) co_return;
  co_await DialogHelper::ShowInformationDialog(TextOf(POST_TEAM_INVITATION_ON_TIMELINE_REPORT),
                                               TextOf(POST_TEAM_INVITATION_ON_TIMELINE_REPORT_CLOSE),
                                               UI::Canvas::Modal);
  // Emptied after a success alone, so a failed post keeps the draft. SaveAndClose skips an empty
  // field, and the next ShowTeam fills it with the stored message.
  view->invitation->Field()->SetText("");
}

Task<> TeamMenuPresenter::Share() {
  std::string message = OrDefault(view->invitation->Text(), TextUITeam::DEFAULT_TEAM_INVITATION_MESSAGE_SNS);
  const std::string base = co_await StaticLinkCatalog::I()->GetUrl(IdStaticLink::UrlJyrnOfficial, /*load=*/true);
  const std::string link = fmt::format("{}/?Type=InviteTeam&TeamId={}", base, TeamManager::I()->TeamId());
  const auto shortLink = co_await PlatformServiceManager::I()->CreateShortDynamicLink(link);
  // If no short link comes back, the message is shared without any link.
  if (shortLink) message += "\n\n" + *shortLink;
  DeviceUtility::Share(message);
}

Task<> TeamMenuPresenter::Leave() {
  using enum TextUITeam;
  if (!co_await Confirm(LEAVE_TEAM_CONFIRM, LEAVE_TEAM_CONFIRM_YES, LEAVE_TEAM_CONFIRM_NO)) co_return;
  if (co_await UserData::I()->Keep(TeamManager::I()->LeaveTeam())) co_await SaveAndClose();
}

Task<> TeamMenuPresenter::SaveAndClose() {
  const std::string& message = view->invitation->Text();
  // An empty field must not wipe the stored message, and without a team there is none to store it
  // for. The view closes after the save has ended.
  if (TeamManager::I()->IsTeaming() && !message.empty()) co_await TeamManager::I()->SaveInvitationMessage(message);
  co_await CloseView();
}

}  // namespace Qel
