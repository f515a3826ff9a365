/*
 * Shared helpers for weapons and skills: they find the steering player's cockpit, frame the
 * camera, place indicators, play sounds, choose effect variants, search for targets and hold
 * attack volumes. Most stand alone, but the camera helper depends on SteeringCockpit, so it does
 * nothing on other devices. HeldVolume pairs a reference with the use count it saw at the start,
 * and checks both before it trusts the volume again.
 */
#include "battle/kits/common/KitTools.h"

#include "actor/Actor.h"
#include "audio/SoundManager.h"
#include "battle/attack/AttackServer.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/loot/TreasureChest.h"
#include "core/game/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "render/cameras/VirtualCameraController.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

Ref<CockpitBattle> SteeringCockpit(const PlayerShared& player) {
  return player.ActorRole() == ActorType::Local ? player.cockpit.As<CockpitBattle>() : nullptr;
}

void ShowTransitionCamera(const PlayerShared& player, const CameraOverride& framing) {
  const Ref<CockpitBattle> cockpit = SteeringCockpit(player);
  const Ref<VirtualCameraController> camera = cockpit ? VirtualCameraController::Named("Transition") : nullptr;
  if (!camera) return;
  camera->overrideCameraSettings = framing;
  cockpit->SetTransitionCamera();
}

void ShowCircleAround(FxFieldArea& area, float radius, const Vec3& offset) {
  area.SetLocalPosition(FxFieldArea::HomePosition + offset);
  area.SetCircle(radius);
}

void PlaySeAt(std::string_view path, const Vec3& position) {
  if (const auto sounds = SoundManager::I()) sounds->PlaySe(path, position);
}

std::string WeaponPartEffectPath(std::string_view stem, const PlayerShared& player) {
  constexpr size_t WeaponPart = 3;
  // A list too short to hold index 3 falls back to 1. Part 12 with colour 4 gives "stem_012_04".
  const auto idOf = [](const std::vector<int32_t>& ids) { return ids.size() > WeaponPart ? ids[WeaponPart] : 1; };
  const Game::Character& look = player.actor->character;
  return fmt::format("{}_{:03}_{:02}", stem, idOf(look.partsIds), idOf(look.colorIds));
}

Ref<AimTarget> FindTargetAhead(const PlayerShared& seeker, const RigidPose& start, const Vec3& size, float sightAngle) {
  // The start pose is the middle of the box's near face, so the centre moves ahead by half the
  // length: a length of 10 puts it 5 ahead.
  const OrientedBox box{start.position + start.rotation * Vec3(0, 0, size.z / 2), size / 2.0f, start.rotation};
  const LayerMask layers = LayerMask::Of(Game::LayerPlayer, Game::LayerObjectServer, Game::LayerObjectClient);
  const auto rank = [&](const Ref<AimTarget>& target) {
    // Pairs compare their first members first, and false sorts before true. A player 9 m away
    // therefore beats a drone 2 m away, and distance decides only between two of the same sort.
    return std::pair(!target.As<PlayerShared>(), glm::distance(target->GetOwnerPosition(), seeker.CenterPosition()));
  };

  Ref<AimTarget> best;
  std::array<Ref<Collider>, 32> buffer;
  for (const Ref<Collider>& collider : Physics::OverlapBox(box, {layers, *seeker.object}, buffer)) {
    const Ref<AimTarget> target = collider->object->GetInParents<AimTarget>();
    if (!target || target->GetObjectId() == seeker.GetObjectId() || target.As<TreasureChestShared>()) continue;
    if (!target->IsValidAimTarget() || !seeker.IsTargetInsight(*target, sightAngle)) continue;
    if (!best || rank(target) < rank(best)) best = target;
  }
  return best;
}

HeldVolume::HeldVolume(const Ref<AttackServer>& volume) : volume(volume), useCount(volume->UseCount()) {}

HeldVolume::operator bool() const { return volume && volume->UseCount() == useCount && volume->IsActiveAndEnabled(); }

AttackServer* HeldVolume::operator->() const { return volume.Get(); }

void HeldVolume::End() {
  if (*this) volume->End();
  // The reference is dropped even if the volume now serves another attack, but in that case the
  // volume itself is left running.
  volume = nullptr;
}

}  // namespace Qel
