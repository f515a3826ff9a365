#include "core/DisposableHelper.h"

#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"

namespace Qel {
namespace {

// Holds what DisposeLazyWith was given for its object. It is a DestroyCallback, as an object that was never active gets
// no OnDestroy.
class DisposableHolder : public Component, private DestroyCallback {
 public:
  DisposableHolder() { Watch(*this); }

  DisposableHelper disposables;

 private:
  void OnWatchedDestroyed() override {
    try {
      disposables.Dispose();
    } catch (...) {
      Log::Failure(Describe());
    }
  }
};

}  // namespace

DisposableHelper& DisposableHelper::operator+=(Disposable disposable) {
  disposables.push_back(std::move(disposable));
  return *this;
}

void DisposableHelper::Dispose() {
  std::exception_ptr firstFailure;
  for (const Disposable& dispose : std::exchange(disposables, {})) {
    try {
      dispose();
    } catch (...) {
      if (!firstFailure) firstFailure = std::current_exception();
    }
  }
  if (firstFailure) std::rethrow_exception(firstFailure);
}

void DisposeLazyWith(Disposable source, SceneObject& object) {
  object.GetOrAdd<DisposableHolder>()->disposables += std::move(source);
}

}  // namespace Qel
