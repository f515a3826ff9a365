#pragma once

#include <exception>
#include <functional>

namespace Qel {

// The input or the answer of a screen that has none.
struct Unit {
  bool operator==(const Unit&) const = default;
};

// How a screen reports to who has opened it. A screen with more to tell derives its own.
struct ViewHandler {
  std::function<void(std::exception_ptr)> OnError = [](std::exception_ptr) {};  // a step of its run has failed
  // These two are called by the screens that say so.
  std::function<void()> OnClosed = [] {};
  std::function<void()> OnOpened = [] {};
};

// What an awaited screen gives. If it hasn't succeeded, `result` is the default of its type.
template <class Out>
struct ViewResult {
  bool succeeded = false;
  Out result{};
};

}  // namespace Qel
