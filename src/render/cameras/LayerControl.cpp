/*
 * Keeps a list of registrations and applies the layer anew after each call: the target layer while
 * the list has entries, otherwise the object's own.
 */
#include "render/cameras/LayerControl.h"

#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<LayerControl> registered;

}  // namespace

void LayerControl::Fields(FieldVisitor& f) { f("targetLayer", targetLayer); }

void LayerControl::Register(const Object* owner, bool exclusion) {
  if (!exclusion || std::ranges::count(owners, owner) == 0) owners.push_back(owner);
  ApplyLayer();
}

void LayerControl::Unregister(const Object* owner) {
  if (const auto found = std::ranges::find(owners, owner); found != owners.end()) owners.erase(found);
  ApplyLayer();
}

void LayerControl::UnregisterAll(const Object* owner) {
  std::erase(owners, owner);
  ApplyLayer();
}

void LayerControl::ApplyLayer() {
  // Read only once, before the first change, because later the object may already be in the target
  // layer.
  if (!defaultLayer) defaultLayer = object->Layer();
  object->SetLayer(owners.empty() ? *defaultLayer : targetLayer);
}

}  // namespace Qel
