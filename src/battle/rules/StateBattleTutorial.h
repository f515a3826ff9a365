#pragma once

#include "battle/rules/PracticeRule.h"
#include "core/ReactiveProperty.h"

namespace Qel {

enum class TutorialProgress { Invalid, WaitPlayerCreate, InitPhase, Playing, BattleResult };

// A new player's first battle, with a fixed gang and deck. The TutorialManager plays its lessons, whose stages
// (battle/tutorial) allow one action after another. The first time, the opening movie follows it.
class StateBattleTutorial final : public PracticeRule {
 public:
  static Battle::Regulation Regulation();

  Task<> Start() override;
  Task<> Exit() override;
  bool CanPostInitBot() const override { return progress.Value() != TutorialProgress::Invalid; }
  // The deck's item of the card that the player has used first. May be empty.
  Ref<SceneObject> FindBattleBulletButtonObject() const;

  ReactiveProperty<TutorialProgress> progress;
  bool battleTutorialFinish = false;  // set it to end the battle
  int32_t usedBulletSlotIndex = -1;

 private:
  void OnDestroy() override;
  Task<> Play();
  void RotatePlayer(Ref<SceneObject> target, float cameraYaw) const;
  Task<> PlayOpeningMovie();
};

}  // namespace Qel
