/*
 * Binds a status panel to a player and redraws it from that player's state on each update. Setup
 * makes a panel that floats over its player, decides its own visibility, places itself and spawns
 * chat balloons, while SetupEmbedded alone leaves all that out; `manageSelf` tells the two kinds
 * apart. One of them must run before UpdateMethod can show anything. Damage arrives through the
 * player's event instead, and the hits recorded there later let IsVisibleTo reveal a rival.
 */
#include "battle/hud/floats/UIFloatPlayerStatus.h"

#include "battle/cockpit/Cockpit.h"
#include "battle/hud/floats/UIFloatPopups.h"
#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/widgets/VoiceIconControl.h"

namespace Qel {
namespace {

const Registered<UIFloatPlayerStatus> registered;

bool IsViewed(const Cockpit& viewer, const PlayerShared& player) {
  return player.GetObjectId() == viewer.targetPlayer->GetObjectId();
}
// A spectator has a viewed player but no own one, so for them the viewed player's name stays on
// and aiming doesn't hide the panel.
bool IsOwn(const Cockpit& viewer, const PlayerShared& player) {
  return IsViewed(viewer, player) && !viewer.IsAudience();
}
bool IsFriend(const Cockpit& viewer, const PlayerShared& player) {
  return player.TeamId() == viewer.targetPlayer->TeamId();
}

}  // namespace

void UIFloatPlayerStatus::LocalPlayerOnly::Fields(FieldVisitor& f) {
  f("worldPositionOffsetHeightRate", worldPositionOffsetHeightRate);
  f("uiPositionOffset", uiPositionOffset);
  f("rootGoldRank", rootGoldRank);
}

void UIFloatPlayerStatus::Fields(FieldVisitor& f) {
  UIFloatWidget::Fields(f);
  f("textPlayerName", textPlayerName);
  f("colorFriendName", colorFriendName);
  f("colorEnemyName", colorEnemyName);
  f("colorFriendNameOutline", colorFriendNameOutline);
  f("colorEnemyNameOutline", colorEnemyNameOutline);
  f("nameOutlineWidth", nameOutlineWidth);
  f("textGold", textGold.text);
  f("textLevel", textLevel.text);
  f("animLevelUp", animLevelUp);
  f("imageHpGauge", imageHpGauge);
  f("colorFriendHpGauge", colorFriendHpGauge);
  f("colorEnemyHpGauge", colorEnemyHpGauge);
  f("imageShieldGauge", imageShieldGauge);
  f("colorFriendShieldGauge", colorFriendShieldGauge);
  f("colorEnemyShieldGauge", colorEnemyShieldGauge);
  f("animShieldBreak", animShieldBreak);
  f("hpAnimationDuration", hpAnimationDuration);
  f("goldAnimationDuration", goldAnimationDuration);
  f("localPlayerOnly", localPlayerOnly);
  f("voiceIconControl", voiceIconControl);
  f("rootEnemyTeamMember", rootEnemyTeamMember);
  f("colorEnemyTeamMemberAlive", colorEnemyTeamMemberAlive);
  f("colorEnemyTeamMemberDead", colorEnemyTeamMemberDead);
}

void UIFloatPlayerStatus::Setup(PlayerShared& shown) {
  SetupEmbedded(shown);
  manageSelf = true;
  // Starting at the end of the log keeps messages from before this panel out of the balloons.
  messageLogNum = shown.battle->messageLogs.size();
  Follow(shown, {});
}

void UIFloatPlayerStatus::SetupEmbedded(PlayerShared& shown) {
  // This has to come before `player` changes, or the panel would go on reacting to hits on the
  // player it showed before.
  if (player) player->onDamageFromEnemy.Remove(this);
  player = &shown;
  textPlayerName->SetText(shown.userData.name);
  voiceIconControl->Initialize(shown.isSolo ? 0 : shown.userData.userId);
  // With no level on record, ApplyLevel can't mistake the difference between two players for a
  // level-up.
  textLevel.shown.reset();
  for (AnimationValue* animation : {&hpAnimation, &goldAnimation}) animation->Reset();

  // Hits are recorded while the panel is hidden as well, since a recorded hit is what makes a
  // rival's panel appear.
  shown.onDamageFromEnemy.Add(this, [this](PlayerShared&, const AttackParam* attack) {
    if (!attack) return;
    OnDamage(*attack);
    if (attack->Has(AttackAttr::DamageStop) && object->IsActive()) animShieldBreak->Play();
  });
}

// The viewer's own panel gives way while aiming or charging and while the tutorial camera is live.
// For the others, the greeting phase has its own test; outside it, friends show at once and rivals
// need a recent hit by the viewed player. UpdateMethod has checked `player` before this runs.
bool UIFloatPlayerStatus::IsVisibleTo(const Cockpit& viewer) const {
  if (!IsInPlay(*player) || !ShowsStatuses(viewer)) return false;
  if (IsOwn(viewer, *player)) {
    return player->GetState() != PlayerStateId::Aim && player->GetState() != PlayerStateId::GangActionCharging &&
           !TutorialManager::IsCameraLive();
  }
  if (viewer.battle->rule->TeamProgress() == TeamSurvivalProgress::Greeting) {
    return !viewer.IsGreetingInvisiblePlayerAndGreeting(*player);
  }
  return IsFriend(viewer, *player) || WasHitBy(viewer);
}

void UIFloatPlayerStatus::UpdateMethod(const Cockpit& viewer) {
  if (!player) return object->SetActive(false);
  object->SetActive(!manageSelf || IsVisibleTo(viewer));
  // The level comes after SetActive, because its animation needs an active object, and before
  // hpAnimation advances, because a level-up resets it.
  ApplyLevel();
  // These run on while it is hidden.
  const float deltaTime = Time::Delta();
  const float rate = hpAnimation.Advance(player->GetOwnerHPRate(), hpAnimationDuration, deltaTime);
  const float gold = goldAnimation.Advance(float(player->status.gold.Value()), goldAnimationDuration, deltaTime);
  // Chat runs before the early return, so a hidden panel still gets its player's balloons.
  if (manageSelf) ShowChat(viewer);
  if (!object->IsActiveSelf()) return;

  ApplyHp(rate);
  ApplyTeamColors(viewer);
  textGold.Set(int32_t(gold), "#,0");
  textPlayerName->object->SetActive(!IsOwn(viewer, *player));
  localPlayerOnly.rootGoldRank->SetActive(IsFriend(viewer, *player) && IsTopPlayer(viewer, *player));
  ShowTeamMembers(viewer);
  if (manageSelf) ApplyOffsets(viewer);
}

void UIFloatPlayerStatus::ApplyLevel() {
  const int32_t level = player->status.level.Value();
  // Level 1 counts as the start: going from 0 to 1 plays nothing, while 1 to 2 is a level-up.
  if (textLevel.shown && level > std::max(*textLevel.shown, 1)) {
    hpAnimation.Reset();
    if (object->IsActive()) animLevelUp->Play();
  }
  textLevel.Set(level);
}

void UIFloatPlayerStatus::ApplyHp(float rate) const {
  const float stopPoint = player->CharacterSettings().damageStopPoint;
  const bool hasShield = stopPoint > 0 && stopPoint < 1;
  imageHpGauge->object->SetActive(player->GetState() != PlayerStateId::Dying);
  // With a stop point of 0.6 and life at 0.8, the life gauge fills to 0.6 and the shield gauge
  // behind it to 0.8, so the shield shows between the two. With life at 0.5 the shield is empty. A
  // stop point of 0 or 1 means no shield.
  imageHpGauge->SetFillAmount(hasShield ? std::min(rate, stopPoint) : rate);
  imageShieldGauge->SetFillAmount(hasShield && rate > stopPoint ? rate : 0);
}

void UIFloatPlayerStatus::ApplyTeamColors(const Cockpit& viewer) const {
  const bool isFriend = IsFriend(viewer, *player);
  const Color& outline = isFriend ? colorFriendNameOutline : colorEnemyNameOutline;
  textPlayerName->SetColor(isFriend ? colorFriendName : colorEnemyName);
  textPlayerName->SetOutline(outline.a > 0 ? std::optional(Outline{nameOutlineWidth, outline}) : std::nullopt);
  imageHpGauge->SetColor(isFriend ? colorFriendHpGauge : colorEnemyHpGauge);
  imageShieldGauge->SetColor(isFriend ? colorFriendShieldGauge : colorEnemyShieldGauge);
}

// The viewed player's own status never leaves the screen or slips under the controls, wherever the camera looks.
void UIFloatPlayerStatus::ApplyOffsets(const Cockpit& viewer) const {
  using enum FollowTransform3DTo2D::ViewMode;
  const bool isViewed = IsViewed(viewer, *player);
  // Both variants are written on each update, so the panel changes over when another player
  // becomes the viewed one.
  const float heightRate = isViewed ? localPlayerOnly.worldPositionOffsetHeightRate : 1;
  followTransform->worldPositionOffset = Axis::Up * player->CharacterSettings().height * heightRate;
  followTransform->uiPositionOffset = isViewed ? localPlayerOnly.uiPositionOffset : Vec2();
  followTransform->isFittingScreenEdge = isViewed;
  followTransform->isStacking = !isViewed;
  followTransform->useDistanceScaling = !isViewed;
  followTransform->viewMode = isViewed ? Already : Onscreen;
}

void UIFloatPlayerStatus::ShowTeamMembers(const Cockpit& viewer) const {
  rootEnemyTeamMember->SetActive(!IsFriend(viewer, *player) && !player->isSolo);
  if (!rootEnemyTeamMember->IsActiveSelf()) return;
  int32_t index = 0;
  for (SceneObject& mark : rootEnemyTeamMember->Children()) {
    // With a teamMemberCnt of 3 and a teamRemainCnt of 1, the first two marks show, the first in
    // the alive colour and the second in the dead one. `index` advances in the next statement,
    // after both comparisons.
    mark.SetActive(index < player->teamMemberCnt - 1);
    mark.Get<Graphic>()->SetColor(index++ < player->teamRemainCnt ? colorEnemyTeamMemberAlive
                                                                  : colorEnemyTeamMemberDead);
  }
}

// The chat's own view shows what the viewed player says.
void UIFloatPlayerStatus::ShowChat(const Cockpit& viewer) {
  const std::vector<StateBattle::MessageLog>& log = viewer.battle->messageLogs;
  if (messageLogNum < log.size()) {
    // An update takes at most one message, so a burst is spread over several frames. Messages from
    // other senders move the index on too.
    const StateBattle::MessageLog& entry = log[messageLogNum++];
    if (entry.objectId == player->GetObjectId() && !IsViewed(viewer, *player)) {
      if (prevBalloon) Destroy(prevBalloon->object);
      prevBalloon = UIFloatChatBalloon::Spawn(*viewer.uiFloatRoot, this, *player, entry.message);
    }
  }
  // The balloon destroys itself when its time is up, which empties this reference.
  if (!prevBalloon) return;
  // A lift of 10 and a panel 40 high at scale 0.5 put the balloon at 30. Over a hidden panel it
  // drops to 0.
  const float height = followTransform->Lift() + Rectangle().Size().y * object->LocalScale().y;
  prevBalloon->MovePosition(object->IsActiveSelf() ? height : 0);
}

}  // namespace Qel
