#pragma once

#include "minigame/MinigameGCChara.h"

namespace Qel {

class Rigidbody2D;

// The one who runs over the roofs. The land comes to meet them, so physics moves them up and down only.
class MinigameGCPlayer final : public MinigameGCChara {
 public:
  void Fields(FieldVisitor& f) override;
  void FixedStep() override;
  void FrameStep() override;

  void ResetGame();

  // Set by the game each frame.
  bool isPressJump = false;
  bool isPressBoost = false;
  // Read by it.
  bool isDead = false;
  bool isBoost = false;

 private:
  void OnCreate() override;
  void Touch() const;
  void Move();
  bool IsGround() const;
  void UpdateBoost();
  const State& ChooseState() const;

  float jumpSpeed = 128;     // the canvas's units a second
  float gravityScale = 150;  // in these units too
  float boostTime = 1;
  float boostCoolDownTime = 0.5f;
  State stateRun, stateBoost, stateUp, stateLanding, stateDead;

  Ref<Rigidbody2D> rigid;
  const State* curState = nullptr;
  float boostTimer = 0;  // what is left of the boost; below 0, of the pause after it
  bool canBoost = true;  // once between two touches of the ground
};

}  // namespace Qel
