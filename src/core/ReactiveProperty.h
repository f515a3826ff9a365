#pragma once

#include <cstdint>
#include <utility>

#include "engine/object/Event.h"

namespace Qel {

// A value that notifies its listeners of every assignment, even if the value doesn't change.
template <class T>
class ReactiveProperty {
 public:
  const T& Value() const { return value; }

  void SetValue(T next) {
    const T previous = std::exchange(value, next);
    ValueChanged(next);
    ValueChangedWithPrevious(T(value), previous);  // a listener above may have assigned again
  }

  Event<const T&> ValueChanged;
  Event<const T&, const T&> ValueChangedWithPrevious;

 private:
  T value{};
};

using ReactiveBool = ReactiveProperty<bool>;
using ReactiveInt = ReactiveProperty<int32_t>;
using ReactiveLong = ReactiveProperty<int64_t>;
using ReactiveFloat = ReactiveProperty<float>;

}  // namespace Qel
