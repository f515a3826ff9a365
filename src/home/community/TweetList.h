#pragma once

#include <memory>
#include <vector>

#include "proto/Forward.h"
#include "ui/framework/lists/RowList.h"

namespace Qel {

class Button;
class PlayerCard;
class ReplyItem;
class Text;

using Tweet = std::shared_ptr<const ::common::TweetData>;

// A post with its replies. Who owns its list listens to the buttons.
class TweetListItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(const Tweet& newTweet);
  const ::common::TweetData& Shown() const { return *tweet; }

  // How many replies a post can have, and how many posts are asked for at once.
  static int Limit();

  Event<int64_t> onPressUser;  // the author, or that of a reply
  Ref<Button> joinTeamButton;
  Ref<Button> joinCustomBattleButton;
  Ref<Button> writeCommentButton;

 private:
  void OnCreate() override;
  void ShowHashtags() const;
  void ShowReplies();

  Ref<PlayerCard> author;
  Ref<Text> messageText;
  Ref<Text> dateText;
  Ref<Text> hashtagText;
  Ref<Button> gangIconButton;
  Ref<SceneObject> recruitingRoot;  // marks a post that invites to a team
  Ref<ReplyItem> replyItem;         // the replies are copies of it

  Tweet tweet;
  std::vector<Ref<ReplyItem>> replies;  // the post before may have had more than this one
};

// Posts, the newest first.
class TweetListView final : public RowList<Tweet, TweetListItem> {
 public:
  // Shows the posts that match the request's filter. Fails with OpenViewCancelledException, and then shows what it did.
  Task<> ShowTimeline(::Home::GetTimeline_Req request);
  void AddTweetAtFront(const ::common::TweetData& tweet);
  // Replaces the post, if it is in the list.
  void UpdateTweet(const ::common::TweetData& tweet);
};

}  // namespace Qel
