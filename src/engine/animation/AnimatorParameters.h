#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Hash.h"
#include "engine/base/Json.h"

namespace Qel {

// The name of a parameter, a state or a tag, as a text or as its NameHash.
struct AnimatorName {
  constexpr AnimatorName(int32_t hash) : hash(hash) {}
  constexpr AnimatorName(const char* text) : hash(NameHash(text)) {}
  constexpr AnimatorName(std::string_view text) : hash(NameHash(text)) {}
  AnimatorName(const std::string& text) : hash(NameHash(text)) {}

  int32_t hash;
};

struct AnimatorParameter {
  enum class Type { Float, Integer, Bool, Trigger };

  std::string name;
  int32_t hash = 0;
  Type type = Type::Float;
  float defaultValue = 0;
};

// The parameters that a controller declares, in the order of its file. An animator keeps a float for each.
class AnimatorParameters {
 public:
  // From "floats", "integers" and "bools", each `{"name": default}`, and "triggers", a list. Throws JsonError.
  void Read(const Json& controller);

  std::span<const AnimatorParameter> All() const { return parameters; }
  std::optional<size_t> Find(AnimatorName name) const;
  // Throws JsonError for a name that is not declared.
  size_t IndexOf(std::string_view name) const;

 private:
  void Add(const std::string& name, AnimatorParameter::Type type, float defaultValue);

  std::vector<AnimatorParameter> parameters;
  std::unordered_map<int32_t, size_t> indexes;
};

// What a transition asks of one parameter: "trg_jump", "bool_aiming", "!bool_aiming", "speed > 0.1", "type == 2".
class AnimatorCondition {
 public:
  // Throws JsonError.
  AnimatorCondition(std::string_view text, const AnimatorParameters& parameters);

  bool Holds(std::span<const float> values) const;
  // The parameter, if it is a trigger that the transition uses up.
  std::optional<size_t> Trigger() const { return isTrigger ? std::optional(parameter) : std::nullopt; }

 private:
  enum class Comparison { Equal, NotEqual, Less, Greater };

  size_t parameter = 0;
  Comparison comparison = Comparison::NotEqual;
  float threshold = 0;
  bool isTrigger = false;
};

}  // namespace Qel
