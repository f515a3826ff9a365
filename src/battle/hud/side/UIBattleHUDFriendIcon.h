#pragma once

#include "battle/hud/HudParts.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Cockpit;
class FillableGraphic;
class PlayerShared;

// A team mate's card: the face, the life, and what they have just said. Nothing shows one yet.
class UIBattleHUDFriendIcon final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Empty unbinds it.
  void ChangePlayer(Ref<PlayerShared> player);
  // The viewer has a viewed player.
  void UpdateMethod(const Cockpit& viewer);

 private:
  void ShowState() const;
  void ShowChat(const Cockpit& viewer);

  PictureSlot faceIcon;
  Ref<FillableGraphic> imageHpGauge;
  Ref<FillableGraphic> imageDamageGauge;  // the life that is missing
  Ref<TweenSet> animDamage;
  Ref<SceneObject> rootDying;
  Ref<SceneObject> imageDead;
  Ref<SceneObject> rootBalloon;
  Ref<Text> textBalloon;

  Ref<PlayerShared> target;
  float lastMessageLogTime = 0;
};

}  // namespace Qel
