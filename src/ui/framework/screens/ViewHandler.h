#pragma once

#include <exception>
#include <functional>

namespace Qel {

// The input or the answer of a screen that has none.
struct Unit {
  bool operator==(const Unit&) const = default;
};

// The callbacks through which a screen reports to its opener. A screen that needs more derives its own.
struct ViewHandler {
  std::function<void(std::exception_ptr)> OnError = [](std::exception_ptr) {};  // a step of its run has failed
  // Only screens that document it call these two.
  std::function<void()> OnClosed = [] {};
  std::function<void()> OnOpened = [] {};
};

// The result of an awaited screen. If it hasn't succeeded, `result` has its default value.
template <class Out>
struct ViewResult {
  bool succeeded = false;
  Out result{};
};

}  // namespace Qel
