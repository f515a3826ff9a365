#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/task/Source.h"

namespace Qel {

class Button;
class ButtonToggle;
class CorrectedInputField;
class PlayableDirectorController;

// The window in which the player writes a post with its hashtags, or a reply.
class TweetInputWindow final : public Component {
 public:
  struct Message {
    std::string text;
    std::vector<int32_t> hashtags;
  };

  void Fields(FieldVisitor& f) override;
  // Begins with a draft, which may be empty. Returns nothing if the player closes the window.
  Task<std::optional<Message>> Write(bool isReplyMode, Message draft);

 private:
  struct Hashtag {
    int32_t id = 0;
    Ref<ButtonToggle> toggle;
  };

  void OnCreate() override;
  void CreateHashtagList();
  void SelectAllHashtags(bool all) const;
  void Close(std::optional<Message> message);
  Message Written() const;

  Ref<CorrectedInputField> messageInputField;
  Ref<SceneObject> hashtagGroup;
  Ref<ButtonToggle> allHashtagsToggle;  // while it is on, the post carries them all
  Ref<ButtonToggle> templateHashtag;
  Ref<Button> tweetButton;
  Ref<Button> closeButton;
  Ref<PlayableDirectorController> openAnimation;  // played backwards, it closes the window

  std::vector<Hashtag> hashtags;
  std::optional<Source<std::optional<Message>>> answer;
};

}  // namespace Qel
