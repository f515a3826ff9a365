/*
 * Holds the movement and fighting values of one character and finds the movement that belongs to a
 * player state. The Fields methods describe the data to a visitor: the outermost one names the
 * groups, and each nested struct names its own members. GetActionByState then works on the two
 * action lists that were filled this way. Nothing is merged or checked while visiting; the
 * precedence between the lists is settled at each look-up.
 */
#include "battle/settings/ActionSettings.h"

#include "engine/assets/Settings.h"

namespace Qel {

namespace {
// Nothing refers to this object by name. It does its work by being constructed during static
// initialisation, so removing it as unused would lose the registration.
const RegisteredSettings<ActionSettings> registered;
}

// Searches ownActions first and the shared actions second, and returns the first match. If
// ownActions has a Dash entry with maxSpeed 7 and actions has one with 5, the result is the one
// with 7. The whole entry is taken: a value left at its default in ownActions isn't filled in from
// the shared entry. The reference points into the list, so it must not be kept while the lists
// change.
const ActionSettings::Action& ActionSettings::GetActionByState(PlayerStateId state) const {
  // Shared by all calls and never changed, so the reference stays valid after the return. Its
  // state is Invalid, not the state that was asked for, and its speeds are 0.
  static const Action still;
  for (const std::vector<Action>* list : {&ownActions, &actions}) {
    const auto found = std::ranges::find(*list, state, &Action::state);
    if (found != list->end()) return *found;
  }
  return still;
}

// The string is all that the visitor learns of a member's name. Renaming the member alone changes
// nothing for the data, while changing the string does.
void ActionSettings::Action::Fields(FieldVisitor& f) {
  f("state", state);
  f("camera", camera);
  f("force", force);
  f("accel", accel);
  f("brake", brake);
  f("maxSpeed", maxSpeed);
  f("minSpeed", minSpeed);
  f("rotateSpeed", rotateSpeed);
  f("useFootIK", useFootIK);
  f("isCanAddSpeed", isCanAddSpeed);
}

void ActionSettings::Character::Fields(FieldVisitor& f) {
  f("hp", hp);
  f("stamina", stamina);
  f("attack", attack);
  f("damageStopPoint", damageStopPoint);
  f("autoHeal", autoHeal);
  f("autoHealRate", autoHealRate);
  f("autoHealStartTime", autoHealStartTime);
  f("autoHealStartTimeInCover", autoHealStartTimeInCover);
  f("autoStaminaRepair", autoStaminaRepair);
  f("autoStaminaRepairRate", autoStaminaRepairRate);
  f("autoStaminaRepairStartTime", autoStaminaRepairStartTime);
  f("autoGoldDropRateDecrease", autoGoldDropRateDecrease);
  f("autoGoldDropRateDecreaseStartTime", autoGoldDropRateDecreaseStartTime);
  f("gangSkillpowerPerGold", gangSkillpowerPerGold);
  f("gangSkillpowerPerGoldNum", gangSkillpowerPerGoldNum);
  f("gangSkillpowerOnDestroyATM", gangSkillpowerOnDestroyATM);
  f("gangSkillpowerOnDestroyGreatATM", gangSkillpowerOnDestroyGreatATM);
  f("colliderRadius", colliderRadius);
  f("height", height);
  f("weight", weight);
  f("targetMarkHeight", targetMarkHeight);
  f("enemySearchRange", enemySearchRange);
  f("idleLoopSePath", idleLoopSePath);
  f("cameraAdjustTypeName", cameraAdjustTypeName);
  f("lookPointOffset", lookPointOffset);
  f("aimIKYawAdjustIfLocalPlayer", aimIKYawAdjustIfLocalPlayer);
  f("aimIKPitchAdjustIfLocalPlayer", aimIKPitchAdjustIfLocalPlayer);
  f("aimIKPitchAdjustIfLocalPlayerNearDistanceThreshold", aimIKPitchAdjustIfLocalPlayerNearDistanceThreshold);
  f("aimIKPitchAdjustIfLocalPlayerNearDistanceMaxDegree", aimIKPitchAdjustIfLocalPlayerNearDistanceMaxDegree);
  f("headshotDamageRate", headshotDamageRate);
  // Read as a cosine, 0.5 stands for sixty degrees. The default of 1 is the largest cosine there
  // is, so no hit lies beyond it until a lower value is set.
  f("frontAttackHitThreshold", frontAttackHitThreshold);
  f("frontAttackDamageRate", frontAttackDamageRate);
  f("backAttackHitThreshold", backAttackHitThreshold);
  f("backAttackDamageRate", backAttackDamageRate);
  f("legStrikeDamageRate", legStrikeDamageRate);
  f("dashDownDamageHpRate", dashDownDamageHpRate);
  // The default curve is constant 1, so as a factor it leaves the speed alone whatever the amount
  // of gold.
  f("curveGoldAmountToMoveSpeedRate", curveGoldAmountToMoveSpeedRate);
}

void ActionSettings::Weapons::Fields(FieldVisitor& f) {
  f("types", types);
  f("gangAction", gangAction);
  f("meleeAttack", meleeAttack);
}

void ActionSettings::SpecialSkill::Fields(FieldVisitor& f) { f("type", type); }

// The duration starts at -1 and not 0, so an ability that was given none can be told from one that
// lasts no time.
void ActionSettings::Ability::Fields(FieldVisitor& f) {
  f("type", type);
  f("rate", rate);
  f("duration", duration);
}

void ActionSettings::Walk::Fields(FieldVisitor& f) {
  f("walkMotionSpeed", walkMotionSpeed);
  f("aimingWalkMotionSpeed", aimingWalkMotionSpeed);
  f("crouchWalkMotionSpeed", crouchWalkMotionSpeed);
}

void ActionSettings::Dash::Fields(FieldVisitor& f) {
  f("dashMotionSpeed", dashMotionSpeed);
  f("rotateAccel", rotateAccel);
  f("rotateSpeedMax", rotateSpeedMax);
}

void ActionSettings::Dodge::Fields(FieldVisitor& f) {
  f("dodgeMotionSpeed", dodgeMotionSpeed);
  f("dodgeMoveTime", dodgeMoveTime);
  f("dodgeAttackAcceptTime", dodgeAttackAcceptTime);
  f("continuousDodgeAcceptTime", continuousDodgeAcceptTime);
  f("continuousBreakTime", continuousBreakTime);
  f("curveContinuousDodgeForceRate", curveContinuousDodgeForceRate);
  f("dodgeIncreaseAttackRate", dodgeIncreaseAttackRate);
  f("dodgeIncreaseAttackTime", dodgeIncreaseAttackTime);
}

// As factors, the defaults of 1 leave the present action unchanged. A maxSpeedRate of 0.5 would
// turn a maxSpeed of 6 into 3.
void ActionSettings::Crouch::Fields(FieldVisitor& f) {
  f("accelRate", accelRate);
  f("brakeRate", brakeRate);
  f("maxSpeedRate", maxSpeedRate);
  f("minSpeedRate", minSpeedRate);
  f("rotateSpeedRate", rotateSpeedRate);
}

// The camera values are visited whether or not the override is on, so switching it off doesn't
// drop them from the description.
void ActionSettings::StateCamera::Fields(FieldVisitor& f) {
  f("isOverrideCamera", isOverrideCamera);
  f("camera", camera);
}

void ActionSettings::Fields(FieldVisitor& f) {
  f("character", character);
  f("weapon", weapon);
  f("specialSkill", specialSkill);
  f("ability", ability);
  // Both lists are described separately and stay separate, which lets GetActionByState prefer one
  // over the other.
  f("actions", actions);
  f("ownActions", ownActions);
  f("walk", walk);
  f("dash", dash);
  f("dodge", dodge);
  f("crouch", crouch);
  f("aim", aim);
  f("gangActionCharging", gangActionCharging);
  f("gangAction", gangAction);
  f("emotion", emotion);
}

}  // namespace Qel
