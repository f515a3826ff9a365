/*
 * Registers the component and shows its list of assets, each with its flag, to a field visitor.
 */
#include "render/scene/AutomaticAssetManagement.h"

#include "engine/fields/Fields.h"

namespace Qel {

const Registered<AutomaticAssetManagement> registered;

void AutomaticAssetManagement::AssetInstance::Fields(FieldVisitor& f) {
  f("asset", asset);
  f("destroyable", destroyable);
}

void AutomaticAssetManagement::Fields(FieldVisitor& f) { f("assetInstances", assetInstances); }

}  // namespace Qel
