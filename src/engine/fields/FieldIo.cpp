/*
 * Reads, writes and relinks the fields of records whose type it doesn't know. Each operation runs
 * the record's own Fields with a visitor, and calls the matching function of each field's
 * FieldType. While reading, `place` follows the nesting, and an exception ends at the nearest
 * Within as a log entry, so that one bad value doesn't stop its neighbours.
 */
#include "engine/fields/FieldIo.h"

#include <algorithm>

#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/fields/Fields.h"

namespace Qel {
namespace {

constexpr char AssetMark = '@';

// Adapts a lambda to the visitor interface, so that callers need no visitor class of their own.
template <class Visit>
void ForEachField(AnyRecord record, Visit function) {
  struct Visitor final : FieldVisitor {
    explicit Visitor(Visit& function) : function(function) {}
    void Field(const char* name, void* field, const FieldType& type) override { function(name, field, type); }
    Visit& function;
  } visitor(function);
  record.Fields(visitor);
}

void CollectAssetPaths(const Json& json, std::vector<std::string>& paths) {
  if (json.IsArray()) {
    for (const Json& element : json.AsArray()) CollectAssetPaths(element, paths);
  } else if (json.IsObject()) {
    for (const Json::Member& member : json.AsObject()) CollectAssetPaths(member.value, paths);
  } else if (json.IsText()) {
    const std::string& text = json.AsText();
    // A caption such as "@name" is not a path.
    const bool looksLikeAPath = text.find_first_of("./") != std::string::npos;
    if (text.starts_with(AssetMark) && looksLikeAPath) paths.push_back(text.substr(1));
  }
}

}  // namespace

FieldPlace AnyRecord::Member(std::string_view name) const {
  FieldPlace found;
  ForEachField(*this, [&](const char* fieldName, void* field, const FieldType& type) {
    // The walk doesn't stop at a match, so the last of two equal names would win.
    if (name == fieldName) found = {field, &type};
  });
  return found;
}

FieldReader::FieldReader(std::string origin) : place(std::move(origin)) {}

FieldReader::FieldReader(std::string origin, AssetFinder findAsset)
    : place(std::move(origin)), findAsset(std::move(findAsset)) {}

void FieldReader::ReadRecord(AnyRecord record, const Json& json, std::initializer_list<std::string_view> handled) {
  const Json::Members& members = json.AsObject();
  std::vector<std::string_view> known(handled);
  ForEachField(record, [&](const char* name, void* field, const FieldType& type) {
    // Noted even if the JSON lacks it; together with `handled`, this is the list that unknown
    // members are checked against.
    known.emplace_back(name);
    if (const Json* member = json.Find(name)) ReadField(name, field, type, *member);
  });
  if (!findAsset) return;
  for (const Json::Member& member : members) {
    if (std::ranges::find(known, member.name) == known.end())
      ReportError(fmt::format("unknown field '{}'", member.name));
  }
}

void FieldReader::ReadField(std::string_view name, void* field, const FieldType& type, const Json& json) {
  Within(name, [&] { type.read(field, json, *this); });
}

void FieldReader::Within(std::string_view name, const std::function<void()>& read) {
  // Runs when the function is left, after the catch block, so an error is still reported with the
  // full location.
  const Finally leave([this, length = place.size()] { place.resize(length); });
  // Under "a.json", the fields lamp and range give "a.json: lamp" and then "a.json: lamp.range".
  if (!name.empty()) place.append(place.size() == originLength ? ": " : ".").append(name);
  try {
    read();
  } catch (const std::exception& error) {
    ReportError(error.what());
  }
}

AssetRef<Asset> FieldReader::AssetNamed(const Json& reference) const {
  const std::string_view text = reference.AsText();
  if (!findAsset) throw JsonError("only content can name an asset");
  // Applies the same test as the search for needed assets, so a reference that loads here is also
  // one that AssetPathsIn finds.
  if (AssetPathsIn(reference).empty()) throw JsonError(R"(an asset is written as "@folder/name.extension")");
  return findAsset(text.substr(1));
}

void FieldReader::Link(const std::string&, Binder) { throw JsonError("only a template can refer to an object"); }

void FieldReader::ReportError(std::string_view what) {
  // Set for warnings too: HasErrors doesn't depend on the log level.
  hasErrors = true;
  Log::Write(findAsset ? Log::Level::Error : Log::Level::Warning, fmt::format("{}: {}", place, what));
}

Json FieldWriter::WriteRecord(AnyRecord record) const {
  Json::Members members;
  ForEachField(record, [&](const char* name, void* field, const FieldType& type) {
    members.push_back({name, type.write(field, *this)});
  });
  return members;
}

void Relinker::RelinkRecord(AnyRecord record) const {
  ForEachField(record, [this](const char*, void* field, const FieldType& type) { type.relink(field, *this); });
}

std::vector<std::string> AssetPathsIn(const Json& json) {
  std::vector<std::string> paths;
  CollectAssetPaths(json, paths);
  // Sorting brings equal paths together, and unique removes only neighbours.
  std::ranges::sort(paths);
  paths.erase(std::ranges::unique(paths).begin(), paths.end());
  return paths;
}

}  // namespace Qel
