#pragma once

#include <string_view>
#include <vector>

#include "engine/object/Asset.h"

namespace Qel {

class FieldVisitor;

inline constexpr std::string_view AssetGroupFileName = "_group.asset";

// The members of a served directory, loaded as one. The packer writes it, unless the directory has its own.
class AssetGroup : public Asset {
 public:
  void Fields(FieldVisitor& f);

  std::vector<AssetRef<Asset>> assets;  // one that could not be loaded is empty
};

}  // namespace Qel
