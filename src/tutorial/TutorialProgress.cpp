// Which lessons the player has cleared.

#include "online/net/HomeRequest.h"
#include "proto/home.pb.h"
#include "tutorial/TutorialManager.h"

namespace Qel {

// Two sets of ids drive this: those that count as cleared, which grow at once, and those that the
// server last reported. Their difference is what a save still has to send. A load replaces both
// and forgets the names, but changes nothing if the request fails; a save merges the server's
// reply into the first. While progress is forced, another set takes the place of the first, and a
// save ends before any request.
Task<bool> TutorialManager::LoadTutorialProgress() {
  const auto response = co_await HomeRequest::I()->Send<::Home::GetTutorial>({});
  if (response.Failed()) co_return false;
  savedTutorialIdList = {response.Body().tutorialid().begin(), response.Body().tutorialid().end()};
  cleared = {.ids = savedTutorialIdList};
  co_return true;
}

Task<> TutorialManager::SaveTutorialProgress(std::vector<int32_t> tutorialIds) {
  // 0 marks a lesson without an id, which SaveCleared keeps by name.
  std::erase(tutorialIds, 0);
  Progress().ids.insert(tutorialIds.begin(), tutorialIds.end());
  if (forced) co_return;

  ::Home::SetTutorial::Req request;
  // With 1 and 2 cleared and 1 saved, only 2 is sent; if that fails, it is still in the difference
  // next time.
  for (const int32_t id : cleared.ids) {
    if (!savedTutorialIdList.contains(id)) request.add_tutorialid(static_cast<::enm::TutorialId>(id));
  }
  if (request.tutorialid().empty()) co_return;
  const auto response = co_await HomeRequest::I()->Send<::Home::SetTutorial>(std::move(request));
  if (response.Failed()) co_return;
  savedTutorialIdList = {response.Body().tutorialid().begin(), response.Body().tutorialid().end()};
  cleared.ids.insert(savedTutorialIdList.begin(), savedTutorialIdList.end());
}

Task<> TutorialManager::SaveCleared(int32_t id, std::string name) {
  if (id == 0) Progress().names.insert(std::move(name));
  return SaveTutorialProgress({id});
}

bool TutorialManager::ConditionCheck(const TutorialContent& content, TutorialTrigger trigger) const {
  const bool isCleared =
      content.tutorialId == 0 ? Progress().names.contains(content.name) : IsClearedTutorial(content.tutorialId);
  return !isCleared && content.trigger == trigger && (content.condition == 0 || IsClearedTutorial(content.condition));
}

void TutorialManager::SetReplay(bool replay) {
  // Without a replay to end, false must not drop a set that SetForcePlay has made.
  if (replay || isReplay) SetForcePlay(replay);
  isReplay = replay;
}

}  // namespace Qel
