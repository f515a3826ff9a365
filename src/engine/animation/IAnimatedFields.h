#pragma once

namespace Qel {

// Clips write a component's stored fields directly. A component that derives something from them, such as a mesh or a
// layout, implements this to hear of it.
class IAnimatedFields {
 public:
  // A clip has just changed a field. Only take note: the scene must not change in here.
  virtual void OnFieldAnimated() = 0;

 protected:
  ~IAnimatedFields() = default;
};

}  // namespace Qel
