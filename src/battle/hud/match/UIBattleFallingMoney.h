#pragma once

#include "battle/hud/HudParts.h"
#include "core/StepOrder.h"
#include "engine/base/Random.h"
#include "engine/object/Asset.h"

namespace Qel {

class CanvasGroup;
class Template;

// A coin of the heap.
class UIBattleFallingMoneyItem final : public Component {
 public:
  enum class State { Open, Close, Closed };  // in the heap; dropping out of it; waiting for its next use

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  // The speed is in the canvas's units a second.
  void Open(Vec2 position, float angle, Vec2 velocity);
  // Lets it fall through the floor.
  void CloseRequest();
  State GetState() const { return state; }

 private:
  float disablePositionY = 0;  // it is gone once it is lower than this
  State state = State::Closed;
};

// A heap of coins that shows how much money the viewed player holds. Money that comes falls onto it, and money that is
// lost drops out of it.
class UIBattleFallingMoney final : public Component {
 public:
  static constexpr int StepOrder = StepPlace::Hud;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  // Hides it while there is a reason. The coins go on falling.
  void SetEnable(bool enable, UI::DisableFlag reason);

  int32_t currentValue = 0;

 private:
  void Emit();

  Ref<CanvasGroup> canvasGroupContents;
  std::vector<AssetRef<Template>> itemTemplates;
  Ref<SceneObject> emitRoot;
  std::vector<Ref<SceneObject>> emitPoints;
  Vec2 emitPositionRandomRange;
  Vec2 initialVelocity;  // in the canvas's units a second
  Vec2 initialVelocityRandomRange;
  int32_t emitThresholdValue = 1;  // the money of a unit
  int32_t unitObjectNum = 1;       // the coins of a unit
  int32_t unitNumMax = 0;

  Random random;  // its own, so that it doesn't touch the battle
  std::vector<Ref<UIBattleFallingMoneyItem>> items;
  int32_t prevValue = 0;
  UI::DisableFlag disableFlag = UI::DisableFlag::BattleState;
};

}  // namespace Qel
