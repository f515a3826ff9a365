#pragma once

#include <functional>
#include <utility>
#include <vector>

namespace Qel {

// A pool of plain values that are expensive to create. The last one returned is the first handed out. Values are moved
// in and out, so none can be returned twice.
template <class T>
class UIObjectPool {
 public:
  using Action = std::function<void(T&)>;

  explicit UIObjectPool(Action actionOnGet = {}, Action actionOnRelease = {})
      : actionOnGet(std::move(actionOnGet)), actionOnRelease(std::move(actionOnRelease)) {}

  T Get() {
    if (stack.empty()) {
      stack.emplace_back();
      ++countAll;
    }
    T element = std::move(stack.back());
    stack.pop_back();
    if (actionOnGet) actionOnGet(element);
    return element;
  }
  void Release(T&& element) {
    if (actionOnRelease) actionOnRelease(element);
    stack.push_back(std::move(element));
  }
  // How many it has made.
  int CountAll() const { return countAll; }

 private:
  const Action actionOnGet;
  const Action actionOnRelease;
  std::vector<T> stack;
  int countAll = 0;
};

// Empty scratch lists that have kept their capacity, shared by all screens.
template <class T>
class UIListPool {
 public:
  static std::vector<T> Get() { return pool.Get(); }
  static void Release(std::vector<T>&& list) { pool.Release(std::move(list)); }

 private:
  static inline UIObjectPool<std::vector<T>> pool{{}, [](std::vector<T>& list) { list.clear(); }};
};

}  // namespace Qel
