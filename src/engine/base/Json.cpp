/*
 * Turns JSON text into a tree of Json values and back, with Boost.JSON doing the parsing and the
 * escaping. Parse lets Boost build its own tree in a temporary arena, and Convert copies it
 * recursively, so no Boost type gets out. ToText and ToPrettyText both run the recursive Write and
 * differ only in the depth they start with. The readers look at which alternative the variant
 * holds, and a mismatch ends in As, which throws a JsonError naming both kinds.
 */
#include "engine/base/Json.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include <boost/json/src.hpp>
#include <fmt/format.h>

#include "engine/base/Utf8.h"

namespace Qel {
namespace {

namespace json = boost::json;

// Takes the place of a depth and turns line breaks off. It is handed down unchanged, since adding
// 1 would make it depth 0 and bring the breaks back.
constexpr int OnOneLine = -1;

Json Convert(const json::value& value) {
  switch (value.kind()) {
    case json::kind::null: return {};
    case json::kind::bool_: return value.get_bool();
    case json::kind::int64: return value.get_int64();
    // Boost uses this kind only for integers above the int64 range, so the double may round them.
    case json::kind::uint64: return static_cast<double>(value.get_uint64());
    case json::kind::double_: return value.get_double();
    case json::kind::string: return std::string(value.get_string());
    case json::kind::array: {
      Json::Array items;
      items.reserve(value.get_array().size());
      for (const auto& item : value.get_array()) items.push_back(Convert(item));
      return items;
    }
    case json::kind::object: {
      Json::Members members;
      members.reserve(value.get_object().size());
      for (const auto& member : value.get_object()) members.push_back({member.key(), Convert(member.value())});
      return members;
    }
  }
  return {};
}

// The double nearest to the float's shortest decimal form: 0.1f becomes 0.1, not 0.10000000149.
double Widen(float value) {
  char digits[32];
  // This plain conversion is what remains if from_chars fails, as it leaves its output untouched
  // then.
  double wide = value;
  std::from_chars(digits, std::to_chars(digits, std::end(digits), value).ptr, wide);
  return wide;
}

// Invalid UTF-8 becomes U+FFFD, because the parser would otherwise reject the whole document.
void WriteText(std::string& out, std::string_view text) {
  // serialize adds the quotes and the escapes, for member names as well as for values.
  out += json::serialize(json::string_view(Utf8::Repaired(text)));
}

void WriteNumber(std::string& out, double value) {
  // JSON has no literal for NaN or infinity. A string preserves them, while `null` would lose them.
  if (std::isnan(value)) {
    // AsDouble turns this word, and the two below, back into the number.
    out += "\"NaN\"";
  } else if (std::isinf(value)) {
    out += value > 0 ? "\"Infinity\"" : "\"-Infinity\"";
  } else {
    // Without a precision, fmt writes the shortest digits that read back as the same double.
    fmt::format_to(std::back_inserter(out), "{}", value);
  }
}

// `depth` is the level of the brackets: at depth 0 the items are indented by two spaces and the
// closing bracket by none. An empty list gets no breaks and stays "[]".
template <class Items, class WriteItem>
void WriteList(std::string& out, const char (&brackets)[3], const Items& items, int depth, WriteItem writeItem) {
  const auto newLine = [&](int indent) {
    if (depth != OnOneLine && !items.empty()) out.append("\n").append(2 * indent, ' ');
  };
  out += brackets[0];
  for (const auto& item : items) {
    // The first item is known by its address, so Items must store its elements contiguously, as a
    // vector does.
    if (&item != items.data()) out += ',';
    newLine(depth + 1);
    writeItem(item, depth == OnOneLine ? OnOneLine : depth + 1);
  }
  newLine(depth);
  out += brackets[1];
}

}  // namespace

Json::Json() = default;
Json::Json(bool value) : value(value) {}
// The header's integer template wraps its argument in Whole to get here. As an enum class is not
// integral, the call cannot pick the template again.
Json::Json(Whole value) : value(static_cast<int64_t>(value)) {}
Json::Json(float value) : value(Widen(value)) {}
Json::Json(double value) : value(value) {}
Json::Json(std::string value) : value(std::move(value)) {}
Json::Json(std::string_view value) : value(std::string(value)) {}
// Without this overload a string literal would become a bool, because pointer to bool is a
// standard conversion and is preferred to building a string.
Json::Json(const char* value) : value(std::string(value)) {}
Json::Json(Array value) : value(std::move(value)) {}
Json::Json(Members value) : value(std::move(value)) {}
Json::Json(const Json&) = default;
Json::Json(Json&&) noexcept = default;
Json& Json::operator=(const Json&) = default;
Json& Json::operator=(Json&&) noexcept = default;
Json::~Json() = default;

bool Json::operator==(const Json& other) const {
  // An integer 1 equals a real 1.0. Two integers skip this line and are compared exactly, without
  // rounding through double.
  if (IsNumber() && other.IsNumber() && value.index() != other.value.index()) return AsDouble() == other.AsDouble();
  return value == other.value;
}

Json Json::Parse(std::string_view text) {
  json::parse_options options;
  options.allow_comments = true;
  options.allow_trailing_commas = true;
  // Deeper nesting is an error, which also bounds the recursion of Convert.
  options.max_depth = 128;
  // Must outlive the parser and the value it releases, as both use its memory. Convert copies
  // everything into Json before the arena goes.
  json::monotonic_resource memory;
  json::parser parser({}, options);
  parser.reset(&memory);
  json::error_code error;
  // write expects one complete document: text that ends early or goes on after the value is an
  // error too.
  const size_t read = parser.write(text.data(), text.size(), error);
  if (error) {
    throw JsonError(fmt::format("line {}: {}", std::ranges::count(text.substr(0, read), '\n') + 1, error.message()));
  }
  return Convert(parser.release());
}

std::string Json::ToText() const {
  std::string text;
  Write(text, OnOneLine);
  return text;
}

std::string Json::ToPrettyText() const {
  std::string text;
  Write(text, 0);
  return text + '\n';
}

void Json::Write(std::string& out, int depth) const {
  if (IsNull()) {
    out += "null";
  } else if (IsBool()) {
    out += AsBool() ? "true" : "false";
  } else if (const auto* whole = std::get_if<int64_t>(&value)) {
    // Integers are handled before IsNumber, which is true for them too. Through AsDouble,
    // 9007199254740993 would be written as 9007199254740992.
    out += std::to_string(*whole);
  } else if (IsNumber()) {
    WriteNumber(out, AsDouble());
  } else if (IsText()) {
    WriteText(out, AsText());
  } else if (IsArray()) {
    // A list of nothing but numbers stays on one line even in pretty text, so a position reads
    // [1,2,3] instead of filling five lines.
    const bool isVector = std::ranges::all_of(AsArray(), &Json::IsNumber);
    WriteList(out, "[]", AsArray(), isVector ? OnOneLine : depth,
              [&](const Json& item, int inner) { item.Write(out, inner); });
  } else {
    WriteList(out, "{}", AsObject(), depth, [&](const Member& member, int inner) {
      WriteText(out, member.name);
      out += inner == OnOneLine ? ":" : ": ";
      member.value.Write(out, inner);
    });
  }
}

bool Json::IsNull() const { return std::holds_alternative<std::monostate>(value); }
bool Json::IsBool() const { return std::holds_alternative<bool>(value); }
bool Json::IsNumber() const { return std::holds_alternative<int64_t>(value) || std::holds_alternative<double>(value); }
bool Json::IsText() const { return std::holds_alternative<std::string>(value); }
bool Json::IsArray() const { return std::holds_alternative<Array>(value); }
bool Json::IsObject() const { return std::holds_alternative<Members>(value); }

template <class T>
const T& Json::As(std::string_view expected) const {
  // Indexed by the variant's index, so the order must match the alternatives of `value` in the
  // header. AsBool on a text gives "expected true or false, found a text".
  static constexpr std::string_view Kinds[] = {"null",   "true or false", "a number", "a fraction",
                                               "a text", "a list",        "a record"};
  if (const T* held = std::get_if<T>(&value)) return *held;
  throw JsonError(fmt::format("expected {}, found {}", expected, Kinds[value.index()]));
}

bool Json::AsBool() const { return As<bool>("true or false"); }

int64_t Json::AsInteger() const {
  const auto* real = std::get_if<double>(&value);
  // Accepts a real without a fraction: 3.0 gives 3, while 2.5 falls through and throws. NaN fails
  // the comparison with its own trunc, and infinity fails the limit. 2^63 is the first double too
  // large for int64_t, so the cast stays in range.
  if (real && *real == std::trunc(*real) && std::abs(*real) < 0x1p63) return static_cast<int64_t>(*real);
  return As<int64_t>("a whole number");
}

double Json::AsDouble() const {
  if (const auto* whole = std::get_if<int64_t>(&value)) return static_cast<double>(*whole);
  // Accepts the words that WriteNumber puts in place of NaN and the infinities. After parsing,
  // such a value is still a text to IsNumber. Other texts reach As and throw.
  if (const auto* text = std::get_if<std::string>(&value)) {
    if (*text == "NaN") return std::numeric_limits<double>::quiet_NaN();
    if (*text == "Infinity") return std::numeric_limits<double>::infinity();
    if (*text == "-Infinity") return -std::numeric_limits<double>::infinity();
  }
  return As<double>("a number");
}

float Json::AsFloat() const { return static_cast<float>(AsDouble()); }
const std::string& Json::AsText() const { return As<std::string>("a text"); }
const Json::Array& Json::AsArray() const { return As<Array>("a list"); }
const Json::Members& Json::AsObject() const { return As<Members>("a record"); }

const Json* Json::Find(std::string_view name) const {
  if (!IsObject()) return nullptr;
  // A linear search that keeps the members' order; of several equal names the first one counts.
  // The returned pointer points into the vector, so adding a member may invalidate it.
  const auto found = std::ranges::find(AsObject(), name, &Member::name);
  return found == AsObject().end() ? nullptr : &found->value;
}

const Json& Json::At(std::string_view name) const {
  if (const Json* member = Find(name)) return *member;
  throw JsonError(fmt::format("\"{}\" is missing", name));
}

void Json::Set(std::string_view name, Json member) {
  if (IsNull()) value = Members();
  // Reuses the check in AsObject, which throws before anything changes if this is neither null nor
  // an object. The cast is legal because Set runs on a non-const Json.
  auto& members = const_cast<Members&>(AsObject());
  const auto found = std::ranges::find(members, name, &Member::name);
  if (found == members.end()) {
    members.push_back({std::string(name), std::move(member)});
  } else {
    // A replaced member keeps its place in the order; a new one goes to the end.
    found->value = std::move(member);
  }
}

}  // namespace Qel
