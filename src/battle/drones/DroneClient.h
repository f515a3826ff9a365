#pragma once

#include <map>
#include <optional>
#include <vector>

#include "battle/drones/DroneShared.h"
#include "battle/protocol/records/DroneSync.h"
#include "engine/base/Random.h"
#include "render/fx/Fx.h"

namespace Qel {

class BattleClient;
class DroneActor;
class PlayerShared;
class Renderer;
class SeEmitter;

// A drone as a client shows it. It decides nothing: it glides to where the server's records put it, and plays its
// shots, its hits and its end. The BattleClient makes it from its first record.
class DroneClient final : public DroneShared, public IDamageReceiver {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  void Init(BattleClient& client, int32_t typeIndex);
  void OnEvent(const Packet::DroneSync& sync);
  void OnDamagePacket(const Packet::Damage& damage) override;
  bool UpdateOutline(const OutlineDisplayInfo& info) override;

  Ref<BattleClient> battleClient;

 private:
  void SyncStatusEffects(const Packet::DroneSync& sync);
  void PlayAlertEffect() const;
  void Appear();
  void ShowBreak();
  void ShowShot(const Vec3& farthest);
  void ShowHit(const AttackParam& attack);
  void ShowLifeSteal(const PlayerShared& thief);
  void UpdateStatusEffect();
  void UpdateTalk(float deltaTime);
  void PlayEffect(std::string_view path, const Vec3& position, Ref<SceneObject> parent = nullptr) const;

  float syncPositionThreshold = 10;  // from farther off it jumps to its place
  float syncSpeed = 12;              // how fast it catches up, per second
  float moveSeDistance = 25;

  Ref<SceneObject> droneModel;
  Ref<DroneActor> actor;
  std::vector<Ref<Renderer>> renderers;
  Ref<SeEmitter> seEmitter;
  Vec3 syncPosition;
  Quat syncRotation;
  std::optional<bool> isOutlineInWeaponRange;  // empty without an outline
  std::map<Game::Skill::Id, Game::Effects> statusEffectFx;
  double hpStealFxEndTime = 0;
  float talkVoicePlayCooldown = 0;
  Random random;
};

}  // namespace Qel
