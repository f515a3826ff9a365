/*
 * Lets the player write a post or a reply and returns it to the caller of Write. Write fills the
 * window from the draft and then waits for `answer`, which the buttons and the back key set
 * through Close. A reply hides the hashtags, and Written leaves them out by that sign. The caller
 * gets the message only after the closing animation.
 */
#include "home/community/TweetInputWindow.h"

#include <algorithm>

#include "core/timeline/PlayableDirectorController.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "proto/tables/Hashtag.pb.h"
#include "ui/framework/manager/BackKeyHandler.h"
#include "ui/framework/widgets/ButtonToggle.h"
#include "ui/framework/widgets/CorrectedInputField.h"
#include "ui/framework/widgets/WordCheck.h"

namespace Qel {
namespace {

const Registered<TweetInputWindow> registered;

constexpr int FreeHashtag = 0;  // the other types belong to invitations

}  // namespace

void TweetInputWindow::Fields(FieldVisitor& f) {
  f("messageInputField", messageInputField);
  f("hashtagGroup", hashtagGroup);
  f("allHashtagsToggle", allHashtagsToggle);
  f("templateHashtag", templateHashtag);
  f("tweetButton", tweetButton);
  f("closeButton", closeButton);
  f("openAnimation", openAnimation);
}

void TweetInputWindow::OnCreate() {
  const Ref<InputField> field = messageInputField->Field();
  // A blank text can't be sent, so the button follows each change of the field.
  field->onValueChanged.Add(
      this, [this](const std::string& text) { tweetButton->SetInteractable(!WordCheck::IsBlank(text)); });
  messageInputField->onEndEdit.Add(this, [field](const std::string&) { WordCheck::CheckInputField(*field); });
  allHashtagsToggle->OnToggle.Add(this, &TweetInputWindow::SelectAllHashtags);
  tweetButton->onClick.Add(this, [this] { Close(Written()); });
  const auto close = [this] { Close(std::nullopt); };
  closeButton->onClick.Add(this, close);
  object->GetOrAdd<BackKeyHandler>()->PressBackKeyAction.Add(this, close);
}

Task<std::optional<TweetInputWindow::Message>> TweetInputWindow::Write(bool isReplyMode, Message draft) {
  object->SetActive(true);
  // The chips are made on first use and kept for later visits.
  if (hashtags.empty()) CreateHashtagList();
  hashtagGroup->SetActive(!isReplyMode);
  allHashtagsToggle->ToggleOff();
  // Must come before the draft's hashtags, as it switches each chip off. It also frees the chips
  // that an earlier visit may have left locked.
  SelectAllHashtags(false);
  // A hashtag of the draft that has no chip is dropped.
  for (const Hashtag& hashtag : hashtags) hashtag.toggle->Toggle(std::ranges::count(draft.hashtags, hashtag.id) > 0);
  messageInputField->Field()->SetText(draft.text);
  tweetButton->SetInteractable(!WordCheck::IsBlank(draft.text));
  // Isn't awaited, so the player can write while it plays.
  openAnimation->PlayThrough().Ignore();
  // Each visit gets a new source, so an earlier answer can't end this one.
  std::optional<Message> message = co_await answer.emplace(this).Answer();

  co_await openAnimation->PlayThrough(/*backwards=*/true);
  object->SetActive(false);
  co_return message;
}

void TweetInputWindow::CreateHashtagList() {
  const SceneObject& original = *templateHashtag->object;
  // The copies become siblings of the template, in the order of the catalogue.
  for (const auto* row : HashtagCatalog::I()->SortedList()) {
    if (row->type() != FreeHashtag) continue;
    const Ref<SceneObject> chip = Instantiate(original, original.Parent());
    chip->SetActive(true);
    chip->GetInChildren<Text>()->SetText("#" + HashtagExt::Name(*row));
    hashtags.push_back({row->id(), chip->Get<ButtonToggle>()});
  }
}

void TweetInputWindow::SelectAllHashtags(bool all) const {
  for (const Hashtag& hashtag : hashtags) {
    // With all chosen, each chip is on and locked, so Written finds every hashtag without a
    // special case. Otherwise the chips are off and can be chosen singly.
    hashtag.toggle->Toggle(all);
    hashtag.toggle->SetInteractable(!all);
  }
}

void TweetInputWindow::Close(std::optional<Message> message) {
  // There is no source before the first Write, and closing then does nothing.
  if (answer) answer->Set(std::move(message));
}

TweetInputWindow::Message TweetInputWindow::Written() const {
  Message message{.text = messageInputField->Text()};
  // The chips of a draft are switched on even in a reply, so the hidden group decides here.
  if (!hashtagGroup->IsActiveSelf()) return message;
  for (const Hashtag& hashtag : hashtags) {
    if (hashtag.toggle->IsOn()) message.hashtags.push_back(hashtag.id);
  }
  return message;
}

}  // namespace Qel
