/*
 * Turns button flags and physics contacts into the runner's movement, boost and pictures.
 * FixedStep reports what is touched to the game, settles whether the runner is dead and sets the
 * vertical speed; FrameStep runs the boost timer and then picks the sequence to show. The two meet
 * in isDead and isBoost, which decide both the movement and the pictures.
 */
#include "minigame/MinigameGCPlayer.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics2d/Collider2D.h"
#include "engine/physics2d/Rigidbody2D.h"
#include "engine/ui/layout/RectTransform.h"
#include "minigame/MinigameGC.h"

namespace Qel {
namespace {

const Registered<MinigameGCPlayer> registered;

constexpr float SlopeLimit = 0.5f;  // steeper than 60 degrees is no ground

}  // namespace

void MinigameGCPlayer::Fields(FieldVisitor& f) {
  f("jumpSpeed", jumpSpeed);
  f("gravityScale", gravityScale);
  f("boostTime", boostTime);
  f("boostCoolDownTime", boostCoolDownTime);
  f("stateRun", stateRun);
  f("stateBoost", stateBoost);
  f("stateUp", stateUp);
  f("stateLanding", stateLanding);
  f("stateDead", stateDead);
}

void MinigameGCPlayer::OnCreate() {
  MinigameGCChara::OnCreate();
  rigid = object->Get<Rigidbody2D>();
}

void MinigameGCPlayer::ResetGame() {
  isDead = isBoost = false;
  canBoost = true;
  // The pause counts as already over, so a boost is possible at once.
  boostTimer = -boostCoolDownTime;
  rigid->velocity = {};
  PlaySprites(*(curState = &stateRun));
}

void MinigameGCPlayer::FixedStep() {
  Touch();
  // Death is kept once set, until ResetGame. It is settled before Move, so that the fall stops in
  // this same step.
  isDead = isDead || RectTransform::Of(*object).AnchoredPosition().y <= 0;
  Move();
}

void MinigameGCPlayer::Touch() const {
  for (const Contact2D& contact : rigid->contacts) {
    if (!contact.other) continue;
    if (const auto item = contact.other->object->Get<MinigameGCScoreItem>()) game->ContactItem(*this, *item);
    if (const auto enemy = contact.other->object->Get<MinigameGCEnemy>()) game->ContactEnemy(*this, *enemy);
  }
}

bool MinigameGCPlayer::IsGround() const {
  return std::ranges::any_of(rigid->contacts, [](const Contact2D& contact) { return contact.normal.y >= SlopeLimit; });
}

void MinigameGCPlayer::Move() {
  const float scale = object->WorldScale().y;
  const bool isHeld = isDead || isBoost;
  // Without gravity and vertical speed the runner hangs at the present height, both in a boost and
  // after death.
  rigid->gravityScale = isHeld ? 0 : gravityScale * scale;
  if (isHeld) {
    rigid->velocity.y = 0;
  } else if (isPressJump && IsGround() && rigid->velocity.y <= 0) {
    // The test for a speed of at most 0 stops a held button from jumping again while the contacts
    // of the take-off still last.
    rigid->velocity.y = jumpSpeed * scale;
  }
}

void MinigameGCPlayer::FrameStep() {
  MinigameGCChara::FrameStep();
  UpdateBoost();
  const State& next = ChooseState();
  if (&next == curState) return;
  curState = &next;
  PlaySprites(next, curState == &stateLanding ? Repeat::Once : Repeat::Loop);
}

// One timer serves both phases. With the defaults it starts at 1, boosts down to 0, then pauses
// down to -0.5, so 1.5 s pass before the next boost. That one also needs canBoost, which comes
// back only on the ground with no boost running.
void MinigameGCPlayer::UpdateBoost() {
  if (boostTimer > -boostCoolDownTime) boostTimer -= Time::Delta();
  if (isPressBoost && canBoost && boostTimer <= -boostCoolDownTime) boostTimer = boostTime;
  isBoost = !isDead && boostTimer > 0;
  if (isBoost) {
    canBoost = false;
  } else if (IsGround()) {
    canBoost = true;
  }
}

// The order is the priority. Landing follows only stateUp and lasts until its single play has
// ended; a boost that ends on the ground goes straight to stateRun. FrameStep compares addresses,
// so this must return the members themselves, not copies.
const MinigameGCChara::State& MinigameGCPlayer::ChooseState() const {
  if (isDead) return stateDead;
  if (isBoost) return stateBoost;
  if (!IsGround()) return stateUp;
  if (curState == &stateUp) return stateLanding;
  return curState == &stateLanding && !IsSpriteAnimEnd() ? stateLanding : stateRun;
}

}  // namespace Qel
