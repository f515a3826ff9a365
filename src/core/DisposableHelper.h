#pragma once

#include <functional>
#include <vector>

#include "engine/task/Task.h"

namespace Qel {

class SceneObject;

// What undoes something: gives a picture back, removes a listener, stops a load.
using Disposable = std::function<void()>;

// Things that end together, such as the loads of a row that is about to show another entry. It can be filled again.
// Only Dispose ends them: its owner calls that in OnDestroy.
class DisposableHelper {
 public:
  DisposableHelper& operator+=(Disposable disposable);
  // Disposing a task cancels it.
  template <class T>
  DisposableHelper& operator+=(Task<T> task) {
    return *this += [task] { task.Cancel(); };
  }

  // Each once, in the order of adding. If some throw, the rest still have their turn, and the first failure is thrown.
  void Dispose();

 private:
  std::vector<Disposable> disposables;
};

// Disposes `source` when `object` is destroyed, after those that were tied to it before.
void DisposeLazyWith(Disposable source, SceneObject& object);

}  // namespace Qel
