// Anti's gang action carries her in a straight line to the point that she has aimed at, also into the air. A spawned
// object, which lasts for the whole battle, marks the server's point and leads the clients there.

#include "actor/Actor.h"
#include "battle/attack/ShotRay.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/kits/common/ChargedAction.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "engine/assets/Settings.h"
#include "engine/effects/LineRenderer.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "render/effects/EffectManager.h"
#include "render/effects/InOutEffect.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

namespace {

// Both sides read these values: maxDistance limits the aim, and baseSpeed times the curve gives
// the speed of the flight.
struct TeleportData : ChargedActionData {
  void Fields(FieldVisitor& f) {
    ChargedActionData::Fields(f);
    f("maxDistance", maxDistance);
    f("baseSpeed", baseSpeed);
    f("curveSpeedByDistanceRate", curveSpeedByDistanceRate);
  }

  float maxDistance = 0;
  float baseSpeed = 0;
  Curve curveSpeedByDistanceRate = Curve::Constant(1);  // over the share of the way that is done
};

enum class TeleportState { Wait, Teleport, Exit = -1 };

// UpdateAim picks the destination, the clip's skill event turns it into a distance, and
// UpdateOverrideMove uses that distance up. The server and the clients each run these steps on
// their own copy, so they need the same teleportPosition.
class WeaponTeleportShared : public ChargedAction {
 public:
  float Range() const override { return Tuning().maxDistance; }

  void StartFireState() override { leftDistance = 0; }
  // The way is measured here, not when she aims, so it starts from where she now stands. Without a
  // destination the distance stays 0 and she stays in place, so a remote player's point has to
  // arrive before this event.
  void OnTimelineEventSkill(const HeroAttackEvent&) override {
    if (!teleportPosition) return;
    totalDistance = leftDistance = glm::distance(owner->GetOwnerPosition(), *teleportPosition);
  }
  // The exact comparison works because the last stride subtracts leftDistance from itself. The
  // distance is also 0 before the event, so the clip's condition is what keeps the action from
  // ending at once.
  bool IsFireEnd() const override { return leftDistance == 0 && IsClipOver(0.75f); }

  // If she ends in the air, the next state lets her fall.
  void EndFireState() override {
    owner->rigidbody->velocity = owner->motion.moveVelocity = {};
    owner->motion.gravity = 0;
    teleportPosition.reset();
  }

  bool IsOverrideMove() const override { return true; }
  void UpdateOverrideMove(const KeyInput&, float deltaTime) override {
    constexpr float SlowestRate = 0.05f;
    owner->rigidbody->velocity = {};
    // This also guards the division below: totalDistance is at least leftDistance, so it is above
    // 0 there.
    if (leftDistance <= 0 || !teleportPosition) return;
    // The curve runs over distance, not time. A curve that begins at 0 would hold her at the start
    // for good, so the rate has a floor. With 10 m in all and 4 m left, the curve is read at 0.6.
    const float rate =
        std::max(SlowestRate, Tuning().curveSpeedByDistanceRate.Evaluate(1 - leftDistance / totalDistance));
    // At a baseSpeed of 20, a rate of 0.5 and a step of 0.02 s this is 0.2 m. The last stride is
    // cut to what is left, so leftDistance lands on exactly 0.
    const float stride = std::min(leftDistance, Tuning().baseSpeed * rate * deltaTime);
    // Counts planned strides, not the ground really covered, so the action still ends if something
    // holds her back.
    leftDistance -= stride;
    owner->rigidbody->MovePosition(MoveTowards(owner->GetOwnerPosition(), *teleportPosition, stride));
  }

  // A remote player has none until the server's object has told it.
  std::optional<Vec3> teleportPosition;

 protected:
  const TeleportData& Tuning() const { return RecordOf<TeleportData>(*this); }

  void UpdateAim(KeyInput& key) override { teleportPosition = FindDestination(AimRotation(key)); }

 private:
  Quat AimRotation(KeyInput& key) {
    if (const Ref<CockpitBattle> cockpit = SteeringCockpit(*owner)) {
      const Quat view = LookRotation(cockpit->GetCameraRay().direction);
      SetAttackRotation(ToEuler(view));
      return view;
    }
    // One sum tests both angles, since a NaN or an infinity in either makes it non-finite. Bots
    // and keys without an aim fall back to the body's rotation.
    const bool hasAimed = !owner->IsBot() && std::isfinite(key.attackRotationX + key.attackRotationY);
    return hasAimed ? key.GetAttackRotation() : owner->GetOwnerRotation();
  }

  // One metre off the nearest surface that her shoulders or her middle would meet, or else as far as she can go.
  Vec3 FindDestination(const Quat& aim) const {
    const Vec3 center = owner->CenterPosition();
    const Vec3 direction = aim * Axis::Forward;
    Vec3 destination = center + direction * Tuning().maxDistance;
    float nearest = Tuning().maxDistance;
    // Each ray searches only as far as the nearest hit so far, and an equal distance changes
    // nothing. With a flat wall 12 m straight ahead, the first ray sets the destination 11 m ahead
    // and 0.25 m to the side, and the other two leave it there.
    for (const float side : {0.25f, -0.25f, 0.0f}) {
      const Ray ray{center + aim * Vec3(side, 0, 0), direction};
      const RaycastHit hit = Physics::Raycast(ray, nearest, {ObstacleLayers, *owner->object});
      if (!hit || hit.distance >= nearest) continue;
      nearest = hit.distance;
      destination = hit.point + hit.normal;
    }
    return destination;
  }

  float totalDistance = 0;
  float leftDistance = 0;
};

class BulletTeleportServer final : public ServerBullet<TeleportState> {
  void Update(float) override {
    constexpr float LongestShown = 5;
    if (stateTime >= LongestShown) SetState(State::Wait);
  }
};

class WeaponTeleportServer final : public WeaponTeleportShared {
 public:
  void StartFireState() override {
    WeaponTeleportShared::StartFireState();
    // A destination is needed from here on, as the spawn below reads it unchecked. FindDestination
    // returns a point even when no ray hits.
    if (!teleportPosition) UpdateAim(owner->localCurrentKey);
    if (marker) return ShowMarker();
    SpawnBullet<BulletTeleportServer>(*owner, PlainBulletServer, BulletType::Teleport, {*teleportPosition, {}},
                                      [this](BulletTeleportServer& spawned) {
                                        // If another action has started before this callback runs,
                                        // a marker may already be there. Ending it leaves one.
                                        if (marker) marker->End();
                                        marker = &spawned;
                                        ShowMarker();
                                      });
  }

  void EndFireState() override {
    WeaponTeleportShared::EndFireState();
    if (marker) marker->SetState(TeleportState::Wait);
  }

 private:
  void ShowMarker() const {
    // The callback may come after the action, when the destination has been cleared. The marker
    // then stays as it was spawned, ready for the next action.
    if (owner->GetState() != PlayerStateId::GangAction || !teleportPosition) return;
    marker->object->SetPose(*teleportPosition, owner->GetOwnerRotation());
    marker->SetState(TeleportState::Teleport);
  }

  Ref<BulletTeleportServer> marker;
};

class WeaponTeleportClient final : public WeaponTeleportShared {
 public:
  void StartAimState() override {
    WeaponTeleportShared::StartAimState();
    teleportPosition.reset();
  }

  void UpdateFireAction(const KeyInput&, float) override {
    if (!teleportPosition || !IsVisualClient()) return;
    if (!lineEffect) lineEffect = EffectManager::I()->CreateEffect({.path = "Fx/fx_ch_an_00/fx_an_ga_line"});
    const Ref<LineRenderer> line = lineEffect ? lineEffect->GetInChildren<LineRenderer>() : nullptr;
    const std::array<Vec3, 2> ends = LineEnds();
    if (line) line->points.assign(ends.begin(), ends.end());
  }

  void EndFireState() override {
    WeaponTeleportShared::EndFireState();
    Game::Fx::Stop(lineEffect, /*moveSceneRoot=*/false);
  }

 private:
  void OnDestroy() override {
    Game::Fx::Stop(lineEffect, /*moveSceneRoot=*/false);
    WeaponTeleportShared::OnDestroy();
  }

  std::array<Vec3, 2> LineEnds() const {
    return {owner->GetOwnerPosition() + Axis::Up * 1.2f, *teleportPosition + Axis::Up * 0.75f};
  }

  void BeginPreview(FxFieldArea& area) override {
    area.SetSphere(1.5f);
    area.EnableLine();
  }

  void UpdatePreview(FxFieldArea& area) override {
    area.SetPosition(LineEnds().back());
    area.ApplyLine(LineEnds());
  }

  Ref<SceneObject> lineEffect;
};

class BulletTeleportClient final : public ReplicaBullet<TeleportState> {
 public:
  void Fields(FieldVisitor& f) override { f("inoutEffect", inoutEffect); }

 private:
  // Writes the point in each update, so it also replaces the one that a local player aimed at, and
  // a position that arrives after the state still gets through.
  void Update(float) override {
    // Once she has left the action, a late update must not put back the point that EndFireState
    // cleared.
    if (GetState() != State::Teleport || Owner()->GetState() != PlayerStateId::GangAction) return;
    auto* weapon = dynamic_cast<WeaponTeleportShared*>(Owner()->status.gangAction.Get());
    if (weapon) weapon->teleportPosition = object->Position();
  }

  void OnStateChanged(State state, State) override {
    if (state == State::Teleport) {
      // The effect switches its object off after playing out, so the object must be on before it
      // plays in again.
      inoutEffect->object->SetActive(true);
      inoutEffect->PlayIn(/*reset=*/true);
    } else if (inoutEffect->IsActiveAndEnabled()) {
      inoutEffect->PlayOut(/*reset=*/true, 0);
    }
  }

  Ref<InOutEffect> inoutEffect;  // switches its object off when it has played out
};

const RegisteredSettings<TeleportData> teleportDataClass;
const WeaponKind<WeaponTeleportServer, WeaponTeleportClient> teleportKind(WeaponType::Teleport, "teleport",
                                                                          WeaponKindEntry::Start::Replayed);
const BulletKind<BulletTeleportClient> markerKind(BulletType::Teleport, "Bullet/BulletTeleportClient");

}  // namespace

}  // namespace Qel
