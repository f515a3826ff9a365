/*
 * Shows the timeline and the pages of single players, and carries out what is pressed on a post.
 * The presenter listens to the rows of both lists, so a post offers the same actions wherever it
 * stands. Writing has two steps: the input window gives a message, then a request sends it, and a
 * message that fails to go out waits in `unsent` until the player writes in that place again.
 * Joining a team or a custom battle asks for confirmation before it changes anything.
 */
#include "home/community/Community.h"

#include "engine/fields/Fields.h"
#include "engine/task/Combine.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "home/community/FollowerListItem.h"
#include "home/community/TweetList.h"
#include "home/lobby/HomeBadgeManager.h"
#include "home/lobby/StateHomeOnline.h"
#include "home/phone/PhoneMenu.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/team/TeamManager.h"
#include "proto/home.pb.h"
#include "proto/tables/Hashtag.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/TabPanels.h"

namespace Qel {
namespace {

const Registered<TimelineListPanel, UserDetailPanel, CommunityView, CommunityPresenter> registered;

constexpr int UserDetail = 2;  // its place among the panels

using Request = ::Home::GetTimeline::Req;

}  // namespace

void TimelineListPanel::Fields(FieldVisitor& f) {
  f("listView", listView);
  f("filterDropdown", filterDropdown);
}

void TimelineListPanel::OnCreate() {
  filterDropdown->onValueChanged.Add(this, [this] { WhileBusy(*this, ReloadTweetList()); });
}

Task<> TimelineListPanel::Setup() {
  // The dropdown reports just an index, so this list and the names have to stay in the same order.
  // The three fixed filters take 0 to 2, and the first hashtag is at 3 in both.
  filterList = {{Request::DEFAULT}, {Request::MYSELF}, {Request::FAVORITE}};
  std::vector<std::string> names = {TextOf(TextUICommunity::FILTER_ALL), TextOf(TextUICommunity::FILTER_MYSELF),
                                    TextOf(TextUICommunity::FILTER_FAVORITE)};
  for (const auto* hashtag : HashtagCatalog::I()->SortedList()) {
    filterList.push_back({Request::HASHTAG, hashtag->id()});
    names.push_back("#" + HashtagExt::Name(*hashtag));
  }
  filterDropdown->SetOptions(std::move(names));
  shownFilter = 0;
  return LoadTweetList(filterList[0]);
}

Task<> TimelineListPanel::LoadTweetList(Filter filter) const {
  Request request;
  request.set_filter(filter.type);
  // Stays 0 for the filters that aren't about a hashtag.
  request.set_hashtag(filter.hashtagId);
  return listView->ShowTimeline(std::move(request));
}

// If it fails, the posts stay, and so does their filter.
Task<> TimelineListPanel::ReloadTweetList() {
  // Read before the wait, so that `shownFilter` gets the filter that was really loaded, even if
  // the dropdown has changed by then.
  const int chosen = filterDropdown->Value();
  if (const auto loaded = co_await Try(LoadTweetList(filterList[chosen]))) shownFilter = chosen;
  // After a failure this puts the dropdown back to the filter of the posts still shown. A
  // notifying setter would call this method again through onValueChanged and load once more.
  filterDropdown->SetValueWithoutNotify(shownFilter);
}

void UserDetailPanel::Fields(FieldVisitor& f) {
  f("listView", listView);
  f("userDetailItem", userDetailItem);
}

Task<> UserDetailPanel::Setup(int64_t userId) {
  Request request;
  request.set_filter(Request::ACOOUNT);
  request.set_userid(userId);
  co_await listView->ShowTimeline(std::move(request));
  // Looked up after the wait, to find what is known by then. For an unknown player the item is
  // hidden and not filled, so it still holds whoever it showed before.
  const Relationship player = RelationshipService::I()->Find(userId);
  userDetailItem->object->SetActive(player != nullptr);  // the server may know only the posts
  if (player) userDetailItem->Show(player);
}

void CommunityView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("tabs", tabs);
  f("timelineListPanel", timelineListPanel);
  f("userDetailPanel", userDetailPanel);
  f("tweetInputWindow", tweetInputWindow);
  f("tweetButton", tweetButton);
  f("closeButton", closeButton);
  f("backToGameButton", backToGameButton);
}

LoadSet CommunityPresenter::RequiredMasterData() const {
  return {HashtagCatalog::I(),           NgWordCatalog::I(),
          BattleRankCatalog::I(),        GangDataCatalog::I(),
          ProfileIconCatalog::I(),       ParamAllCatalog::I(),
          Texts(TextType::TextSns),      Texts(TextType::TextUICommunity),
          Texts(TextType::TextUIFollow), Texts(TextType::TextUITeam)};
}

void CommunityPresenter::Setup() {
  view->closeButton->onClick.Add(this, &CommunityPresenter::OnPressBackKey);
  view->backToGameButton->onClick.Add(this, &CommunityPresenter::OnPressBackKey);
  // Writing runs outside WhileBusy, as the player has to use the input window meanwhile; the
  // sending that follows runs inside it. EndWith ties the wait to this presenter.
  view->tweetButton->onClick.Add(this, [this] { WriteTweet().EndWith(this).Ignore(); });
  for (const Ref<TweetListView>& list : {view->timelineListPanel->listView, view->userDetailPanel->listView}) {
    // The handlers are added once, when a row is made, and ask Shown() at the moment of the press.
    // So a row that has been given another post in the meantime acts for the new one.
    list->onRowMade.Add(this, [this](TweetListItem& row) {
      row.onPressUser.Add(&row, [this](int64_t userId) { WhileBusy(*view, ShowUserDetail(userId)); });
      row.writeCommentButton->onClick.Add(&row, [this, &row] { WriteReply(row.Shown().id()).EndWith(this).Ignore(); });
      row.joinTeamButton->onClick.Add(&row, [this, &row] {
        WhileBusy(*view, JoinTeam(row.Shown().teaminvitation().teamid(), row.Shown().account().userid()));
      });
      row.joinCustomBattleButton->onClick.Add(
          &row, [this, &row] { WhileBusy(*view, JoinCustomBattle(row.Shown().custombattleinvitation().roomid())); });
    });
  }
}

Task<> CommunityPresenter::Prepare() {
  co_await view->timelineListPanel->Setup();
  const auto badge = HomeBadgeManager::I()->ReactiveBadge.Value();
  // The badge may have no value yet. The answer isn't awaited, so the screen opens without it.
  if (badge && !badge->timelinemessage().empty()) HomeBadgeManager::I()->GetAndPublish().Ignore();  // they are read now
}

Task<> CommunityPresenter::ShowUserDetail(int64_t userId) {
  // The page is filled before its tab is selected, so the player doesn't see the former one in
  // between. If loading throws, the present tab stays.
  co_await view->userDetailPanel->Setup(userId);
  view->tabs->Select(UserDetail);
}

Task<> CommunityPresenter::WriteTweet() {
  // Takes the kept message out of the map and hands it to the window as the starting text. In this
  // class, just a failed send puts one back.
  const auto message =
      co_await view->tweetInputWindow->Write(/*isReplyMode=*/false, std::exchange(unsent[NewPost], {}));
  if (message) WhileBusy(*view, PostTweet(*message));
}

Task<> CommunityPresenter::PostTweet(TweetInputWindow::Message message) {
  ::Home::PostTweet::Req request;
  // Copied, not moved: the message is needed again below if the request fails.
  request.set_message(message.text);
  request.mutable_hashtag()->Assign(message.hashtags.begin(), message.hashtags.end());
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::PostTweet>(HomeRequestOption::Cancellation(), std::move(request));
  if (answer.Succeeded()) {
    view->timelineListPanel->listView->AddTweetAtFront(answer.Body().tweet());
  } else {
    unsent[NewPost] = std::move(message);
  }
}

Task<> CommunityPresenter::WriteReply(int64_t tweetId) {
  // Kept by the post's id, so replies to different posts don't mix. New posts use the same map
  // with the key 0, which therefore must not be the id of a post.
  const auto message = co_await view->tweetInputWindow->Write(/*isReplyMode=*/true, std::exchange(unsent[tweetId], {}));
  // A reply has no hashtags: the text alone goes on.
  if (message) WhileBusy(*view, ReplyTweet(tweetId, message->text));
}

Task<> CommunityPresenter::ReplyTweet(int64_t tweetId, std::string message) {
  ::Home::ReplyTweet::Req request;
  request.set_tweetid(tweetId);
  request.set_message(message);
  HomeRequestOption option = HomeRequestOption::Cancellation();
  // This error gets its own explanation below, so the request is told to ignore it.
  option.AddIgnoreError(::enm::ERROR_BAD_PARAMERTER);
  const auto answer = co_await HomeRequest::I()->Send<::Home::ReplyTweet>(std::move(option), std::move(request));
  // There is no return in this branch: the error also counts as a failure, so the text is kept
  // below and isn't lost with the dialog.
  if (answer.Result() == ::enm::ERROR_BAD_PARAMERTER) {  // others have filled the post meanwhile
    co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommunity::CANT_REPLY_MORE_COMMENT), UI::Canvas::Modal);
  }
  if (answer.Failed()) {
    unsent[tweetId] = {.text = std::move(message)};
    co_return;
  }
  // The same post can stand in both lists, so both get its new state.
  view->timelineListPanel->listView->UpdateTweet(answer.Body().tweet());
  view->userDetailPanel->listView->UpdateTweet(answer.Body().tweet());
}

Task<> CommunityPresenter::JoinTeam(int32_t teamId, int64_t tweetUserId) {
  const bool joins = co_await DialogHelper::ShowConfirmDialog(
      TextOf(TextUICommunity::JOIN_TEAM_CONFIRM), TextOf(TextUICommunity::JOIN_TEAM_CONFIRM_YES),
      TextOf(TextUICommunity::JOIN_TEAM_CONFIRM_NO), UI::Canvas::Modal);
  if (!joins) co_return;
  const auto answer = co_await TeamManager::I()->JoinTeamByTimeline(teamId, tweetUserId);
  // A team may be gone while its invitation is still in the timeline. This case gets its own
  // message, then ends like other failures.
  if (answer.Result() == ::enm::ERROR_HOME_TEAM_NOT_FOUND) {
    co_await DialogHelper::ShowInformationDialog(TextOf(TextUITeam::JOIN_TEAM_NOT_FOUND), UI::Canvas::Modal);
  }
  if (answer.Failed()) co_return;
  view->timelineListPanel->listView->Refresh();  // nobody joins a second team
  view->userDetailPanel->listView->Refresh();
}

// The id is taken by value because the coroutine goes on after the row's handler has returned, and
// the post that it came from may be replaced during the waits.
Task<> CommunityPresenter::JoinCustomBattle(std::string roomId) {
  const Ref<TeamManager> team = TeamManager::I();
  // A member can't decide for the team. A host and a player without a team go on.
  if (team->IsTeaming() && !team->IsTeamHost()) {
    co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommunity::JOIN_CUSTOM_BATTLE_ONLY_TEAM_LEADER),
                                                 UI::Canvas::Modal);
    co_return;
  }
  const Ref<StateHomeOnline> home = StateHomeOnline::Running();
  // All that can stop the player beforehand is checked before the question, so that it isn't asked
  // in vain.
  if (!home || !co_await StateHomeOnline::LoadDataRequiredForBattle()) co_return;
  const bool joins = co_await DialogHelper::ShowConfirmDialog(
      TextOf(TextUICommunity::JOIN_CUSTOM_BATTLE_CONFIRM), TextOf(TextUICommunity::JOIN_CUSTOM_BATTLE_CONFIRM_YES),
      TextOf(TextUICommunity::JOIN_CUSTOM_BATTLE_CONFIRM_NO), UI::Canvas::Modal);
  if (!joins) co_return;

  // With a team, the decision goes through TeamManager, so this method sends no request of its
  // own. Without one, it joins for this player and opens the room itself.
  if (team->IsTeaming()) {
    if (!co_await team->DecideToJoinRoom(roomId)) co_return;
  } else {
    ::Home::JoinCustomRoom::Req request;
    request.set_roomid(roomId);
    const auto answer =
        co_await HomeRequest::I()->Send<::Home::JoinCustomRoom>(HomeRequestOption::Cancellation(), std::move(request));
    if (answer.Failed()) co_return;
    // Not awaited, so that the phone and this screen can close while the room is shown.
    home->ShowCustomBattleRoom(answer.Body().customroom(), ParticipantType::Player).Ignore();
  }
  // The screen may be open without the phone. The phone's closing isn't awaited, but this screen's
  // own is.
  if (const auto phone = FindObjectOfType<PhoneMenuPresenter>()) phone->CloseView().Ignore();
  co_await CloseView();
}

}  // namespace Qel
