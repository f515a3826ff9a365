/*
 * Moves 2D objects by means of a single Box2D world, which is created on first use. The frame pass
 * has a fixed order: BeforeStep gives Box2D new shapes, moved objects and velocities, the world
 * steps, and AfterStep fetches poses, velocities and contacts. `place` is the pose that object and
 * body last agreed on, so a difference before a step means that something else has moved the
 * object. Lengths are converted to metres on the way in and back on the way out.
 */
#include "engine/physics2d/Collider2D.h"

#include <box2d/box2d.h>

#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/physics2d/Rigidbody2D.h"
#include "engine/scene/LayerMatrix.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

const Registered<Rigidbody2D, BoxCollider2D, CircleCollider2D, EdgeCollider2D> registered;

// Box2D is made for things of some metres: it keeps smaller ones visibly apart, and slows down what is faster than
// 2 metres a step. A camera's view of the interface is 10 units high.
constexpr float MetresPerUnit = 4;

b2Vec2 ToMetres(Vec2 units) { return {units.x * MetresPerUnit, units.y * MetresPerUnit}; }
Vec2 ToUnits(const b2Vec2& metres) { return Vec2(metres.x, metres.y) / MetresPerUnit; }

// OnEnable stores the collider in its body, and each collider makes a body of its own.
Collider2D& ColliderOf(b2Fixture& fixture) {
  return *reinterpret_cast<Collider2D*>(fixture.GetBody()->GetUserData().pointer);
}

class LayerFilter final : public b2ContactFilter {
  bool ShouldCollide(b2Fixture* a, b2Fixture* b) override {
    return LayerMatrix::CollidingWith(ColliderOf(*a).object->Layer()).Contains(ColliderOf(*b).object->Layer());
  }
};

struct LayeredWorld {
  LayeredWorld() { world.SetContactFilter(&filter); }

  // Declared before the world, which keeps a pointer to it and so has to be destroyed first.
  LayerFilter filter;
  b2World world{ToMetres({0, -9.81f})};
};

b2World& World() {
  static LayeredWorld layered;
  return layered.world;
}

// The position in x and y and the turn about z in degrees, in one vector that can be compared at
// once.
Vec3 PlaceOf(const SceneObject& object) { return {Vec2(object.Position()), ToEuler(object.Rotation()).z}; }

// A heap never comes quite to rest, and each move of a picture draws its canvas anew.
bool IsVisibleMove(const Vec3& from, const Vec3& to) {
  constexpr float SmallestMove = 0.0005f;
  constexpr float SmallestTurn = 0.2f;
  // Smaller moves aren't lost: the body keeps them while `place` stays, and they show once they
  // add up to enough.
  return glm::length(Vec2(to - from)) > SmallestMove || std::abs(DeltaAngle(from.z, to.z)) > SmallestTurn;
}

// The scale of a turned object is never quite the same.
bool IsOtherScale(Vec2 a, Vec2 b) { return glm::length(a - b) > 1e-4f * glm::length(a); }

}  // namespace

class Physics2D {
 public:
  static void Step() {
    if (World().GetBodyCount() == 0) return;
    ForEachEnabled<Collider2D>(&Collider2D::BeforeStep);
    World().Step(Time::Delta(), /*velocityIterations=*/8, /*positionIterations=*/3);
    ForEachEnabled<Collider2D>(&Collider2D::AfterStep);
  }
};

namespace {

const FramePass stepping(FrameStage::Physics, "Physics 2D", &Physics2D::Step);

}  // namespace

void Rigidbody2D::Fields(FieldVisitor& f) {
  f("velocity", velocity);
  f("gravityScale", gravityScale);
  f("isHeldInX", isHeldInX);
  f("canTurn", canTurn);
}

void Collider2D::Fields(FieldVisitor& f) { f("isTrigger", isTrigger); }

void Collider2D::OnEnable() {
  rigidbody = object->Get<Rigidbody2D>();
  b2BodyDef definition;
  definition.type = rigidbody ? b2_dynamicBody : b2_staticBody;
  place = PlaceOf(*object);
  definition.position = ToMetres(place);
  definition.angle = Radians(place.z);
  definition.fixedRotation = !rigidbody || !rigidbody->canTurn;
  definition.allowSleep = false;  // a body that hangs in the air without gravity must fall once that is back
  definition.userData.pointer = reinterpret_cast<uintptr_t>(this);
  body = World().CreateBody(&definition);
  // The body has no fixture until the next BeforeStep makes one.
  MarkReshaped();
}

void Collider2D::OnDisable() {
  World().DestroyBody(std::exchange(body, nullptr));
  if (rigidbody) rigidbody->contacts.clear();
}

// Its layer may have changed.
void Collider2D::OnHierarchyChanged() {
  // Makes Box2D ask LayerFilter again. A collider that hasn't been through BeforeStep yet has no
  // fixture.
  if (body->GetFixtureList()) body->GetFixtureList()->Refilter();
}

void Collider2D::BeforeStep() {
  // The exchange is evaluated first, so the flag is cleared whatever the scale is. A new scale
  // needs a new shape, because MakeShape multiplies it into the corners.
  if (const Vec2 now(object->WorldScale()); std::exchange(isReshaped, false) || IsOtherScale(scale, now)) {
    scale = now;
    MakeShape();
  }
  if (const Vec3 now = PlaceOf(*object); now != place) {
    place = now;
    body->SetTransform(ToMetres(place), Radians(place.z));
  }
  if (!rigidbody) return;
  if (rigidbody->isHeldInX) rigidbody->velocity.x = 0;
  // Handed over before each step, so a velocity that was set from outside takes effect. AfterStep
  // overwrites it with what the collisions left of it.
  body->SetLinearVelocity(ToMetres(rigidbody->velocity));
  body->SetGravityScale(rigidbody->gravityScale);
}

void Collider2D::MakeShape() {
  if (body->GetFixtureList()) body->DestroyFixture(body->GetFixtureList());
  std::vector<b2Vec2> points;
  for (const Vec2& corner : Corners()) points.push_back(ToMetres(corner * scale));
  b2EdgeShape line;
  b2PolygonShape area;
  b2FixtureDef definition;
  definition.isSensor = isTrigger;
  definition.density = 1;
  // A Box2D polygon needs at least three corners, so two become a line.
  if (points.size() == 2) {
    line.SetTwoSided(points[0], points[1]);
    definition.shape = &line;
  } else {
    area.Set(points.data(), int(points.size()));
    definition.shape = &area;
  }
  // Box2D copies the shape, so the local ones may go out of scope.
  body->CreateFixture(&definition);
}

void Collider2D::AfterStep() {
  if (!rigidbody) return;
  // Collisions can push the body sideways although it began the step without speed in x.
  if (rigidbody->isHeldInX) body->SetTransform({ToMetres(place).x, body->GetPosition().y}, body->GetAngle());
  const Vec3 after(ToUnits(body->GetPosition()), Degrees(body->GetAngle()));
  if (IsVisibleMove(place, after)) {
    object->SetPose({Vec2(after), object->Position().z}, AngleAxis(after.z, Axis::Forward));
    // Read back from the object and not taken from `after`, since an angle that has been through a
    // rotation may return as a slightly different number, which BeforeStep would take for a move.
    place = PlaceOf(*object);
  }
  rigidbody->velocity = ToUnits(body->GetLinearVelocity());

  rigidbody->contacts.clear();
  for (const b2ContactEdge* edge = body->GetContactList(); edge; edge = edge->next) {
    // Box2D lists a pair as soon as the bounding boxes overlap.
    if (!edge->contact->IsTouching()) continue;
    b2WorldManifold manifold{};  // stays zero for a trigger
    edge->contact->GetWorldManifold(&manifold);
    // Box2D's normal points from A to B. Turned round where this body is A, it points towards this
    // collider, so the floor below gives (0, 1) in either case.
    const bool isSecond = edge->contact->GetFixtureB()->GetBody() == body;
    rigidbody->contacts.push_back({reinterpret_cast<Collider2D*>(edge->other->GetUserData().pointer),
                                   Vec2(manifold.normal.x, manifold.normal.y) * (isSecond ? 1.0f : -1.0f)});
  }
}

void BoxCollider2D::Fields(FieldVisitor& f) {
  Collider2D::Fields(f);
  f("offset", offset);
  f("size", size);
}

void BoxCollider2D::SetBox(Vec2 newOffset, Vec2 newSize) {
  // Lets callers repeat the same values without causing a new fixture.
  if (offset == newOffset && size == newSize) return;
  offset = newOffset;
  size = newSize;
  MarkReshaped();
}

std::vector<Vec2> BoxCollider2D::Corners() const {
  const Vec2 half = size / 2.0f;
  // Counter-clockwise from the lower left: a size of (2, 1) without an offset gives (-1, -0.5),
  // (1, -0.5), (1, 0.5) and (-1, 0.5).
  return {offset - half, offset + Vec2(half.x, -half.y), offset + half, offset + Vec2(-half.x, half.y)};
}

void CircleCollider2D::Fields(FieldVisitor& f) {
  Collider2D::Fields(f);
  f("radius", radius);
}

std::vector<Vec2> CircleCollider2D::Corners() const {
  std::vector<Vec2> corners;
  for (int i = 0; i < b2_maxPolygonVertices; ++i) {
    // The corners lie on the circle and the sides cut inside it. With Box2D's usual 8 corners they
    // are 45 degrees apart, and the middle of a side is at about 0.92 of the radius. As the
    // corners are scaled one by one, an uneven scale makes an oval.
    const float angle = glm::two_pi<float>() * float(i) / b2_maxPolygonVertices;
    corners.push_back(radius * Vec2(std::cos(angle), std::sin(angle)));
  }
  return corners;
}

void EdgeCollider2D::Fields(FieldVisitor& f) {
  Collider2D::Fields(f);
  f("points", points);
}

void EdgeCollider2D::SetPoints(Vec2 first, Vec2 second) {
  // Unlike SetBox, this asks for a new shape even if the points are the same.
  points = {first, second};
  MarkReshaped();
}

}  // namespace Qel
