#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// The interface through which the effect cache reuses an instance.
class IRecyclable {
 public:
  virtual void SetCached(bool cached) = 0;
  virtual bool IsActive() const = 0;
  virtual void Resume() = 0;

 protected:
  ~IRecyclable() = default;
};

// The default IRecyclable: it is free for reuse while its object is inactive.
class Recyclable : public Component, public IRecyclable {
 public:
  void SetCached(bool cached) override { isCached = cached; }
  bool IsCached() const { return isCached; }
  bool IsActive() const override { return IsActiveAndEnabled(); }
  void Resume() override { object->SetActive(true); }
  virtual void Suspend() { object->SetActive(false); }

 private:
  bool isCached = false;
};

}  // namespace Qel
