#include "core/game/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/ui/events/PointerEvent.h"
#include "home/stage/HomePlayer.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

// Hands a touch on the lobby's street to the gang that it meets. It lies behind all screens.
class HomeTouchArea final : public Component, public IPressHandler {
 public:
  void OnPointerClick(const PointerEvent& touch) override {
    const Ray ray = GameManager::I()->mainCamera->ScreenToRay(touch.position);
    const RaycastHit hit = Physics::Raycast(ray, Physics::Unlimited, {LayerMask::Of(Game::LayerPlayerHit), Side::Both});
    const Ref<HomePlayer> player = hit ? hit.collider->object->GetInParents<HomePlayer>() : nullptr;
    if (player) player->OnTouched();
  }
};

const Registered<HomeTouchArea> registered;

}  // namespace
}  // namespace Qel
