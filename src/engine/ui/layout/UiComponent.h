#pragma once

#include "engine/ui/layout/RectTransform.h"

namespace Qel {

// The base of the components that live in a rectangle.
class UiComponent : public Component {
 public:
  RectTransform& Rectangle() const {
    if (!rectangle) rectangle = object->GetOrAdd<RectTransform>();
    return *rectangle;
  }

 protected:
  void Claim() override { Rectangle(); }
  // Its rectangle has another size or pivot.
  virtual void OnResized() {}

 private:
  friend class RectTransform;

  mutable Ref<RectTransform> rectangle;
};

}  // namespace Qel
