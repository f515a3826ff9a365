/*
 * Drops a small figure on a floor as a ragdoll, then gives its bones back to their own pose and
 * destroys it. Begin() starts the fall, the simulated seconds let it come to rest, and a weight of
 * zero ends the hold of the bodies on the bones.
 */
#include "engine/rig/Ragdoll.h"
#include "tests/engine/physics/PhysicsTest.h"

namespace Qel {
namespace {

using RagdollTest = PhysicsTest;

TEST_F(RagdollTest, LaysItsBonesDownAndLeavesNothingBehind) {
  MakeFloor();
  const Ref<SceneObject> figure = Instantiate(ParseTemplate(R"({"components": {"Ragdoll": {"limbs": [
      {"bone": "Hip", "endBone": "Head", "radius": 0.15}, {"bone": "Head", "reach": [0.2, 0, 0]},
      {"bone": "Leg", "reach": [-0.9, 0, 0]}, {"bone": "Tail"}]}},
    "children": [{"name": "Hip", "position": [0, 1, 0], "rotation": [0, 0, 90],
                  "children": [{"name": "Head", "position": [0.6, 0, 0]}, {"name": "Leg"}]}]})"));
  // No bone is called Tail, so that limb is logged while the others still work.
  EXPECT_THAT(LogText(), testing::HasSubstr("Tail"));
  const Ref<Ragdoll> ragdoll = figure->Get<Ragdoll>();
  const Ref<SceneObject> head = figure->FindDeepChild("Head");
  ragdoll->Begin({0, 0, 2});
  RunFor(4);
  EXPECT_NEAR(head->Position().y, 0.12f, 0.1f);
  EXPECT_THAT(head->Position(), IsNear(ragdoll->BodyOf("Head")->Position(), 0.03f));

  const Vec3 lying = head->Position();
  ragdoll->weight = 0;
  RunFrames();
  // The hip's quarter turn points the head's 0.6 metres upwards, from 1 to 1.6.
  EXPECT_THAT(head->Position(), IsNear(Vec3(0, 1.6f, 0), 1e-3f)) << "bones that no clip writes come back too";
  DestroyNow(figure);
  // A body left where the head lay would stop this ray before the floor.
  EXPECT_EQ(Physics::Raycast({lying + Axis::Up, -Axis::Up}, 5, everything).collider->object->name, "Floor");
}

}  // namespace
}  // namespace Qel
