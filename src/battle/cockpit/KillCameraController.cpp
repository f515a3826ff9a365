/*
 * Plays the short camera move after a knock-out. Play activates the object, turns on the
 * interpolation of the cockpit's follower and moves the killer's renderers to a separate layer.
 * FrameStep then drives the blend and the volume's weight from two curves over the duration, and
 * deactivates the object at the end. Deactivation leads to OnDisable, which undoes the changes to
 * follower and layers, so an early stop cleans up the same way.
 */
#include "battle/cockpit/KillCameraController.h"

#include "battle/cockpit/Cockpit.h"
#include "battle/player/PlayerShared.h"
#include "core/game/Layers.h"
#include "core/helpers/FrameBlend.h"
#include "engine/fields/Fields.h"
#include "engine/render/Renderer.h"
#include "engine/rig/FollowTransform.h"
#include "engine/volume/Volume.h"

namespace Qel {
namespace {

const Registered<KillCameraController> registered;

}  // namespace

void KillCameraController::DieEvent::Fields(FieldVisitor& f) {
  f("dieAnnouncePhaseDuration", dieAnnouncePhaseDuration);
  f("fadeOutDuration", fadeOutDuration);
  f("fadeInDuration", fadeInDuration);
}

void KillCameraController::Fields(FieldVisitor& f) {
  f("dieEvent", dieEvent);
  f("duration", duration);
  f("curveCameraInterpolation", curveCameraInterpolation);
  f("curvePostprocessWeight", curvePostprocessWeight);
}

void KillCameraController::Play(const Cockpit& cockpit, Ref<PlayerShared> killer) {
  object->SetActive(false);  // ends a play that still runs
  object->SetActive(true);
  timeCount = 0;
  // This has to come after the restart above, since OnDisable empties the follower.
  follower = cockpit.lookPointFollowTransform;
  follower->isPositionInterpolation = follower->isRotationInterpolation = true;
  if (killer) {
    for (const Ref<Renderer>& renderer : killer->object->GetAllInChildren<Renderer>()) {
      // A renderer already on this layer is not recorded, so OnDisable leaves it there.
      if (renderer->object->Layer() == Game::LayerPlayerSubCamera) continue;
      movedRenderers.emplace_back(renderer->object, renderer->object->Layer());
      renderer->object->SetLayer(Game::LayerPlayerSubCamera);
    }
  }
  // Takes the first step at once, so that the follower does not start with interpolation values
  // left from an earlier play.
  FrameStep();
}

void KillCameraController::FrameStep() {
  // The test comes before the division below, so a duration of zero ends the play without dividing
  // by it.
  if (timeCount >= duration || !follower) return object->SetActive(false);
  timeCount += Time::Delta();
  const float progress = Clamp01(timeCount / duration);
  follower->positionInterpolation = follower->rotationInterpolation =
      FrameBlend(curveCameraInterpolation.Evaluate(progress));
  object->Get<Volume>()->weight = curvePostprocessWeight.Evaluate(progress);
}

void KillCameraController::OnDisable() {
  if (follower) follower->isPositionInterpolation = follower->isRotationInterpolation = false;
  follower = nullptr;
  // The list is emptied before the layers are restored, and a renderer destroyed during the play
  // is skipped.
  for (const auto& [renderer, layer] : std::exchange(movedRenderers, {})) {
    if (renderer) renderer->SetLayer(layer);
  }
}

}  // namespace Qel
