#pragma once

#include "battle/player/roles/PlayerOnClient.h"

namespace Qel {

class PlayerState;
enum class TextUIBattle : int32_t;
namespace Packet {
struct PlayerResult;
struct PlayerStateChange;
}  // namespace Packet

// A player as a client shows it. It decides nothing: it applies the server's records and steers its body towards the
// server's pose. The local player has one too, a hidden twin, which stands for it wherever all players are listed.
class PlayerClient final : public PlayerOnClient {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void Setup() override;
  bool IsLocalPlayer() const override;
  bool IsPlayerClientAndLocalPlayer() const override { return IsLocalPlayer(); }

  void OnDamagePacket(const Packet::Damage& damage) override;
  void ApplyStateChange(const Packet::PlayerStateChange& change);
  void SyncResultValue(const Packet::PlayerResult& received);
  // The state's share of each frame: goes part of the way to the server's pose.
  void FollowServer(PlayerState& state, float deltaTime);

  // Hides the twin of the local player, or shows it again.
  void SetLocalPlayerMode(bool on);
  bool IsLocalPlayerMode() const { return isLocalPlayerMode; }
  // Whether it is out of view, and so skips most of what it would show.
  bool IsCullingSync() const { return isCullingSync; }
  // True within `testRadius` of a camera, and within `testDistance` where that camera looks. Negative: no limit.
  bool TestWithinCameraArea(const Bounds& bounds, float testRadius, float testDistance) const;
  // Outlines a player whose special skill is ready. Returns whether it is.
  bool CheckAndDoGangSkillAura();

  void SetStartPosition(const Vec3& position) override;
  void OnDamageFromEnemy(const AttackParam* attack) override;
  void OnDie() override;
  void OnRespawn() override;
  void CreateGangSkillReserveEffect() override;

  // Where the server is thought to have it by now.
  Vec3 calcedSyncPosition;
  Quat calcedSyncRotation;
  bool isResultReceived = false;

 private:
  void ApplySync(const Packet::PlayerSync& sync) override;
  bool IsInView() const;
  void ApplyKey(const Packet::Maybe<Packet::KeyInput>& key);
  // What a record and a state change have in common.
  void ApplyReport(const Vec3& position, const Quat& rotation, int32_t flags,
                   const Packet::Maybe<Packet::Vec2>& lookAngles, const Packet::Shared<Packet::AttackParam>& cause);
  Ref<AimTarget> FindValidTarget(int32_t objectId) const;
  void ApplyState(const Packet::PlayerSync& sync, bool isNewest);
  void EnterServerState(State next, int32_t stateChangeCount);
  void ApplyCards(const Packet::PlayerSync& sync);
  void ApplyValues(const Packet::PlayerSync& sync);
  void OnHealingBegins() override;
  void ShowHitsInView();

  void OnDamage(AttackParam& attack) override;
  Vec3 RecalculateHitPosition(const AttackParam& attack) const;
  void OnChangedCanAttack(bool canAttack, bool previous);
  void OnChangedGangSkillPower(float power, float previous);

  // How much of its way to the server's place a body covers in a sixtieth of a second.
  Curve curveDistanceToSyncTransformInterpolation;
  Curve curveSpeedToSyncTransformInterpolationRate;
  Curve curveHeightDeltaToSyncYPositionInterpolation;
  float rotationInterpolation = 0;
  // A body that stays this far away and this slow for this long is put in its place.
  float forceSyncTransformCheckRadius = 0;
  float forceSyncTransformCheckSpeed = 0;
  float forceSyncTransformTime = 0;

  float forceSyncTransformTimeCount = 0;
  bool isCullingSync = false;
  bool isLocalPlayerMode = false;
  int32_t syncedStateChangeCount = 0;
  int32_t syncedStateChangeFrame = 0;
};

}  // namespace Qel
