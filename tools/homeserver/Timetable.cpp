#include "tools/homeserver/Timetable.h"

#include "engine/base/Log.h"

namespace Qel::Serving {
namespace {

constexpr std::chrono::minutes PauseAfterFailure{1};

void RunStep(Store& store, const Site& site, const Handlers::Step& step, int64_t id) {
  Outbox outbox;
  try {
    store.Transact([&] {
      store.SetDue(step.type, id, {});
      Context context{store, site, outbox};
      step.run(context, id);
    });
  } catch (const std::exception&) {
    Log::Failure("home server");
    store.SetDue(step.type, id, site.clock.Now() + PauseAfterFailure);
    return;
  }
  outbox.Send(site);
}

}  // namespace

void RunTimetable(Store& store, const Site& site, const Handlers& handlers) {
  try {
    for (const Handlers::Step& step : handlers.Steps()) {
      for (const int64_t id : store.DueGroups(step.type, site.clock.Now())) RunStep(store, site, step, id);
    }
  } catch (const DatabaseError&) {
    Log::Failure("home server");
  }
}

}  // namespace Qel::Serving
