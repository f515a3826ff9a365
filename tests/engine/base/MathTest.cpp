/*
 * Checks the rotation helpers, the name hash and the random numbers against known results. Near
 * compares vectors within a thousandth, since float rotations don't come out exact.
 */
#include <gtest/gtest.h>

#include "engine/base/Hash.h"
#include "engine/base/Math.h"
#include "engine/base/Random.h"

namespace Qel {
namespace {

bool Near(const Vec3& a, const Vec3& b) { return glm::distance(a, b) < 1e-3f; }

TEST(Math, YawTurnsRightAndPitchLooksDown) {
  EXPECT_TRUE(Near(FromEuler({0, 90, 0}) * Axis::Forward, Axis::Right));
  EXPECT_TRUE(Near(FromEuler({90, 0, 0}) * Axis::Forward, -Axis::Up));
  EXPECT_TRUE(Near(FromEuler({90, 90, 90}) * Axis::Right, Axis::Right));  // roll, then pitch, then yaw
  EXPECT_FLOAT_EQ(SignedAngle(Axis::Forward, Axis::Right, Axis::Up), 90);
}

TEST(Math, AnglesSurviveTheWayThroughARotation) {
  // At a pitch of 90 or 270, yaw and roll turn about one axis, so many angles give the same
  // rotation; ToEuler must put the whole turn into yaw and leave roll 0.
  for (const Vec3& angles : {Vec3(0, 0, 0), Vec3(10, 200, 350), Vec3(300, 45, 90), Vec3(90, 30, 0), Vec3(270, 30, 0)}) {
    EXPECT_TRUE(Near(ToEuler(FromEuler(angles)), angles)) << angles.x << ' ' << angles.y << ' ' << angles.z;
  }
}

TEST(Math, RotationsToADirectionHoldForDegenerateOnes) {
  // Up and down leave no sideways axis to build on, and straight back has no single axis to turn
  // about.
  for (const Vec3& direction : {Vec3(1, 2, 3), Axis::Up, -Axis::Up, -Axis::Forward}) {
    EXPECT_TRUE(Near(LookRotation(direction) * Axis::Forward, Normalized(direction)));
    EXPECT_TRUE(Near(FromToRotation(Axis::Forward, direction) * Axis::Forward, Normalized(direction)));
  }
  EXPECT_EQ(LookRotation({}), Quat());
  EXPECT_NEAR(Angle(Quat(), RotateTowards({}, FromEuler({0, 100, 0}), 30)), 30, 1e-3);
}

TEST(NameHash, IsTheSignedCrc32) {
  EXPECT_EQ(NameHash("int_action_type"), 29558118);
  EXPECT_EQ(NameHash("trg_fire"), -521719766);
}

TEST(Random, RepeatsBySeedAndLeavesTheEndOut) {
  Random a(7), b(7);
  std::set<int> drawn;
  for (int i = 0; i < 200; ++i) {
    const int value = a.Range(-1, 3);
    EXPECT_EQ(value, b.Range(-1, 3));
    drawn.insert(value);
  }
  // The upper end, 3, is not drawn.
  EXPECT_EQ(drawn, (std::set{-1, 0, 1, 2}));
}

}  // namespace
}  // namespace Qel
