#pragma once

#include "engine/base/Curve.h"
#include "engine/object/Asset.h"
#include "shell/settings/Config.h"

namespace Qel {

// The angle between a direction on the pad and straight ahead: 90 is to either side, and 180 is back.
inline float DirectionAngle(Vec2 direction) { return std::abs(Degrees(std::atan2(direction.x, direction.y))); }

// Tunes the touch input and the aim assistance of a battle. The GameManager holds it. Read a value when it is needed,
// and keep no copy.
struct InputSettings : Asset {
  // Lengths are in the pad's units. Degrees are those of DirectionAngle.
  struct VirtualPad {
    void Fields(FieldVisitor& f);

    float touchAreaYPositionMin = 0;  // the player's setting picks the upright touch area's height between these
    float touchAreaYPositionMax = 0;
    float walkDragDistance = 0;
    float walkSidewardInputDegree = 0;
    float walkBackwardInputDegree = 0;
    Curve walkSidewardInputDegreeToRotationRate;
    Curve walkBackwardInputDegreeToRotationRate;
    float dashDragDistance = 0;
    float toDashLongTouchTime = 0;
    Curve dashInputHorizontalToRotationRate;  // by the sideways length of the drag
    float touchRotationSpeed = 0;  // degrees for a drag as long as the shorter screen side; negative follows the finger
    Curve cameraSensitivityLevelToSpeedRate;
    float toAimingLongTouchTime = 0;
    float toGangActionLongTouchTime = 0;
    float deckDisableLongTouchTime = 0;
    float cardEffectDrawLongTouchTime = 0;
    float flickDistanceOfHighestSensitivity = 0;
    float flickDistanceOfLowestSensitivity = 0;
    float flickSpeedMin = 0;
    float flickAcceptTime = 0;
    float dodgeSidewardInputDegree = 0;
    float dodgeBackwardInputDegree = 0;
    float dashDragDistanceMin = 0;      // the forward part of a dash's direction
    float continuousTapAcceptTime = 0;  // from one press to the next
    float turnDragDistanceOfHighestSensitivity = 0;
    float turnDragDistanceOfLowestSensitivity = 0;
    float turnInputDegree = 0;
    float turnFlickSpeedMin = 0;
    float turnAcceptTime = 0;

    // Stored, but not read.
    float dashDragDistanceMax = 0;
    float dashInputDegree = 0;
    float dashLongTouchTime = 0;
  };

  // A finger cancels when it has left its button and is this far from where it pressed.
  struct Deck {
    void Fields(FieldVisitor& f);

    float gaCancelDragDistance = 0;
    float gsCancelDragDistance = 0;
  };

  struct Gyro {
    void Fields(FieldVisitor& f);

    float rotationSpeed = 0;
    Curve gyroSensitivityLevelToSpeedRate;
  };

  // Radii are in HUD units. A pull is the fraction of the remaining angle that the camera turns in 1/60 s.
  struct Reticle {
    void Fields(FieldVisitor& f);
    float GetAutoAimExitRadius(float targetDistance) const {
      return autoAimExitRadius * autoAimExitRadiusRateByTargetDistance.Evaluate(targetDistance);
    }
    float SqrAutoAimNotExitTargetDistance() const {
      return autoAimNotExitTargetDistance * autoAimNotExitTargetDistance;
    }

    float autoAimOverlapBoxExtentXY = 50;
    float firstAutoAimEnterRadius = 0;  // "first" is the target that is taken as aiming begins
    float firstAutoAimOutsideExitRadius = 0;
    float firstAutoAimInsideExitRadius = 0;
    Curve firstAutoAimCameraInterpolation;  // the pull, by the distance from the reticle over the outside radius
    float autoAimEnterRadius = 0;
    float autoAimExitRadius = 0;
    Curve autoAimExitRadiusRateByTargetDistance;
    float autoAimLoosenessRadius = 0;  // no pull within it
    Curve autoAimCameraInterpolation;  // the pull, by the distance from the reticle over the exit radius
    Curve autoAimCameraInterpolationRateByTargetDistance;
    float autoAimRateWhileCameraControl = 0;
    float autoAimNotExitTargetDistance = -1;
    float autoAimCameraYVectorMax = 1;
    float autoAimCameraYVectorMin = -1;
    float autoAimUIDistancePriorityCost = 1;  // the candidate of the lowest cost wins; the rates below divide it
    float autoAimWorldDistancePriorityCost = 1;
    float autoAimPlayerPriorityRate = 1;
    float autoAimSameTeamPlayerPriorityRate = 1;
    float autoAimEnemyPriorityRate = 1;
    float autoAimDronePriorityRate = 1;
    float autoAimTreasureChestPriorityRate = 1;
    float autoAimBankPriorityRate = 1;

    // Stored, but not read.
    float counterAimCameraInterpolation = 0;
    float debugAutoAimCameraInterpolation = 0;
    float enemyNameVisibleRadius = 0;
  };

  // Stored, but not read.
  struct Revolver {
    void Fields(FieldVisitor& f);

    float slotChangeInputThresholdMin = 0;
    float slotChangeInputThresholdMax = 0;
  };

  // Stored, but not read: the screen's safe area tells the margins, and no gesture depends on pressure.
  struct Device {
    void Fields(FieldVisitor& f);

    float iPhoneXTopMargin = 0;
    float iPhoneXBottomMargin = 0;
    float detect3DTouchPressureRateMin = 0;
    float detect3DTouchPressureRateMax = 0;
  };

  // The largest margins that the player can set, in shares of the screen's height.
  struct SafeArea {
    void Fields(FieldVisitor& f);

    float configSafeAreaMarginRateTop = 0;
    float configSafeAreaMarginRateBottom = 0;
  };

  static InputSettings& Current();

  void Fields(FieldVisitor& f);
  // Degrees that the camera turns for a drag as long as the shorter screen side. Negative follows the finger.
  float TouchRotationSpeed(const Config& config) const;
  // Degrees that the camera turns in a sixtieth of a second, for each radian a second that the device turns.
  float GyroDeltaSensitivitySpeed(const Config& config) const;

  VirtualPad virtualPad;
  Deck deck;
  Gyro gyro;
  Reticle reticle;
  Revolver revolver;
  SafeArea safeArea;
  Device device;
};

}  // namespace Qel
