/*
 * Runs a VirtualCameraController built from JSON and checks the rig that Apply() leaves, which is
 * worked out anew from the template's values at each call.
 */
#include "render/cameras/VirtualCameraController.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

class VirtualCameraControllerTest : public EngineTest {
 protected:
  const Ref<VirtualCameraController> controller = Instantiate(ParseTemplate(R"({"components": {
    "VirtualCamera": {"transposer": {"followOffset": [0, 0, -4], "damping": [1, 1, 1]}, "composer": {}},
    "VirtualCameraController": {"characterAdjusts": [
      {"cameraAdjustTypeName": "BIG", "category": 2, "body": {"calculateType": "Mul", "offset": [1, 1, 2]}},
      {"cameraAdjustTypeName": "BIG", "body": {"offset": [0, 0, -1]}, "lens": {"fieldOfView": 40}},
      {"cameraAdjustTypeName": "CROUCH", "priority": 1, "body": {"offset": [0, 0, 1]}},
    ]}}})"))
                                                      ->Get<VirtualCameraController>();

  const VirtualCamera& Applied() const {
    controller->Apply();
    return controller->Rig();
  }
};

TEST_F(VirtualCameraControllerTest, AdjustmentsApplyByCategoryAndOnlyTheHighestOfEach) {
  controller->SetCharacterTypeAdjustType("BIG");
  // (-4 - 1) * 2 = -10: the entry without a category adds its offset before the one of category 2
  // multiplies.
  EXPECT_EQ(Applied().transposer->followOffset.z, -10);
  EXPECT_EQ(Applied().lens.fieldOfView, 40);
  controller->AddCharacterStateAdjustType("CROUCH");
  // CROUCH has the higher priority among the entries without a category and displaces BIG's -1
  // there, and BIG's lens with it. Category 2 still applies: (-4 + 1) * 2 = -6.
  EXPECT_EQ(Applied().transposer->followOffset.z, -6);
  EXPECT_EQ(Applied().lens.fieldOfView, 60);
  controller->overrideCameraSettings = {.fovPortrait = 30, .followOffset = {0, 0, -2}};
  EXPECT_EQ(Applied().transposer->followOffset.z, -2);
  EXPECT_EQ(Applied().lens.fieldOfView, 30);
}

TEST_F(VirtualCameraControllerTest, TheDampingComesBackAfterWarpsInARow) {
  for (int warp = 0; warp < 2; ++warp) {
    controller->SuspendSmoothing(2);
    RunFor(1.5);
    // In the second round this is at 3 s: the first suspension would have ended at 2 s, the second
    // lasts from 1.5 s to 3.5 s.
    EXPECT_EQ(Applied().transposer->damping, Vec3());
  }
  RunFor(1);
  EXPECT_EQ(Applied().transposer->damping, Vec3(1));
}

}  // namespace
}  // namespace Qel
