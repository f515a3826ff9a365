/*
 * Sets up Bullet to judge collisions by fixtures, and puts obstacles and bodies into its world and
 * takes them out. A pair must first pass PairFilter, which sees whole objects; PartsMeet then
 * decides between the parts of compounds, and DescribeContact gives a contact point its surface
 * and serials. The contact and compound callbacks are globals in Bullet, while the filter belongs
 * to one world. Bodies at rest fall asleep, so changes to obstacles and the removal of a body wake
 * whatever the box touches.
 */
#include "engine/physics/detail/Dynamics.h"

#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>

#include "engine/physics/detail/Fixture.h"

namespace Qel::Detail {
namespace {

// An impact slower than this doesn't bounce: at 0.5, even a bounciness of 1 has no effect.
constexpr float SlowestBounce = 1;  // metres a second

// A body enters the broadphase with the layers of all its parts, so PairFilter also passes parts
// that mustn't meet. A shape without a fixture, such as a compound, can't be judged here, and
// Bullet goes on with it.
bool PartsMeet(const btCollisionShape* a, const btCollisionShape* b) {
  const Fixture* first = Fixture::Of(*a);
  const Fixture* second = Fixture::Of(*b);
  return !first || !second || first->CollidesWith(*second);
}

const Fixture& FixtureOf(const btCollisionObjectWrapper& part) {
  const Fixture* fixture = Fixture::Of(*part.getCollisionShape());
  return fixture ? *fixture : *Fixture::Of(*part.getCollisionObject()->getCollisionShape());
}

PhysicsMaterial::Surface SurfaceOf(const Fixture& fixture) {
  const AssetRef<PhysicsMaterial>& material = fixture.collider->material;
  return material ? material->surface : PhysicsMaterial::Surface{};
}

bool DescribeContact(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int,
                     const btCollisionObjectWrapper* b, int, int) {
  const Fixture& first = FixtureOf(*a);
  const Fixture& second = FixtureOf(*b);
  const PhysicsMaterial::Surface surface = SurfaceOf(first).Against(SurfaceOf(second));
  point.m_combinedFriction = surface.friction;
  point.m_combinedRestitution = surface.bounciness;
  point.m_partId0 = first.serial;
  point.m_partId1 = second.serial;
  return true;
}

// Must come before the object enters the world, where PairFilter reads the side back from the user
// index. Without the flag on at least one of the two objects, Bullet doesn't call DescribeContact.
void Label(btCollisionObject& object, Side side) {
  object.setUserIndex(static_cast<int>(side));
  object.setCollisionFlags(object.getCollisionFlags() | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
}

}  // namespace

bool Dynamics::PairFilter::needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const {
  const auto& first = *static_cast<const btCollisionObject*>(a->m_clientObject);
  const auto& second = *static_cast<const btCollisionObject*>(b->m_clientObject);
  return (a->m_collisionFilterGroup & b->m_collisionFilterMask) != 0 &&
         !(first.isStaticOrKinematicObject() && second.isStaticOrKinematicObject()) &&
         SidesMeet(static_cast<Side>(first.getUserIndex()), static_cast<Side>(second.getUserIndex()));
}

Dynamics::Dynamics() {
  gContactAddedCallback = &DescribeContact;
  gCompoundChildShapePairCallback = &PartsMeet;
  gCompoundCompoundChildShapePairCallback = &PartsMeet;
  world.getPairCache()->setOverlapFilterCallback(&filter);
  world.setForceUpdateAllAabbs(false);

  btContactSolverInfo& solving = world.getSolverInfo();
  solving.m_restitutionVelocityThreshold = SlowestBounce;
  // Resolve overlaps by position only. A separating velocity would look like a jump to the game.
  solving.m_splitImpulsePenetrationThreshold = 0;
}

std::unique_ptr<btCollisionObject> Dynamics::AddObstacle(const Fixture& fixture) {
  auto obstacle = std::make_unique<btCollisionObject>();
  obstacle->setCollisionShape(&fixture.solid->ForBullet());
  obstacle->setWorldTransform(ToBullet(fixture.pose));
  // Bullet now updates the boxes of active objects only, so this spares the obstacle that work.
  // WakeAround finds it too, but activate() leaves static objects as they are.
  obstacle->setActivationState(ISLAND_SLEEPING);
  Label(*obstacle, fixture.side);
  world.addCollisionObject(obstacle.get(), static_cast<int>(LayerMask::Of(fixture.layer).bits),
                           static_cast<int>(fixture.metLayers.bits));
  WakeAround(*obstacle);
  return obstacle;
}

void Dynamics::MoveObstacle(btCollisionObject& obstacle, const RigidPose& pose) {
  // Once for what rested on it at the old place, and again below for what it meets at the new one.
  // The box must be updated in between, since WakeAround takes it from the broadphase.
  WakeAround(obstacle);
  obstacle.setWorldTransform(ToBullet(pose));
  world.updateSingleAabb(&obstacle);
  WakeAround(obstacle);
}

void Dynamics::RemoveObstacle(std::unique_ptr<btCollisionObject> obstacle) {
  WakeAround(*obstacle);
  world.removeCollisionObject(obstacle.get());
}

void Dynamics::AddBody(btRigidBody& body, LayerMask layers, LayerMask metLayers, Side side) {
  Label(body, side);
  world.addRigidBody(&body, static_cast<int>(layers.bits), static_cast<int>(metLayers.bits));
}

void Dynamics::RemoveBody(btRigidBody& body) {
  WakeAround(body);
  world.removeRigidBody(&body);
}

void Dynamics::WakeAround(const btCollisionObject& object) {
  struct Waker : btBroadphaseAabbCallback {
    bool process(const btBroadphaseProxy* proxy) override {
      static_cast<btCollisionObject*>(proxy->m_clientObject)->activate();
      return true;
    }
  } waker;
  broadphase.aabbTest(object.getBroadphaseHandle()->m_aabbMin, object.getBroadphaseHandle()->m_aabbMax, waker);
}

}  // namespace Qel::Detail
