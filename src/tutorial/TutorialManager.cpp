#include "tutorial/TutorialManager.h"

#include "assets/ResourceManager.h"
#include "engine/app/Option.h"
#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/frame/Time.h"
#include "engine/task/Combine.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "proto/enumeration.pb.h"
#include "tutorial/StepConditions.h"
#include "tutorial/ui/UITutorial.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/widgets/UIInput.h"

namespace Qel {
namespace {

const Registered<TutorialManager> registered;
const Option noTutorial("no-tutorial", "", "go to the home even if the tutorial is not cleared");

constexpr double SecondsAfterPlay = 0.25;
constexpr float PatienceSeconds = 10;

Task<> LoadTexts(TextType type) {
  if (!ParamTextCatalog::I()->IsLoaded(type)) co_await ParamTextCatalog::I()->Load(type, /*useCache=*/false);
}

}  // namespace

void TutorialManager::OnCreate() {
  if (noTutorial) Destroy(object);
}

// A lesson ends, and will come again, if what it points at doesn't appear or can't be pressed any more. In the battle
// the player may skip it.
void TutorialManager::FrameStep() {
  const bool isWaiting = !lessons.IsDone() && !battle.finish && uiTutorial && uiTutorial->KeepsPlayerWaiting() &&
                         HomeRequest::I()->IsEmpty();
  secondsWaited = isWaiting ? secondsWaited + Time::Delta() : 0;
  if (secondsWaited < PatienceSeconds) return;
  Log::Warning("a lesson is left out, since its target can't be pressed");
  lessons.Cancel();
}

Task<> TutorialManager::Setup(TutorialTrigger trigger) {
  co_await LoadTexts(TextType::TextTutorial);
  if (!asset) {
    asset =
        co_await ResourceManager::I()->GetOrLoadAsset<TutorialContentAsset>("Tutorial/TutorialContentList", "asset");
    if (!asset) throw std::runtime_error("the tutorial's lessons could not be loaded");
  }
  // In the fight, the settings screen and the dialogs lie above the overlay.
  const bool isInFight = trigger == TutorialTrigger::Battle || (battle.finish && trigger != TutorialTrigger::Result);
  const UI::Canvas canvas = isInFight ? UI::Canvas::Common : UI::Canvas::System;
  if (uiTutorial) {
    if (isInFight) co_return;
    uiTutorial->object->SetParent(UIManager::Place(canvas).parent, Keep::LocalPose);
  } else {
    uiTutorial = co_await UIManager::I()->Register<UITutorial>(canvas, "UI/System/UITutorial", this);
    uiTutorial->object->SetActive(false);
  }
  uiTutorial->object->SetSiblingIndex(0);
}

void TutorialManager::PlayUnlessCleared(int32_t tutorialId, TutorialTrigger trigger) {
  if (const Ref<TutorialManager> tutorial = I(); tutorial && !tutorial->IsClearedTutorial(tutorialId))
    tutorial->PlayTutorial(trigger).Ignore();
}

Task<> TutorialManager::PlayTutorial(TutorialTrigger trigger) {
  if (IsInTutorial()) return {};
  play = PlayAndCleanUp(trigger).EndWith(this);
  return play;
}

Task<> TutorialManager::PlayAndCleanUp(TutorialTrigger trigger) {
  lessons = PlayContents(trigger).EndWith(this);
  const Outcome<void> outcome = co_await Try(lessons);
  ResetCamera();
  if (uiTutorial) {
    co_await Try(CloseOverlay());  // it fails if the game ends meanwhile
    if (uiTutorial) uiTutorial->object->SetActive(false);
    co_await Delay(SecondsAfterPlay);
  }
  if (!battle.finish) RemoveOverlay();
  if (!outcome && !outcome.FailedWith<Cancelled>()) std::rethrow_exception(outcome.failure);
}

Task<> TutorialManager::CloseOverlay() {
  uiTutorial->Release();
  co_await uiTutorial->Close();
}

void TutorialManager::HoldInput(bool isHeld) {
  if (!UIManager::I()) return;  // the game is ending
  UIManager::I()->SetGuardBackKey(this, isHeld);
  const Ref<UIInput> input = UIInput::I();
  if (!input) return;
  isHeld ? input->Lock(this) : input->UnLock(this);
}

Task<> TutorialManager::PlayContents(TutorialTrigger trigger) {
  {
    // Until the overlay is there, a touch or the back key could close the screen that the lesson is about.
    if (!uiTutorial) HoldInput(true);
    const Finally release([this] { HoldInput(false); });
    // PlayTutorial sets `play` only after this task first waits, and the first step needs IsInTutorial to be true.
    co_await NextFrame();
    co_await Setup(trigger);
    uiTutorial->object->SetActive(true);
  }
  // Clearing a lesson may unlock an earlier one in the list, so each search starts at the top.
  for (;;) {
    const auto next =
        std::ranges::find_if(asset->contents, [&](const auto& each) { return ConditionCheck(each, trigger); });
    if (next == asset->contents.end()) break;
    co_await PlayContent(*next);
  }
}

Task<> TutorialManager::PlayContent(TutorialContent content) {
  uiTutorial->BlockTouch(true);
  const bool isSkipped = co_await CheckSkipTutorial(content);
  if (isSkipped) content.steps.clear();
  co_await LoadTexts(content.textType);
  for (const TutorialStep& step : content.steps) {
    co_await PlayStep(step, content.textType);
    if (step.clearTutorial) co_await SaveCleared(content.tutorialId, content.name);
    uiTutorial->ResetProgressTarget();
    if (step.waitingTimeToNextStep > 0) co_await NextTime(step.waitingTimeToNextStep);
  }
  co_await SaveCleared(content.tutorialId, content.name);
}

Task<> TutorialManager::PlayStep(TutorialStep step, TextType textType) {
  const Ref<SceneObject> target = co_await FindTarget(step);
  // While a message that waits for a tap is still opening, taps must not reach the screen below.
  uiTutorial->BlockTouch(step.checkMoveToNextStepMethodId == StepCondition::TapScreen);
  const Task<> lecture = SetupAndProcessLectureUI(step, textType, target);
  const Finally leave([&lecture] { lecture.Abandon(); });
  // The player may press a target as soon as the hand is there, before the message has opened.
  const bool isToBePressed = step.exclusiveInput && target;
  if (!isToBePressed) co_await lecture;
  co_await WaitForClearStep(step, uiTutorial);
  uiTutorial->BlockTouch(step.waitingTimeToNextStep >= 0);
  co_await lecture;
}

void TutorialManager::EnableSkipBattleTutorial() {
  uiTutorial->EnableSkipButton([this] { OnClickSkipBattleTutorial().Ignore(); });
}

void TutorialManager::DisableSkipBattleTutorial() {
  if (uiTutorial) uiTutorial->DisableSkipButton();
}

Task<> TutorialManager::OnClickSkipBattleTutorial() {
  DisableSkipBattleTutorial();
  lessons.Cancel();
  std::vector<int32_t> ids;
  for (const TutorialContent& content : asset->contents) {
    if (content.tutorialId < ::enm::TUTORIAL_ID_SEQ_BATTLE_END) ids.push_back(content.tutorialId);
  }
  // The battle ends even if the save is slow or fails.
  const Task<> saving = SaveTutorialProgress(std::move(ids));
  if (battle.finish) battle.finish();
  co_await saving;
}

void TutorialManager::SetVisible(bool visible) const {
  if (uiTutorial) uiTutorial->SetVisible(visible);
}

void TutorialManager::Stop() {
  battle = {};
  lessons.Cancel();
  cleared.names.clear();  // a battle that is entered again needs its watchers again
  RemoveOverlay();
}

void TutorialManager::RemoveOverlay() {
  if (UIManager::I()) UIManager::I()->Unregister(this);
  uiTutorial = nullptr;
  asset = nullptr;
}

}  // namespace Qel
