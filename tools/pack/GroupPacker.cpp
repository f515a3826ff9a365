/*
 * Turns the sources of one group into files for the asset server. Gather bakes or copies each
 * source, AddDirectoryGroups adds the group files, and every folder then becomes one bundle with
 * an entry in the catalogue. Sources that fail are noted in `problems` and the work goes on, so
 * that one run reports them together.
 */
#include "tools/pack/GroupPacker.h"

#include <algorithm>
#include <cctype>

#include "engine/assets/AssetGroup.h"
#include "engine/base/Log.h"
#include "engine/bundle/Bundle.h"
#include "engine/crypto/Digest.h"

namespace Qel::Packing {
namespace {

constexpr size_t VersionDigits = 32;

bool IsBelowAny(const std::string& folder, const std::vector<std::string>& tops) {
  // Compares plain prefixes: "ui/" covers "ui/icons/", while "ui" would cover "uikit/" too.
  return std::ranges::any_of(tops, [&](const std::string& top) { return folder.starts_with(top); });
}

// A readable name that is valid in any URL and file system. Its number tells similar folders apart.
std::string BundleName(const std::string& folder) {
  std::string name;
  // Unsigned, because isalnum and tolower are undefined for negative values.
  for (const unsigned char letter : folder)
    name += std::isalnum(letter) ? static_cast<char>(std::tolower(letter)) : '_';
  // "UI/Icons/" and "ui/icons/" both give "ui_icons_"; the checksum of the unchanged folder name
  // keeps them apart.
  return fmt::format("{}{:08x}.bundle", name, Crc32(AsBytes(folder)));
}

// In a folder with templates, only the templates are listed; the other files are their parts.
Bytes DirectoryGroup(std::vector<std::string> paths) {
  const auto isTemplate = [](const std::string& path) { return path.ends_with(".prefab"); };
  // With "a.prefab" and "a.png" only "a.prefab" stays; without a template all paths do.
  if (std::ranges::any_of(paths, isTemplate)) std::erase_if(paths, std::not_fn(isTemplate));
  Json::Array members;
  for (const std::string& path : paths) members.emplace_back("@" + path);
  Json group;
  group.Set("class", "AssetGroup");
  group.Set("Assets", std::move(members));
  return ToBytes(group.ToText());
}

}  // namespace

void GroupRules::Fields(FieldVisitor& f) {
  f("assetKey", assetKey);
  f("encrypted", encrypted);
  f("onDemand", onDemand);
  f("directories", directories);
}

// `this->name` is needed below, as the parameter `name` has been moved from by then. `name` must
// also stay declared before `sources`.
GroupPacker::GroupPacker(const PackOptions& options, std::string name, GroupRules rules, const SourceTree& builtin)
    : options(options),
      name(std::move(name)),
      rules(std::move(rules)),
      builtin(builtin),
      sources(options.content / "served" / this->name) {}

std::vector<OutputFile> GroupPacker::Pack(PackReport& report) {
  AssetFiles assets = Gather(report);
  AddDirectoryGroups(assets);
  // Comes after the group files are added, so that they are included, and before the loop below
  // moves the bytes out of `assets`.
  const References references(assets, builtin, problems);
  for (const std::string& problem : problems) report.problems.push_back(name + "/" + problem);

  std::map<std::string, AssetFiles> folders;
  for (auto& [path, bytes] : assets) {
    folders[FolderOf(path)][std::string(BUNDLE_ASSET_UPPER_PATH) + path] = std::move(bytes);
  }

  const std::string place = fmt::format("{}/{}/", options.platform, name);
  std::vector<OutputFile> files;
  AssetCatalog catalog{.assetEncryptionKey = rules.assetKey};
  for (const auto& [folder, members] : folders) {
    // The reference holds only until the next emplace_back, so an entry must be finished within
    // its round.
    AssetCatalogEntry& entry = catalog.entries.emplace_back();
    Bytes bundle = MakeBundle(folder, members, entry);
    // The name depends on the folder alone, so a bundle can be named here before it is made.
    for (const std::string& other : references.FoldersNeededBy(folder)) entry.dependencies.push_back(BundleName(other));
    files.push_back({place + entry.name, std::move(bundle)});
  }
  catalog.Check();

  const Bytes catalogFile = catalog.ToFile(AsBytes(options.catalogKey));
  files.push_back({place + std::string(CatalogFileName), catalogFile});
  // Taken from the finished catalogue file, byte for byte as it is served.
  files.push_back({place + std::string(CatalogHashFileName), ToBytes(Sha256Hex(catalogFile))});
  return files;
}

AssetFiles GroupPacker::Gather(PackReport& report) {
  // The cache lies beside the output, not in it: for the output "out" and the group "ui" it is
  // "out.bakes/ui".
  const BakeCache cache(sources, builtin, (std::filesystem::path(options.output) += ".bakes") / name);
  AssetFiles assets;
  for (const std::string& path : sources.Paths()) {
    const Baker* baker = Baker::For(path);
    const std::string assetPath = baker ? baker->AssetPath(path) : path;
    try {
      BakeCache::Result result = baker ? cache.Bake(*baker, path) : BakeCache::Result{sources.Read(path)};
      if (result.isFresh) report.baked.push_back(name + "/" + path);
      // emplace keeps the first file for an asset path and reports the second.
      if (!assets.emplace(assetPath, std::move(result.bytes)).second)
        problems.push_back(assetPath + ": two files make it");
    } catch (const std::exception& error) {
      problems.push_back(path + ": " + error.what());
    }
  }
  return assets;
}

// A hand-written group file is kept.
void GroupPacker::AddDirectoryGroups(AssetFiles& assets) const {
  std::map<std::string, std::vector<std::string>> folders;
  for (const auto& [path, bytes] : assets) {
    if (IsBelowAny(path, rules.directories)) folders[FolderOf(path)].push_back(path);
  }
  for (const auto& [folder, paths] : folders)
    assets.emplace(folder + std::string(AssetGroupFileName), DirectoryGroup(paths));
}

Bytes GroupPacker::MakeBundle(const std::string& folder, const AssetFiles& members, AssetCatalogEntry& entry) const {
  entry.name = BundleName(folder);
  for (const auto& [fullName, bytes] : members) entry.assets.push_back(fullName);
  entry.predownload = !IsBelowAny(folder, rules.onDemand);
  entry.encrypted = IsBelowAny(folder, rules.encrypted);

  Bytes file = Bundle::Write(members);
  // `originalCrc` belongs to the bundle before wrapping; `crc`, `hash` and `size` describe the
  // bytes that are served, so they must be taken after it.
  if (entry.encrypted) {
    entry.originalCrc = Crc32(file);
    file = Bundle::Wrap(file, AsBytes(rules.assetKey));
  }
  entry.crc = Crc32(file);
  entry.hash = Sha256Hex(file).substr(0, VersionDigits);
  entry.size = std::ssize(file);
  return file;
}

}  // namespace Qel::Packing
