#pragma once

#include <limits>
#include <map>
#include <vector>

#include "battle/cockpit/IUIBattle.h"
#include "battle/cockpit/OutlineDisplayInfo.h"
#include "battle/protocol/values/PlayerStateId.h"
#include "battle/protocol/values/TeamSurvivalProgress.h"
#include "engine/scene/SceneObject.h"
#include "engine/task/Combine.h"
#include "ui/framework/manager/UI.h"

namespace Qel {

class AimTarget;
class BusrunController;
class Camera;
class CameraEffect;
class DroneClient;
class FollowTransform;
class FollowTransform3DTo2D;
class FxFieldArea;
class FxTargetCircle;
class KillCameraController;
class PlayerClient;
class PlayerConditionCameraEffectController;
class SeeThrough;
class PlayerShared;
class StateBattle;
class TreasureChestClient;
class UIBattleAnnounce;
class UIBattleCountDown;
class UIBattleDeck;
class UIBattleFallingMoney;
class UIBattleGreeting;
class UIBattleHUD;
class UIBattleNetworkCondition;
class UIBattleLanding;
class UIBattleMap;
class UIBattleMatchingLobby;
class UIBattleViewModeCount;
class UIBattleMessageLog;
class UIBattleVirtualPad;
class UIFloatRoot;
class UIFloatWidget;
struct AttackParam;
struct CameraInfo;

// What one viewer sees and controls of a battle: the camera rig, the viewed player, the battle's views and the
// outlines. The battle state owns one at a time, of the kind that fits the participant, and changes it like this:
//
//   old->Dispose();
//   next->Attach(battle, old);
//   co_await next->Setup();
//   ... AddFloatUI for each chest and player ...
//   next->FollowRuleProgress();
//   Destroy(old);
//   next->OnCompletedChangeCockpit();
//
// Any view may be missing: a spectator has no deck, and a replay has no views at all.
class Cockpit : public Component {
 public:
  static constexpr float NoYaw = std::numeric_limits<float>::quiet_NaN();

  // Takes the main camera, the battle's look points and the viewed player of `previous`, which may be empty.
  void Attach(Ref<StateBattle> owner, Ref<Cockpit> previous);
  // Makes the views.
  virtual Task<> Setup() { return {}; }
  // Listens to the progress of the battle's rule until Dispose, and applies the present progress at once.
  void FollowRuleProgress();
  // Binds the views to the timers and counters of the battle's rule.
  void ChangeBattleRule();
  virtual void OnCompletedChangeCockpit() {}
  // Lets go of the rule, the player and the views. The views themselves stay until the cockpit is destroyed.
  virtual void Dispose();
  // For the finish: hides all views but the camera pad.
  void LeaveOnlyTheCamera() const;
  // For the result: disposes itself, and takes all its views and ground effects away. The camera still shows the viewed
  // player, so what hides them stays transparent until EndSeeThrough.
  void Retire();
  void EndSeeThrough() const;
  void FrameStep() override;

  virtual bool IsAudience() const { return false; }
  virtual int32_t LocalPlayerId() const { return localPlayerId; }
  void SetLocalPlayerId(int32_t objectId) { localPlayerId = objectId; }
  bool IsBattleResultStarted() const;
  // Shows or hides the action buttons, the pad, the deck, the heap of money and the floating widgets.
  void SetVisible(bool visible, UI::DisableFlag reason);

  // The camera event of the viewed player's special skill: cuts it short, or jumps ahead to this time.
  void StopGangSkillEvent() const;
  void SkipGangSkillEventTo(float seconds) const;

  // --- What the battle reports ---

  virtual void ChangePlayer(Ref<PlayerShared> /*target*/, Ref<PlayerClient>, bool /*isResetCamera*/) {}
  virtual void OnChat(int32_t /*senderId*/, int32_t /*chatId*/) {}
  virtual void OnTreasureChestDamage(TreasureChestClient&) {}
  virtual void OnStartTeamSurvivalKingpinPlayer(int seconds);

  // --- Floating widgets (CockpitFloats.cpp) ---

  void AddFloatUI(TreasureChestClient& treasureChest);
  void AddFloatUI(PlayerShared& player);
  void AddFloatUI(DroneClient& drone);
  // Only if the viewed player has dealt or taken the hit.
  void ShowDamageNumbers(const AimTarget& victim, const AttackParam& attack, int32_t total) const;
  void UpdateUITopPlayer();

  // --- The viewed player's bus ride (CockpitMatch.cpp) ---

  void OnBusBoarded();
  void OnBusDeparted(BusrunController& run);
  void OnBusLeft();

  // --- The viewed player's knock-out (CockpitDeath.cpp) ---

  // Empty if nothing is known of the attack, or no player has made it.
  Ref<PlayerClient> GetKiller() const;
  // Announces the cause, and returns the killer.
  Ref<PlayerClient> PlayCauseOfDeath() const;
  // A team mate of the viewer's own player who still stands. Empty for a player without a team from the lobby.
  Ref<PlayerClient> GetAliveSameTeamMember() const;
  // Whom to watch next: such a team mate, the killer, or the richest. If none of them stands, `currentTarget`.
  Ref<PlayerClient> GetTargetPlayer(Ref<PlayerClient> currentTarget, Ref<PlayerClient> killer) const;
  // These three take their durations from the controller, or the default ones if it is empty.
  Task<> StartKillCamera(Ref<KillCameraController> controller, Ref<PlayerClient> killer);
  Task<> StartFadeOut(Ref<KillCameraController> controller, float loadingUIDelayTime, std::string textMessage);
  Task<> StartFadeIn(Ref<KillCameraController> controller);

  // --- The camera rig (CockpitRig.cpp) ---

  // Where the pitch lies between its limits, from 0 to 1.
  float LookPointPitchRate() const;
  // The settings of the camera that is shown, or else the first ones.
  const CameraInfo& CurrentCameraInfo() const;
  // Keeps it within the limits.
  void SetLookPointPitch(float pitch);
  // Moves the look point at once, and switches the cameras' damping off for a while.
  void Warp(const Vec3& position);
  void Warp(const Vec3& position, const Quat& rotation);

  // --- Outlines (CockpitOutlines.cpp) ---

  OutlineDisplayInfo& GetOrAddOutlineDisplayInfo(int32_t objectId);
  // NaN without a weapon.
  float GetTargetPlayerCurrentWeaponRange() const;
  bool IsTargetInWeaponRange(const AimTarget& target, float weaponRange) const;
  bool IsTargetInWeaponSight(const AimTarget& target) const;
  // Before a team battle starts, the viewer sees only the players of their own bus.
  bool IsGreetingInvisiblePlayerAndGreeting(const PlayerShared& player) const;
  bool IsGreetingInvisiblePlayer(const PlayerShared& player) const;

  Ref<StateBattle> battle;
  Ref<PlayerShared> targetPlayer;  // the viewed player
  // The viewed player's head turns to these two. The HUD keeps the first, and the mission's navigation line the second.
  Ref<AimTarget> autoAimTarget;
  std::vector<Vec3> missionPathCorners;

  Ref<Camera> camera;
  Ref<CameraEffect> cameraEffect;
  Ref<SeeThrough> seeThrough;
  Ref<SceneObject> lookPoint;     // the cameras follow it
  Ref<SceneObject> lookPointAim;  // its child, which the aiming camera follows
  Ref<FollowTransform> lookPointFollowTransform;
  Vec2 lookPointEulerAngles;  // pitch and yaw
  float lookPointPitchMin = -45;
  float lookPointPitchMax = 45;
  float targetCameraYaw = NoYaw;  // the camera turns to these by itself
  float targetCameraYawWalkToIdle = NoYaw;
  bool isDisableInterpolationOnNextUpdate = false;

  Ref<UIBattleVirtualPad> uiBattleVirtualPad;
  Ref<UIFloatRoot> uiFloatRoot;
  Ref<UIBattleHUD> uiBattleHud;
  bool canUseVoiceChat = false;  // as the battle began
  Ref<UIBattleDeck> uiBattleDeck;
  Ref<UIBattleAnnounce> uiBattleAnnounce;
  Ref<UIBattleMessageLog> uiBattleMessageLog;
  Ref<UIBattleNetworkCondition> uiBattleNetworkCondition;
  Ref<FxTargetCircle> fxActionTargetCircle;
  Ref<FxFieldArea> fxFieldArea;

  Ref<UIBattleMap> uiBattleMap;
  Ref<UIBattleMatchingLobby> uiBattleMatchingLobby;
  Ref<UIBattleGreeting> uiBattleGreeting;
  Ref<UIBattleCountDown> uiBattleCountDown;
  Ref<UIBattleLanding> uiBattleLanding;
  Ref<UIBattleFallingMoney> uiBattleFallingMoney;
  Ref<UIBattleViewModeCount> uiBattleViewModeCount;

  bool isFadingOut = false;  // from the start of a fade-out to the start of its fade-in
  bool isCreatedGameStartUI = false;
  bool isNeedUpdateOutlineNextUpdate = false;
  float playerChangeTime = -1;  // battle time

 protected:
  // The views that a phase of a team battle shows. It hides the others.
  struct PhaseViews {
    bool fight = false;  // the deck, the standing and the map
    bool floats = false;
    bool pad = false;
    bool config = false;
    bool lobby = false;
    bool greeting = false;
  };

  static bool IsWatchable(const Ref<PlayerClient>& player);

  void OnDestroy() override;
  // For each new phase, up to the finish.
  virtual void OnChangedTeamSurvivalProgress(TeamSurvivalProgress /*progress*/, TeamSurvivalProgress /*previous*/) {}
  // The trial or the tutorial has begun to play.
  virtual void OnChangedTrialProgress();
  virtual void OnChangedPlayerState(PlayerStateId /*state*/, PlayerStateId /*previous*/) {}
  // The sequence after the viewed player's knock-out.
  virtual Task<> PlayTargetPlayerDie() { return {}; }
  // Shows or hides those of the views that this cockpit has. A view shows when no reason hides it.
  template <class... Views>
  static void Show(bool visible, UI::DisableFlag reason, const Ref<Views>&... views) {
    ((views ? views->SetEnable(visible, reason) : void()), ...);
  }
  // Makes it the viewed player, in place of the last: the cameras and the effects follow it (CockpitPlayer.cpp).
  void RegisterPlayer(Ref<PlayerShared> target);

  // Registers a view on the battle's canvas. If it is an IUIBattle, Dispose disposes it. Fails if there is no template.
  template <class T>
  Task<Ref<T>> RegisterView(std::string path) {
    return OnSuccess(RegisterViewObject(std::move(path)), [](Ref<SceneObject> view) { return view->Get<T>(); });
  }
  Task<> SetupPad();
  // The floats' root and the HUD, with its settings button.
  Task<> SetupHud();
  // The announcements and the network's warning, which lie above the other views.
  Task<> SetupNotices();
  void AddTopPlayerSign();
  // For a hit on the viewed player.
  void ShowDamageDirection(const PlayerShared& victim, const AttackParam* attack) const;
  // The target circle and the range indicator.
  Task<> SetupGroundEffects();
  void AttachGroundEffects() const;
  // The event object of the viewed player's special skill. Who plays also sees the cut-in camera and overlay.
  void PlayGangSkillEvent();
  // Shows or hides what would cover the viewed player's close-up. An announcement waits while it is hidden.
  virtual void SetOverlaysVisible(bool visible);

  // The map, and the panels of a team battle.
  Task<> SetupMatchViews();
  void ShowPhaseViews(const PhaseViews& shown);
  void PlayStageMusic() const;
  // Hides what makes way for the bus ride, or shows it again.
  virtual void SetRidingBus(bool isRiding);

  // Lets the look point, the cameras and the condition effect follow the viewed player.
  void TrackTargetPlayer();
  // Shows this camera in place of the other cameras of the viewed player's actions.
  void RaiseCamera(std::string_view name) const;
  void ClearYawTargets() { targetCameraYaw = targetCameraYawWalkToIdle = NoYaw; }
  void OnPlayerCrouch(bool isCrouching);
  // Gives the cameras of the viewed player's actions that player's own framing, or takes it away.
  void SetupPlayerVirtualCameraSettings(bool isSyncCamera);
  void UpdateOutline();

  std::map<int32_t, OutlineDisplayInfo> outlineDisplayInfos;
  Ref<PlayerConditionCameraEffectController> playerConditionCameraEffectController;
  Ref<SceneObject> specialSkillEventObject;

 private:
  Task<Ref<SceneObject>> RegisterViewObject(std::string path);
  Task<> OpenConfig();
  // Keeps the picture to the viewed player for as long as the camera of their close-up exists.
  Task<> ShowCloseUp(Ref<SceneObject> closeUp);
  void OnPlayerHurt(const PlayerShared& victim, const AttackParam& attack) const;
  Ref<UIFloatWidget> AddEnemyStatus(AimTarget& enemy, float height);
  bool HasFloatUI(const AimTarget& target) const;
  bool IsBeginner() const;
  void UnregisterPlayer();
  void OnChangedPlayerWeapon();
  void OnPlayerDamage(PlayerShared& damager, const AttackParam* attack);
  void OnRuleProgressChanged();
  // What every cockpit does in a new phase of a team battle. It does nothing under another rule.
  void FollowMatchProgress();
  void PlayStageTransition() const;
  void PlayAmbientSound() const;
  void ShowBusProgress() const;
  void DestroyGroundEffects() const;
  bool IsOtherValidTarget(const AimTarget& target) const;

  std::vector<Ref<IUIBattle>> disposableViews;
  std::vector<Ref<UIFloatWidget>> floatWidgets;
  Ref<FollowTransform3DTo2D> uiFloatPlayerTopPlayerSign;
  Ref<BusrunController> shownBusrun;  // while the map shows the buses
  TeamSurvivalProgress shownMatchProgress = TeamSurvivalProgress::Invalid;
  int32_t localPlayerId = 0;
  int shownCloseUps = 0;
};

// The cockpit of a replay. It makes no views and never changes its viewed player.
class CockpitReplay final : public Cockpit {};

}  // namespace Qel
