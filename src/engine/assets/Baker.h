#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/assets/AssetReader.h"

namespace Qel {

// A baker's access to the content tree. The packer records every file read through it, and bakes again when one of
// them, or the program, has changed. Paths are written as in a reference, without the '@'.
class BakeSource {
 public:
  // The file that is being baked.
  virtual const AssetData& File() const = 0;
  // Another file of its group or of the built-in content, as it is written. Throws AssetError.
  virtual AssetData ReadOther(const std::string& path) = 0;
  // Loads an asset with its dependencies. A dependency that is itself baked is left empty, so a scene may refer to the
  // path mesh that is baked from it. Throws AssetError.
  virtual AssetRef<Asset> LoadOther(const std::string& path) = 0;

 protected:
  ~BakeSource() = default;
};

// Work that the packer does once, so that no client has to: it turns each file of content/served that ends in `from`
// into the asset that ends in `to`, which may be the same. A folder of the engine or the packer adds its own with one
// line in its own file:
//   const Baker baker(".pathsource", ".paths", &BakePaths);
class Baker {
 public:
  // Runs on the main thread, in an engine that runs no frames. The same input must give the same bytes.
  using Bake = std::function<Bytes(BakeSource&)>;

  Baker(std::string_view from, std::string_view to, Bake bake);
  ~Baker();
  Baker(const Baker&) = delete;
  Baker& operator=(const Baker&) = delete;

  // Null if such a file is packed as it is.
  static const Baker* For(std::string_view sourcePath);
  std::string AssetPath(std::string_view sourcePath) const;

  const std::string from;
  const std::string to;
  const Bake bake;
};

}  // namespace Qel
