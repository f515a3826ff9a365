/*
 * Runs the practice room from loading to free play. Start prepares the stage and waits until the
 * player is there, then leaves Play running by itself; Play shows the stage's greeting flight, if
 * it has one, and ends by setting the progress to Playing.
 */
#include "battle/rules/StateBattleTrial.h"

#include "battle/session/StateBattle.h"
#include "battle/stage/StageSettings.h"
#include "core/timeline/PlayableDirectorController.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {

namespace {
const RuleKind<StateBattleTrial> trialKind(Battle::Rule::Trial);
}

Task<> StateBattleTrial::Start() {
  // Added before the first change of progress, so that none is missed.
  progress.ValueChanged.Add(this, [this](TrialProgress) { progressChanged(); });
  co_await Prepare();
  progress.SetValue(TrialProgress::WaitPlayerCreate);
  while (!IsPlayerThere()) co_await NextFrame();
  isReady = true;
  Play().EndWith(this).Ignore();
}

Task<> StateBattleTrial::Play() {
  UIManager::I()->uiTransitionFade->End();
  progress.SetValue(TrialProgress::BirdsEyeView);
  if (battle->stageSettings && battle->stageSettings->cameraEventPrefabGreeting) {
    const Ref<SceneObject> greeting = Instantiate(battle->stageSettings->cameraEventPrefabGreeting);
    greeting->SetActive(true);
    // Without a director the greeting is taken away at once.
    if (const auto director = greeting->Get<PlayableDirectorController>()) co_await director->Finished();
    Destroy(greeting);
  }
  ShowPlayers();
  progress.SetValue(TrialProgress::Playing);
}

}  // namespace Qel
