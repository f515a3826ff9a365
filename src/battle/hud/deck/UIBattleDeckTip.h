#pragma once

#include "core/StepOrder.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class PlayerShared;
class Text;

// A line that tells what a card, the gang action or the special skill does. It is at the top, where it hides nobody. It
// appears while one of them is held, and after a press of the gang action that was short or of the special skill that
// came too early. It also tells that a stun locks the cards, and introduces the two buttons once, in a quiet moment.
// Whoever has pressed a gang's button twice knows it, and sees nothing more about it; the same holds for two stuns.
// Two things are told again: after each press that was too short, that the action must be held; and the first few times
// that the skill is pressed too early, what charges it. That is also told once when the charge stands still, which it
// does for a player who takes no gold for a while.
class UIBattleDeckTip final : public UiComponent {
 public:
  struct Subject {
    // From Stun on, a subject that has come up twice is explained no more.
    enum class Kind { Nothing, Card, Charge, ShortPress, Stun, GangAction, GangSkill };

    bool operator==(const Subject&) const = default;

    Kind kind = Kind::Nothing;
    int32_t slot = 0;  // of a card
  };

  void Fields(FieldVisitor& f) override;
  // Call it once a frame.
  void Step(const PlayerShared& player, Subject subject, bool canIntroduce);
  void Restart() { introductionTime = lingerTime = 0; }
  // Whether the special skill's charge stands still, below its full value.
  bool HasChargeStopped() const;

 private:
  void WatchCharge(const PlayerShared& player);
  Subject Introduction(const PlayerShared& player, bool canIntroduce);
  void Tell(const PlayerShared& player, const Subject& subject) const;

  Ref<SceneObject> panel;
  Ref<Text> textTitle;
  Ref<Text> textLine;
  float introductionSeconds = 6;  // for each of the two buttons, and for the charge
  float lingerSeconds = 1.5f;     // after the finger has lifted

  Subject pressed;
  Subject held;
  Subject shown;
  float introductionTime = 0;
  float lingerTime = 0;
  float lastCharge = 0;
  float unchangedTime = 0;  // since the skill's charge has changed; 0 while it is full
};

}  // namespace Qel
