#pragma once

#include "engine/scene/BoundEvent.h"
#include "engine/scene/Component.h"

namespace Qel {

// Handles the back key while it is the most recent handler passed to UIManager::RegisterBackKeyHandler.
class IBackKeyHandler {
 public:
  virtual void OnPressBackKey() = 0;

 protected:
  ~IBackKeyHandler() = default;
};

// Takes the back key from when it is enabled: for a part of a screen that has no presenter.
class BackKeyHandler final : public Component, public IBackKeyHandler {
 public:
  void Fields(FieldVisitor& f) override;
  void OnPressBackKey() override { PressBackKeyAction(); }

  BoundEvent<> PressBackKeyAction;

 private:
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Qel
