/*
 * Converts plain values to and from JSON. ValueFromJson passes a fresh value to the Read overload
 * for its type, which throws if the JSON has the wrong shape; ValueToJson goes the other way
 * through Write. The two sides must agree on the order of numbers, though Read also accepts forms
 * that Write doesn't produce, such as hex colours and Euler angles.
 */
#include "engine/fields/Fields.h"

#include <algorithm>
#include <charconv>

#include <fmt/format.h>

namespace Qel {
namespace {

// Keeps infinities out of every field that is made of floats, since the vectors, curves and
// colours given as numbers are read through here too.
float FiniteFloat(const Json& json) {
  const float value = json.AsFloat();
  if (!std::isfinite(value)) throw JsonError("the number is out of range");
  return value;
}

template <size_t count>
std::array<float, count> Floats(const Json& json) {
  const Json::Array& elements = json.AsArray();
  if (elements.size() != count) throw JsonError(fmt::format("expected {} numbers", count));
  std::array<float, count> values;
  std::ranges::transform(elements, values.begin(), FiniteFloat);
  return values;
}

template <class T, size_t count>
T FromFloats(const Json& json) {
  // The numbers fill T in the order of its members or constructor parameters, so reordering those
  // of Curve::Key, for example, would change what existing JSON means.
  return std::apply([](auto... values) { return T{values...}; }, Floats<count>(json));
}

size_t LengthOf(const Json& json) { return json.AsArray().size(); }

Color HexColor(std::string_view text) {
  uint32_t value = 0;
  const char* end = text.data() + text.size();
  const bool hasAlpha = text.size() == std::string_view("#rrggbbaa").size();
  const bool wellFormed = text.starts_with('#') && (hasAlpha || text.size() == std::string_view("#rrggbb").size());
  // from_chars stops at the first character that isn't a hex digit, so "#ff80zz" ends early and is
  // refused. Eight digits just fit into the 32 bits.
  if (!wellFormed || std::from_chars(text.data() + 1, end, value, 16).ptr != end) {
    throw JsonError(R"(a colour is "#rrggbb" or "#rrggbbaa")");
  }
  // "#ff800040" splits into the colour ff8000 and the alpha 40, which is 64 / 255 or about 0.25.
  return hasAlpha ? Color::Hex(value >> 8, (value & 255) / 255.0f) : Color::Hex(value);
}

template <class Key>
void RequireAscending(const std::vector<Key>& keys) {
  // Equal times pass; only a step backwards is refused.
  if (!std::ranges::is_sorted(keys, {}, &Key::time)) throw JsonError("the times must ascend");
}

void Read(const Json& json, bool& value) { value = json.AsBool(); }
void Read(const Json& json, float& value) { value = FiniteFloat(json); }
void Read(const Json& json, double& value) { value = json.AsDouble(); }
void Read(const Json& json, std::string& value) { value = json.AsText(); }
void Read(const Json& json, Json& value) { value = json; }
void Read(const Json& json, Vec2& value) { value = FromFloats<Vec2, 2>(json); }
void Read(const Json& json, Vec3& value) { value = FromFloats<Vec3, 3>(json); }
void Read(const Json& json, Vec4& value) { value = FromFloats<Vec4, 4>(json); }
void Read(const Json& json, Rect& value) { value = FromFloats<Rect, 4>(json); }

void Read(const Json& json, Vec2Int& value) {
  constexpr float Limit = 1 << 24;  // a float represents every integer up to this
  const Vec2 numbers = FromFloats<Vec2, 2>(json);
  if (std::abs(numbers.x) > Limit || std::abs(numbers.y) > Limit) throw JsonError("the number is out of range");
  value = numbers;
}

void Read(const Json& json, Quat& value) {
  // Three numbers are Euler angles, four are a quaternion.
  if (LengthOf(json) == 3) {
    value = FromEuler(FromFloats<Vec3, 3>(json));
    return;
  }
  const auto [x, y, z, w] = Floats<4>(json);
  // The JSON has w last, the constructor takes it first.
  value = Quat(w, x, y, z);
  // A rotation that is already close to unit length keeps its exact numbers, so saving and loading
  // doesn't make it drift.
  if (!Approximately(glm::length(value), 1)) value = glm::normalize(value);
}

void Read(const Json& json, Color& value) {
  if (json.IsText()) {
    value = HexColor(json.AsText());
  } else {
    // With three numbers, alpha keeps the default of Color.
    value = LengthOf(json) == 3 ? FromFloats<Color, 3>(json) : FromFloats<Color, 4>(json);
  }
}

void Read(const Json& json, Bounds& value) {
  // The JSON holds the full size, Bounds its half: a size of [2, 4, 6] becomes extents of [1, 2,
  // 3].
  value = {FromFloats<Vec3, 3>(json.At("center")), FromFloats<Vec3, 3>(json.At("size")) * 0.5f};
}

// Accepts a constant, an object with keys and a wrap, a list of [time, value] points, or a list of
// full keys. The last form appends, so it relies on the curve being empty at first, as it is when
// it comes from ValueFromJson.
void Read(const Json& json, Curve& curve) {
  if (json.IsNumber()) {
    curve = Curve::Constant(FiniteFloat(json));
  } else if (json.IsObject()) {
    // The keys may take any of the other forms. The wrap is set after them, because a constant or
    // a list of points replaces the whole curve.
    Read(json.At("keys"), curve);
    const std::optional<Curve::Wrap> wrap = EnumNamed<Curve::Wrap>(json.At("wrap").AsText());
    if (!wrap) throw JsonError("a curve's wrap is Clamp, Loop or PingPong");
    // The first element decides the form for the whole list, so a mixture of points and keys
    // throws. An empty list gives a curve without keys.
    curve.wrap = *wrap;
  } else if (LengthOf(json) > 0 && LengthOf(json.AsArray().front()) == 2) {
    std::vector<Vec2> points;
    for (const Json& point : json.AsArray()) points.push_back(FromFloats<Vec2, 2>(point));
    curve = Curve::Through(points);
  } else {
    for (const Json& key : json.AsArray()) curve.keys.push_back(FromFloats<Curve::Key, 4>(key));
  }
  RequireAscending(curve.keys);
}

void Read(const Json& json, Gradient& gradient) {
  for (const Json& stop : json.AsArray()) {
    if (LengthOf(stop) != 2) throw JsonError("a gradient's stop is [time, colour]");
    // The colour may be hex text or numbers, as anywhere else.
    gradient.stops.push_back({FiniteFloat(stop.AsArray()[0]), ValueFromJson<Color>(stop.AsArray()[1])});
  }
  RequireAscending(gradient.stops);
}

Json Write(const Json& value) { return value; }
Json Write(const Vec2& v) { return Json::Array{v.x, v.y}; }
Json Write(const Vec3& v) { return Json::Array{v.x, v.y, v.z}; }
Json Write(const Vec4& v) { return Json::Array{v.x, v.y, v.z, v.w}; }
Json Write(const Vec2Int& v) { return Json::Array{v.x, v.y}; }
Json Write(const Quat& q) { return Json::Array{q.x, q.y, q.z, q.w}; }
Json Write(const Color& c) { return Json::Array{c.r, c.g, c.b, c.a}; }
Json Write(const Rect& r) { return Json::Array{r.x, r.y, r.width, r.height}; }
Json Write(const Bounds& b) { return Json::Members{{"center", Write(b.center)}, {"size", Write(b.Size())}}; }

Json Write(const Curve& curve) {
  Json::Array keys;
  for (const Curve::Key& key : curve.keys)
    keys.push_back(Json::Array{key.time, key.value, key.inTangent, key.outTangent});
  // A clamped curve is just its list of keys. Each has four numbers, so Read can't mistake them
  // for points.
  if (curve.wrap == Curve::Wrap::Clamp) return keys;
  return Json::Members{{"keys", std::move(keys)}, {"wrap", NameOf(curve.wrap)}};
}

Json Write(const Gradient& gradient) {
  Json::Array stops;
  for (const Gradient::Stop& stop : gradient.stops) stops.push_back(Json::Array{stop.time, Write(stop.color)});
  return stops;
}

}  // namespace

template <PlainField T>
T ValueFromJson(const Json& json) {
  // A Read that throws halfway spoils only this local value, never one that the caller already
  // holds.
  T value{};
  Read(json, value);
  return value;
}

template <PlainField T>
Json ValueToJson(const T& value) {
  if constexpr (std::is_arithmetic_v<T>) {
    return value;
  } else {
    // A std::string has no overload of its own: it converts to Json and is written as that.
    return Write(value);
  }
}

// The templates are defined in this source file, so other files can only link to the types
// instantiated here. A new type needs a Read, a Write unless it is arithmetic, and a line below.
#define QEL_PLAIN_FIELD(T)                  \
  template T ValueFromJson<T>(const Json&); \
  template Json ValueToJson<T>(const T&)
QEL_PLAIN_FIELD(bool);
QEL_PLAIN_FIELD(float);
QEL_PLAIN_FIELD(double);
QEL_PLAIN_FIELD(std::string);
QEL_PLAIN_FIELD(Json);
QEL_PLAIN_FIELD(Vec2);
QEL_PLAIN_FIELD(Vec3);
QEL_PLAIN_FIELD(Vec4);
QEL_PLAIN_FIELD(Vec2Int);
QEL_PLAIN_FIELD(Quat);
QEL_PLAIN_FIELD(Color);
QEL_PLAIN_FIELD(Rect);
QEL_PLAIN_FIELD(Bounds);
QEL_PLAIN_FIELD(Curve);
QEL_PLAIN_FIELD(Gradient);

}  // namespace Qel
