#pragma once

#include <filesystem>
#include <map>
#include <optional>

#include "engine/assets/AssetStore.h"
#include "engine/object/Service.h"

namespace Qel {

// The assets that come with the program, in the folder "builtin" beside it: what must work without any server.
class BuiltinAssets : public Service<BuiltinAssets, AssetStore> {
 public:
  BuiltinAssets();

  // Adds the files of another folder, which override files with the same path. For examples and tests.
  void Mount(const std::filesystem::path& folder);

  // The path of the asset that `name` means, whatever the case of its letters, and with or without its extension.
  std::optional<std::string> Resolve(std::string_view name) const;
  // The path of the first asset with this file name, in whatever folder.
  std::optional<std::string> FindFile(std::string_view fileName) const;

  // Like Load, but the frame waits for the disk: for the first scene, and the engine's own shaders and fonts.
  template <class T = Asset>
  AssetRef<T> LoadNow(const std::string& path) {
    return Expect<T>(ReadNow(path, [this](const std::string& wanted) { return Read(FileAt(wanted)); }));
  }

 private:
  struct File {
    std::string path;
    std::filesystem::path location;
  };

  Task<AssetData> Fetch(std::string path) override;
  std::vector<std::string> List(const std::string& folder) const override;

  const File& FileAt(const std::string& path) const;
  static AssetData Read(const File& file);

  std::map<std::string, File, std::less<>> files;  // by lower-case path
};

}  // namespace Qel
