#include "ui/framework/dialogs/ModalWindow.h"

#include "engine/base/Finally.h"
#include "engine/fields/Fields.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/Motions.h"
#include "ui/framework/screens/PlayableDirectorHelper.h"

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
  UIManager::I()->SetExclusiveModal(*object, true);
  co_await Motions::Wait(PlayOpening());
}

Task<> ModalWindow::Close() {
  if (!std::exchange(isWindowOpen, false)) co_return;
  const Finally hide([this] {
    if (!IsAlive() || isWindowOpen || !UIManager::IsValid()) return;
    UIManager::I()->ResetExclusiveModal(*object);
    object->SetActive(false);
  });
  co_await Motions::Wait(PlayClosing());
}

float ModalWindow::PlayOpening() const {
  if (animationType == AnimationComponentType::Animator) return Motions::PlayState(*object, openAnimation);
  const Ref<PlayableDirectorHelper> player = object->Get<PlayableDirectorHelper>();
  if (animationType == AnimationComponentType::PlayableDirector && player) player->Play(openTimeline);
  return 0;
}

float ModalWindow::PlayClosing() const {
  if (animationType == AnimationComponentType::Animator) return Motions::PlayState(*object, closeAnimation);
  const Ref<PlayableDirectorHelper> player = object->Get<PlayableDirectorHelper>();
  if (animationType != AnimationComponentType::PlayableDirector || !player) return 0;
  if (useInverseAsClose && openTimeline)
    return player->Play(openTimeline, PlayableDirectorHelper::Direction::Backwards);
  return player->Play(closeTimeline);
}

}  // namespace Qel
