#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// What the cache of effects needs of an instance that it means to use again.
class IRecyclable {
 public:
  virtual void SetCached(bool cached) = 0;
  virtual bool IsActive() const = 0;
  virtual void Resume() = 0;

 protected:
  ~IRecyclable() = default;
};

// The plain IRecyclable: it rests while its object is switched off.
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
