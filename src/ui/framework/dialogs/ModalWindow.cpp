/*
 * Opens and closes a pop-up by one flag, which is flipped before any waiting, so a second call of
 * the same kind returns at once. Open activates the object before it plays the motion, and Close
 * deactivates it only after its own. How long each waits is decided by the play methods, from the
 * animation type.
 */
#include "ui/framework/dialogs/ModalWindow.h"

#include "engine/base/Finally.h"
#include "engine/fields/Fields.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/Motions.h"

namespace Qel {

const Registered<ModalWindow> registered;

void ModalWindow::Fields(FieldVisitor& f) {
  f("animationType", animationType);
  f("openAnimation", openAnimation);
  f("closeAnimation", closeAnimation);
  f("openTimeline", openTimeline);
  f("closeTimeline", closeTimeline);
  f("useInverseAsClose", useInverseAsClose);
  f.Function("Open", &ModalWindow::Open);
  f.Function("Close", &ModalWindow::Close);
}

Task<> ModalWindow::Open() {
  if (std::exchange(isWindowOpen, true)) co_return;
  object->SetActive(true);
  UIManager::I()->SetExclusiveModal(*object, /*moveToModal=*/true);
  co_await Motions::Wait(PlayOpening());
}

Task<> ModalWindow::Close() {
  if (!std::exchange(isWindowOpen, false)) co_return;
  // A guard, so that a cancelled Close also gives the modal layer back. If the window was opened
  // again during the closing motion, it stays active and keeps the layer.
  const Finally hide([this] {
    if (!IsAlive() || isWindowOpen || !UIManager::IsValid()) return;
    UIManager::I()->ResetExclusiveModal(*object);
    object->SetActive(false);
  });
  co_await Motions::Wait(PlayClosing());
}

float ModalWindow::PlayOpening() const {
  if (animationType == AnimationComponentType::Animator) return Motions::PlayState(*object, openAnimation);
  // The timeline's length is dropped here and 0 returned, so Open finishes while it is still
  // playing.
  if (animationType == AnimationComponentType::PlayableDirector) Motions::PlayTimeline(*object, openTimeline);
  return 0;
}

float ModalWindow::PlayClosing() const {
  if (animationType == AnimationComponentType::Animator) return Motions::PlayState(*object, closeAnimation);
  if (animationType != AnimationComponentType::PlayableDirector) return 0;
  // Without an opening timeline there is nothing to reverse, so the closing one is played even if
  // the flag is set.
  const bool inverse = useInverseAsClose && openTimeline;
  return Motions::PlayTimeline(*object, inverse ? openTimeline : closeTimeline, inverse).value_or(0);
}

}  // namespace Qel
