/*
 * Sizes a trigger box to its owner's body and the tackle's width, moves it with the owner, and
 * holds a list of caught players to pull along. Whoever uses the box has to call Move, PullTargets
 * and StopTargets, since Update only ends it once its Attack state has lasted long enough. The
 * client's replica adds nothing of its own.
 */
#include "battle/kits/electra/BulletElectricTackle.h"

#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/electra/ElectricTackle.h"
#include "core/game/Layers.h"
#include "engine/physics/Colliders.h"

namespace Qel {

namespace {

// Its template has all that it shows.
class BulletElectricTackleClient final : public ReplicaBullet<TackleBoxState> {};

const BulletKind<BulletElectricTackleClient> tackleBoxKind(BulletType::ElectricTackle, "Bullet/ElectricTackleClient");

}  // namespace

void BulletElectricTackleServer::Setup() {
  const CapsuleCollider& body = *Owner()->colliderActor;
  const float width = 2 * RecordOf<ElectricTackleData>(*Owner()->status.gangAction).attackRadius;
  object->SetLayer(Game::LayerBullet);
  BoxCollider& box = *object->GetOrAdd<BoxCollider>();
  box.SetTrigger(true);
  box.SetSize({width, body.Height(), 2 * body.Radius()});
  // The box reaches from the owner's middle to two body radii ahead, and its underside is 0.2 m
  // above the owner's position.
  box.SetCenter({0, body.Height() / 2 + 0.2f, body.Radius()});
  Move();
  SetState(State::Dash);
}

void BulletElectricTackleServer::Update(float) {
  if (GetState() == State::Attack && stateTime >= EndingTime()) End();
}

void BulletElectricTackleServer::Move() { object->SetPose(Owner()->GetOwnerPosition(), Owner()->GetOwnerRotation()); }

void BulletElectricTackleServer::AddTarget(PlayerShared& player) {
  constexpr size_t MaxHitTargets = 8;
  if (hitTargets.size() == MaxHitTargets) return;
  hitTargets.emplace_back(&player);
  player.SetState(PlayerStateId::KnockBack);
}

void BulletElectricTackleServer::PullTargets() const {
  for (const Ref<PlayerShared>& player : hitTargets) {
    if (!player) continue;
    const Vec3 position = player->GetOwnerPosition();
    // Within 1 m the player is drawn fully to the box, otherwise three quarters of the way: from 4
    // m off, 1 m remains. The 2 m ahead are added after that.
    const float rate = glm::distance(position, object->Position()) < 1 ? 1 : 0.75f;
    player->ApplyPullPosition(Lerp(position, object->Position(), rate) + object->Forward() * 2.0f);
  }
}

void BulletElectricTackleServer::StopTargets() const {
  for (const Ref<PlayerShared>& player : hitTargets) {
    if (player) player->motion.forceVelocity = {};
  }
}

}  // namespace Qel
