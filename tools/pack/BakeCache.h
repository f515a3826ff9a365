#pragma once

#include <filesystem>
#include <string>

#include "engine/assets/Baker.h"
#include "tools/pack/SourceTree.h"

namespace Qel::Packing {

// Changes whenever a library of the engine or the packer is relinked, so bakers need no version numbers.
const std::string& ProgramStamp();

// Runs the bakers of one group, and keeps each result with the digests of all that went into it.
class BakeCache {
 public:
  struct Result {
    Bytes bytes;
    bool isFresh = false;  // the baker ran
  };

  BakeCache(const SourceTree& group, const SourceTree& builtin, std::filesystem::path cacheFolder)
      : group(group), builtin(builtin), cacheFolder(std::move(cacheFolder)) {}

  // Throws what the baker throws.
  Result Bake(const Baker& baker, const std::string& path) const;

 private:
  class Batch;

  Bytes Read(const std::string& path) const;
  std::vector<std::string> List(const std::string& folder) const;
  bool IsBaked(const std::string& assetPath) const;
  std::string DigestOf(const std::string& input) const;
  std::optional<Bytes> FindCached(const std::string& path) const;

  const SourceTree& group;
  const SourceTree& builtin;
  const std::filesystem::path cacheFolder;
};

}  // namespace Qel::Packing
