#pragma once

#include <string>
#include <vector>

#include "engine/bundle/AssetCatalog.h"
#include "engine/fields/Fields.h"
#include "tools/pack/BakeCache.h"
#include "tools/pack/Packer.h"
#include "tools/pack/References.h"

namespace Qel::Packing {

// What content/served/groups.json says of a group. Each list names folders, with all below them.
struct GroupRules {
  void Fields(FieldVisitor& f);

  std::string assetKey;
  std::vector<std::string> encrypted;
  std::vector<std::string> onDemand;     // not part of the predownload
  std::vector<std::string> directories;  // get a "_group.asset"
};

// A file for the asset server.
struct OutputFile {
  std::string path;
  Bytes bytes;
};

// Makes the files of one group: a bundle for each of its folders, the catalogue, and the catalogue's hash.
class GroupPacker {
 public:
  GroupPacker(const PackOptions& options, std::string name, GroupRules rules, const SourceTree& builtin);

  // In the order in which they must reach a running server: each before the one that names it.
  std::vector<OutputFile> Pack(PackReport& report);

 private:
  AssetFiles Gather(PackReport& report);
  void AddDirectoryGroups(AssetFiles& assets) const;
  Bytes MakeBundle(const std::string& folder, const AssetFiles& members, AssetCatalogEntry& entry) const;

  const PackOptions& options;
  const std::string name;
  const GroupRules rules;
  const SourceTree& builtin;
  const SourceTree sources;
  std::vector<std::string> problems;
};

}  // namespace Qel::Packing
