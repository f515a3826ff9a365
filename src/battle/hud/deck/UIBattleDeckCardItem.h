#pragma once

#include "battle/hud/HudParts.h"
#include "battle/protocol/values/CardState.h"
#include "engine/object/Event.h"
#include "engine/ui/events/PointerEvent.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class BulletIcon;
class CanvasGroup;
class FillableGraphic;
namespace Battle {
class Card;
}

// One slot of the deck. It shows its card's state, and turns a tap into a request to use it.
class UIBattleDeckCardItem final : public UiComponent, public IPressHandler, public IDragHandler {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  // The card may be empty.
  void Setup(Ref<Battle::Card> shown);
  void SetLocked(bool locked);
  // Drops the press, so that its release uses nothing.
  void CancelPress();
  // Plays the sound of a use. False if one is running already.
  bool OnUse();

  // Whether a finger has held it for `seconds`, and letting go now would use it.
  bool IsHeldFor(float seconds) const;
  const Ref<Battle::Card>& GetCard() const { return card; }

  // Neither comes while it is locked.
  Event<> onPointerDown;
  Event<> onUseRequested;

 private:
  struct Press {
    int pointerId = 0;
    double time = 0;
    bool wouldUse = true;
  };

  void OnDisable() override { CancelPress(); }
  void OnPointerDown(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  bool CanUse() const;
  void OnCardStateChanged(CardState state, CardState previous);
  void ShowPicture();

  Ref<BulletIcon> icon;
  Ref<CanvasGroup> bulletGrp;
  float lockedAlpha = 0.5f;
  Ref<SceneObject> rootSkillCoolTime;
  Ref<FillableGraphic> imageSkillCoolTime;
  Ref<Text> textSkillCoolTime;
  Ref<SceneObject> rootSkillInUse;
  Ref<FillableGraphic> imageSkillInUse;
  Ref<SceneObject> rootSkillCanUse;
  Ref<SceneObject> imageSkillSealed;
  Ref<Tweener> useUpDownAnimation;

  Ref<Battle::Card> card;
  int32_t shownCopiedCardId = 0;
  int32_t shownTenths = -1;
  bool isLocked = false;
  bool isUsing = false;
  float unansweredTime = 0;  // since a use that the card has not begun yet
  std::optional<Press> press;
};

}  // namespace Qel
