#pragma once

#include "core/StepOrder.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class PlayerShared;
class Text;

// A line beside the deck that tells what a card, the gang action or the special skill does. It appears while one of
// them is held, and after a press of the gang action that was short or of the special skill that came too early. After
// a press of a card that the aim locks, it tells that. It also introduces the two buttons once as the fight begins.
// Whoever has pressed a gang's button twice knows it, and sees nothing more about it.
class UIBattleDeckTip final : public UiComponent {
 public:
  enum Subject : int32_t { Nothing = -1, Card1, LockedCard1 = 50, GangAction = 100, GangSkill };

  void Fields(FieldVisitor& f) override;
  // Call it once a frame. `subject` is a card's slot, that slot after LockedCard1, or one of the buttons.
  void Step(const PlayerShared& player, int32_t subject, bool canIntroduce);
  void Restart() { introductionTime = lingerTime = 0; }

 private:
  int32_t Introduction(const PlayerShared& player, bool canIntroduce);
  void Tell(const PlayerShared& player, int32_t subject) const;

  Ref<SceneObject> panel;
  Ref<SceneObject> placeWhileAiming;  // where the panel leaves the reticle free
  Ref<Text> textTitle;
  Ref<Text> textLine;
  float introductionSeconds = 6;  // for each of the two buttons
  float lingerSeconds = 1.5f;     // after the finger has lifted

  int32_t pressed = Nothing;
  int32_t held = Nothing;
  int32_t shown = Nothing;
  float introductionTime = 0;
  float lingerTime = 0;
};

}  // namespace Qel
