#pragma once

#include <concepts>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace Qel {

// Thrown for text that is not valid JSON, or for a value of a different type than the caller asked for.
struct JsonError : std::runtime_error {
  using runtime_error::runtime_error;
};

// A JSON value whose members keep their order. This header is cheap to include, because the parser is in Json.cpp.
class Json {
 public:
  struct Member;
  using Array = std::vector<Json>;
  using Members = std::vector<Member>;

  Json();
  Json(bool value);
  template <std::integral Integer>
  Json(Integer value) : Json(Whole{static_cast<int64_t>(value)}) {}
  Json(float value);  // is written with as few digits as give the same float again
  Json(double value);
  Json(std::string value);
  Json(std::string_view value);
  Json(const char* value);
  Json(Array value);
  Json(Members value);
  Json(const Json&);
  Json(Json&&) noexcept;
  Json& operator=(const Json&);
  Json& operator=(Json&&) noexcept;
  ~Json();

  // Allows comments and trailing commas, as content files have them. The error tells the line.
  static Json Parse(std::string_view text);
  std::string ToText() const;
  std::string ToPrettyText() const;

  bool IsNull() const;
  bool IsBool() const;
  bool IsNumber() const;
  bool IsText() const;
  bool IsArray() const;
  bool IsObject() const;

  // Each throws JsonError for a value of another kind.
  bool AsBool() const;
  int64_t AsInteger() const;
  double AsDouble() const;
  float AsFloat() const;
  const std::string& AsText() const;
  const Array& AsArray() const;
  const Members& AsObject() const;

  // Returns null if this is not an object or has no such member.
  const Json* Find(std::string_view name) const;
  // Like Find, but throws JsonError instead of returning null.
  const Json& At(std::string_view name) const;
  // Adds or replaces a member; null becomes an object first.
  void Set(std::string_view name, Json member);

  bool operator==(const Json&) const;

 private:
  enum class Whole : int64_t {};
  explicit Json(Whole value);
  template <class T>
  const T& As(std::string_view expected) const;
  void Write(std::string& out, int depth) const;

  std::variant<std::monostate, bool, int64_t, double, std::string, Array, Members> value;
};

struct Json::Member {
  std::string name;
  Json value;

  bool operator==(const Member&) const = default;
};

}  // namespace Qel
