#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Json.h"
#include "engine/object/Asset.h"

namespace Qel {

class FieldVisitor;
class FieldReader;
class FieldWriter;
class Relinker;

struct FieldType;

// The address and type of a field.
struct FieldPlace {
  void* field = nullptr;  // null: there is no such field
  const FieldType* type = nullptr;
};

// The type-erased operations on a field. FieldTypeOf<T> in Fields.h creates them.
struct FieldType {
  void (*read)(void* field, const Json&, FieldReader&);
  Json (*write)(const void* field, const FieldWriter&);
  void (*copy)(void* to, const void* from, const Relinker&);
  void (*relink)(void* field, const Relinker&);
  // A record's field by its name, or a list's element by its number.
  FieldPlace (*member)(void* field, std::string_view name);
};

// Something with a `Fields` function, whatever its type.
class AnyRecord {
 public:
  template <class Record>
  explicit AnyRecord(Record& record)
      : record(&record),
        visit([](void* self, FieldVisitor& visitor) { static_cast<Record*>(self)->Fields(visitor); }) {}

  void Fields(FieldVisitor& visitor) const { visit(record, visitor); }
  FieldPlace Member(std::string_view name) const;

 private:
  void* record;
  void (*visit)(void*, FieldVisitor&);
};

// Reads fields from JSON. An invalid value is logged with its location, and its field is left unchanged. Fields that
// the JSON doesn't mention are left unchanged too.
class FieldReader {
 public:
  using AssetFinder = std::function<AssetRef<Asset>(std::string_view path)>;
  // Is called with each object that a path may refer to, until it accepts one by returning true.
  using Binder = std::function<bool(Object&)>;

  // For a saved record, which another version may have written: unknown members are ignored.
  explicit FieldReader(std::string origin);
  // For content files: an unknown member is an error, and "@path" refers to an asset.
  FieldReader(std::string origin, AssetFinder findAsset);
  virtual ~FieldReader() = default;

  // `handled` names members that the caller reads itself.
  void ReadRecord(AnyRecord record, const Json& json, std::initializer_list<std::string_view> handled = {});
  void ReadField(std::string_view name, void* field, const FieldType& type, const Json& json);
  // Runs `read` one level deeper, unless `name` is empty, and logs what it throws as an error at that location.
  void Within(std::string_view name, const std::function<void()>& read);

  // Empty if the asset could not be loaded, which is in the log already.
  AssetRef<Asset> AssetNamed(const Json& reference) const;
  // Only a template's reader knows what to do with a path.
  virtual void Link(const std::string& path, Binder bind);

  void ReportError(std::string_view what);
  bool HasErrors() const { return hasErrors; }

 protected:
  std::string place;  // "file: object.field"

 private:
  const size_t originLength = place.size();
  const AssetFinder findAsset;
  bool hasErrors = false;
};

// Writes fields as JSON, in the order of their declaration.
class FieldWriter {
 public:
  virtual ~FieldWriter() = default;

  Json WriteRecord(AnyRecord record) const;

  // Saved records store numbers, templates names.
  virtual bool WritesEnumsByName() const { return false; }
  virtual Json PathTo(const Object&) const { return {}; }
};

// Redirects the references in a copied tree from the originals to their copies.
class Relinker {
 public:
  // Null for an object outside the tree: a reference to that stays as it is.
  virtual Object* CopyOf(const Object& original) const = 0;
  void RelinkRecord(AnyRecord record) const;

 protected:
  ~Relinker() = default;
};

// The paths of all "@path" texts in `json`, each once: the assets that it needs.
std::vector<std::string> AssetPathsIn(const Json& json);

}  // namespace Qel
