#pragma once

#include "battle/cockpit/Cockpit.h"
#include "core/StepOrder.h"

namespace Qel {

class FxNavigationLine;
class LocalPlayer;
class UIBattleChat;

// The cockpit of a participant who plays. It turns the pad's and the deck's events into the local player's keys, and
// steers the camera.
class CockpitBattle final : public Cockpit {
 public:
  static constexpr int StepOrder = StepPlace::Cockpit;

  Task<> Setup() override;
  void FrameStep() override;
  int32_t LocalPlayerId() const override;
  void ChangePlayer(Ref<PlayerShared> target, Ref<PlayerClient> replica, bool isResetCamera) override;
  void OnStartTeamSurvivalKingpinPlayer(int seconds) override;

  void OnTreasureChestDamage(TreasureChestClient& chest) override;
  void OnChat(int32_t senderId, int32_t chatId) override;

  // Hides the controls while the player's state allows none.
  void SetEnableControlArea(bool enable);

  // Shows the way to `goal` on the ground, or no way.
  void SetPersonalNavigationLine(std::optional<Vec3> goal);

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
  void SetTransitionCamera() const { RaiseCamera("Transition"); }

  // The battle client sets the first, and hands the second to ChangePlayer.
  Ref<LocalPlayer> localPlayer;
  Ref<PlayerClient> playerClient;  // its hidden twin

  Ref<UIBattleChat> uiBattleChat;          // the tutorial has none
  Ref<FxNavigationLine> fxNavigationLine;  // made with the first pin

  // What the developers' figures tell: the shares of their way that the auto-aim and the camera turn in 1/60 s.
  float autoAimInterpolation = 0;
  float finalLookPointRotationInterpolation = 0;

 private:
  void OnChangedTeamSurvivalProgress(TeamSurvivalProgress progress, TeamSurvivalProgress previous) override;
  // The cause, the kill camera, and the change to a spectator's cockpit behind a countdown (CockpitBattleDeath.cpp).
  Task<> PlayTargetPlayerDie() override;
  void UpdateGroundEffects() const;

  // CockpitBattleInput.cpp
  void ListenToPad();

  // CockpitBattleChat.cpp
  Task<> SetupChat();
  void ShowChatOfState(PlayerStateId state) const;
  void SetOverlaysVisible(bool visible) override;
  void OnClickChatButton(int32_t chatId);
  void OnClickEmotionButton(int32_t emotionId);

  // CockpitBattleNavigation.cpp
  void ListenToMapPins();
  void OnChangeNavigationPoint(std::optional<Vec3> goal);
  void EndNavigationOnArrival() const;

  // CockpitBattleHud.cpp
  Task<> SetupDeck();
  void BindHud();
  void OnPlayerGoldChanged(int32_t gold, int32_t previous);
  void ShowGangSkillRange(bool isShown) const;
  void ShowCardRange(int32_t slot) const;

  // CockpitBattlePlayer.cpp
  void OnChangedPlayerState(PlayerStateId state, PlayerStateId previous) override;
  void ShowCameraOfState(PlayerStateId state, PlayerStateId previous);
  void SetEnableActions(bool enable) const;

  // CockpitBattleCamera.cpp
  void OnInputCameraPadDelta(Vec2 delta);
  void OnInputGyroDelta(Vec2 rate);
  void SteerCamera();
  bool IsCameraPadPressed() const;
  bool IsFollowingPlayer() const;
  // Both return the degrees of this frame.
  float FollowTurn() const;
  float LockOnTurn() const;
  // Returns the share of the way that it pulls in a sixtieth of a second.
  float PullToAutoAimTarget();

  Ref<AimTarget> lockonDodgeTarget;
  float lastGetMoneySePlayedTime = 0;
  bool isFirstPerson = false;
};

}  // namespace Qel
