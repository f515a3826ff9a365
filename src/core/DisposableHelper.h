#pragma once

#include <functional>
#include <vector>

#include "engine/task/Task.h"

namespace Qel {

class SceneObject;

// A clean-up action, such as releasing a picture, removing a listener or stopping a load.
using Disposable = std::function<void()>;

// A list of clean-up actions that run together, for example when a list row is reused for another entry. It can be
// filled again afterwards. Only Dispose runs them, so the owner must call it in OnDestroy.
class DisposableHelper {
 public:
  DisposableHelper& operator+=(Disposable disposable);
  // Disposing a task cancels it.
  template <class T>
  DisposableHelper& operator+=(Task<T> task) {
    return *this += [task] { task.Cancel(); };
  }

  // Runs each action once, in the order of adding. If some throw, the rest still run, and the first failure is
  // rethrown.
  void Dispose();

 private:
  std::vector<Disposable> disposables;
};

// Disposes `source` when `object` is destroyed, after those that were tied to it before.
void DisposeLazyWith(Disposable source, SceneObject& object);

}  // namespace Qel
