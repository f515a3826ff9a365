/*
 * Pausing stops the movement and disables the list; a refresh runs its task between a pause and a
 * resume.
 */
#include "ui/framework/lists/ListView.h"

#include "engine/base/Finally.h"
#include "engine/ui/scroll/PullToRefresh.h"

namespace Qel {

void ListView::Pause(bool pause) {
  if (pause) StopMovement();
  SetEnabled(!pause);
}

void ListView::AddPullToRefresh(std::function<void()> action) {
  if (const auto pull = object->Get<Qel::PullToRefresh>()) pull->onRefresh.Add(this, std::move(action));
}

Task<> ListView::PullToRefresh(std::function<Task<>()> task) {
  Pause(true);
  // Runs however the coroutine ends, and tests the Ref because the list may be gone by then.
  const Finally resume([list = Ref<ListView>(this)] {
    if (!list) return;
    list->Pause(false);
    if (const auto pull = list->object->Get<Qel::PullToRefresh>()) pull->HideIndicator();
  });
  co_await task();
}

}  // namespace Qel
