// What a step does when it begins.

#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/scene/NameSearch.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Selectable.h"
#include "online/masterdata/texts/Texts.h"
#include "shell/GameManager.h"
#include "tutorial/SceneObjectSearch.h"
#include "tutorial/StepConditions.h"
#include "tutorial/TutorialManager.h"
#include "tutorial/TutorialSaveData.h"
#include "tutorial/ui/UITutorial.h"

namespace Qel {
namespace {

// AimCamera raises the tutorial's camera to this priority, and ResetCamera puts it back to 0.
constexpr int CameraPriority = 10;

Ref<VirtualCamera> TutorialCamera() { return GameManager::I()->VirtualCameraNamed("Tutorial"); }

Task<> ShowMessage(Ref<UITutorial> overlay, TutorialStep step, TextType textType) {
  // A step without a text closes the window whatever its type, so a video or a picture also needs
  // a message to be shown.
  if (step.message.empty() || step.lectureType == LectureType::None) return overlay->Close();
  auto message = UITutorialWindow::Message::Of(textType, step.message);
  message.faceId = step.faceId;
  message.style = step.windowStyle;
  message.showArrow = step.showArrow;
  message.showBg = step.showBg;
  if (step.lectureType == LectureType::PlayVideo) message.videoPath = step.fileName;
  if (step.lectureType == LectureType::MessageAndImage) message.imagePath = step.fileName;
  if (step.lectureType == LectureType::MessageAndGauge) {
    message.gaugeFormat = TextOf(textType, KeyHash(step.gaugeFormat));
    message.showArrow = message.showBg = false;
  }
  return overlay->ShowMessage(std::move(message));
}

// Of what the step searches for: what was drawn, or what the step names.
int32_t WantedId(const TutorialStep& step) {
  if (step.findTargetMethod == TargetSearch::TutorialBullet) return TutorialBulletGachaSaveData::Load().gachaResult;
  if (step.findTargetMethod == TargetSearch::TutorialGang) return TutorialGangGachaSaveData::Load().gachaResult;
  return step.targetParam;
}

Ref<SceneObject> Search(const TutorialStep& step, int32_t wantedId) {
  if (step.findTargetMethod == TargetSearch::Search) return SceneObjectSearch::FindObject(step.target);
  // The table's searches start from this object, so while it is missing they aren't tried and the
  // result is null.
  const Ref<SceneObject> named = FindObjectNamed(step.target);
  if (!named || step.findTargetMethod == TargetSearch::Find) return named;
  return MethodOf(TargetMethodList(), step.findTargetMethod).findDelegate(*named, wantedId);
}

template <class Record>
void KeepDraw(bool& isWanted, int32_t id) {
  // The wish is cleared as it is read, so one step keeps one draw: of two draws with ids 7 and 9
  // after it, 7 is saved and 9 ignored.
  if (!std::exchange(isWanted, false)) return;
  Record record;
  record.gachaResult = id;
  record.Save();
}

}  // namespace

void TutorialManager::OnPlayBulletGacha(int32_t bulletId) {
  if (const auto tutorial = I()) KeepDraw<TutorialBulletGachaSaveData>(tutorial->keepsBulletDraw, bulletId);
}

void TutorialManager::OnPlayGangGacha(int32_t gangId) {
  if (const auto tutorial = I()) KeepDraw<TutorialGangGachaSaveData>(tutorial->keepsGangDraw, gangId);
}

// The types handled in the switch return without touching the window or the overlay's target, so
// what the step before has shown stays. The others set the target first, and then end when the
// fade or the message task does.
Task<> TutorialManager::SetupAndProcessLectureUI(TutorialStep step, TextType textType, Ref<SceneObject> target) {
  switch (step.lectureType) {
    case LectureType::InterceptBulletGacha: keepsBulletDraw = true; co_return;
    case LectureType::InterceptGangGacha: keepsGangDraw = true; co_return;
    case LectureType::BattleCameraTarget:
      if (target) AimCamera(step, target);
      co_return;
    case LectureType::ResetBattleCamera: co_return ResetCamera();
    case LectureType::PlayerRotate:
      if (battle.rotatePlayer) battle.rotatePlayer(target, step.cameraOffset.y);
      co_return;
    default: break;
  }
  uiTutorial->SetTarget(
      target, {.isExclusiveInput = step.exclusiveInput, .isFocus = step.focusTarget, .showsHand = step.showTapIcon});
  if (step.lectureType == LectureType::FadeIn || step.lectureType == LectureType::FadeOut) {
    uiTutorial->SetFadeColor(step.lectureType, step.fadeColor);
    co_await uiTutorial->DoFade(step.lectureType);
  } else {
    co_await ShowMessage(uiTutorial, step, textType);
  }
}

Task<Ref<SceneObject>> TutorialManager::FindTarget(TutorialStep step) {
  if (step.findTargetMethod == TargetSearch::Continue) {
    co_return uiTutorial->TargetRect() ? uiTutorial->TargetRect()->object : nullptr;
  }
  if (step.findTargetMethod == TargetSearch::TutorialBattleUsedBullet) {
    co_return battle.findUsedCard ? battle.findUsedCard() : nullptr;
  }
  // A step without a target must leave here, since the loop below ends only with an object.
  if (step.target.empty()) co_return nullptr;
  const int32_t wantedId = WantedId(step);
  // A thing of the battle may have been destroyed early; a part of a screen will come.
  if (step.lectureType == LectureType::BattleCameraTarget || step.lectureType == LectureType::PlayerRotate) {
    co_return Search(step, wantedId);
  }
  // It counts when it is still the same a frame later and, if it is to be pressed, can be: a list that is still loading
  // may give its button to something else.
  Ref<SceneObject> last;
  for (;;) {
    const Ref<SceneObject> found = Search(step, wantedId);
    // A card at its highest level can't be raised; the step's condition sees that.
    const bool isToBePressed = step.exclusiveInput && step.checkMoveToNextStepMethodId != StepCondition::BulletLevelUp;
    const Ref<Selectable> control = found && isToBePressed ? found->Get<Selectable>() : nullptr;
    // If the passes find A, B and B, the third is ready; `last` starts empty, so nothing counts on
    // the first pass. A target without a Selectable needs only to be stable.
    const bool isReady = found && found == last && (!control || control->IsInteractable());
    // Touches stay blocked while the target is unsettled, and the pass that accepts it frees them
    // before it returns.
    uiTutorial->BlockTouch(!isReady);
    if (isReady) co_return found;
    last = found;
    co_await NextFrame();
  }
}

void TutorialManager::AimCamera(const TutorialStep& step, Ref<SceneObject> target) {
  Vec3 offset = step.cameraOffset;
  Vec3 lookOffset = step.cameraLookOffset;
  if (const Ref<VirtualCamera> live = GameManager::I()->cameraBrain->ActiveCamera()) {
    // Makes the offset count from where the live camera stands. With the camera at x 5, the target
    // at 2 and a step's offset of 1, it becomes 1 + (5 - 2) = 4, and 2 + 4 = 6 is one unit beside
    // the camera.
    if (step.isRelativeCameraOffset) offset += live->Evaluate().position - target->Position();
    // A camera that looks at nothing has no point to count from, so the offset stays relative to
    // the target.
    if (step.isRelativeCameraLookOffset && live->lookAt) lookOffset += live->lookAt->Position() - target->Position();
  }
  // The offsets are in the world's axes, however the target is turned.
  Destroy(cameraAnchor);
  cameraAnchor = SceneObject::Create("TutorialCameraAnchor", target);
  cameraAnchor->SetRotation({});

  const Ref<VirtualCamera> camera = TutorialCamera();
  camera->follow = camera->lookAt = cameraAnchor;
  camera->transposer = CameraTransposer{.followOffset = offset};
  camera->composer = CameraComposer{.trackedObjectOffset = lookOffset};
  // Raised last, when the camera is aimed, so that it isn't chosen with the aim of an earlier
  // step.
  camera->SetPriority(CameraPriority);
}

bool TutorialManager::IsCameraLive() {
  const Ref<VirtualCamera> live = GameManager::I()->cameraBrain->ActiveCamera();
  // The first test matters when both are null, since they would compare as equal.
  return live && live == TutorialCamera();
}

void TutorialManager::ResetCamera() {
  // TutorialCamera dereferences the GameManager, so that must be tested first; with either gone
  // there is nothing to reset.
  if (GameManager::I() && TutorialCamera()) TutorialCamera()->SetPriority(0);
}

}  // namespace Qel
