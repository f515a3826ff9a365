#include "battle/hud/floats/UIFloatWidgets.h"

#include "battle/attack/AttackParam.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/hud/floats/UIFloatRoot.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "core/helpers/Numbers.h"
#include "core/helpers/Vectors.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/render/Camera.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {
namespace {

const Registered<UIFloatEnemyStatus, UIFloatPlayerBadge, UIFloatTreasureChest> registered;

}  // namespace

bool IsSlowedByGold(const PlayerShared& player) {
  return player.CharacterSettings().curveGoldAmountToMoveSpeedRate.Evaluate(float(player.status.gold.Value())) < 1;
}

// --- The base ---

bool UIFloatWidget::IsInPlay(const PlayerShared& player) {
  const PlayerStateId state = player.GetState();
  return state != PlayerStateId::Invalid && state != PlayerStateId::Dead && state != PlayerStateId::Invisible;
}

bool UIFloatWidget::IsTopPlayer(const Cockpit& viewer, const PlayerShared& player) {
  const Ref<PlayerClient>& top = viewer.battle->battleClient->topPlayer;
  return top && top->GetObjectId() == player.GetObjectId();
}

bool UIFloatWidget::ShowsStatuses(const Cockpit& viewer) {
  return viewer.battle->IsReady() && viewer.battle->rule->CanPlayerControl();
}

bool UIFloatWidget::ShowsBadges(const Cockpit& viewer) {
  return viewer.battle->IsReady() && viewer.battle->rule->IsShowBadge();
}

void UIFloatWidget::Fields(FieldVisitor& f) { f("animDamageShake", animDamageShake); }

bool UIFloatWidget::IsAside(const Cockpit& viewer) const {
  return target && target != viewer.autoAimTarget && target != viewer.targetPlayer && !WasHitBy(viewer);
}

void UIFloatWidget::Recede(const Cockpit& viewer, bool isInFight) const {
  constexpr float AsideAlpha = 0.25f;
  constexpr float AlphaPerSecond = 4;
  if (!fadingGroup || !object->IsActiveSelf()) return;
  const float goal = isInFight && IsAside(viewer) ? AsideAlpha : 1;
  const float alpha = fadingGroup->Alpha();
  if (alpha != goal) fadingGroup->SetAlpha(MoveTowards(alpha, goal, AlphaPerSecond * Time::Delta()));
}

bool UIFloatWidget::HasReceded() const { return fadingGroup && fadingGroup->Alpha() < 1; }

int32_t UIFloatWidget::TargetId() const { return ObjectIdOf(target); }

void UIFloatWidget::Follow(AimTarget& followed, const Vec3& offset) {
  target = &followed;
  followTransform = object->Get<FollowTransform3DTo2D>();
  fadingGroup = object->Get<CanvasGroup>();
  followTransform->worldPositionOffset = offset;
  followTransform->Setup(followed.object);
  object->SetActive(false);
}

void UIFloatWidget::OnDamage(const AttackParam& attack) {
  std::erase_if(damageDisplayInfos,
                [&](const DamageDisplayInfo& hit) { return hit.attackerObjectId == attack.ownerObjectId; });
  damageDisplayInfos.push_back({attack.ownerObjectId, Time::Now()});
  if (animDamageShake) animDamageShake->Play();
}

bool UIFloatWidget::WasHitBy(const Cockpit& viewer) const {
  const auto hit =
      std::ranges::find(damageDisplayInfos, viewer.targetPlayer->GetObjectId(), &DamageDisplayInfo::attackerObjectId);
  return hit != damageDisplayInfos.end() && Time::Now() - hit->time < BattleParams().ui.hpGaugeTime;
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
  f("rootWay", rootWay);
  f("textBehind", textBehind);
  f("textDistance", textDistance.text);
  f("textDistanceVisibleDistance", textDistanceVisibleDistance);
  f("imageBeginnerGuide", imageBeginnerGuide);
}

Vec3 UIFloatTarget::FromCamera(const Cockpit& viewer) const {
  return target->GetOwnerPosition() - viewer.camera->object->Position();
}

void UIFloatTarget::ShowWay(const Cockpit& viewer) {
  constexpr float AsideDegrees = 20;  // nobody turns for what is only above or below the picture
  constexpr float BehindDegrees = 110;
  const Vec3 ahead = viewer.camera->object->Rotation() * Axis::Forward;
  const float turn = std::abs(DeltaAngle(YawOf(ahead), YawOf(FromCamera(viewer))));
  const bool isAside = followTransform->IsScreenOut() && turn >= AsideDegrees;
  const bool isBehind = isAside && turn >= BehindDegrees;
  rootWay->Child(0)->SetActive(isAside && !isBehind);
  rootWay->Child(1)->SetActive(isBehind);

  // One hint at a time: turn round, then climb, then what to do there.
  const float height = target->GetOwnerPosition().y - viewer.targetPlayer->GetOwnerPosition().y;
  const bool isLevel = std::abs(height) < BattleParams().ui.heightArrowThreshold;
  distanceBehind = isBehind ? std::optional(glm::length(FromCamera(viewer))) : std::nullopt;
  rootArrowUpper->SetActive(!isBehind && !isLevel && height > 0);
  rootArrowLower->SetActive(!isBehind && !isLevel && height < 0);
  imageBeginnerGuide->SetActive(hasBeginnerGuide && !isBehind && isLevel);

  const bool isAtLeftEdge = followTransform->Rectangle().AnchoredPosition().x < 0;
  const Vec3 scale(isAtLeftEdge ? -1 : 1, 1, 1);
  if (isAside && rootWay->LocalScale() != scale) rootWay->SetLocalScale(scale);
}

void UIFloatTarget::NameNearestBehind(std::span<const Ref<UIFloatWidget>> widgets) {
  const auto forEachShown = [widgets](const auto& visit) {
    for (const Ref<UIFloatWidget>& widget : widgets) {
      if (!widget || !widget->object->IsActiveSelf()) continue;
      if (const auto mark = widget.As<UIFloatTarget>()) visit(*mark);
    }
  };
  const UIFloatTarget* nearest = nullptr;
  forEachShown([&](const UIFloatTarget& mark) {
    if (mark.distanceBehind && (!nearest || *mark.distanceBehind < *nearest->distanceBehind)) nearest = &mark;
  });
  forEachShown([&](const UIFloatTarget& mark) { mark.textBehind->SetActive(&mark == nearest); });
}

void UIFloatTarget::ShowDistance(float distance) {
  textDistance.text->object->SetActive(distance > 0 && distance >= textDistanceVisibleDistance);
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
  ShowWay(viewer);
  ShowDistance(glm::length(FromCamera(viewer)));
  iconEnemyWeight->SetActive(IsSlowedByGold(*player));
}

void UIFloatTreasureChest::Fields(FieldVisitor& f) {
  UIFloatTarget::Fields(f);
  f("imageProgress", imageProgress);
  f("progressAnimationDuration", progressAnimationDuration);
  f("iconChest", iconChest);
  f("iconGreatChest", iconGreatChest);
}

void UIFloatTreasureChest::Setup(TreasureChestClient& shown, bool hasBeginnerGuide) {
  chest = &shown;
  hasGuide = hasBeginnerGuide;
  Follow(shown, {});
  const bool isGreat = shown.IsGreatTreasureChest();
  iconChest->SetActive(!isGreat);
  iconGreatChest->SetActive(isGreat);
  if (isGreat) object->GetOrAdd<FloatKeepOut>()->rank = FloatKeepOut::HighestRank;
  shown.onDamage.Add(this, &UIFloatWidget::OnDamage);
}

void UIFloatTreasureChest::UpdateMethod(const Cockpit& viewer) {
  const bool isClosed = chest && chest->GetState() != TreasureChestState::Invalid && !chest->IsUnlocked();
  const bool isShown =
      isClosed && ShowsBadges(viewer) && (chest->isShowIcon || chest == viewer.nearbyChest || WasHitBy(viewer));
  object->SetActive(isShown);
  ShowSign(viewer, isShown && chest->isShowSign && !HasReceded());
  if (!isShown) return;
  ShowBeginnerGuide(hasGuide && (!viewer.nearbyChest || chest == viewer.nearbyChest));
  followTransform->worldPositionOffset2 = chest->GetBadgeOffset();
  imageProgress->SetFillAmount(
      progressAnimation.Advance(chest->BrokenRate(), progressAnimationDuration, Time::Delta()));
  ShowWay(viewer);
  ShowDistance(viewer.battle->rule->CanPlayerControl() ? glm::length(FromCamera(viewer)) : 0);
}

void UIFloatTreasureChest::ShowSign(const Cockpit& viewer, bool isShown) {
  if (isShown && !targetSign) {
    targetSign = viewer.uiFloatRoot->Add<FollowTransform3DTo2D>("UI/Battle/UIFloatTreasureChestTargetSign", this);
    targetSign->curveDistanceToScaleRate = followTransform->curveDistanceToScaleRate;
    targetSign->Setup(chest->object);
  }
  if (isShown) targetSign->worldPositionOffset2 = chest->GetBadgeOffset();
  if (targetSign) targetSign->object->SetActive(isShown);
}

}  // namespace Qel
