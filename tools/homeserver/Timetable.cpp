/*
 * Does work that the clock starts rather than a call. Do collects the pushes of a piece of work
 * and sends them after its transaction has succeeded, so nobody hears of changes that failed.
 * RunTimetable passes each due group through it.
 */
#include "tools/homeserver/Timetable.h"

#include "engine/base/Log.h"

namespace Qel::Serving {
namespace {

constexpr std::chrono::minutes PauseAfterFailure{1};

}  // namespace

bool Do(Store& store, const Site& site, const std::function<void(Context&)>& work) {
  Outbox outbox;
  try {
    store.Transact([&] {
      Context context{store, site, outbox};
      work(context);
    });
  } catch (const std::exception&) {
    Log::Failure("home server");
    return false;
  }
  outbox.Send(site);
  return true;
}

void RunTimetable(Store& store, const Site& site, const Handlers& handlers) {
  try {
    for (const Handlers::Step& step : handlers.Steps()) {
      for (const int64_t id : store.DueGroups(step.type, site.clock.Now())) {
        const bool isDone = Do(store, site, [&](Context& context) {
          // The step of an earlier group may have changed when this one is due.
          if (store.TakeDue(step.type, id, site.clock.Now())) step.run(context, id);
        });
        // Set outside the failed transaction, so that it lasts. Without the pause a failing group
        // would be tried again at each run.
        if (!isDone) store.SetDue(step.type, id, site.clock.Now() + PauseAfterFailure);
      }
    }
  } catch (const DatabaseError&) {
    Log::Failure("home server");
  }
}

}  // namespace Qel::Serving
