#include "battle/kits/common/KitTools.h"

#include "audio/SoundManager.h"
#include "battle/attack/AttackServer.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/kits/common/ServerBullet.h"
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
  camera->cameraOverride = framing;
  cockpit->SetTransitionCamera();
}

void ShowCircleAround(FxFieldArea& area, float radius) {
  area.SetLocalPosition(FxFieldArea::HomePosition);
  area.SetCircle(radius);
}

void PlaySeAt(std::string_view path, const Vec3& position) {
  if (const auto sounds = SoundManager::I()) sounds->PlaySe(path, position);
}

Battle::StatusEffect MakeStatusEffect(const PlayerShared& maker, Game::Skill::Id type, float duration,
                                      std::initializer_list<float> params) {
  Battle::StatusEffect effect;
  effect.type = type;
  effect.createId = ServerOf(maker).NextStatusEffectId();
  effect.ownerId = effect.senderId = maker.GetObjectId();
  effect.duration = duration;
  effect.enable = true;
  effect.SetParams({params.begin(), params.size()});
  return effect;
}

HeldVolume::HeldVolume(const Ref<AttackServer>& volume) : volume(volume), useCount(volume->UseCount()) {}

HeldVolume::operator bool() const { return volume && volume->UseCount() == useCount && volume->IsActiveAndEnabled(); }

AttackServer* HeldVolume::operator->() const { return volume.Get(); }

void HeldVolume::End() {
  if (*this) volume->End();
  volume = nullptr;
}

}  // namespace Qel
