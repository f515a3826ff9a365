#pragma once

#include "battle/cockpit/Cockpit.h"
#include "core/StepOrder.h"

namespace Qel {

class LocalPlayer;

// The cockpit of a participant who plays. It turns the pad's and the deck's events into the local player's keys, and
// steers the camera.
class CockpitBattle final : public Cockpit {
 public:
  static constexpr int StepOrder = StepPlace::Cockpit;

  Task<> Setup() override;
  void Dispose() override;
  void FrameStep() override;
  int32_t LocalPlayerId() const override;
  void ChangePlayer(Ref<PlayerShared> target, Ref<PlayerClient> replica, bool isResetCamera) override;
  void UnregisterPlayerOnResult() override;

  // Hides the controls while the player's state allows none.
  void SetEnableControlArea(bool enable);

  // --- For weapons and special skills (CockpitBattleCamera.cpp) ---

  bool IsAimingCamera() const;
  bool IsGyroControlling() const;
  // Through the reticle.
  Ray GetCameraRay() const;
  // Where that ray meets the stage within `distance`.
  std::optional<Vec3> CameraGroundHit(float distance) const;
  // How far away that ray comes down to `baseHeight`, and `maxDistance` at most.
  float GetCameraGroundDistance(float baseHeight, float maxDistance) const;
  // The camera's pitch, from 0 to 360.
  float GetCameraAngle() const;
  // 1 while the camera looks level or up. It falls to 0 at `minAngle` before the steepest look down.
  float GetCameraAngleRate(float minAngle) const;
  void SetTransitionCamera();

  Ref<LocalPlayer> localPlayer;    // the rule sets it
  Ref<PlayerClient> playerClient;  // the local player's replica
};

}  // namespace Qel
