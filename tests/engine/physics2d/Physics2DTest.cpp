/*
 * Checks bodies, edges and triggers of the 2D physics by running the scene for a while and reading
 * positions and the body's list of contacts. That list holds what the body touches now, triggers
 * included, and empties when the touch ends. The scenes are built from components placed at z = 0.
 */
#include "engine/frame/Time.h"
#include "engine/physics2d/Collider2D.h"
#include "engine/physics2d/Rigidbody2D.h"
#include "engine/scene/LayerMatrix.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace testing;

class Physics2DTest : public EngineTest {
 protected:
  template <class Kind>
  static Ref<Kind> Make(Vec2 position) {
    const Ref<SceneObject> object = SceneObject::Create("Thing");
    object->SetPosition({position, 0});
    return object->Add<Kind>();
  }
  // A box of 1 by 1.
  static Ref<Rigidbody2D> MakeBody(Vec2 position) {
    const Ref<Rigidbody2D> body = Make<Rigidbody2D>(position);
    body->object->Add<BoxCollider2D>();
    return body;
  }
  // The quotient is cut to a whole number of steps, so a remainder is dropped.
  void RunSeconds(float seconds) { RunFrames(int(seconds / Time::FixedDelta()), Time::FixedDelta()); }
};

TEST_F(Physics2DTest, ABodyRestsOnALineThatPassesBelowItAndFallsBehindItsEnd) {
  const Ref<EdgeCollider2D> road = Make<EdgeCollider2D>({-5, 0});
  road->SetPoints({0, 0}, {10, 0});
  const Ref<Rigidbody2D> body = MakeBody({0, 2});
  body->isHeldInX = true;
  for (int i = 0; i < 100; ++i) {
    road->object->SetPosition(road->object->Position() - Vec3(0.02f, 0, 0));
    RunSeconds(0.02f);
  }
  EXPECT_NEAR(body->object->Position().y, 0.5f, 0.02f);
  EXPECT_EQ(body->object->Position().x, 0);
  ASSERT_THAT(body->contacts, Not(IsEmpty()));
  EXPECT_NEAR(body->contacts[0].normal.y, 1, 0.01f);

  // The points are relative to the road's object, now at x = -7, so the line ends at -6 and
  // nothing is left below the body.
  road->SetPoints({0, 0}, {1, 0});
  RunSeconds(1);
  EXPECT_LT(body->object->Position().y, -2);
  EXPECT_THAT(body->contacts, IsEmpty());
}

TEST_F(Physics2DTest, ATriggerIsTouchedWhileItIsThereAndStopsNothing) {
  const Ref<Rigidbody2D> body = MakeBody({0, 0});
  body->gravityScale = 0;
  body->velocity = {1, 0};
  const Ref<BoxCollider2D> coin = Make<BoxCollider2D>({1.5f, 0});
  coin->isTrigger = true;
  RunSeconds(1);
  ASSERT_EQ(body->contacts.size(), 1);
  EXPECT_EQ(body->contacts[0].other, coin);
  // At x = 1 the body's edge is at 1.5, well within the coin that begins at 1, and it has not been
  // slowed.
  EXPECT_NEAR(body->object->Position().x, 1, 0.03f);
  coin->object->SetActive(false);
  RunSeconds(0.1f);
  EXPECT_THAT(body->contacts, IsEmpty());
}

TEST_F(Physics2DTest, ABodyThatHungInTheAirFallsOnceItsGravityIsBack) {
  const Ref<Rigidbody2D> body = MakeBody({0, 0});
  body->gravityScale = 0;
  // Long enough to come to rest, so the body must notice the new gravity scale by itself.
  RunSeconds(2);
  EXPECT_EQ(body->object->Position().y, 0);
  body->gravityScale = 1;
  RunSeconds(1);
  EXPECT_NEAR(body->object->Position().y, -4.9f, 0.3f);
}

TEST_F(Physics2DTest, ACoinRollsDownATurnedLineAndFallsThroughItOnALayerThatMeetsNone) {
  constexpr int Lost = 7;
  // Layer 7 has no entry and therefore meets nothing.
  const LayerMatrix matrix({{Layers::Default, LayerMask::Of(Layers::Default)}}, {});
  const Ref<EdgeCollider2D> slope = Make<EdgeCollider2D>({0, 0});
  slope->SetPoints({-9, 0}, {9, 0});
  slope->object->SetRotation(AngleAxis(-30, Axis::Forward));
  const Ref<Rigidbody2D> coin = Make<Rigidbody2D>({0, 0.6f});
  coin->canTurn = true;
  coin->object->Add<CircleCollider2D>();
  RunSeconds(1);
  EXPECT_GT(coin->object->Position().x, 0.5f);
  // In free fall the coin would be at 0.6 - 4.9 = -4.3, so a greater height shows that the line
  // carries it.
  EXPECT_GT(coin->object->Position().y, -4);
  // DeltaAngle gives the signed difference, so an angle just below 360 doesn't pass for a large
  // turn.
  EXPECT_GT(std::abs(DeltaAngle(ToEuler(coin->object->Rotation()).z, 0)), 5);

  coin->object->SetLayer(Lost);
  RunSeconds(1);
  EXPECT_LT(coin->object->Position().y, -5);
}

}  // namespace
}  // namespace Qel
