#pragma once

#include "battle/cockpit/Cockpit.h"
#include "battle/protocol/values/PlayerStateId.h"
#include "core/StepOrder.h"

namespace Qel {

class UIBattleAudience;
struct AttackParam;

// The cockpit of a viewer who only watches: from the start, or since their own player was knocked out. It shows one
// player at a time, tells the server whom, and offers the way out of the battle.
class CockpitAudience final : public Cockpit {
 public:
  static constexpr int StepOrder = StepPlace::Cockpit;

  Task<> Setup() override;
  void Dispose() override;
  void FrameStep() override;
  bool IsAudience() const override { return true; }
  void ChangePlayer(Ref<PlayerShared> target, Ref<PlayerClient> replica, bool isResetCamera) override;

  // To the next one who stands, by team and object id; -1 goes back. While a team mate stands, only the team is shown.
  void NextPlayer(int32_t addIndex);
  void NextCameraMode();

 private:
  void OnRuleProgressChanged() override;
  void SetRidingBus(bool isRiding) override;
  void UnregisterPlayer();
  void FindSomebodyToWatch();
  Task<> SwitchTo(Ref<PlayerClient> player, float delaySeconds);
  void SendAudienceUpdate();
  Task<> ConfirmLeaveBattle();
  Task<> AnnounceLeaving();

  // CockpitAudienceCamera.cpp
  void ChangeCameraMode();
  void TurnCamera(Vec2 degrees);
  void OnInputCameraPadDelta(Vec2 delta);
  void OnInputGyroDelta(Vec2 rate);
  void OnChangedPlayerState(PlayerStateId state, PlayerStateId previous);
  void OnChangedPlayerWeapon();
  void OnPlayerDamage(PlayerShared& damaged, const AttackParam* attack);
  // As the viewed player looks.
  Vec2 SyncedLookAngles() const;
  void SteerCamera();

  Ref<UIBattleAudience> uiBattleAudience;
  Task<> switching;

  int32_t updateFrame = 0;  // orders the reports to the server
  int32_t lastObjectId = 0;
  float sendingTimer = 0;
};

}  // namespace Qel
