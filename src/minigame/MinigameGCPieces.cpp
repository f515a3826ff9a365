/*
 * Moves and animates the things the player meets, and the scenery. Enemies and items keep a flag
 * that Dead or Get sets; their FrameStep then waits for the closing animation or tweens before it
 * deactivates the object, and ResetGame clears the flag and goes back to the idle pictures. The
 * scrolling layers take their motion from the MinigameGC that OnCreate finds among their parents.
 */
#include "minigame/MinigameGCPieces.h"

#include "engine/fields/Fields.h"
#include "engine/physics2d/Collider2D.h"
#include "engine/ui/layout/RectTransform.h"
#include "engine/ui/tween/Tweener.h"
#include "minigame/MinigameGC.h"
#include "render/movers/AcGameUtility.h"

namespace Qel {
namespace {

const Registered<MinigameGCEnemy, MinigameGCScoreItem, MinigameGCRoad, MinigameGCNumber, MinigameGcScrollX,
                 MinigameGcScrollY>
    registered;

constexpr int TakenGroup = 1;

}  // namespace

void MinigameGCEnemy::Fields(FieldVisitor& f) {
  f("score", score);
  f("stateIdle", stateIdle);
  f("stateRun", stateRun);
  f("body", body);
  f("dead", dead);
}

void MinigameGCEnemy::FrameStep() {
  MinigameGCChara::FrameStep();
  if (isDead) {
    if (dead->IsPlayEnd()) object->SetActive(false);
  } else if (const bool scrolls = game->ScrollDist().x != 0; scrolls != isRunning) {
    // Reached only when scrolling starts or stops. Calling PlaySprites on each frame would hold
    // the sequence at its first picture.
    isRunning = scrolls;
    PlaySprites(isRunning ? stateRun : stateIdle);
  }
}

void MinigameGCEnemy::Dead() {
  isDead = true;
  body->SetActive(false);
  // Activating the object is what starts the puff, through MinigameGCDead::OnEnable, so it has to
  // be inactive until now; ResetGame sees to that for the next round.
  dead->object->SetActive(true);
}

void MinigameGCEnemy::ResetGame() {
  isDead = isRunning = false;
  PlaySprites(stateIdle);
  body->SetActive(true);
  dead->object->SetActive(false);
}

void MinigameGCScoreItem::Fields(FieldVisitor& f) {
  f("score", score);
  f("stateIdle", stateIdle);
  f("stateGet", stateGet);
}

void MinigameGCScoreItem::OnCreate() {
  MinigameGCChara::OnCreate();
  tweeners = object->GetAllInChildren<Tweener>(Inactive::Include);
}

void MinigameGCScoreItem::FrameStep() {
  MinigameGCChara::FrameStep();
  if (isTaken && !AcGameUtility::IsPlayingTweenListGroup(tweeners, TakenGroup)) object->SetActive(false);
}

void MinigameGCScoreItem::Get() {
  isTaken = true;
  PlaySprites(stateGet);
  AcGameUtility::PlayTweenListGroup(tweeners, /*forward=*/true, TakenGroup);
}

void MinigameGCScoreItem::ResetGame() {
  isTaken = false;
  PlaySprites(stateIdle);
  AcGameUtility::SampleTweenList(tweeners, 0, TakenGroup);
  AcGameUtility::StopTweenListGroup(tweeners, TakenGroup);
}

void MinigameGCRoad::Fields(FieldVisitor& f) { f("rightRect", rightRect); }

float MinigameGCRoad::LeftPos() const { return RectTransform::Of(*object).AnchoredPosition().x; }

float MinigameGCRoad::RightPos() const { return LeftPos() + RectTransform::Of(*object).Size().x; }

// Keeps three things in step: the rectangle's width, from which RightPos is computed, the edge
// that carries the runner, and the right end piece, which moves sideways but keeps its height.
void MinigameGCRoad::SetLength(float length) {
  RectTransform::Of(*object).SetSize(0, length);
  object->Get<EdgeCollider2D>()->SetPoints({0, 0}, {length, 0});
  rightRect->SetAnchoredPosition({length, rightRect->AnchoredPosition().y});
}

void MinigameGCNumber::Fields(FieldVisitor& f) { f("digits", digits); }

void MinigameGCNumber::SetValue(int newValue) {
  // With three digits the cap is 10^3 - 1 = 999.
  value = std::min(newValue, int(std::pow(10, digits.size())) - 1);
  const std::vector<AssetRef<Sprite>>& numbers = object->GetInParents<MinigameGC>(Inactive::Include)->Numbers();
  int rest = value;
  // Peels off the ones first, in the order of the list: 57 on three digits gives 7, 5 and 0, so
  // leading zeros are shown.
  for (const Ref<SpriteImage>& digit : digits) {
    digit->SetSprite(numbers[rest % 10]);
    rest /= 10;
  }
}

void MinigameGcScrollX::Fields(FieldVisitor& f) {
  f("scrollRate", scrollRate);
  f("loopX", loopX);
}

void MinigameGcScrollX::OnCreate() { game = object->GetInParents<MinigameGC>(); }

void MinigameGcScrollX::FrameStep() {
  RectTransform& rect = RectTransform::Of(*object);
  const Vec2 position = rect.AnchoredPosition();
  const float x = position.x + game->ScrollDist().x * scrollRate;
  // fmod keeps the sign of x, so the loop works in both directions: with loopX at 100, -103
  // becomes -3. Keeping the remainder, not 0, carries the overshoot across the jump.
  rect.SetAnchoredPosition({loopX != 0 ? std::fmod(x, loopX) : x, position.y});
}

void MinigameGcScrollY::Fields(FieldVisitor& f) { f("scrollRate", scrollRate); }

void MinigameGcScrollY::OnCreate() {
  game = object->GetInParents<MinigameGC>();
  baseY = RectTransform::Of(*object).AnchoredPosition().y;
}

void MinigameGcScrollY::LateStep() {
  RectTransform& rect = RectTransform::Of(*object);
  // Worked out afresh from baseY each time, not added to the last position as in
  // MinigameGcScrollX, so it cannot drift.
  rect.SetAnchoredPosition({rect.AnchoredPosition().x, game->ScrollPos().y * scrollRate + baseY});
}

}  // namespace Qel
