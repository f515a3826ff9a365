/*
 * Holds what the floating widgets have in common, and the widgets for enemies, for the leading
 * rival and for treasure chests. Each Setup calls Follow, which binds the target and hides the
 * widget; from then on UpdateMethod decides on each update whether it shows, and refreshes its
 * contents. OnDamage records who hit the target and when, and WasHitBy reads that record to show a
 * status for a limited time. The badge and the chest share the arrows and the distance text of
 * UIFloatTarget.
 */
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
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {
namespace {

const Registered<UIFloatEnemyStatus, UIFloatPlayerBadge, UIFloatTreasureChest> registered;

}  // namespace

// The curve turns the gold carried into a speed rate, where 1 is full speed.
bool IsSlowedByGold(const PlayerShared& player) {
  return player.CharacterSettings().curveGoldAmountToMoveSpeedRate.Evaluate(float(player.status.gold.Value())) < 1;
}

// --- The base ---

bool UIFloatWidget::IsInPlay(const PlayerShared& player) {
  // A dying player still counts as in play, so the name stays up while the status panel hides its
  // life gauge.
  const PlayerStateId state = player.GetState();
  return state != PlayerStateId::Invalid && state != PlayerStateId::Dead && state != PlayerStateId::Invisible;
}

bool UIFloatWidget::IsTopPlayer(const Cockpit& viewer, const PlayerShared& player) {
  const Ref<PlayerClient>& top = viewer.battle->battleClient->topPlayer;
  // While there is no top player, nobody counts as one.
  return top && top->GetObjectId() == player.GetObjectId();
}

bool UIFloatWidget::ShowsStatuses(const Cockpit& viewer) {
  return viewer.battle->IsReady() && viewer.battle->rule->CanPlayerControl();
}

bool UIFloatWidget::ShowsBadges(const Cockpit& viewer) {
  return viewer.battle->IsReady() && viewer.battle->rule->IsShowBadge();
}

void UIFloatWidget::Fields(FieldVisitor& f) { f("animDamageShake", animDamageShake); }

int32_t UIFloatWidget::TargetId() const { return ObjectIdOf(target); }

// Must run before anything that uses `target` or `followTransform`. The widget stays hidden until
// its first UpdateMethod, so it doesn't flash up before its conditions are checked.
void UIFloatWidget::Follow(AimTarget& followed, const Vec3& offset) {
  target = &followed;
  followTransform = object->Get<FollowTransform3DTo2D>();
  followTransform->worldPositionOffset = offset;
  followTransform->Setup(followed.object);
  object->SetActive(false);
}

void UIFloatWidget::OnDamage(const AttackParam& attack) {
  // The attacker's earlier entry is dropped, so there is one entry per attacker and WasHitBy finds
  // the latest hit.
  std::erase_if(damageDisplayInfos,
                [&](const DamageDisplayInfo& hit) { return hit.attackerObjectId == attack.ownerObjectId; });
  damageDisplayInfos.push_back({attack.ownerObjectId, Time::Now()});
  if (animDamageShake) animDamageShake->Play();
}

bool UIFloatWidget::WasHitBy(const Cockpit& viewer) const {
  const auto hit =
      std::ranges::find(damageDisplayInfos, viewer.targetPlayer->GetObjectId(), &DamageDisplayInfo::attackerObjectId);
  // With an hpGaugeTime of 5, a hit at time 10 still counts at 14.9 but no longer at 15.
  return hit != damageDisplayInfos.end() && Time::Now() - hit->time < BattleParams().ui.hpGaugeTime;
}

// --- An enemy's status ---

void UIFloatEnemyStatus::Fields(FieldVisitor& f) {
  UIFloatWidget::Fields(f);
  f("imageHpGauge", imageHpGauge);
}

void UIFloatEnemyStatus::Setup(AimTarget& enemy, float height) { Follow(enemy, Axis::Up * height); }

void UIFloatEnemyStatus::UpdateMethod(const Cockpit& viewer) {
  // The test of `target` comes first, because the calls after it need one.
  object->SetActive(target && target->IsValidAimTarget() && ShowsStatuses(viewer) && WasHitBy(viewer));
  // The gauge is kept up to date while hidden, so it is right the moment the status appears.
  if (target) imageHpGauge->SetFillAmount(target->GetOwnerHPRate());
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

// Points from the camera to the target, so a positive y means that the target is higher than the
// camera. It needs a target, which the callers make sure of first.
Vec3 UIFloatTarget::FromCamera(const Cockpit& viewer) const {
  return target->GetOwnerPosition() - viewer.camera->object->Position();
}

void UIFloatTarget::ShowArrows(const Cockpit& viewer) const {
  const float height = FromCamera(viewer).y;
  // Arrows show only for a target off the screen with enough difference in height. With a
  // threshold of 3, a target 4 above the camera gets the upper arrow and one 2 above gets none.
  const bool isWanted = followTransform->IsScreenOut() && std::abs(height) >= BattleParams().ui.heightArrowThreshold;
  rootArrowUpper->SetActive(isWanted && height > 0);
  rootArrowLower->SetActive(isWanted && height < 0);
}

void UIFloatTarget::ShowDistance(float distance) {
  // A distance of 0 hides the text whatever the threshold is, which the chest uses to switch it
  // off.
  textDistance.text->object->SetActive(distance > 0 && distance >= textDistanceVisibleDistance);
  // Rounds up, so 12.1 shows as 13.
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
  // The badge marks the top player for rivals only, and only within badgeDistance of the camera.
  // The null test has to stay first, as the rest dereferences the player.
  object->SetActive(player && IsTopPlayer(viewer, *player) && IsInPlay(*player) && ShowsBadges(viewer) &&
                    player->TeamId() != viewer.targetPlayer->TeamId() &&
                    glm::length(FromCamera(viewer)) <= BattleParams().ui.badgeDistance);
  if (!object->IsActiveSelf()) return;
  ShowArrows(viewer);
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

void UIFloatTreasureChest::Setup(TreasureChestClient& shown) {
  chest = &shown;
  // The offset stays zero here because UpdateMethod puts the chest's own badge offset into
  // worldPositionOffset2.
  Follow(shown, {});
  const bool isGreat = shown.IsGreatTreasureChest();
  iconChest->SetActive(!isGreat);
  iconGreatChest->SetActive(isGreat);
  if (isGreat) object->GetOrAdd<FloatKeepOut>()->rank = FloatKeepOut::HighestRank;
  // This serves the shake animation; unlike the statuses, the chest's icon doesn't depend on
  // recent hits.
  shown.onDamage.Add(this, &UIFloatWidget::OnDamage);
}

void UIFloatTreasureChest::UpdateMethod(const Cockpit& viewer) {
  // This is false without a chest, so the code after the early return, and ShowSign when it shows
  // the sign, can rely on having one.
  const bool isClosed = chest && chest->GetState() != TreasureChestState::Invalid && !chest->IsUnlocked();
  const bool isShown = isClosed && ShowsBadges(viewer) && chest->isShowIcon;
  object->SetActive(isShown);
  // This goes before the return so that the sign disappears together with the icon.
  ShowSign(viewer, isShown && chest->isShowSign);
  if (!isShown) return;
  followTransform->worldPositionOffset2 = chest->GetBadgeOffset();
  // The progress advances only while the icon shows, so after a pause it carries on from where it
  // stopped.
  imageProgress->SetFillAmount(
      progressAnimation.Advance(chest->BrokenRate(), progressAnimationDuration, Time::Delta()));
  ShowArrows(viewer);
  // While players have no control, the 0 hides the distance.
  ShowDistance(viewer.battle->rule->CanPlayerControl() ? glm::length(FromCamera(viewer)) : 0);
}

void UIFloatTreasureChest::ShowSign(const Cockpit& viewer, bool isShown) {
  if (isShown && !targetSign) {
    // The sign is made on first need and then kept. It hangs under the root rather than under this
    // widget, so it must be shown and hidden separately, but as this widget owns it, it goes when
    // the widget does.
    targetSign = viewer.uiFloatRoot->Add<FollowTransform3DTo2D>("UI/Battle/UIFloatTreasureChestTargetSign", this);
    // With the same curve the sign keeps in proportion to the icon at any distance.
    targetSign->curveDistanceToScaleRate = followTransform->curveDistanceToScaleRate;
    targetSign->Setup(chest->object);
  }
  if (isShown) targetSign->worldPositionOffset2 = chest->GetBadgeOffset();
  if (targetSign) targetSign->object->SetActive(isShown);
}

}  // namespace Qel
