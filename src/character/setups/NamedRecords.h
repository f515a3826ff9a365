#pragma once

#include <unordered_map>

#include "engine/fields/Fields.h"
#include "engine/scene/SceneObject.h"

// Helpers for the spring bone, cloth and constraint set-ups. Each is read from part models into records that name their
// nodes, merged in the order of the parts, and applied to the combined skeleton by those names.
namespace Qel {

// A list of records with unique names, in the order in which they were added.
template <class Record>
class NamedRecords {
 public:
  auto begin() const { return records.begin(); }
  auto end() const { return records.end(); }
  size_t size() const { return records.size(); }

  // Returns null if there is none.
  const Record* Find(std::string_view name) const {
    const auto found = std::ranges::find(records, name, [](const Record& each) -> auto& { return each.name; });
    return found == records.end() ? nullptr : &*found;
  }
  // Adds the record and returns null. If the name is taken, it adds nothing and returns the existing record.
  Record* AddUnlessPresent(const Record& record) {
    if (const Record* present = Find(record.name)) return const_cast<Record*>(present);
    records.push_back(record);
    return nullptr;
  }
  // Calls `onClash(kept, other)` for each name that both have.
  template <class OnClash>
  void MergeFrom(const NamedRecords& source, OnClash onClash) {
    for (const Record& record : source) {
      if (Record* kept = AddUnlessPresent(record)) onClash(*kept, record);
    }
  }
  void MergeFrom(const NamedRecords& source) {
    MergeFrom(source, [](Record&, const Record&) {});
  }

 private:
  friend struct FieldKind<NamedRecords>;

  std::vector<Record> records;
};

// Stored as a list.
template <class Record>
struct FieldKind<NamedRecords<Record>> {
  static void Read(NamedRecords<Record>& field, const Json& json, FieldReader& reader) {
    std::vector<Record> list;
    FieldKind<std::vector<Record>>::Read(list, json, reader);
    field = {};
    for (const Record& record : list) {
      if (field.AddUnlessPresent(record)) throw JsonError("two records are named " + record.name);
    }
  }
  static Json Write(const NamedRecords<Record>& field, const FieldWriter& writer) {
    return FieldKind<std::vector<Record>>::Write(field.records, writer);
  }
};

// The record of a component that has nothing but its settings.
template <class Settings>
struct NamedSettings {
  void Fields(FieldVisitor& f) {
    f("name", name);
    settings.Fields(f);
  }

  std::string name;
  Settings settings;
};

// The nodes of a skeleton by name, including inactive ones. If two share a name, the first is used.
// It holds plain pointers, so do not keep it across frames.
class NodesByName {
 public:
  explicit NodesByName(SceneObject& root);

  SceneObject& Root() const { return root; }
  // Returns null if there is none.
  Ref<SceneObject> Find(std::string_view name) const;
  // Throws std::out_of_range if there is none.
  SceneObject& At(std::string_view name) const;
  void Add(SceneObject& node) { nodes.try_emplace(node.name, &node); }

  // Returns null if the node or its component is missing.
  template <class T>
  Ref<T> ComponentOf(std::string_view name) const {
    const Ref<SceneObject> node = Find(name);
    return node ? node->Get<T>() : nullptr;
  }
  // Appends the components of the named nodes. Missing ones are skipped.
  template <class T, class Base>
  void AppendComponents(std::span<const std::string> names, std::vector<Ref<Base>>& components) const {
    for (const std::string& name : names) {
      if (const Ref<T> component = ComponentOf<T>(name)) components.push_back(component);
    }
  }
  // Destroys at once every T whose node has no record.
  template <class T, class Record>
  void RemoveNotExisting(const NamedRecords<Record>& records, Inactive inactive = Inactive::Include) const {
    for (const Ref<T>& component : root.GetAllInChildren<T>(inactive)) {
      if (!records.Find(component->object->name)) DestroyNow(Ref<Component>(component));
    }
  }
  template <class T>
  void RemoveAll() const {
    for (const Ref<T>& component : root.GetAllInChildren<T>(Inactive::Include)) DestroyNow(Ref<Component>(component));
  }

 private:
  SceneObject& root;
  std::unordered_map<std::string_view, SceneObject*> nodes;
};

// Returns an empty name for a null reference.
inline std::string NodeName(const Ref<SceneObject>& node) { return node ? node->name : ""; }
template <std::derived_from<Component> T>
std::string NodeName(const Ref<T>& component) {
  return component ? component->object->name : "";
}

// Empty references are skipped.
template <class T>
std::vector<std::string> NodeNames(const std::vector<Ref<T>>& references) {
  std::vector<std::string> names;
  for (const Ref<T>& reference : references) {
    if (reference) names.push_back(NodeName(reference));
  }
  return names;
}

// Returns the merged set-up of all models. If several have a record of one name, the first is kept.
template <class Setup>
Setup CreateSerializationData(std::span<const Ref<SceneObject>> models) {
  Setup merged;
  for (const Ref<SceneObject>& model : models) merged.MergeFrom(Setup::CreateFrom(*model));
  return merged;
}

}  // namespace Qel
