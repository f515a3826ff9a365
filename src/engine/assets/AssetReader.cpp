/*
 * Keeps a registry of readers, which enter themselves on construction, leave on destruction and
 * are found by the end of a path. Decoding gives a draft, whose finish function makes the asset
 * later, once the assets it needs have been loaded.
 */
#include "engine/assets/AssetReader.h"

#include <algorithm>

#include "engine/assets/NamedValues.h"

namespace Qel {
namespace {

// Readers are static objects in several source files, so the list is created on first use,
// whatever the order of their construction.
std::vector<const AssetReader*>& Readers() {
  static std::vector<const AssetReader*> readers;
  return readers;
}

AssetDraft DecodeText(const AssetData& data) {
  return {.finish = [data](const auto&) { return MakeAsset<TextAsset>(data); }};
}

const AssetReader textReader(".txt", &DecodeText);
const AssetReader jsonReader(".json", &DecodeText);
const AssetReader bytesReader(".bytes", &DecodeText);

}  // namespace

AssetData AssetData::Owning(std::string path, Bytes bytes) {
  // The view points into this shared copy, so it is valid only while a keeper exists.
  const auto kept = std::make_shared<const Bytes>(std::move(bytes));
  return {std::move(path), *kept, kept};
}

AssetReader::AssetReader(std::string_view extension, Decode decode, Placeholder placeholder)
    : extension(extension), decode(std::move(decode)), placeholder(std::move(placeholder)) {
  // This also refuses an extension that ends in a registered one, such as ".a.json" after ".json".
  if (For(extension)) throw std::logic_error("two readers for " + this->extension);
  Readers().push_back(this);
}

AssetReader::~AssetReader() { std::erase(Readers(), this); }

const AssetReader* AssetReader::For(std::string_view path) {
  const auto found =
      std::ranges::find_if(Readers(), [path](auto* reader) { return path.ends_with(reader->extension); });
  return found == Readers().end() ? nullptr : *found;
}

AssetDraft DraftFromJson(const AssetData& data, MakeFromJson make) {
  Json json = Json::Parse(AsText(data.bytes));
  std::vector<std::string> needs = AssetPathsIn(json);
  return {std::move(needs), [json = std::move(json), path = data.path, make](const auto& needed) {
            return json.Find(NamesKey) ? make(WithNamedValues(json, path, needed), path, needed)
                                       : make(json, path, needed);
          }};
}

}  // namespace Qel
