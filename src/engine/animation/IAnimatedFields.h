#pragma once

namespace Qel {

// Clips write a component's stored fields directly. A component that derives something from them, such as a mesh or a
// layout, implements this to hear of it.
class IAnimatedFields {
 public:
  // Called when a clip has changed a field. It must not change the scene.
  virtual void OnFieldAnimated() = 0;

 protected:
  ~IAnimatedFields() = default;
};

}  // namespace Qel
