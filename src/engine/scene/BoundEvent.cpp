/*
 * Calls a function by its name on a bound scene object and logs a failure, so that the caller goes
 * on.
 */
#include "engine/scene/BoundEvent.h"

#include "engine/base/Log.h"
#include "engine/fields/Fields.h"

namespace Qel {

void BoundCall::Fields(FieldVisitor& f) {
  f("target", target);
  f("function", function);
}

void BoundCall::Invoke() const {
  const SceneObject* object = target.Get();
  try {
    // An empty target is skipped without a log entry.
    if (object && !object->Call(function)) Log::Error("{} has no function '{}'", object->Path(), function);
  } catch (...) {
    Log::Failure(object->Path() + "." + function);
  }
}

}  // namespace Qel
