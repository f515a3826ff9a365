#pragma once

#include "battle/hud/HudParts.h"
#include "battle/session/StateBattle.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Graphic;

// One row of a chat log, which destroys itself after a while. The battle shows its chat as balloons, and has no log.
class UIBattleChatMessageItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  // Without a sender, the row is a notice.
  void Setup(const StateBattle& battle, const StateBattle::MessageLog& entry, Ref<PlayerShared> sender);

 private:
  PictureSlot imageFaceIcon;
  Ref<Text> textPlayerName;
  Ref<Text> textMessage;
  Ref<Graphic> imageMessageBalloon;
  Color colorMyMessage;
  Color colorOtherPlayerMessage;
  float duration = 5;

  float lifeTime = 0;
};

}  // namespace Qel
