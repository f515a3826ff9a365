#pragma once

#include <vector>

#include "engine/object/Asset.h"
#include "engine/scene/Component.h"

namespace Qel {

// Keeps assets that several blocks of a stage share. Assets are reference counted, so an asset is freed when the last
// of these components is destroyed, whether it was loaded or made in code.
class AutomaticAssetManagement : public Component {
 public:
  struct AssetInstance {
    void Fields(FieldVisitor& f);

    AssetRef<Asset> asset;
    bool destroyable = false;  // it was made in code, and can't be loaded again
  };

  void Fields(FieldVisitor& f) override;

  std::vector<AssetInstance> assetInstances;

 private:
  void OnDestroy() override { assetInstances.clear(); }
};

}  // namespace Qel
