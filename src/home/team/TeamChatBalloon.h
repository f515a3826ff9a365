#pragma once

#include "engine/scene/Component.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Button;
class FollowTransform3DTo2D;
class HomePlayer;
class RectTransform;
class Text;
class VoiceIconControl;

// Floats above a team member's gang on the lobby's street: their name, whether they are ready, and, for two seconds,
// what they say.
class TeamChatBalloon final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // With a fixed position it floats where the gang's place has it, else at the height that the gang itself wants.
  Task<> Setup(Ref<HomePlayer> homePlayer, bool isFixedPosition);
  void SetPlayerName(const std::string& name) const;
  void SetPlayerIcon(int32_t iconId);
  void SetGang(int32_t gangId);
  void SetReady(bool ready) const;
  void SetLeader(bool leader) const;
  // A text that needs more than three lines is cut. An empty one shows nothing.
  void ShowSpeechText(const std::string& speech);

  Ref<Button> profileButton;

 private:
  FollowTransform3DTo2D& Follower() const;
  void ShowMessage(bool on) const;

  Ref<SceneObject> userNameRoot;
  Ref<Text> userNameText;
  PictureSlot playerIcon;
  Ref<SceneObject> readyText;
  Ref<SceneObject> preparationText;
  Ref<SceneObject> leaderIconImage;
  Ref<VoiceIconControl> voiceIconControl;
  Ref<RectTransform> messageRoot;
  Ref<Text> messageText;

  bool isFixedPosition = false;
  Task<> loadingHeight;
  float speechSecondsLeft = 0;
};

}  // namespace Qel
