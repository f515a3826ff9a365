#pragma once

#include "engine/ui/layout/UiComponent.h"

namespace Qel {

// Fades its object and all below it, makes their controls unusable, or lets pointers through them.
class CanvasGroup final : public UiComponent, public IAnimatedFields {
 public:
  // Whether no group on the object or above it forbids it.
  static bool AllowsInteraction(const SceneObject& object);

  void Fields(FieldVisitor& f) override;

  float Alpha() const { return alpha; }
  bool IsInteractable() const { return interactable; }
  bool BlocksRaycasts() const { return blocksRaycasts; }
  void SetAlpha(float newAlpha);
  void SetInteractable(bool on);
  void SetBlocksRaycasts(bool on);

 private:
  void OnEnable() override { Announce(); }
  void OnDisable() override { Announce(); }
  void OnFieldAnimated() override { Announce(); }
  void Announce() const;

  float alpha = 1;
  bool interactable = true;
  bool blocksRaycasts = true;
};

}  // namespace Qel
