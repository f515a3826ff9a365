#pragma once

#include <vector>

#include "core/StepOrder.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class AimTarget;
class Cockpit;
class UIBattleVirtualPadEnemyRadar;

// The arrows around the pad's ring, which point at the nearest opponents that the camera sees or that a mark gives
// away. Its search also tells the cockpit which players and drones to outline. It is on the pad's object.
class UIBattleVirtualPadRadar final : public UiComponent {
 public:
  static constexpr int StepOrder = StepPlace::Hud;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  void Search(Cockpit& cockpit);
  bool HasItem(const Ref<AimTarget>& target) const;
  void AssignItem(Ref<AimTarget> target);

  Ref<SceneObject> enemyRadarRoot;  // the middle of the ring
  Ref<SceneObject> enemyRadarPrefab;
  int enemyRadarMaxNum = 8;

  std::vector<Ref<AimTarget>> enemyRadarTargetBuffer;  // those to point at, the nearest to the camera first
  std::vector<Ref<UIBattleVirtualPadEnemyRadar>> enemyRadars;
};

}  // namespace Qel
