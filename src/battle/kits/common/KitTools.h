#pragma once

#include <string>
#include <string_view>

#include "battle/status/StatusKinds.h"
#include "engine/base/Math.h"
#include "engine/object/Ref.h"

// Small steps that many weapons, special skills and spawned objects take.
namespace Qel {

using Battle::MakeStatusEffect;

class AimTarget;
class AttackServer;
class CockpitBattle;
class FxFieldArea;
class PlayerShared;
struct CameraOverride;
struct RigidPose;

// The tuning of a weapon or a skill, as its kind's record. Throws std::bad_cast if the content has another class.
template <class Record, class Kind>
const Record& RecordOf(const Kind& kind) {
  return dynamic_cast<const Record&>(kind.Data());
}

// Empty unless this device steers the player.
Ref<CockpitBattle> SteeringCockpit(const PlayerShared& player);
// Frames the player like this until its state changes, if this device steers it.
void ShowTransitionCamera(const PlayerShared& player, const CameraOverride& framing);
// For GangSkill::ViewArea: a circle around the player, or around a place at that offset.
void ShowCircleAround(FxFieldArea& area, float radius, const Vec3& offset = {});
void PlaySeAt(std::string_view path, const Vec3& position);
// The variant of an effect that matches the player's main weapon part: "stem_001_01".
std::string WeaponPartEffectPath(std::string_view stem, const PlayerShared& player);

// The nearest player or drone that the seeker sees within a box. A player beats every drone. The box reaches from
// `start` ahead, and `size` is its width, height and length.
Ref<AimTarget> FindTargetAhead(const PlayerShared& seeker, const RigidPose& start, const Vec3& size, float sightAngle);

// Keeps an attack volume for longer than a frame. It is empty once the volume has gone back to its pool, even if
// another attack uses that volume by then.
class HeldVolume {
 public:
  HeldVolume() = default;
  HeldVolume(const Ref<AttackServer>& volume);

  explicit operator bool() const;
  AttackServer* operator->() const;
  AttackServer& operator*() const { return *operator->(); }
  // Does nothing if it is empty.
  void End();

 private:
  Ref<AttackServer> volume;
  uint32_t useCount = 0;
};

}  // namespace Qel
