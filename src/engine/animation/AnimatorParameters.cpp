/*
 * Declares a controller's parameters and parses the conditions that test them. Each parameter gets
 * the next index, and an animator's values are a plain array of floats in the same order. Names
 * are looked up by hash while a condition is parsed; after that it holds just an index, a
 * comparison and a threshold. The parameters must therefore be complete before the first condition
 * is made.
 */
#include "engine/animation/AnimatorParameters.h"

#include <sstream>

#include <fmt/format.h>

namespace Qel {

void AnimatorParameters::Read(const Json& controller) {
  using Type = AnimatorParameter::Type;
  for (const auto& [group, declared] : controller.AsObject()) {
    if (group == "triggers") {
      for (const Json& name : declared.AsArray()) Add(name.AsText(), Type::Trigger, 0);
    } else if (group == "bools") {
      for (const auto& [name, value] : declared.AsObject()) Add(name, Type::Bool, value.AsBool());
    } else if (group == "floats" || group == "integers") {
      const Type type = group == "floats" ? Type::Float : Type::Integer;
      for (const auto& [name, value] : declared.AsObject()) Add(name, type, value.AsFloat());
    }
  }
}

void AnimatorParameters::Add(const std::string& name, AnimatorParameter::Type type, float defaultValue) {
  // The size before the push_back is the new parameter's index. Since the key is the hash, two
  // different names with the same hash are refused as well.
  if (!indexes.emplace(NameHash(name), parameters.size()).second) throw JsonError("'" + name + "' is declared twice");
  parameters.push_back({name, NameHash(name), type, defaultValue});
}

std::optional<size_t> AnimatorParameters::Find(AnimatorName name) const {
  const auto found = indexes.find(name.hash);
  return found == indexes.end() ? std::nullopt : std::optional(found->second);
}

size_t AnimatorParameters::IndexOf(std::string_view name) const {
  const std::optional<size_t> index = Find(name);
  if (!index) throw JsonError(fmt::format("there is no parameter '{}'", name));
  return *index;
}

AnimatorCondition::AnimatorCondition(std::string_view text, const AnimatorParameters& parameters) {
  const bool isNegated = text.starts_with('!');
  std::istringstream words{std::string(text.substr(isNegated))};
  std::string name;
  std::string sign;
  // Words are split at spaces: "speed > 0.1" gives "speed" and ">", while "speed>0.1" would be
  // taken as one name and not be found.
  words >> name >> sign;
  parameter = parameters.IndexOf(name);
  if (sign.empty()) {
    // A bare name compares with the threshold's default of 0, so "bool_aiming" means != 0 and
    // "!bool_aiming" means == 0. A negated trigger isn't used up, as it holds when the trigger is
    // not set.
    comparison = isNegated ? Comparison::Equal : Comparison::NotEqual;
    isTrigger = !isNegated && parameters.All()[parameter].type == AnimatorParameter::Type::Trigger;
    return;
  }
  constexpr std::string_view Signs[] = {"==", "!=", "<", ">"};  // in the order of Comparison
  const auto found = std::ranges::find(Signs, sign);
  // Reading the number has to reach the end of the text, so anything after it is an error, even a
  // space.
  if (isNegated || found == std::end(Signs) || !(words >> threshold) || !words.eof()) {
    throw JsonError(fmt::format("'{}' is no condition", text));
  }
  comparison = static_cast<Comparison>(found - Signs);
}

bool AnimatorCondition::Holds(std::span<const float> values) const {
  const float value = values[parameter];
  switch (comparison) {
    case Comparison::Equal: return value == threshold;
    case Comparison::NotEqual: return value != threshold;
    case Comparison::Less: return value < threshold;
    case Comparison::Greater: return value > threshold;
  }
  return false;
}

}  // namespace Qel
