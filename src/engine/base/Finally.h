#pragma once

#include <utility>

namespace Qel {

// Calls a function when the scope is left, whichever way: `const Finally done([&] { busy = false; });`
template <class Function>
class [[nodiscard]] Finally {
 public:
  explicit Finally(Function function) : function(std::move(function)) {}
  ~Finally() { function(); }
  Finally(const Finally&) = delete;
  Finally& operator=(const Finally&) = delete;

 private:
  Function function;
};

}  // namespace Qel
