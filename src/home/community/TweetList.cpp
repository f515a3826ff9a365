/*
 * Shows a timeline of posts with their hashtags, invitations and replies. ShowTimeline gives
 * LoadFrom a function that has GetTweets fetch the posts older than the last one held. Each row
 * keeps its current post, which its click handlers read when pressed, so a row can be given
 * another post at any time. New and changed posts are put into the held rows without a request.
 */
#include "home/community/TweetList.h"

#include "core/OpenViewCancelledException.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "home/community/RelationshipService.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/net/HomeRequest.h"
#include "online/net/ServerDateTime.h"
#include "online/team/TeamManager.h"
#include "proto/home.pb.h"
#include "proto/tables/Hashtag.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "ui/framework/widgets/PlayerCard.h"

namespace Qel {
namespace {

// The account is turned into a profile with just a name and an icon for the card. It isn't
// registered with RelationshipService, where it would overwrite a fuller record.
void ShowAuthor(PlayerCard& card, const ::common::TweetData::Account& account) {
  ::common::Profile profile;
  profile.set_name(account.name());
  profile.set_icon(account.icon());
  card.Show(profile);
}

// The posts before the oldest one that the list has, or else the newest ones.
Task<std::vector<Tweet>> GetTweets(::Home::GetTimeline::Req request, Tweet oldest) {
  if (oldest && oldest->id() <= 1) co_return {};  // an offset of 0 would begin anew
  // If the oldest held post is 57, the offset is 56, so 57 isn't asked for again. An empty list
  // sends 0.
  request.set_offsetid(oldest ? oldest->id() - 1 : 0);
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::GetTimeline>(HomeRequestOption::Cancellation(), std::move(request));
  if (answer.Failed()) throw OpenViewCancelledException();
  // An answer may bring a profile along, and registering it updates the record that other lists
  // and cards share.
  if (answer.Body().has_profile()) RelationshipService::I()->RegisterByProfile(answer.Body().profile());
  std::vector<Tweet> tweets;
  for (const auto& tweet : answer.Body().tweet()) tweets.push_back(std::make_shared<const ::common::TweetData>(tweet));
  co_return tweets;
}

}  // namespace

// One reply below a post. Its button is public because the post's row adds the handler, which
// knows the index of the reply.
class ReplyItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("author", author);
    f("messageText", messageText);
    f("dateText", dateText);
    f("replyLineImage", replyLineImage);
    f("userDetailButton", userDetailButton);
  }

  void Show(const ::common::TweetData::Reply& reply, bool hasNextReply) const {
    ShowAuthor(*author, reply.account());
    messageText->SetText(reply.message());
    dateText->SetText(ServerDateTime::FromUnixTimeToString(reply.date()));
    // Each reply but the last has the line.
    replyLineImage->SetActive(hasNextReply);
  }

  Ref<Button> userDetailButton;

 private:
  Ref<PlayerCard> author;
  Ref<Text> messageText;
  Ref<Text> dateText;
  Ref<SceneObject> replyLineImage;  // to the next reply
};

namespace {

const Registered<ReplyItem, TweetListItem, TweetListView> registered;

}  // namespace

void TweetListItem::Fields(FieldVisitor& f) {
  f("author", author);
  f("messageText", messageText);
  f("dateText", dateText);
  f("hashtagText", hashtagText);
  f("gangIconButton", gangIconButton);
  f("joinTeamButton", joinTeamButton);
  f("joinCustomBattleButton", joinCustomBattleButton);
  f("writeCommentButton", writeCommentButton);
  f("recruitingRoot", recruitingRoot);
  f("replyItem", replyItem);
}

int TweetListItem::Limit() { return int(ParamAllCatalog::I()->GetByKey("TIMELINE_01").param01()); }

void TweetListItem::OnCreate() {
  // Reads the post at the time of the press, not the one shown when the handler was added.
  gangIconButton->onClick.Add(this, [this] { onPressUser(tweet->account().userid()); });
}

void TweetListItem::Show(const Tweet& newTweet) {
  tweet = newTweet;
  ShowAuthor(*author, tweet->account());
  messageText->SetText(tweet->message());
  dateText->SetText(ServerDateTime::FromUnixTimeToDateString(tweet->date()));
  ShowHashtags();
  ShowReplies();

  const bool recruits = tweet->has_teaminvitation();
  recruitingRoot->SetActive(recruits);
  joinTeamButton->object->SetActive(recruits);
  // A player who is already in a team still sees the button, but can't use it.
  joinTeamButton->SetInteractable(!TeamManager::I()->IsTeaming());
  joinCustomBattleButton->object->SetActive(tweet->has_custombattleinvitation());
  // Only a post without an invitation can be commented on.
  writeCommentButton->object->SetActive(!recruits && !tweet->has_custombattleinvitation());
  // With a limit of 10, nine replies leave the button usable and ten don't.
  writeCommentButton->SetInteractable(tweet->reply_size() < Limit());
}

// Lines break between tags only.
void TweetListItem::ShowHashtags() const {
  const auto& group = *object->Get<LayoutGroup>();
  // The room for a line is the group's width less its padding: 300 with a total padding of 20
  // leaves 280.
  const float width = group.Rectangle().Size().x - group.Padding().Total().x;
  std::string text;
  for (const int32_t id : tweet->hashtag()) {
    const auto* hashtag = HashtagCatalog::I()->FindById(id);
    // An id that the catalogue doesn't have is left out.
    if (!hashtag) continue;
    const std::string tag = "#" + HashtagExt::Name(*hashtag);
    const std::string longer = text.empty() ? tag : text + " " + tag;
    // The text is measured with the new tag on its last line. At a width of 100, with tags of 40
    // and spaces of 5, two tags take 85 and stay together, while a third would need 130 and starts
    // a new line. The first tag is taken unmeasured, as a break before it would gain nothing.
    text = text.empty() || hashtagText->PreferredSizeOf(longer).x <= width ? longer : text + "\n" + tag;
  }
  hashtagText->SetText(text);
  hashtagText->object->SetActive(!text.empty());
}

void TweetListItem::ShowReplies() {
  SceneObject& parent = *replyItem->object->Parent();
  // Items are added when a post has more replies than any before it, and are never removed: after
  // posts with 2 and 5 replies there are 5 items, and a post with 1 reply then hides the last 4.
  for (int index = int(replies.size()); index < tweet->reply_size(); ++index) {
    const Ref<ReplyItem> reply = Instantiate(*replyItem->object, &parent)->Get<ReplyItem>();
    // Captures the position, not the reply, so the handler stays right when the item shows a reply
    // of another post.
    reply->userDetailButton->onClick.Add(this, [this, index] { onPressUser(tweet->reply(index).account().userid()); });
    replies.push_back(reply);
  }
  for (int index = 0; index < int(replies.size()); ++index) {
    const bool exists = index < tweet->reply_size();
    replies[index]->object->SetActive(exists);
    if (exists) replies[index]->Show(tweet->reply(index), index + 1 < tweet->reply_size());
  }
  // The container of the replies is hidden as a whole if there are none.
  parent.SetActive(tweet->reply_size() > 0);
}

Task<> TweetListView::ShowTimeline(::Home::GetTimeline_Req request) {
  preFetchedItemsCount = TweetListItem::Limit();
  // The function keeps its own copy of the request and sets the limit anew for each page.
  // GetTweets takes another copy, so the offset set there doesn't carry over.
  return LoadFrom([request](const auto& held, int wanted) mutable {
    request.set_limit(wanted);
    return GetTweets(request, held.empty() ? nullptr : held.back().value);
  });
}

void TweetListView::AddTweetAtFront(const ::common::TweetData& tweet) {
  // Later pages continue from the id of the last row, so a row added at the front doesn't shift
  // them.
  Data().Insert(0, {{.value = std::make_shared<const ::common::TweetData>(tweet)}});
  ScrollTo(0);
}

void TweetListView::UpdateTweet(const ::common::TweetData& tweet) {
  for (int index = 0; index < ItemCount(); ++index) {
    auto& row = Data()[index];
    // Posts are shared as const, so a change means a new object. The whole row is replaced, and
    // whatever else it held returns to its default. If no row has the id, the rows stay as they
    // are.
    if (row.value->id() == tweet.id()) row = {.value = std::make_shared<const ::common::TweetData>(tweet)};
  }
  Refresh();
}

}  // namespace Qel
