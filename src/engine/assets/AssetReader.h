#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/base/Bytes.h"
#include "engine/fields/FieldIo.h"

namespace Qel {

// An asset is missing, or its data is invalid. The message begins with its path.
struct AssetError : std::runtime_error {
  using runtime_error::runtime_error;
};

// An asset as a store carries it: a name and bytes.
struct AssetData {
  static AssetData Owning(std::string path, Bytes bytes);

  std::string path;
  ByteView bytes;
  std::shared_ptr<const void> keeper;  // the bytes stay for as long as this does
};

// An asset that has been decoded, but is not an Object yet.
struct AssetDraft {
  using Finish = std::function<AssetRef<Asset>(const FieldReader::AssetFinder& needed)>;

  // The paths of the assets that it refers to. They are loaded first. A missing or broken one is logged, and `needed`
  // returns an empty reference for it.
  std::vector<std::string> needs;
  // Makes the asset, on the main thread.
  Finish finish;
};

// Turns the files with one extension into assets. A module adds its own with one line in its own file:
//   const AssetReader reader(".mesh", &DecodeMesh);
class AssetReader {
 public:
  // Runs on the thread pool, so it must not touch any Object. It throws if the bytes are invalid.
  using Decode = std::function<AssetDraft(const AssetData&)>;
  // Creates the substitute for a broken asset. Without this function, the load fails.
  using Placeholder = std::function<AssetRef<Asset>()>;

  AssetReader(std::string_view extension, Decode decode, Placeholder placeholder = {});
  ~AssetReader();
  AssetReader(const AssetReader&) = delete;
  AssetReader& operator=(const AssetReader&) = delete;

  // Returns null if no reader is registered for the file's extension.
  static const AssetReader* For(std::string_view path);

  const std::string extension;
  const Decode decode;
  const Placeholder placeholder;
};

using MakeFromJson = AssetRef<Asset> (*)(const Json&, const std::string& path, const FieldReader::AssetFinder&);
// The draft of a JSON file that needs the assets which it names as "@path".
AssetDraft DraftFromJson(const AssetData& data, MakeFromJson make);

// A .txt, .json or .bytes file as it is.
class TextAsset : public Asset {
 public:
  explicit TextAsset(AssetData data) : data(std::move(data)) {}

  ByteView Content() const { return data.bytes; }
  std::string_view Text() const { return AsText(data.bytes); }

 private:
  const AssetData data;
};

// What a path that ends in '/' loads: the assets directly in that folder, by name.
class AssetFolder : public Asset {
 public:
  std::vector<AssetRef<Asset>> assets;
};

}  // namespace Qel
