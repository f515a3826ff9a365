/*
 * Turns the one listing of a type's fields into reading, writing, copying and relinking. A
 * FieldVisitor is handed a field as name, address and FieldType, whose functions take void* and
 * forward to FieldKind<T>, chosen at compile time. Lists, maps and optionals pass the work on to
 * the kind of their element, and records hand it to the reader, writer or relinker they were
 * given, so kinds can nest. ToJson and FromJson start this for a whole record. After a copy,
 * Relink turns references to the originals into references to their copies.
 */
#pragma once

#include <array>
#include <charconv>
#include <concepts>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/base/EnumName.h"
#include "engine/base/Math.h"
#include "engine/base/TypeName.h"
#include "engine/fields/FieldIo.h"

// Components, settings and saved records name their stored fields once, without branches:
//
//   void Fields(FieldVisitor& f) { f("caption", caption); f("fadeSeconds", fadeSeconds); }
//
// Reading, writing and copying follow from that. docs/engine.md shows how each kind of field is written.
namespace Qel {

// How a T is read and written: `Read(T&, const Json&, FieldReader&)`, `Write(const T&, const FieldWriter&)` and,
// where it may hold a Ref, `Relink(T&, const Relinker&)`; where it has parts that a clip may animate,
// `Member(T&, name)`. Specialise it for a new kind of field.
template <class T>
struct FieldKind;

template <class T>
void RelinkField(T& field, const Relinker& relinker) {
  // Relink is optional in a FieldKind. A kind that lacks it, such as a number or a text, stays as
  // it was assigned.
  if constexpr (requires { &FieldKind<T>::Relink; }) FieldKind<T>::Relink(field, relinker);
}

// One constant per T with static storage, so a FieldPlace may keep its address. The void* must
// point at a constructed T; nothing checks this at run time, so an address must travel with the
// FieldType that belongs to it.
template <class T>
inline constexpr FieldType FieldTypeOf{
    [](void* field, const Json& json, FieldReader& reader) {
      FieldKind<T>::Read(*static_cast<T*>(field), json, reader);
    },
    [](const void* field, const FieldWriter& writer) -> Json {
      return FieldKind<T>::Write(*static_cast<const T*>(field), writer);
    },
    [](void* to, const void* from, const Relinker& relinker) {
      // The assignment comes first and its result is relinked. In between, a Ref in the copy still
      // points at the object that the source refers to.
      RelinkField(*static_cast<T*>(to) = *static_cast<const T*>(from), relinker);
    },
    [](void* field, const Relinker& relinker) { RelinkField(*static_cast<T*>(field), relinker); },
    []([[maybe_unused]] void* field, [[maybe_unused]] std::string_view name) -> FieldPlace {
      // An empty FieldPlace says that there is no part of that name. A kind without Member, such
      // as a map or a float, gives it for every name.
      if constexpr (requires { &FieldKind<T>::Member; }) return FieldKind<T>::Member(*static_cast<T*>(field), name);
      return {};
    },
};

class FieldVisitor {
 public:
  // `field` must be stored inside the visited object, not behind a pointer.
  template <class T>
  void operator()(const char* name, T& field) {
    // T is deduced from the member itself, so a field whose type has no FieldKind fails to compile
    // instead of being left out.
    Field(name, &field, FieldTypeOf<T>);
  }
  // Lets templates and animation clips call a component's function by this name.
  template <class Class, class Result>
  void Function(const char* name, Result (Class::*function)()) {
    // The object is only known when the call is made, so its class is checked then: dynamic_cast
    // to a reference throws std::bad_cast if the object is no Class. A result is dropped, and
    // functions with parameters don't match this signature.
    Callable(name, [function](Object& object) { (void)(dynamic_cast<Class&>(object).*function)(); });
  }

 protected:
  // Protected because it isn't virtual: a visitor can't be deleted through a pointer to this base.
  ~FieldVisitor() = default;
  virtual void Field(const char* name, void* field, const FieldType& type) = 0;
  // Does nothing by default, so a visitor that handles only stored data needs no override.
  virtual void Callable(const char*, std::function<void(Object&)>) {}
};

// Having a suitable public Fields is enough; there is no base class to derive from.
template <class T>
concept Record = requires(T& record, FieldVisitor& visitor) { record.Fields(visitor); };

// A record may have an `AfterRead()`, to check its values or to derive others.
template <Record T>
struct FieldKind<T> {
  static void Read(T& record, const Json& json, FieldReader& reader) {
    reader.ReadRecord(AnyRecord(record), json);
    // Runs after the fields are read, so it sees new values next to those that the JSON left
    // alone. If ReadRecord throws, it is skipped.
    if constexpr (requires { record.AfterRead(); }) record.AfterRead();
  }
  static Json Write(const T& record, const FieldWriter& writer) {
    // Fields isn't const, because the same function serves reading. A Fields that changed its
    // record would therefore change it during a write too.
    return writer.WriteRecord(AnyRecord(const_cast<T&>(record)));
  }
  static void Relink(T& record, const Relinker& relinker) { relinker.RelinkRecord(AnyRecord(record)); }
  static FieldPlace Member(T& record, std::string_view name) { return AnyRecord(record).Member(name); }
};

template <Record T>
Json ToJson(const T& record) {
  return FieldKind<T>::Write(record, FieldWriter());
}

// Overwrites the fields that `json` mentions. Returns false if a value was invalid, and logs it under `origin`.
template <Record T>
bool FromJson(const Json& json, T& record, std::string origin) {
  FieldReader reader(std::move(origin));
  try {
    // The record is changed in place and not restored after an error, so a caller that gets false
    // may hold a partly updated record. Exceptions other than JsonError pass through.
    FieldKind<T>::Read(record, json, reader);
  } catch (const JsonError& error) {
    reader.ReportError(error.what());
  }
  return !reader.HasErrors();
}

// The field types whose Read and Write are defined in Fields.cpp.
template <class T>
concept PlainField =
    std::same_as<T, bool> || std::same_as<T, float> || std::same_as<T, double> || std::same_as<T, std::string> ||
    std::same_as<T, Json> || std::same_as<T, Vec2> || std::same_as<T, Vec3> || std::same_as<T, Vec4> ||
    std::same_as<T, Vec2Int> || std::same_as<T, Quat> || std::same_as<T, Color> || std::same_as<T, Rect> ||
    std::same_as<T, Bounds> || std::same_as<T, Curve> || std::same_as<T, Gradient>;

// Throws JsonError.
template <PlainField T>
T ValueFromJson(const Json& json);
template <PlainField T>
Json ValueToJson(const T& value);

template <PlainField T>
struct FieldKind<T> {
  // ValueFromJson throws before the assignment, so an invalid value leaves the field as it was.
  static void Read(T& field, const Json& json, FieldReader&) { field = ValueFromJson<T>(json); }
  static Json Write(const T& field, const FieldWriter&) { return ValueToJson(field); }
};

// bool is integral too, but belongs to PlainField; without the exclusion both specialisations
// would match it.
template <std::integral T>
  requires(!std::same_as<T, bool>)
struct FieldKind<T> {
  static void Read(T& field, const Json& json, FieldReader&) {
    const int64_t value = json.AsInteger();
    // A uint8_t takes 255 and refuses 256 or -1. Types of 64 bits skip the check and are converted
    // directly.
    if (sizeof(T) < sizeof(value) && !std::in_range<T>(value)) throw JsonError("the number is out of range");
    field = static_cast<T>(value);
  }
  static Json Write(T field, const FieldWriter&) { return field; }
};

template <class T>
  requires std::is_enum_v<T>
struct FieldKind<T> {
  using Number = std::underlying_type_t<T>;

  static void Read(T& field, const Json& json, FieldReader& reader) {
    // Accepts a number as well as a name, since Write may produce either. The number is checked
    // against the range of the underlying type, not against the named values.
    if (!json.IsText()) {
      Number number{};
      FieldKind<Number>::Read(number, json, reader);
      field = static_cast<T>(number);
    } else if (const std::optional<T> value = EnumNamed<T>(json.AsText())) {
      field = *value;
    } else {
      throw JsonError(TypeName(typeid(T)) + " has no value '" + json.AsText() + "'");
    }
  }
  static Json Write(T field, const FieldWriter& writer) {
    // A value without a name, such as a combination of flags, falls back to its number, so it
    // isn't lost.
    if (writer.WritesEnumsByName() && !NameOf(field).empty()) return NameOf(field);
    return static_cast<Number>(field);
  }
};

template <class List>
struct ListKind {
  using Element = List::value_type;

  static void Read(List& list, const Json& json, FieldReader& reader) {
    const Json::Array& elements = json.AsArray();
    // Tells a vector from an array. Clearing before resizing gives each element a fresh default,
    // so nothing of an old element shows through where the JSON leaves a field out.
    if constexpr (requires { list.resize(0); }) {
      list.clear();
      list.resize(elements.size());
    }
    // Can only fail for an array, as a vector has just been given the right size.
    if (elements.size() != list.size()) throw JsonError("expected " + std::to_string(list.size()) + " elements");
    for (size_t i = 0; i < list.size(); ++i) {
      // The index serves as the field's name: the third element is read as "2". The list already
      // has its final size, so the addresses passed here don't move during the loop.
      reader.ReadField(std::to_string(i), &list[i], FieldTypeOf<Element>, elements[i]);
    }
  }
  static Json Write(const List& list, const FieldWriter& writer) {
    Json::Array elements;
    for (const Element& element : list) elements.push_back(FieldKind<Element>::Write(element, writer));
    return elements;
  }
  static void Relink(List& list, const Relinker& relinker) {
    for (Element& element : list) RelinkField(element, relinker);
  }
  static FieldPlace Member(List& list, std::string_view name) {
    // Starts out of range, and from_chars leaves it so if the name is no number or too large. Thus
    // "1" finds the second of three elements, while "3" and "x" give an empty place.
    size_t index = list.size();
    std::from_chars(name.data(), name.data() + name.size(), index);
    return index < list.size() ? FieldPlace{&list[index], &FieldTypeOf<Element>} : FieldPlace();
  }
};
template <class T>
struct FieldKind<std::vector<T>> : ListKind<std::vector<T>> {};
template <class T, size_t size>
struct FieldKind<std::array<T, size>> : ListKind<std::array<T, size>> {};

template <class T, class Less>
struct FieldKind<std::map<std::string, T, Less>> {
  using Map = std::map<std::string, T, Less>;

  static void Read(Map& map, const Json& json, FieldReader& reader) {
    const Json::Members& members = json.AsObject();
    // The JSON replaces the whole map: entries that it doesn't name are gone afterwards.
    map.clear();
    // map[name] creates a default value and then reads into it. Entries of a std::map keep their
    // address while others are added.
    for (const auto& [name, value] : members) reader.ReadField(name, &map[name], FieldTypeOf<T>, value);
  }
  static Json Write(const Map& map, const FieldWriter& writer) {
    Json::Members members;
    for (const auto& [name, value] : map) members.push_back({name, FieldKind<T>::Write(value, writer)});
    return members;
  }
  static void Relink(Map& map, const Relinker& relinker) {
    for (auto& [name, value] : map) RelinkField(value, relinker);
  }
};

template <class T>
struct FieldKind<std::optional<T>> {
  static void Read(std::optional<T>& field, const Json& json, FieldReader& reader) {
    if (json.IsNull()) return field.reset();
    // A value that is already there is read into, not replaced, so a record keeps the fields that
    // the JSON doesn't mention. An empty optional gets a default value first.
    FieldKind<T>::Read(field ? *field : field.emplace(), json, reader);
  }
  static Json Write(const std::optional<T>& field, const FieldWriter& writer) {
    return field ? Json(FieldKind<T>::Write(*field, writer)) : Json();
  }
  static void Relink(std::optional<T>& field, const Relinker& relinker) {
    if (field) RelinkField(*field, relinker);
  }
};

template <class T>
struct FieldKind<Ref<T>> {
  static void Read(Ref<T>& field, const Json& json, FieldReader& reader) {
    if (!json.IsNull()) {
      // The callback takes a candidate only if it is a T, and its result says whether it did. It
      // holds a reference to the field, so the field must stay in place for as long as the
      // callback can run.
      reader.Link(json.AsText(), [&field](Object& candidate) { return bool(field = dynamic_cast<T*>(&candidate)); });
    }
    field = nullptr;
  }
  static Json Write(const Ref<T>& field, const FieldWriter& writer) {
    return field ? writer.PathTo(*ObjectOf(field.Get())) : Json();
  }
  static void Relink(Ref<T>& field, const Relinker& relinker) {
    Object* copy = field ? relinker.CopyOf(*ObjectOf(field.Get())) : nullptr;
    // Without a copy of the target, the reference keeps pointing at the original object.
    if (!copy) return;
    // If T derives from Object, the static type is enough for the cast. Otherwise T may be an
    // interface beside Object, which only dynamic_cast can reach.
    if constexpr (std::derived_from<T, Object>) {
      field = static_cast<T*>(copy);
    } else {
      field = dynamic_cast<T*>(copy);
    }
  }
};

template <class T>
struct FieldKind<AssetRef<T>> {
  static void Read(AssetRef<T>& field, const Json& json, FieldReader& reader) {
    const AssetRef<Asset> asset = json.IsNull() ? nullptr : reader.AssetNamed(json);
    // Checked before the assignment, so an asset of the wrong type leaves the field unchanged. A
    // JSON null skips both the lookup and this check.
    if (asset && !asset.As<T>()) throw JsonError(asset->Path() + " is no " + TypeName(typeid(T)));
    field = asset.As<T>();
  }
  static Json Write(const AssetRef<T>& field, const FieldWriter&) {
    // An asset with an empty path can't be named in JSON, so it is written as null, just like an
    // empty reference.
    return field && !field->Path().empty() ? Json("@" + field->Path()) : Json();
  }
};

}  // namespace Qel
