#pragma once

#include "battle/protocol/NetworkShared.h"
#include "battle/protocol/records/ItemSync.h"
#include "core/StepOrder.h"

// A pile of gold. It is thrown or placed, lies until a player comes near, flies to that player, and is used again
// under the same id.
namespace Qel {

class BattleClient;
class BattleServer;
class PlayerServer;
class Rigidbody;

class ItemShared : public NetworkShared {
 public:
  using State = ItemState;
  static constexpr int StepOrder = StepPlace::Volumes;

  static bool IsActive(State state) { return state >= State::Init && state <= State::GetMoving; }
  bool IsActive() const { return IsActive(state); }
  State GetState() const { return state; }

  int32_t goldValue = 0;

 protected:
  void OnCreate() override;
  // Lets physics throw it, or holds it where it is.
  void Launch();
  void Hold();

  Ref<Rigidbody> rigidbody;
  State state = State::Invalid;
  Vec3 jumpVelocity;
  int32_t targetId = 0;  // who gets the gold
  float timer = 0;       // seconds in the state
};

class ItemServer final : public ItemShared {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  bool IsServerObject() const override { return true; }

  // Begins anew at that place, whatever it was doing.
  void Place(const Vec3& position, const Quat& rotation, const Vec3& velocity, int32_t droppedBy);
  // False for the player who has just dropped it.
  bool CanPickUp(const PlayerServer& player) const;
  // A spawned object fetches it for its owner.
  void Pickup(int32_t ownerId, int32_t pickerObjectId);
  // Absent while it is not in the world.
  Packet::Shared<Packet::ItemSync> CreateSyncPacket();

  Ref<BattleServer> battleServer;

 private:
  void Enter(State next);
  Ref<PlayerServer> FindPicker() const;
  void Deliver();

  // Seconds.
  float initTime = 1;
  float moveTime = 1;
  float completeTime = 1;

  int32_t pickedObjectId = 0;  // the spawned object that fetches it, if any
  int32_t droppedObjectId = 0;
  float secondsInWorld = 0;
  Packet::Shared<Packet::ItemSync> sync;
};

class ItemClient final : public ItemShared {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void OnEvent(const Packet::ItemSync& sync);

  Ref<BattleClient> battleClient;

 private:
  void Enter(State next);
  void ShowPile();
  void ShrinkPile();
  void HidePile();
  Vec3 FlightDestination() const;

  float syncPositionDistanceThreshold = 0;
  float moveInterpolation = 1;  // the share of the way that a sixtieth of a second covers
  float moveTime = 1;

  Ref<SceneObject> fxObject;
  int fxTier = 0;
  Vec3 syncPosition;
  Quat syncRotation;
  float lastSyncTime = 0;
};

}  // namespace Qel
