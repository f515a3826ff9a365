#pragma once

#include <optional>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace Qel {

// Keeps its object, without the children, on another layer while any owner asks for that.
class LayerControl final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // With `exclusion`, an owner is listed once however often it asks.
  void Register(const Object* owner, bool exclusion);
  // Takes back one request of this owner.
  void Unregister(const Object* owner);
  void UnregisterAll(const Object* owner);

 private:
  void ApplyLayer();

  int targetLayer = 0;
  std::optional<int> defaultLayer;
  std::vector<const Object*> owners;  // only compared
};

}  // namespace Qel
