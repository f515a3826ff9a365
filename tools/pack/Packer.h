#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "tools/LocalContentKey.h"

namespace Qel {

struct PackOptions {
  std::filesystem::path content;  // holds served/ and builtin/
  std::filesystem::path output;   // what the asset server offers; bakes are kept beside it, in "<output>.bakes"
  std::string platform = "linux";
  std::string catalogKey = LocalContentKey;
};

struct PackReport {
  // Paths below the output folder.
  std::vector<std::string> written;
  std::vector<std::string> removed;
  std::vector<std::string> baked;
  // Mistakes in the content, each with its file. They cost the client a field or an asset, and don't stop the packing.
  std::vector<std::string> problems;
};

// Brings the output folder up to date with content/served: only files whose bytes change are written, and the same
// input gives the same bytes. Throws for what leaves no usable tree.
PackReport Pack(const PackOptions& options);

// The same for an output folder that several processes share. Returns at once if neither the content nor the packer has
// changed since the last time.
PackReport PackIfChanged(const PackOptions& options);

}  // namespace Qel
