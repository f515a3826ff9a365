#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "engine/physics/Physics.h"
#include "shell/settings/InputSettings.h"

// What lies under the reticle, and which target the auto-aim holds. The HUD steps both once a frame while its player
// aims; weapons, states and the camera read the answers.
namespace Qel {

class AimTarget;
class Camera;
class PlayerShared;
class Weapon;

// The height of the screen, in pixels, for which WeaponData states the sizes of the aim regions.
inline constexpr float RegionScreenHeight = 1080;

// How the viewed player looks through the reticle in this frame.
struct AimView {
  // From the reticle to where that point is shown, in the HUD's units.
  Vec2 OffsetOf(const Vec3& point) const;
  float DistanceTo(const AimTarget& target) const;
  bool Sees(const Ref<AimTarget>& target) const;
  // Empty unless the collider belongs to something else that can be aimed at.
  Ref<AimTarget> TargetOf(const Collider& collider) const;

  const PlayerShared& player;
  const Weapon& weapon;
  const Camera& camera;
  Vec2 screenPoint;  // of the reticle
  Ray ray;
  float unitsPerPixel = 1;
  float cameraDistance = 0;  // the camera stands behind the player, so every reach grows by it
};

// One collider under the reticle.
struct ReticleTarget {
  Ref<Collider> collider;
  Ref<AimTarget> aimTarget;  // empty for a wall
  float distance = 0;
  Vec3 position;
};

// The targets and walls under the reticle, within the weapon's reach.
class ReticleTargets {
 public:
  void Search(const AimView& view);
  void Clear();
  // Null if there is none.
  const ReticleTarget* Nearest() const;
  const std::vector<ReticleTarget>& All() const { return targets; }
  // The nearest one, friend or foe, unless it is a wall. May be empty.
  Ref<AimTarget> AttackTarget() const;

 private:
  void SearchAlongRay(const AimView& view);
  void SearchRegion(const AimView& view);

  std::vector<ReticleTarget> targets;
  std::array<RaycastHit, 128> hitBuffer;
  std::array<Ref<Collider>, 128> colliderBuffer;
};

// Chooses a target near the reticle, and holds it until it is too far from there. The primary target is the one that
// is chosen as aiming begins, from a wider circle.
class AutoAim {
 public:
  enum class Kind { Player, TeamMate, Enemy, Drone, TreasureChest, Bank };
  // What the player has chosen in the settings, and does right now.
  struct Mode {
    bool isAllowAutoAim = false;
    bool isAllowStartingAutoAim = false;
    bool isCameraControlling = false;
  };
  // A target near the reticle that the player sees.
  struct Candidate {
    Ref<AimTarget> aimTarget;
    Kind kind = Kind::Player;
    float uiDistance = 0;  // from the reticle, in the HUD's units
    float distance = 0;    // from the player, in metres
    bool inWeaponRange = false;
  };
  // The kinds of target that a choice considers.
  struct Filter {
    bool Includes(Kind kind) const;

    bool includePlayer = true;
    bool includeEnemy = true;
    bool includeDrone = true;
    bool includeTreasureChest = true;
  };

  // The candidate of the lowest cost wins.
  static float Cost(const InputSettings::Reticle& tuning, Kind kind, float uiDistance, float distance);

  // Lists the targets within `enterRadius` of the reticle.
  void UpdateAutoAimCandidates(const AimView& view, float enterRadius);
  const std::vector<Candidate>& AutoAimCandidates() const { return candidates; }
  // Both choose among those candidates, and return null if there is none. Of equal ones the earlier wins.
  const Candidate* GetHighestPriorityAutoAimTarget(const Filter& filter) const;
  const Candidate* GetNearestAutoAimTarget(const Filter& filter) const;
  // The best target of any kind within `enterRadius` of the reticle. May be empty.
  Ref<AimTarget> Choose(const AimView& view, float enterRadius);
  // Holds that target, which may be empty, for at least `minimumTime` seconds.
  void Start(const AimView& view, Ref<AimTarget> first, float minimumTime);
  // Returns the target that was let go because it is no target any more, as after a knock-out.
  Ref<AimTarget> Step(const AimView& view, const Mode& mode, float deltaTime);
  void Clear();

  const Ref<AimTarget>& Current() const { return currentAutoAimTarget; }
  bool IsHoldingPrimary() const { return bool(primaryAutoAimTarget); }

 private:
  std::span<const Ref<Collider>> FindAutoAimCandidatesByBoxOverlap(const AimView& view);
  void ReleaseByDistance(const AimView& view, float deltaTime);

  std::vector<Candidate> candidates;
  Ref<AimTarget> primaryAutoAimTarget;
  Ref<AimTarget> currentAutoAimTarget;
  float primaryAutoAimTimer = 0;  // seconds for which the primary target is still held in any case
  std::array<Ref<Collider>, 128> colliderBuffer;
};

}  // namespace Qel
