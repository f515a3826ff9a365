#pragma once

#include "battle/cockpit/AudienceUpdateComponent.h"
#include "battle/cockpit/Cockpit.h"
#include "core/StepOrder.h"

namespace Qel {

class UIBattleAudience;

// The cockpit of a viewer who only watches: from the start, or since their own player was knocked out. It shows one
// player at a time, tells the server whom, and offers the way out of the battle.
class CockpitAudience final : public Cockpit {
 public:
  static constexpr int StepOrder = StepPlace::Cockpit;

  // The whole seconds by which the server delays a spectator's world.
  static int32_t DelaySeconds();

  Task<> Setup() override;
  void OnCompletedChangeCockpit() override;
  void Dispose() override;
  void FrameStep() override;
  bool IsAudience() const override { return true; }
  void ChangePlayer(Ref<PlayerShared> target, Ref<PlayerClient> replica, bool isResetCamera) override;

  // To the next one who stands, by team and object id; -1 goes back. While a team mate stands, only the team is shown.
  void NextPlayer(int32_t addIndex);
  // The mode is kept in the viewer's settings.
  void NextCameraMode();

  Ref<UIBattleAudience> uiBattleAudience;

 private:
  void OnChangedTeamSurvivalProgress(TeamSurvivalProgress progress, TeamSurvivalProgress previous) override;
  void OnChangedTrialProgress() override;
  void SetRidingBus(bool isRiding) override;

  void UpdatePlayerList();
  // `mate` is one of the viewer's own who still stands, if any.
  bool IsChoice(const Ref<PlayerClient>& player, const Ref<PlayerClient>& mate) const;
  bool HasAnotherChoice() const;
  void FindSomebodyToWatch();
  Task<> PlayTargetPlayerDie() override;
  Task<> WaitLoadingChangePlayer(Ref<PlayerClient> player);
  Task<> ExecFadeOut();
  // Waits for the stage's detail around the player first.
  Task<> ShowAndFadeIn(Ref<PlayerClient> player);
  Task<> ExecFadeIn();

  // CockpitAudienceLeave.cpp
  Task<> ConfirmLeaveBattle();
  Task<> OnConfirmedLeaveBattle();
  Task<> AnnounceLeaving();

  // CockpitAudienceCamera.cpp
  void ChangeCameraMode();
  void TurnCamera(Vec2 degrees);
  void OnInputCameraPadDelta(Vec2 delta);
  void OnInputGyroDelta(Vec2 rate);
  void OnChangedPlayerState(PlayerStateId state, PlayerStateId previous) override;
  // As the viewed player looks.
  Vec2 SyncedLookAngles() const;
  void SteerCamera();

  std::vector<Ref<PlayerClient>> playerList;  // without enemies, by team and object id
  Task<> waitLoadingChangePlayer;             // a switch, by a button or after a knock-out
  AudienceUpdateComponent audienceUpdateComponent;
};

}  // namespace Qel
