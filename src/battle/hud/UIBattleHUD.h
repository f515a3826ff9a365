#pragma once

#include "battle/cockpit/IUIBattle.h"
#include "battle/hud/HudParts.h"
#include "battle/hud/aim/Aiming.h"
#include "battle/protocol/values/PlayerStateId.h"
#include "core/StepOrder.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class Button;
class FillableGraphic;
class StateBattle;
class UIBattleReticle;
class UIBattleVirtualPad;
class UIFloatPlayerStatus;
class VoiceIconControl;

// The main display of a battle: the reticle, the viewed player's gold and rank, and the buttons in the corner.
// It is also that player's aiming service: each frame it finds what lies under the reticle, and what the auto-aim
// holds.
class UIBattleHUD final : public UiComponent, public IUIBattle {
 public:
  static constexpr int StepOrder = StepPlace::Hud;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  // After the cameras of the same frame, or whoever runs across would already be a step ahead of the reticle.
  void StepAim();
  void Setup(Ref<StateBattle> owner);
  void ChangePlayer(Ref<PlayerShared> player);
  void Dispose() override;

  // Each part shows while it has no reason to hide.
  void SetEnable(bool enable, UI::DisableFlag reason);
  void SetEnableTeamSurvival(bool enable, UI::DisableFlag reason);  // the rank and the gold
  void SetEnableConfig(bool enable, UI::DisableFlag reason);        // the settings and voice chat buttons
  void SetVoiceChatActive(bool isActive);
  // Puts the buttons beside the large map, or back beside the small one.
  void MakeRoomForMap(bool isMapLarge);

  // --- Aiming (UIBattleHUDAim.cpp) ---

  void ChangeReticleEnable(bool enable);
  bool IsReticleEnable() const { return isReticleEnable; }
  // Nothing without a player who has a weapon.
  std::optional<AimView> View() const;
  // As of the last step. Null if there is none.
  const ReticleTarget* GetNearestReticleAttackTargetOrWall() const { return reticleTargets.Nearest(); }
  Ref<AimTarget> GetReticleAttackTarget() const { return reticleTargets.AttackTarget(); }
  // That target's point, or else the point under the reticle that is `weaponReach` beyond the player.
  std::optional<Vec3> GetReticleLookAtPosition(float weaponReach) const;
  const AutoAim& GetAutoAim() const { return autoAim; }
  bool IsCameraControlling() const;
  // What the auto-aim would take if aiming began now. May be empty.
  Ref<AimTarget> ChooseFirstTarget();

  // For the sniper rifle. Its scope's ring closes in once the fade time is over.
  void SetReticleFadeIn(float fadeTime);
  void SetReticleFadeTime(float time) { reticleMaskFadeCurTime = time; }
  void SetSniperReticleChargeRate(float rate);

  Ref<Button> buttonConfig;
  Ref<Button> buttonVoiceChat;
  Ref<SceneObject> placeOfChat;            // kept free between the two, for UIBattleChat's button
  Ref<VoiceIconControl> voiceIconControl;  // the player's own

 private:
  static constexpr int32_t NoRank = std::numeric_limits<int32_t>::max();

  void OnChangedPlayerState(PlayerStateId state, PlayerStateId previous);
  void ApplyPlayerGold();
  void ApplyTeamRanking();
  void ShowRank(int32_t rank);
  void ShowGangActionCaution() const;

  const UIBattleVirtualPad* Pad() const;  // null while a spectator watches
  void StartAutoAim();
  UIBattleReticle& OnChangeWeapon(const Weapon& weapon);
  void StepAutoAim(const AimView& view);
  void ShowKillIcon() const;
  void SetReticleCandidates(bool isCandidate) const;
  void StepSniperZoom();

  Ref<SceneObject> rootTeamRanking;  // with the gold
  Ref<Text> textTeamRanking;
  Ref<SceneObject> rootTopPlayerAnim;
  Ref<TweenSet> playableTeamRankUp;
  Ref<TweenSet> playableTeamRankDown;
  NumberText textPlayerGold;
  Ref<TweenSet> animGoldGain;
  float playerGoldAnimationDuration = 0.5f;
  Ref<SceneObject> iconWeight;
  Ref<Button> buttonEndGame;
  Ref<SceneObject> rootButtons;  // moves between the next two
  Ref<SceneObject> buttonsRootSmallMap;
  Ref<SceneObject> buttonsRootBigMap;

  Ref<SceneObject> rootGangAction;
  Ref<SceneObject> rootGangActionCaution;
  Ref<Text> textGangActionCaution;
  Ref<SceneObject> rootGangActionPlayerStatus;
  Ref<UIFloatPlayerStatus> uiFloatPlayerStatus;

  std::array<Ref<UIBattleReticle>, 4> reticles;  // by aim type
  Ref<RectTransform> transformLockonCursor;
  Ref<TweenSet> animKillIcon;
  float primaryAutoAimMinimumTime = 0;
  Ref<FillableGraphic> sliderWeaponReady;
  Ref<SceneObject> sliderWeaponReadyAnim;
  Ref<Tweener> sniperMoveReticle;

  Ref<StateBattle> battle;
  Ref<PlayerShared> targetPlayer;
  UI::DisableFlag disableFlagAll = UI::DisableFlag::None;
  UI::DisableFlag disableFlagTeamSurvival = UI::DisableFlag::None;
  UI::DisableFlag disableFlagConfig = UI::DisableFlag::None;
  bool isVoiceChatButtonActive = false;
  AnimationValue goldAnimation;
  int32_t lastGold = 0;
  int32_t lastRank = NoRank;

  bool isReticleEnable = false;
  ReticleTargets reticleTargets;
  AutoAim autoAim;
  float reticleMaskFadeCurTime = 0;
};

}  // namespace Qel
