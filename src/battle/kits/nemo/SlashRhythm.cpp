/*
 * Times an endless cycle of slashes and places the box of a slash along its path. Restart must
 * come first; each Step then moves the clock on and reports a start or a hit. Elapsed divides the
 * time since the hit by the slash's duration, which gives the share that PoseAt takes.
 */
#include "battle/kits/nemo/SlashRhythm.h"

#include "engine/fields/Fields.h"

namespace Qel {

void FloatingSwordData::AttackInfo::Fields(FieldVisitor& f) {
  CutData::Fields(f);
  f("delay", delay);
  f("colSize", colSize);
  f("startOffset", startOffset);
  f("startDirection", startDirection);
  f("midOffset", midOffset);
  f("midDirection", midDirection);
  f("endOffset", endOffset);
  f("endDirection", endDirection);
  f("colCurve", colCurve);
}

RigidPose FloatingSwordData::AttackInfo::PoseAt(float elapsed) const {
  // From the middle pose towards one of the others.
  const float side = 2 * Clamp01(colCurve.Evaluate(Clamp01(elapsed))) - 1;
  // A curve value of 0.25 gives a side of -0.5, which is halfway from the middle pose to the start
  // pose.
  return {Lerp(midOffset, side < 0 ? startOffset : endOffset, std::abs(side)),
          Lerp(FromEuler(midDirection), FromEuler(side < 0 ? startDirection : endDirection), std::abs(side))};
}

void FloatingSwordData::Fields(FieldVisitor& f) {
  AutomaticFirearmData::Fields(f);
  f("minDistance", minDistance);
  f("nextAttackDelay", nextAttackDelay);
  f("attacks", attacks);
}

void SlashRhythm::Restart(const FloatingSwordData& data) {
  *this = {};
  slashInterval = data.firstAttackDelay;
  sinceHit = -slashInterval - data.attacks.at(0).delay;
}

SlashRhythm::Beat SlashRhythm::Step(const FloatingSwordData& data, float deltaTime, bool mayStart) {
  const float step = deltaTime * MotionSpeed();
  // The hit stop runs in real time, while the slashes run at the speed it sets.
  hitstopTimeLeft -= deltaTime;
  slashInterval -= step;
  sinceHit += step;
  if (isHitPending && sinceHit >= 0) {
    isHitPending = false;
    return Beat::Hit;
  }
  // A call reports one beat, so a start that falls due together with a hit waits for the next
  // call.
  if (!mayStart || slashInterval > 0) return Beat::None;

  attackCount = std::exchange(slashCount, (slashCount + 1) % data.attacks.size());
  slashInterval = data.attackInterval + data.nextAttackDelay;
  sinceHit = -data.attacks[attackCount].delay;
  isHitPending = true;
  return Beat::Start;
}

void SlashRhythm::SetHitstop(float time, float speed) {
  hitstopTimeLeft = time;
  hitstopSpeed = speed;
}

float SlashRhythm::Elapsed(const FloatingSwordData& data) const {
  const float duration = data.attacks[attackCount].duration;
  return duration > 0 ? sinceHit / duration : 1;
}

}  // namespace Qel
