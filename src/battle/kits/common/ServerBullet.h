#pragma once

#include <functional>
#include <string>

#include "battle/kits/common/StateMachine.h"
#include "battle/objects/Bullet.h"
#include "battle/player/PlayerShared.h"
#include "battle/server/BattleServer.h"
#include "engine/frame/Time.h"

namespace Qel {

// What ServerBullet does for every enumeration.
class ServerBulletBase : public Bullet {
 public:
  Packet::Shared<Packet::BulletSync> CreateSyncPacket() final;
  bool IsEnding() const { return StateNumber() < 0; }

 protected:
  virtual int32_t StateNumber() const = 0;
  // Adds the kind's own fields to a record that has the ids, the pose and the state.
  virtual void WriteRecord(Packet::BulletSync&) {}
  // How long an ending state is sent before the object is destroyed.
  virtual float EndingTime() const;

 private:
  Packet::Shared<Packet::BulletSync> sync;
};

// The server's side of a spawned object that clients show. Negative states are endings: the object sends its ending
// for a moment, so that every client sees it, and then destroys itself. It also ends when it is abandoned.
//
//   enum class MineState { Armed, Exit = -1 };
//   class BulletMineServer final : public ServerBullet<MineState> {
//     void Update(float) override { if (time > 5) End(); }
//   };
template <class StateEnum>
class ServerBullet : public ServerBulletBase, public StateMachine<StateEnum> {
 public:
  void FrameStep() final {
    if (isDestroyed) return;
    time += Time::Delta();
    this->stateTime += Time::Delta();
    if (IsAbandoned()) End();
    if (!IsEnding()) return Update(Time::Delta());
    isDestroyed = this->stateTime >= EndingTime();
  }

  // Enters the state -1, unless it is ending already.
  void End() {
    if (!IsEnding()) this->SetState(static_cast<StateEnum>(-1));
  }

 protected:
  // Each frame until it ends. The owner exists.
  virtual void Update(float /*deltaTime*/) {}

  float time = 0;  // since the spawn

 private:
  int32_t StateNumber() const final { return static_cast<int32_t>(this->GetState()); }
};

// The template of a server object that needs no collider.
inline constexpr const char* PlainBulletServer = "Bullet/BulletObjectServer";

BattleServer& ServerOf(const PlayerShared& serverPlayer);

namespace Detail {

template <class T>
Task<> SpawnBullet(Ref<PlayerShared> owner, std::string path, BulletType type, RigidPose pose,
                   std::function<void(T&)> onSpawned) {
  const Ref<T> bullet = co_await ServerOf(*owner).AddBullet<T>(std::move(path), type, owner->GetObjectId(), pose);
  if (!owner) {
    bullet->isDestroyed = true;
  } else if (onSpawned) {
    onSpawned(*bullet);
  }
}

}  // namespace Detail

// Spawns a T for a player of the server. `onSpawned` runs after the object's Setup: at once if the template is loaded,
// and never if the owner has gone, so it may capture the owner's weapon or skill. If the action may be over by then,
// it must check that, and end the object.
template <class T>
void SpawnBullet(PlayerShared& owner, std::string path, BulletType type, const RigidPose& pose,
                 std::type_identity_t<std::function<void(T&)>> onSpawned = {}) {
  Detail::SpawnBullet<T>(&owner, std::move(path), type, pose, std::move(onSpawned)).Ignore();
}

}  // namespace Qel
