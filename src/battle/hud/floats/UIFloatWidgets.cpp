#include "battle/hud/floats/UIFloatWidgets.h"

#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/hud/floats/UIFloatPopups.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "core/helpers/Numbers.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/render/Camera.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {
namespace {

using State = PlayerStateId;

const Registered<UIFloatPlayerStatus, UIFloatEnemyStatus, UIFloatPlayerBadge, UIFloatTreasureChest> registered;

bool IsInPlay(const PlayerShared& player) {
  return player.GetState() != State::Invalid && player.GetState() != State::Dead &&
         player.GetState() != State::Invisible;
}

bool IsTopPlayer(const Cockpit& viewer, const PlayerShared& player) {
  const Ref<PlayerClient>& top = viewer.battle->battleClient->topPlayer;
  return top && top->GetObjectId() == player.GetObjectId();
}

bool ShowsStatuses(const Cockpit& viewer) {
  return viewer.battle->IsReady() && viewer.battle->rule->CanPlayerControl();
}
bool ShowsBadges(const Cockpit& viewer) { return viewer.battle->IsReady() && viewer.battle->rule->IsShowBadge(); }

}  // namespace

bool IsSlowedByGold(const PlayerShared& player) {
  return player.CharacterSettings().curveGoldAmountToMoveSpeedRate.Evaluate(float(player.status.gold.Value())) < 1;
}

// --- The base ---

void UIFloatWidget::Fields(FieldVisitor& f) { f("animDamageShake", animDamageShake); }

int32_t UIFloatWidget::TargetId() const { return ObjectIdOf(target); }

void UIFloatWidget::Follow(AimTarget& followed, const Vec3& offset) {
  target = &followed;
  followTransform = object->Get<FollowTransform3DTo2D>();
  followTransform->worldPositionOffset = offset;
  followTransform->Setup(followed.object);
  object->SetActive(false);
}

void UIFloatWidget::OnDamage(const AttackParam& attack) {
  std::erase_if(lastHits, [&](const Hit& hit) { return hit.attackerObjectId == attack.ownerObjectId; });
  lastHits.push_back({attack.ownerObjectId, Time::Now()});
  if (animDamageShake) animDamageShake->Play();
}

bool UIFloatWidget::WasHitBy(const Cockpit& viewer) const {
  const auto hit = std::ranges::find(lastHits, viewer.targetPlayer->GetObjectId(), &Hit::attackerObjectId);
  return hit != lastHits.end() && Time::Now() - hit->time < BattleParams().ui.hpGaugeTime;
}

// --- A player's status ---

void UIFloatPlayerStatus::TeamColors::Fields(FieldVisitor& f) {
  f("name", name);
  f("hpGauge", hpGauge);
  f("shieldGauge", shieldGauge);
}

void UIFloatPlayerStatus::Fields(FieldVisitor& f) {
  UIFloatWidget::Fields(f);
  f("textPlayerName", textPlayerName);
  f("textGold", textGold.text);
  f("textLevel", textLevel.text);
  f("animLevelUp", animLevelUp);
  f("imageHpGauge", imageHpGauge);
  f("imageShieldGauge", imageShieldGauge);
  f("imageLossGauge", imageLossGauge);
  f("animShieldBreak", animShieldBreak);
  f("rootGoldRank", rootGoldRank);
  f("rootEnemyTeamMember", rootEnemyTeamMember);
  f("colorEnemyTeamMemberAlive", colorEnemyTeamMemberAlive);
  f("colorEnemyTeamMemberDead", colorEnemyTeamMemberDead);
  f("friendColors", friendColors);
  f("enemyColors", enemyColors);
  f("hpAnimationDuration", hpAnimationDuration);
  f("lossAnimationDuration", lossAnimationDuration);
  f("goldAnimationDuration", goldAnimationDuration);
  f("ownHeightRate", ownHeightRate);
  f("ownUiPositionOffset", ownUiPositionOffset);
}

void UIFloatPlayerStatus::Setup(PlayerShared& shown) {
  manageSelf = true;
  messageLogNum = shown.battle->messageLogs.size();
  Bind(shown);
  Follow(shown, {});
}

void UIFloatPlayerStatus::SetupEmbedded(PlayerShared& shown) { Bind(shown); }

void UIFloatPlayerStatus::Bind(PlayerShared& shown) {
  if (player) player->onDamageFromEnemy.Remove(this);
  player = &shown;
  textPlayerName->SetText(shown.userData.name);
  textLevel.shown.reset();
  for (AnimationValue* animation : {&hpAnimation, &lossAnimation, &goldAnimation}) animation->Reset();

  shown.onDamageFromEnemy.Add(this, [this](PlayerShared&, const AttackParam* attack) {
    if (!attack) return;
    OnDamage(*attack);
    if (attack->Has(AttackAttr::DamageStop)) animShieldBreak->Play();
  });
}

bool UIFloatPlayerStatus::IsVisibleTo(const Cockpit& viewer) const {
  if (!IsInPlay(*player) || !ShowsStatuses(viewer)) return false;
  if (player == viewer.targetPlayer && !viewer.IsAudience()) {
    return player->GetState() != State::Aim && player->GetState() != State::GangActionCharging;
  }
  if (viewer.battle->rule->TeamProgress() == TeamSurvivalProgress::Greeting) {
    return !viewer.IsGreetingInvisiblePlayerAndGreeting(*player);
  }
  return player->TeamId() == viewer.targetPlayer->TeamId() || WasHitBy(viewer);
}

void UIFloatPlayerStatus::UpdateMethod(const Cockpit& viewer) {
  if (!player) return object->SetActive(false);
  const bool isShown = !manageSelf || IsVisibleTo(viewer);
  const bool isViewed = player->GetObjectId() == viewer.targetPlayer->GetObjectId();
  const bool isFriend = player->TeamId() == viewer.targetPlayer->TeamId();
  const TeamColors& colors = isFriend ? friendColors : enemyColors;
  object->SetActive(isShown);
  ShowLevel();
  ShowLife(colors);
  const float gold = goldAnimation.Advance(float(player->status.gold.Value()), goldAnimationDuration, Time::Delta());
  if (manageSelf) ShowChat(viewer, isShown);
  if (!isShown) return;

  textGold.Set(int32_t(gold), "#,0");
  textPlayerName->object->SetActive(!isViewed || viewer.IsAudience());
  textPlayerName->SetColor(colors.name);
  rootGoldRank->SetActive(isFriend && IsTopPlayer(viewer, *player));
  ShowTeamMembers(!isFriend && !player->isSolo);
  if (!manageSelf) return;
  followTransform->worldPositionOffset = Axis::Up * player->CharacterSettings().height * (isViewed ? ownHeightRate : 1);
  followTransform->uiPositionOffset = isViewed ? ownUiPositionOffset : Vec2();
}

void UIFloatPlayerStatus::ShowLevel() {
  const int32_t level = player->status.level.Value();
  if (textLevel.shown && level > std::max(*textLevel.shown, 1) && object->IsActive()) animLevelUp->Play();
  textLevel.Set(level);
}

void UIFloatPlayerStatus::ShowLife(const TeamColors& colors) {
  const float rate = player->GetOwnerHPRate();
  const float shown = hpAnimation.Advance(rate, hpAnimationDuration, Time::Delta());
  const float stopPoint = player->CharacterSettings().damageStopPoint;
  imageHpGauge->SetFillAmount(stopPoint > 0 ? std::min(shown, stopPoint) : shown);
  imageHpGauge->SetColor(colors.hpGauge);
  imageShieldGauge->SetFillAmount(stopPoint > 0 && shown > stopPoint ? shown : 0);
  imageShieldGauge->SetColor(colors.shieldGauge);
  imageLossGauge->SetFillAmount(lossAnimation.Advance(rate, lossAnimationDuration, Time::Delta()));
}

void UIFloatPlayerStatus::ShowTeamMembers(bool isShown) const {
  rootEnemyTeamMember->SetActive(isShown);
  if (!isShown) return;
  int32_t index = 0;
  for (SceneObject& mark : rootEnemyTeamMember->Children()) {
    mark.SetActive(index < player->teamMemberCnt - 1);
    mark.Get<Graphic>()->SetColor(index++ < player->teamRemainCnt ? colorEnemyTeamMemberAlive
                                                                  : colorEnemyTeamMemberDead);
  }
}

// The chat's own view shows what the viewed player says.
void UIFloatPlayerStatus::ShowChat(const Cockpit& viewer, bool isShown) {
  const std::vector<StateBattle::MessageLog>& log = viewer.battle->messageLogs;
  if (messageLogNum < log.size()) {
    const StateBattle::MessageLog& entry = log[messageLogNum++];
    if (entry.objectId == player->GetObjectId() && entry.objectId != viewer.targetPlayer->GetObjectId()) {
      if (prevBalloon) Destroy(prevBalloon->object);
      prevBalloon = UIFloatChatBalloon::Spawn(*viewer.uiFloatRoot, this, *player, entry.message);
    }
  }
  if (prevBalloon) prevBalloon->MovePosition(isShown ? Rectangle().Size().y * object->LocalScale().y : 0);
}

// --- An enemy's status ---

void UIFloatEnemyStatus::Fields(FieldVisitor& f) {
  UIFloatWidget::Fields(f);
  f("imageHpGauge", imageHpGauge);
  f("imageLossGauge", imageLossGauge);
  f("lossAnimationDuration", lossAnimationDuration);
}

void UIFloatEnemyStatus::Setup(AimTarget& enemy, float height) { Follow(enemy, Axis::Up * height); }

void UIFloatEnemyStatus::UpdateMethod(const Cockpit& viewer) {
  object->SetActive(target && target->IsValidAimTarget() && ShowsStatuses(viewer) && WasHitBy(viewer));
  if (!target) return;
  imageHpGauge->SetFillAmount(target->GetOwnerHPRate());
  imageLossGauge->SetFillAmount(lossAnimation.Advance(target->GetOwnerHPRate(), lossAnimationDuration, Time::Delta()));
}

// --- The marks that lead somewhere ---

void UIFloatTarget::Fields(FieldVisitor& f) {
  UIFloatWidget::Fields(f);
  f("rootArrowUpper", rootArrowUpper);
  f("rootArrowLower", rootArrowLower);
  f("textDistance", textDistance.text);
  f("textDistanceVisibleDistance", textDistanceVisibleDistance);
  f("imageBeginnerGuide", imageBeginnerGuide);
}

Vec3 UIFloatTarget::FromCamera(const Cockpit& viewer) const {
  return target->GetOwnerPosition() - viewer.camera->object->Position();
}

void UIFloatTarget::ShowWay(const Vec3& fromCamera, bool withDistance) {
  const bool hasArrow =
      followTransform->IsScreenOut() && std::abs(fromCamera.y) >= BattleParams().ui.heightArrowThreshold;
  rootArrowUpper->SetActive(hasArrow && fromCamera.y > 0);
  rootArrowLower->SetActive(hasArrow && fromCamera.y < 0);

  const float distance = glm::length(fromCamera);
  textDistance.text->object->SetActive(withDistance && distance >= textDistanceVisibleDistance);
  textDistance.Set(Ceil(distance), "0m");
}

void UIFloatPlayerBadge::Fields(FieldVisitor& f) {
  UIFloatTarget::Fields(f);
  f("iconEnemyWeight", iconEnemyWeight);
}

void UIFloatPlayerBadge::Setup(PlayerShared& shown) {
  player = &shown;
  Follow(shown, Axis::Up * shown.CharacterSettings().height);
}

void UIFloatPlayerBadge::UpdateMethod(const Cockpit& viewer) {
  object->SetActive(player && IsTopPlayer(viewer, *player) && IsInPlay(*player) && ShowsBadges(viewer) &&
                    player->TeamId() != viewer.targetPlayer->TeamId() &&
                    glm::length(FromCamera(viewer)) <= BattleParams().ui.badgeDistance);
  if (!object->IsActiveSelf()) return;
  ShowWay(FromCamera(viewer), true);
  iconEnemyWeight->SetActive(IsSlowedByGold(*player));
}

void UIFloatTreasureChest::Fields(FieldVisitor& f) {
  UIFloatTarget::Fields(f);
  f("imageProgress", imageProgress);
  f("progressAnimationDuration", progressAnimationDuration);
}

void UIFloatTreasureChest::Setup(TreasureChestClient& shown) {
  chest = &shown;
  Follow(shown, {});
  shown.onDamage.Add(this, &UIFloatWidget::OnDamage);
}

void UIFloatTreasureChest::UpdateMethod(const Cockpit& viewer) {
  const bool isClosed = chest && chest->GetState() != TreasureChestState::Invalid && !chest->IsUnlocked();
  const bool isShown = isClosed && ShowsBadges(viewer) && (chest->isShowIcon || WasHitBy(viewer));
  object->SetActive(isShown);
  ShowSign(viewer, isShown && chest->isShowSign);
  if (!isShown) return;
  followTransform->worldPositionOffset2 = chest->GetBadgeOffset();
  imageProgress->SetFillAmount(
      progressAnimation.Advance(chest->BrokenRate(), progressAnimationDuration, Time::Delta()));
  ShowWay(FromCamera(viewer), viewer.battle->rule->CanPlayerControl());
}

void UIFloatTreasureChest::ShowSign(const Cockpit& viewer, bool isShown) {
  if (isShown && !targetSign) {
    targetSign = viewer.uiFloatRoot->Add<FollowTransform3DTo2D>("UI/Battle/UIFloatTreasureChestTargetSign", this);
    targetSign->curveDistanceToScaleRate = followTransform->curveDistanceToScaleRate;
    targetSign->worldPositionOffset2 = chest->GetBadgeOffset();
    targetSign->Setup(chest->object);
  }
  if (targetSign) targetSign->object->SetActive(isShown);
}

}  // namespace Qel
