/*
 * Replaces "$name" texts in a JSON asset by values from the file that it names. The values are
 * resolved first, in the order of that file, and then put into the asset's own tree by the same
 * recursive copy.
 */
#include "engine/assets/NamedValues.h"

#include "engine/assets/AssetReader.h"
#include "engine/base/Log.h"

namespace Qel {
namespace {

bool IsName(const Json& json) {
  if (!json.IsText()) return false;
  const std::string& text = json.AsText();
  // For a lone "$", text[1] is the terminating zero, so the test fails without reading past the
  // end.
  return text.starts_with('$') && text[1] >= 'a' && text[1] <= 'z';  // "$100" is a price
}

Json ValueOf(std::string_view text, const Json& values, const std::string& origin) {
  // Without a colon, substr takes the whole text. "$red:80" looks up "red", and if that is
  // "#ff0000", the result is "#ff000080".
  const size_t colon = text.find(':');
  const Json* value = values.Find(text.substr(0, colon).substr(1));
  if (!value) {
    Log::Error("{}: there is no value named '{}'", origin, text);
    return text;
  }
  return colon == text.npos ? *value : Json(value->AsText() + std::string(text.substr(colon + 1)));
}

Json Replaced(const Json& json, const Json& values, const std::string& origin) {
  if (IsName(json)) return ValueOf(json.AsText(), values, origin);
  if (json.IsArray()) {
    Json::Array elements;
    for (const Json& element : json.AsArray()) elements.push_back(Replaced(element, values, origin));
    return elements;
  }
  if (!json.IsObject()) return json;
  Json::Members members;
  for (const auto& [name, value] : json.AsObject()) members.push_back({name, Replaced(value, values, origin)});
  return members;
}

}  // namespace

Json WithNamedValues(const Json& json, const std::string& origin, const FieldReader::AssetFinder& findAsset) {
  const AssetRef<TextAsset> file = FieldReader(origin, findAsset).AssetNamed(json.At(NamesKey)).As<TextAsset>();
  if (!file) throw JsonError("its file of names can't be read");
  const Json written = Json::Parse(file->Text());
  Json values;
  // Replaced sees only the values set so far, so a value that uses a later name, or its own, is
  // logged and stays as written.
  for (const auto& [name, value] : written.AsObject()) values.Set(name, Replaced(value, values, file->Path()));

  Json::Members members = Replaced(json, values, origin).AsObject();
  std::erase_if(members, [](const Json::Member& member) { return member.name == NamesKey; });
  return members;
}

}  // namespace Qel
