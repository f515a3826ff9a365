#pragma once

#include <map>
#include <vector>

#include "home/community/TweetInputWindow.h"
#include "home/phone/PhoneScreen.h"
#include "proto/Forward.h"

namespace Qel {

class Button;
class Dropdown;
class FollowerListItem;
class TabPanels;
class TweetListView;

// The posts of all players, or those that a filter lets through.
class TimelineListPanel final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // The newest posts of all players.
  Task<> Setup();

  Ref<TweetListView> listView;

 private:
  struct Filter {
    ::Home::GetTimeline_Req_Fileter type;
    int32_t hashtagId = 0;
  };

  void OnCreate() override;
  Task<> LoadTweetList(Filter filter) const;
  Task<> ReloadTweetList();

  Ref<Dropdown> filterDropdown;
  std::vector<Filter> filterList;
  int shownFilter = 0;
};

// A player's page: who they are, and their posts.
class UserDetailPanel final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  Task<> Setup(int64_t userId);

  Ref<TweetListView> listView;

 private:
  Ref<FollowerListItem> userDetailItem;
};

class CommunityView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<TabPanels> tabs;  // the timeline, the search, and without a tab a player's page
  Ref<TimelineListPanel> timelineListPanel;
  Ref<UserDetailPanel> userDetailPanel;
  Ref<TweetInputWindow> tweetInputWindow;
  Ref<Button> tweetButton;
  Ref<Button> closeButton;
  Ref<Button> backToGameButton;
};

// What players write to each other: posts with replies and hashtags, and invitations to teams.
class CommunityPresenter final : public PhoneScreenPresenter<CommunityView> {
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;

  Task<> ShowUserDetail(int64_t userId);
  Task<> WriteTweet();
  Task<> PostTweet(TweetInputWindow::Message message);
  Task<> WriteReply(int64_t tweetId);
  Task<> ReplyTweet(int64_t tweetId, std::string message);
  Task<> JoinTeam(int32_t teamId, int64_t tweetUserId);
  Task<> JoinCustomBattle(std::string roomId);

  // What couldn't be sent, by the post that it answers. The player finds it when they write there again.
  static constexpr int64_t NewPost = 0;
  std::map<int64_t, TweetInputWindow::Message> unsent;
};

}  // namespace Qel
