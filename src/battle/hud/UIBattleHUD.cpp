#include "battle/hud/UIBattleHUD.h"

#include "battle/hud/aim/UIBattleReticle.h"
#include "battle/hud/floats/UIFloatWidgets.h"
#include "battle/player/PlayerShared.h"
#include "battle/result/Ranking.h"
#include "battle/session/StateBattle.h"
#include "battle/weapons/Weapon.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/tween/Tweener.h"
#include "online/masterdata/texts/Texts.h"
#include "shell/settings/AccountManager.h"

namespace Qel {
namespace {

const Registered<UIBattleHUD> registered;

constexpr int32_t GangActionCautionNotEnoughStamina = KeyHash("CAUTION_NO_STAMINA");
constexpr int32_t GangActionCautionNoChargeBall = KeyHash("CAUTION_NO_BALL");

}  // namespace

void UIBattleHUD::Fields(FieldVisitor& f) {
  f("rootTeamSurvival", rootTeamSurvival);
  f("textTeamRanking", textTeamRanking);
  f("rootTopPlayerAnim", rootTopPlayerAnim);
  f("animRankUp", animRankUp);
  f("animRankDown", animRankDown);
  f("textPlayerGold", textPlayerGold.text);
  f("animGoldGain", animGoldGain);
  f("playerGoldAnimationDuration", playerGoldAnimationDuration);
  f("iconWeight", iconWeight);
  f("buttonConfig", buttonConfig);
  f("buttonEndGame", buttonEndGame);
  f("rootGangAction", rootGangAction);
  f("rootGangActionCaution", rootGangActionCaution);
  f("textGangActionCaution", textGangActionCaution);
  f("rootGangActionPlayerStatus", rootGangActionPlayerStatus);
  f("uiFloatPlayerStatus", uiFloatPlayerStatus);
  f("reticles", reticles);
  f("transformLockonCursor", transformLockonCursor);
  f("animKillIcon", animKillIcon);
  f("primaryAutoAimMinimumTime", primaryAutoAimMinimumTime);
  f("sliderWeaponReady", sliderWeaponReady);
  f("sliderWeaponReadyAnim", sliderWeaponReadyAnim);
  f("sniperMoveReticle", sniperMoveReticle);
}

void UIBattleHUD::Setup(Ref<StateBattle> owner) {
  battle = owner;
  buttonEndGame->object->SetActive(battle->regulation.rule == Battle::Rule::Trial);
  buttonEndGame->onClick.Remove(this);
  buttonEndGame->onClick.Add(this, [this] {
    buttonEndGame->SetInteractable(false);
    battle->Exit();
  });
}

void UIBattleHUD::ChangePlayer(Ref<PlayerShared> player) {
  Dispose();
  targetPlayer = player;
  goldAnimation.Reset();
  lastGold = player->status.gold.Value();
  uiFloatPlayerStatus->SetupEmbedded(*player);
  // A spectator sees no reticle.
  if (player->IsLocalPlayer()) player->onStateChanged.Add(this, &UIBattleHUD::OnChangedPlayerState);
}

void UIBattleHUD::Dispose() {
  if (targetPlayer) targetPlayer->onStateChanged.Remove(this);
  targetPlayer = nullptr;
  EndAim();
  rootGangAction->SetActive(false);
}

void UIBattleHUD::SetEnable(bool enable, UI::DisableFlag reason) {
  object->SetActive(Allow(disableFlagAll, enable, reason));
}

void UIBattleHUD::SetEnableTeamSurvival(bool enable, UI::DisableFlag reason) {
  Allow(disableFlagTeamSurvival, enable, reason);
}

void UIBattleHUD::SetEnableConfig(bool enable, UI::DisableFlag reason) {
  buttonConfig->object->SetActive(Allow(disableFlagConfig, enable, reason));
}

void UIBattleHUD::OnChangedPlayerState(PlayerStateId state, PlayerStateId previous) {
  if (state == previous) return;
  if (previous == PlayerStateId::Aim) EndAim();
  if (state == PlayerStateId::Aim) {
    isReticleEnable = true;
    const std::optional<AimView> view = View();
    if (view && AccountManager::I()->config.input.isAllowStartingAutoAim)
      autoAim.Start(*view, primaryAutoAimMinimumTime);
  }

  const bool isCharging = state == PlayerStateId::GangActionCharging;
  rootGangAction->SetActive(isCharging);
  if (isCharging) uiFloatPlayerStatus->object->SetParent(rootGangActionPlayerStatus, Keep::LocalPose);
}

void UIBattleHUD::FrameStep() {
  if (!targetPlayer || !battle || !battle->cockpit || !battle->rule) return;
  uiFloatPlayerStatus->UpdateMethod(*battle->cockpit);
  if (isReticleEnable) StepAim();
  if (rootGangAction->IsActiveSelf()) ShowGangActionCaution();

  const TeamSurvivalProgress progress = battle->rule->TeamProgress();
  const bool isPlaying =
      progress == TeamSurvivalProgress::PlayingRobberyPhase || progress == TeamSurvivalProgress::PlayingEscapePhase;
  rootTeamSurvival->SetActive(isPlaying && !UI::Any(disableFlagTeamSurvival));
  if (!rootTeamSurvival->IsActiveSelf()) return;
  ShowGold();
  ShowRank();
}

void UIBattleHUD::ShowGold() {
  const int32_t gold = targetPlayer->status.gold.Value();
  if (gold > std::exchange(lastGold, gold)) animGoldGain->Play();
  textPlayerGold.Set(int32_t(goldAnimation.Advance(float(gold), playerGoldAnimationDuration, Time::Delta())), "#,0");
  iconWeight->SetActive(IsSlowedByGold(*targetPlayer));
}

void UIBattleHUD::ShowRank() {
  const bool isSecret = battle->rule->TeamProgress() == TeamSurvivalProgress::PlayingEscapePhase;
  const bool isRanked =
      targetPlayer->result.maxGetGold >= Ranking::GetPlayerRankInValue(targetPlayer->userData.battleRankId);
  const int32_t rank =
      isSecret || !isRanked || targetPlayer->status.realtimeRank < 1 ? NoRank : targetPlayer->status.realtimeRank;
  const int32_t previous = std::exchange(lastRank, rank);
  rootTopPlayerAnim->SetActive(rank == 1);
  if (rank == NoRank) return textTeamRanking->SetText(isSecret ? "???" : "--");
  if (rank == previous) return;
  textTeamRanking->SetText(std::to_string(rank));
  (rank < previous ? animRankUp : animRankDown)->Play();
}

void UIBattleHUD::ShowGangActionCaution() const {
  const bool isAffordable = targetPlayer->CanSpendGangActionCost();
  const bool lacksBall = targetPlayer->status.gangAction && !targetPlayer->status.gangAction->CanUseGangAction();
  rootGangActionCaution->SetActive(!isAffordable || lacksBall);
  textGangActionCaution->SetText(
      TextOf(TextType::TextUIBattle, isAffordable ? GangActionCautionNoChargeBall : GangActionCautionNotEnoughStamina));
}

}  // namespace Qel
