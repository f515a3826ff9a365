/*
 * Hands the tuning values of touch, gyro and aiming to a visitor, and joins two of them with the
 * player's settings into camera speeds. The top Fields passes on the seven parts, and each part
 * lists its own values in a Fields of its own. Both speed methods work alike: a base speed from
 * this asset times a curve read at the player's sensitivity. They compute afresh on each call, so
 * a changed setting counts from the next call on.
 */
#include "shell/settings/InputSettings.h"

#include "engine/assets/Settings.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

// Nothing refers to this object again; constructing it as the program starts is its whole use.
const RegisteredSettings<InputSettings> registered;

}  // namespace

// Call it only while a GameManager exists and holds its input settings, since both are
// dereferenced unchecked.
InputSettings& InputSettings::Current() { return *GameManager::I()->inputSettings; }

float InputSettings::TouchRotationSpeed(const Config& config) const {
  // The curve's value is a plain factor, so the sign of touchRotationSpeed carries through: -180
  // with a curve value of 0.5 gives -90.
  return virtualPad.touchRotationSpeed *
         virtualPad.cameraSensitivityLevelToSpeedRate.Evaluate(config.camera.rotationSensitivityLevelV1);
}

float InputSettings::GyroDeltaSensitivitySpeed(const Config& config) const {
  // A speed of 0.5 and a curve value of 1.5 give 4 * 0.5 * 1.5 = 3. For scale, a device turning at
  // one radian a second covers about 0.95 degrees in a sixtieth of a second, so a result near 0.95
  // turns the camera as far as the device.
  return 4 * gyro.rotationSpeed * gyro.gyroSensitivityLevelToSpeedRate.Evaluate(config.input.gyroSensitivityLevelV0);
}

// The string is the key the visitor sees, and the member is passed beside it. Renaming a member is
// therefore harmless to the key, while changing a string changes the key. A new member needs its
// own line here to reach a visitor.
void InputSettings::VirtualPad::Fields(FieldVisitor& f) {
  f("touchAreaYPositionMin", touchAreaYPositionMin);
  f("touchAreaYPositionMax", touchAreaYPositionMax);
  f("walkDragDistance", walkDragDistance);
  // DirectionAngle drops the sign, so one limit serves both sides: (1, 1) and (-1, 1) both give
  // 45. The same holds for the other degree values below.
  f("walkSidewardInputDegree", walkSidewardInputDegree);
  f("walkBackwardInputDegree", walkBackwardInputDegree);
  f("walkSidewardInputDegreeToRotationRate", walkSidewardInputDegreeToRotationRate);
  f("walkBackwardInputDegreeToRotationRate", walkBackwardInputDegreeToRotationRate);
  f("dashDragDistance", dashDragDistance);
  f("toDashLongTouchTime", toDashLongTouchTime);
  f("dashInputHorizontalToRotationRate", dashInputHorizontalToRotationRate);
  f("touchRotationSpeed", touchRotationSpeed);
  // TouchRotationSpeed reads this curve at rotationSensitivityLevelV1, which runs from 0 to 1.
  // Where the curve is 1, touchRotationSpeed applies unchanged.
  f("cameraSensitivityLevelToSpeedRate", cameraSensitivityLevelToSpeedRate);
  f("toAimingLongTouchTime", toAimingLongTouchTime);
  f("toGangActionLongTouchTime", toGangActionLongTouchTime);
  f("deckDisableLongTouchTime", deckDisableLongTouchTime);
  f("cardEffectDrawLongTouchTime", cardEffectDrawLongTouchTime);
  f("flickDistanceOfHighestSensitivity", flickDistanceOfHighestSensitivity);
  f("flickDistanceOfLowestSensitivity", flickDistanceOfLowestSensitivity);
  f("flickSpeedMin", flickSpeedMin);
  f("flickAcceptTime", flickAcceptTime);
  f("dodgeSidewardInputDegree", dodgeSidewardInputDegree);
  f("dodgeBackwardInputDegree", dodgeBackwardInputDegree);
  f("dashDragDistanceMin", dashDragDistanceMin);
  f("continuousTapAcceptTime", continuousTapAcceptTime);
  f("turnDragDistanceOfHighestSensitivity", turnDragDistanceOfHighestSensitivity);
  f("turnDragDistanceOfLowestSensitivity", turnDragDistanceOfLowestSensitivity);
  f("turnInputDegree", turnInputDegree);
  f("turnFlickSpeedMin", turnFlickSpeedMin);
  f("turnAcceptTime", turnAcceptTime);
  // This value and the two after it take no part in the controls, but are visited like the rest.
  f("dashDragDistanceMax", dashDragDistanceMax);
  f("dashInputDegree", dashInputDegree);
  f("dashLongTouchTime", dashLongTouchTime);
}

void InputSettings::Deck::Fields(FieldVisitor& f) {
  f("gaCancelDragDistance", gaCancelDragDistance);
  f("gsCancelDragDistance", gsCancelDragDistance);
}

void InputSettings::Gyro::Fields(FieldVisitor& f) {
  f("rotationSpeed", rotationSpeed);
  // Read at gyroSensitivityLevelV0, also from 0 to 1. A value of 0 on the curve stops the gyro's
  // camera motion, whatever rotationSpeed is.
  f("gyroSensitivityLevelToSpeedRate", gyroSensitivityLevelToSpeedRate);
}

void InputSettings::Reticle::Fields(FieldVisitor& f) {
  f("autoAimOverlapBoxExtentXY", autoAimOverlapBoxExtentXY);
  f("firstAutoAimEnterRadius", firstAutoAimEnterRadius);
  f("firstAutoAimOutsideExitRadius", firstAutoAimOutsideExitRadius);
  f("firstAutoAimInsideExitRadius", firstAutoAimInsideExitRadius);
  f("firstAutoAimCameraInterpolation", firstAutoAimCameraInterpolation);
  f("autoAimEnterRadius", autoAimEnterRadius);
  f("autoAimExitRadius", autoAimExitRadius);
  // A factor on autoAimExitRadius, not a radius: with a radius of 100 and a curve value of 0.5 at
  // the target's distance, GetAutoAimExitRadius gives 50.
  f("autoAimExitRadiusRateByTargetDistance", autoAimExitRadiusRateByTargetDistance);
  f("autoAimLoosenessRadius", autoAimLoosenessRadius);
  f("autoAimCameraInterpolation", autoAimCameraInterpolation);
  f("autoAimCameraInterpolationRateByTargetDistance", autoAimCameraInterpolationRateByTargetDistance);
  f("autoAimRateWhileCameraControl", autoAimRateWhileCameraControl);
  f("autoAimNotExitTargetDistance", autoAimNotExitTargetDistance);
  f("autoAimCameraYVectorMax", autoAimCameraYVectorMax);
  f("autoAimCameraYVectorMin", autoAimCameraYVectorMin);
  f("autoAimUIDistancePriorityCost", autoAimUIDistancePriorityCost);
  f("autoAimWorldDistancePriorityCost", autoAimWorldDistancePriorityCost);
  // These rates divide a candidate's cost, so a greater rate favours its kind: a cost of 10 counts
  // as 5 at a rate of 2.
  f("autoAimPlayerPriorityRate", autoAimPlayerPriorityRate);
  f("autoAimSameTeamPlayerPriorityRate", autoAimSameTeamPlayerPriorityRate);
  f("autoAimEnemyPriorityRate", autoAimEnemyPriorityRate);
  f("autoAimDronePriorityRate", autoAimDronePriorityRate);
  f("autoAimTreasureChestPriorityRate", autoAimTreasureChestPriorityRate);
  f("autoAimBankPriorityRate", autoAimBankPriorityRate);
  f("counterAimCameraInterpolation", counterAimCameraInterpolation);
  f("debugAutoAimCameraInterpolation", debugAutoAimCameraInterpolation);
  f("enemyNameVisibleRadius", enemyNameVisibleRadius);
}

void InputSettings::Revolver::Fields(FieldVisitor& f) {
  f("slotChangeInputThresholdMin", slotChangeInputThresholdMin);
  f("slotChangeInputThresholdMax", slotChangeInputThresholdMax);
}

void InputSettings::Device::Fields(FieldVisitor& f) {
  f("iPhoneXTopMargin", iPhoneXTopMargin);
  f("iPhoneXBottomMargin", iPhoneXBottomMargin);
  f("detect3DTouchPressureRateMin", detect3DTouchPressureRateMin);
  f("detect3DTouchPressureRateMax", detect3DTouchPressureRateMax);
}

void InputSettings::SafeArea::Fields(FieldVisitor& f) {
  f("configSafeAreaMarginRateTop", configSafeAreaMarginRateTop);
  f("configSafeAreaMarginRateBottom", configSafeAreaMarginRateBottom);
}

// Keep this list in step with the members of the class: a part without a line here is never handed
// to the visitor, even if its own Fields is complete.
void InputSettings::Fields(FieldVisitor& f) {
  f("virtualPad", virtualPad);
  f("deck", deck);
  f("gyro", gyro);
  f("reticle", reticle);
  f("revolver", revolver);
  f("safeArea", safeArea);
  f("device", device);
}

}  // namespace Qel
