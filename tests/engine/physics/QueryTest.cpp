/*
 * Puts colliders ahead of a ray that runs from the origin along Z, and compares what raycasts,
 * sweeps, overlaps and closest points report. Expected distances follow from the z at which a
 * collider begins. Apart from the test of nonsense values no step is run before a query, so
 * changes to objects must be visible at once. Filters for layers, sides and triggers are judged by
 * which of two colliders on the ray answers.
 */
#include "engine/physics/ColliderExtensions.h"
#include "engine/scene/LayerMatrix.h"
#include "tests/engine/physics/PhysicsTest.h"

namespace Qel {
namespace {

using testing::HasSubstr;
using QueryTest = PhysicsTest;

const Ray Ahead{{0, 0, 0}, Axis::Forward};

TEST_F(QueryTest, APointInsideAColliderIsMovedOutToItsSurface) {
  const Ref<Collider> colliders[] = {Make<BoxCollider>({}), Make<SphereCollider>({}), Make<CapsuleCollider>({})};
  for (const Ref<Collider>& collider : colliders) {
    // The first x lies inside all three shapes and the second outside, yet both must end on the
    // surface at 0.5.
    for (const float x : {0.1f, 3.0f})
      EXPECT_THAT(ClosestPointOnSurface(*collider, {x, 0, 0}), IsNear(Vec3(0.5f, 0, 0), 0.01f));
  }
}

TEST_F(QueryTest, EveryKindOfColliderIsWhereItsFieldsSay) {
  // In the second row the size of 3 is scaled by 2 to 6 along X and turned onto Z, so the box
  // begins at 10 - 3 = 7. In the third the largest scale counts for a sphere, 1 * 3, which gives 7
  // too.
  const struct {
    // Closes the braces of the components itself, so that a row can go on with the rotation or
    // scale of the object. The brace added after it ends the object.
    std::string fields;
    float front;  // the z at which it begins, on an object at z = 10
    // False for the single triangle: a point behind it is not its own closest point, as it would
    // be within a solid.
    bool hasInside = true;
  } cases[] = {
      {R"("BoxCollider": {"size": [1, 1, 2], "center": [0, 0, 1]}})", 10},
      {R"("BoxCollider": {"size": [3, 1, 1]}}, "rotation": [0, 90, 0], "scale": [2, 1, 1])", 7},
      {R"("SphereCollider": {"radius": 1}}, "scale": [1, 3, 1])", 7},
      {R"("CapsuleCollider": {"radius": 0.5, "height": 4}})", 9.5f},
      {R"("CapsuleCollider": {"radius": 0.5, "height": 4, "direction": "Z"}})", 8},
      {R"("CapsuleCollider": {"radius": 0.5, "height": 4, "direction": "X"}}, "rotation": [0, 90, 0])", 8},
      {R"("ConeCollider": {"radius": 1, "height": 4, "direction": "Z"}}, "rotation": [0, 180, 0])", 8},
      {R"("MeshCollider": {"points": [[-1, -1, -1], [1, -1, -1], [0, 2, -1], [0, 0, 2]]}})", 9},
      {R"("MeshCollider": {"points": [[-1, -1, -1], [1, -1, -1], [0, 2, -1]], "indices": [0, 1, 2]}})", 9, false},
  };
  for (const auto& [fields, front, hasInside] : cases) {
    SCOPED_TRACE(fields);
    const Ref<SceneObject> object =
        Instantiate(ParseTemplate(R"({"position": [0, 0, 10], "components": {)" + fields + "}"));
    const Ref<Collider> collider = object->Get<Collider>();
    const Vec3 surface{0, 0, front};

    const RaycastHit hit = Physics::Raycast(Ahead, Physics::Unlimited, everything);
    EXPECT_EQ(hit.collider, collider);
    EXPECT_THAT(hit.point, IsNear(surface, 1e-4f));
    EXPECT_THAT(hit.normal, IsNear(-Axis::Forward, 1e-3f));
    EXPECT_FALSE(Physics::Raycast(Ahead, front - 0.001f, everything));
    EXPECT_FLOAT_EQ(collider->Raycast(Ahead, 100).distance, hit.distance);
    EXPECT_THAT(collider->ClosestPoint({}), IsNear(surface, 5e-3f));

    const RaycastHit ball = Physics::SphereCast(Ahead, 0.25f, 100, everything);
    // The distance is that of the ball's centre, which stops one radius before the surface.
    EXPECT_NEAR(ball.distance, front - 0.25f, 5e-3f);
    EXPECT_THAT(ball.normal, IsNear(-Axis::Forward, 0.02f));

    Ref<Collider> found[2];
    EXPECT_EQ(Physics::OverlapSphere({}, front + 0.01f, everything, found).size(), 1u);
    EXPECT_EQ(Physics::OverlapSphere({}, front - 0.01f, everything, found).size(), 0u);
    // The first number is the half extent along X, which the turn by 90 degrees lays along Z. The
    // box thus reaches 0.01 past the front, and in the next check ends 0.01 before it.
    EXPECT_EQ(Physics::OverlapBox({{}, {front + 0.01f, 1, 1}, FromEuler({0, 90, 0})}, everything, found).size(), 1u);
    EXPECT_EQ(Physics::OverlapBox({{}, {front - 0.01f, 1, 1}, FromEuler({0, 90, 0})}, everything, found).size(), 0u);

    const Vec3 inside{0, 0, front + 0.2f};
    // A ray that starts within a collider doesn't hit it from the inside.
    EXPECT_FALSE(Physics::Raycast({inside, Axis::Forward}, 100, everything));
    EXPECT_EQ(collider->ClosestPoint(inside) == inside, hasInside);
    // Clears the way for the next row, which stands in the same place.
    DestroyNow(object);
  }
}

TEST_F(QueryTest, SeesChangesAtOnce) {
  const Ref<SceneObject> parent = SceneObject::Create("Parent");
  const Ref<SphereCollider> ball = Make<SphereCollider>({0, 0, 5}, "Ball", parent);
  const auto distance = [&] { return Physics::Raycast(Ahead, 100, everything).distance; };
  // The ball's radius of 0.5 is taken from its z: 5 - 0.5 here, 25 - 0.5 once the parent moves, 25
  // - 2 with the new radius, and 25 - 4 when the scale doubles that.
  EXPECT_FLOAT_EQ(distance(), 4.5f);
  parent->SetPosition({0, 0, 20});
  EXPECT_FLOAT_EQ(distance(), 24.5f);
  ball->SetRadius(2);
  EXPECT_FLOAT_EQ(distance(), 23);
  ball->object->SetLocalScale(Vec3(2));
  EXPECT_FLOAT_EQ(distance(), 21);
  ball->object->SetLayer(3);
  EXPECT_FALSE(Physics::Raycast(Ahead, 100, {LayerMask::Of(0), Side::Both}));
  parent->SetActive(false);
  EXPECT_FALSE(Physics::Raycast(Ahead, 100, everything));
}

TEST_F(QueryTest, SeesItsOwnSideAndTheStage) {
  const Ref<SceneObject> server = SceneObject::Create("Server");
  const Ref<Collider> serverBody = Make<BoxCollider>({0, 0, 2}, "Body", server);
  const Ref<Collider> wall = Make<BoxCollider>({0, 0, 9});
  EXPECT_EQ(Physics::Raycast(Ahead, 100, {LayerMask::All(), Side::Client}).collider, serverBody);
  server->SetSide(Side::Server);
  EXPECT_EQ(Physics::Raycast(Ahead, 100, {LayerMask::All(), Side::Client}).collider, wall);
  // A filter made with an object looks from that object's side, here the server's, so the nearer
  // body counts again.
  EXPECT_EQ(Physics::Raycast(Ahead, 100, {LayerMask::All(), *serverBody->object}).collider, serverBody);
}

TEST_F(QueryTest, PassesThroughTriggersExceptOnTargetLayers) {
  const LayerMatrix matrix({}, LayerMask::Of(7));
  const Ref<Collider> volume = Make<BoxCollider>({0, 0, 2});
  const Ref<Collider> hitBox = Make<BoxCollider>({0, 0, 4});
  volume->SetTrigger(true);
  hitBox->SetTrigger(true);
  hitBox->object->SetLayer(7);
  // The nearer trigger is on an ordinary layer and is passed through; the one behind it is on
  // layer 7, which the matrix was given as a target layer.
  EXPECT_EQ(Physics::Raycast(Ahead, 100, everything).collider, hitBox);
  EXPECT_EQ(Physics::Raycast(Ahead, 100, {LayerMask::All(), Side::Both, Triggers::All}).collider, volume);
  const QueryFilter solids{LayerMask::All(), Side::Both, Triggers::None};
  EXPECT_FALSE(Physics::Raycast(Ahead, 100, solids));
  volume->SetTrigger(false);
  EXPECT_EQ(Physics::Raycast(Ahead, 100, solids).collider, volume);
  volume->SetTrigger(true);
  EXPECT_FALSE(Physics::Raycast(Ahead, 100, solids));
}

TEST_F(QueryTest, AFullBufferKeepsTheNearestHits) {
  // 37 and 100 share no factor, so each even z from 0 to 198 gets one box, in scrambled order. The
  // nearest hits therefore can't come from the order of creation.
  for (int i = 0; i < 100; ++i) Make<BoxCollider>({0, 0, i * 37 % 100 * 2});
  RaycastHit buffer[3];
  const auto distances = [](std::span<RaycastHit> hits) {
    std::vector<int> decimetres;
    for (const RaycastHit& hit : hits) decimetres.push_back(std::lround(hit.distance * 10));
    return decimetres;
  };
  // The box at z = 0 holds the ray's origin and is left out. The next ones begin at 1.5, 3.5 and
  // 5.5.
  EXPECT_THAT(distances(Physics::RaycastAll(Ahead, 500, everything, buffer)), testing::ElementsAre(15, 35, 55));
  // The ball overlaps the box at z = 0 from the start, which counts as a hit at distance 0. The
  // next follows at 1.5 - 0.5 = 1.
  EXPECT_THAT(distances(Physics::SphereCastAll(Ahead, 0.5f, 500, everything, buffer)), testing::ElementsAre(0, 10, 30));
  Ref<Collider> found[3];
  EXPECT_EQ(Physics::OverlapSphere({}, 500, everything, found).size(), 3u);
}

TEST_F(QueryTest, ABatchAnswersEachRayInItsPlace) {
  MakeFloor();
  std::vector<RaycastCommand> commands;
  for (int i = 0; i < 300; ++i) commands.push_back({{{i, i + 1, 0}, -Axis::Up}, Physics::Unlimited, everything});
  // Filled with -1 to show that a miss is written too, as distance 0. The floor ends at x = 100,
  // so the rays from 101 on miss.
  std::vector<RaycastHit> hits(commands.size(), {.distance = -1});
  Physics::RaycastBatch(commands, hits);
  for (int i = 0; i < 300; ++i) EXPECT_FLOAT_EQ(hits[i].distance, i <= 100 ? i + 1 : 0) << i;
}

TEST_F(QueryTest, NonsenseCostsALineInTheLogAndHitsNothing) {
  const Ref<BoxCollider> box = Make<BoxCollider>({0, 0, 2}, "Nothing");
  box->SetSize({});
  Make<SphereCollider>({0, 0, INFINITY}, "Far");
  // Index 3 names a point that doesn't exist, as there are only 0 to 2.
  Make<MeshCollider>({0, 0, 3}, "Torn")->SetMesh({{-1, -1, 0}, {1, -1, 0}, {0, 1, 0}}, {0, 1, 3});
  RunSteps(3);
  EXPECT_FALSE(Physics::Raycast(Ahead, 100, everything));
  for (const char* name : {"Nothing", "Far", "Torn"}) EXPECT_THAT(LogText(), HasSubstr(name));

  box->SetSize(Vec3(1));
  // The box is valid again, so an endless ray finds it, and the misses below come from the bad
  // rays and radius alone.
  EXPECT_TRUE(Physics::Raycast(Ahead, INFINITY, everything));
  EXPECT_FALSE(Physics::Raycast({{}, {}}, 100, everything));
  EXPECT_FALSE(Physics::Raycast({Vec3(NAN), Axis::Forward}, 100, everything));
  EXPECT_FALSE(Physics::SphereCast(Ahead, NAN, 100, everything));
}

}  // namespace
}  // namespace Qel
