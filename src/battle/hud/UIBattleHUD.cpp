/*
 * Shows the viewed player's gold, rank and gang action status, and hides or moves the parts around
 * them. Setup binds the battle, ChangePlayer binds a player, and Dispose lets him go. From there
 * two paths run: the player's state changes switch the reticle and the gang action panel, while
 * FrameStep polls gold and rank and keeps the last values to notice a change. FrameStep does
 * nothing until both battle and player are set. The reasons to hide a part are kept in flags that
 * outlive a change of player.
 */
#include "battle/hud/UIBattleHUD.h"

#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/hud/aim/UIBattleReticle.h"
#include "battle/hud/floats/UIFloatPlayerStatus.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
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
#include "ui/framework/widgets/VoiceIconControl.h"

namespace Qel {
namespace {

const Registered<UIBattleHUD> registered;

}  // namespace

void UIBattleHUD::Fields(FieldVisitor& f) {
  f("rootTeamRanking", rootTeamRanking);
  f("textTeamRanking", textTeamRanking);
  f("rootTopPlayerAnim", rootTopPlayerAnim);
  f("playableTeamRankUp", playableTeamRankUp);
  f("playableTeamRankDown", playableTeamRankDown);
  f("textPlayerGold", textPlayerGold.text);
  f("animGoldGain", animGoldGain);
  f("playerGoldAnimationDuration", playerGoldAnimationDuration);
  f("iconWeight", iconWeight);
  f("buttonConfig", buttonConfig);
  f("buttonVoiceChat", buttonVoiceChat);
  f("placeOfChat", placeOfChat);
  f("voiceIconControl", voiceIconControl);
  f("buttonEndGame", buttonEndGame);
  f("rootButtons", rootButtons);
  f("buttonsRootSmallMap", buttonsRootSmallMap);
  f("buttonsRootBigMap", buttonsRootBigMap);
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
  // Takes off the handler of an earlier Setup first, or one press would exit twice.
  buttonEndGame->onClick.Remove(this);
  buttonEndGame->onClick.Add(this, [this] {
    buttonEndGame->SetInteractable(false);
    battle->Exit();
  });
}

void UIBattleHUD::ChangePlayer(Ref<PlayerShared> player) {
  // Must run while targetPlayer is still the old player, since it unsubscribes from him.
  Dispose();
  targetPlayer = player;
  // The shown number starts over from 0, but lastGold takes what the player already holds, so that
  // switching to him plays no gain animation.
  goldAnimation.StartAt(0);
  lastGold = player->status.gold.Value();
  uiFloatPlayerStatus->SetupEmbedded(*player);
  // A spectator sees no reticle.
  if (player->IsLocalPlayer()) player->onStateChanged.Add(this, &UIBattleHUD::OnChangedPlayerState);
}

void UIBattleHUD::Dispose() {
  if (targetPlayer) targetPlayer->onStateChanged.Remove(this);
  targetPlayer = nullptr;
  ChangeReticleEnable(false);
  rootGangAction->SetActive(false);
}

void UIBattleHUD::SetEnable(bool enable, UI::DisableFlag reason) {
  object->SetActive(Allow(disableFlagAll, enable, reason));
}

void UIBattleHUD::SetEnableTeamSurvival(bool enable, UI::DisableFlag reason) {
  // Only records the reason; FrameStep reads the flags each frame and shows or hides the rank and
  // gold.
  Allow(disableFlagTeamSurvival, enable, reason);
}

void UIBattleHUD::SetEnableConfig(bool enable, UI::DisableFlag reason) {
  buttonConfig->object->SetActive(Allow(disableFlagConfig, enable, reason));
  SetVoiceChatActive(isVoiceChatButtonActive);
}

void UIBattleHUD::SetVoiceChatActive(bool isActive) {
  // Remembered apart from the flags: with voice chat on, hiding the settings button hides this one
  // too, and showing the settings again brings it back.
  isVoiceChatButtonActive = isActive;
  isActive ? voiceIconControl->InitializeUserIdSelf() : voiceIconControl->Reset();
  buttonVoiceChat->object->SetActive(isActive && !UI::Any(disableFlagConfig));
}

void UIBattleHUD::MakeRoomForMap(bool isMapLarge) {
  rootButtons->SetParent(isMapLarge ? buttonsRootBigMap : buttonsRootSmallMap, Keep::LocalPose);
  placeOfChat->SetActive(!isMapLarge && !battle->cockpit->IsAudience());  // nobody chats on the bus
}

void UIBattleHUD::OnChangedPlayerState(PlayerStateId state, PlayerStateId previous) {
  if (state == previous) return;
  if (previous == PlayerStateId::Aim) ChangeReticleEnable(false);
  if (state == PlayerStateId::Aim) {
    ChangeReticleEnable(true);
    StartAutoAim();
  }

  const bool isCharging = state == PlayerStateId::GangActionCharging;
  rootGangAction->SetActive(isCharging);
  // The one status widget is shared with the reticles. OnChangeWeapon takes it back when the next
  // reticle turns on, which works because leaving Aim has turned them all off.
  if (isCharging) uiFloatPlayerStatus->object->SetParent(rootGangActionPlayerStatus, Keep::LocalPose);
}

void UIBattleHUD::FrameStep() {
  if (!targetPlayer || !battle || !battle->cockpit || !battle->rule) return;
  uiFloatPlayerStatus->UpdateMethod(*battle->cockpit);
  if (rootGangAction->IsActiveSelf()) ShowGangActionCaution();

  const TeamSurvivalProgress progress = battle->rule->TeamProgress();
  const bool isPlaying =
      progress == TeamSurvivalProgress::PlayingRobberyPhase || progress == TeamSurvivalProgress::PlayingEscapePhase;
  rootTeamRanking->SetActive(isPlaying && !UI::Any(disableFlagTeamSurvival));
  // While hidden, lastGold stands still, so gold gained meanwhile plays its animation on the first
  // frame shown.
  if (!rootTeamRanking->IsActiveSelf()) return;
  ApplyPlayerGold();
  ApplyTeamRanking();
}

void UIBattleHUD::ApplyPlayerGold() {
  const int32_t gold = targetPlayer->status.gold.Value();
  // Stores the new gold while comparing with the old: 100 to 150 plays the animation, 150 to 120
  // only updates lastGold.
  if (gold > std::exchange(lastGold, gold)) animGoldGain->Play();
  textPlayerGold.Set(int32_t(goldAnimation.Advance(float(gold), playerGoldAnimationDuration, Time::Delta())), "#,0");
  iconWeight->SetActive(IsSlowedByGold(*targetPlayer));
}

void UIBattleHUD::ApplyTeamRanking() {
  const bool isSecretTeamRanking = battle->rule->TeamProgress() == TeamSurvivalProgress::PlayingEscapePhase;
  if (!isSecretTeamRanking && Ranking::HasReachedRankInValue(*targetPlayer) && targetPlayer->status.realtimeRank >= 1) {
    return ShowRank(targetPlayer->status.realtimeRank);
  }
  // Forgets the rank, so the next one shown counts as new, even if it equals the one before the
  // gap.
  lastRank = NoRank;
  rootTopPlayerAnim->SetActive(false);
  textTeamRanking->object->SetActive(true);
  textTeamRanking->SetText(isSecretTeamRanking ? "???" : "--");
}

// Reacts only to a change. NoRank is the largest int, so a first rank of 3 plays the rise, and 3
// to 5 the fall. Rank 1 shows its own object in place of the number.
void UIBattleHUD::ShowRank(int32_t rank) {
  const int32_t previous = std::exchange(lastRank, rank);
  if (rank == previous) return;
  if (const Ref<LocalPlayer> local = targetPlayer.As<LocalPlayer>()) local->OnChangedRank(rank, previous);
  rootTopPlayerAnim->SetActive(rank == 1);
  textTeamRanking->object->SetActive(rank != 1);
  textTeamRanking->SetText(std::to_string(rank));
  (rank < previous ? playableTeamRankUp : playableTeamRankDown)->Play();
}

// Stamina comes first: if both stamina and ball are lacking, the text names the stamina. If
// neither is, the text is still set, but its root is hidden.
void UIBattleHUD::ShowGangActionCaution() const {
  const bool isAffordable = targetPlayer->CanSpendGangActionCost();
  const bool lacksBall = targetPlayer->status.gangAction && !targetPlayer->status.gangAction->CanUseGangAction();
  rootGangActionCaution->SetActive(!isAffordable || lacksBall);
  textGangActionCaution->SetText(
      TextOf(isAffordable ? TextUIBattle::CAUTION_NO_BALL : TextUIBattle::CAUTION_NO_STAMINA));
}

}  // namespace Qel
