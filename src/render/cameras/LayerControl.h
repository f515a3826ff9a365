#pragma once

#include <optional>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace Qel {

// Moves its object (but not the children) to another layer for as long as any owner is registered.
class LayerControl final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // With `exclusion`, an owner is listed once however often it registers.
  void Register(const Object* owner, bool exclusion);
  // Removes one registration of this owner.
  void Unregister(const Object* owner);
  void UnregisterAll(const Object* owner);

 private:
  void ApplyLayer();

  int targetLayer = 0;
  std::optional<int> defaultLayer;
  std::vector<const Object*> owners;  // never dereferenced
};

}  // namespace Qel
