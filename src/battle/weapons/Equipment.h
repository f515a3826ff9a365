#pragma once

#include <span>

#include "battle/attack/AttackParam.h"
#include "battle/protocol/fields/List.h"
#include "battle/protocol/values/PlayerStateId.h"
#include "engine/object/Own.h"

namespace Qel {

class AttackServer;
class InstancePool;
class PlayerShared;
struct HitData;

// What a weapon and a special skill share. Neither has a loop of its own: their player steps them, its states call
// them, and the events of its clips reach them. The player owns them, from its set-up to its end.
class Equipment : public Object {
 public:
  Equipment();
  ~Equipment() override;

  // Called once the owner and the record are set.
  virtual void Setup() {}
  virtual void Update(float /*deltaTime*/) {}
  // A clip of the owner's has given the command "animation".
  virtual void OnTimelineEventAnimation(int32_t /*motionValue*/) {}
  virtual void OnChangedPlayerState(PlayerStateId /*state*/, PlayerStateId /*previous*/) {}

  // The numbers that travel in the owner's record. The server writes them once for each snapshot.
  virtual void ToSyncData(Packet::List<int32_t>& numbers) = 0;
  virtual void OnSyncData(std::span<const int32_t> numbers) = 0;

  // Whether this device shows the owner with a complete model.
  bool IsVisualClient() const;

  Ref<PlayerShared> owner;
  int32_t executionCount = 0;  // how often it was started; a client catches up with the server's count

 protected:
  void OnDestroy() override;

  // The owner's robbery power, with its buff. A record's `goldDropRate` multiplies it.
  float RobberyPower() const;
  // An attack of the owner's, as strong as `hit` says. It counts the owner's buffs.
  AttackParam MakeAttack(const HitData& hit) const;
  // An attack volume from this equipment's pool. Server only.
  Ref<AttackServer> TakeVolume(const Vec3& position, const Quat& rotation, AttackParam attack);

 private:
  Own<InstancePool> bulletPool;
};

}  // namespace Qel
