/*
 * Keeps a table of options by name and sets their values from the command line. Each option enters
 * itself when constructed and leaves when destroyed, so Parse and Help know those that exist at
 * the time. Values are there to be read only after Parse.
 */
#include "engine/app/Option.h"

#include <charconv>
#include <cmath>
#include <map>

#include <fmt/format.h>

namespace Qel {
namespace {

// Options are globals in several files, whose order of construction is open. A static inside a
// function exists as soon as the first of them needs it.
std::map<std::string_view, Option*>& Options() {
  static std::map<std::string_view, Option*> options;
  return options;
}

}  // namespace

Option::Option(std::string_view name, std::string_view valueName, std::string_view help)
    : name(name), valueName(valueName), help(help) {
  if (!Options().emplace(name, this).second) throw std::logic_error(fmt::format("two options are named --{}", name));
}

Option::~Option() { Options().erase(name); }

double Option::Number(double fallback) const {
  if (!value) return fallback;
  // Text that is no number, or one out of range, leaves this at -1, which the check below refuses.
  // The comparison with `end` refuses a rest, as in '5x', and the negated form also refuses NaN.
  double number = -1;
  const char* end = value->data() + value->size();
  if (std::from_chars(value->data(), end, number).ptr != end || !(number >= 0)) {
    throw UsageError(fmt::format("--{} wants a number of 0 or more, not '{}'", name, *value));
  }
  return number;
}

int Option::Whole(int fallback, int most) const {
  const double number = Number(fallback);
  // This comes before the cast, which is undefined for a number that int can't hold, such as
  // infinity.
  if (number > most || number != std::floor(number)) {
    throw UsageError(fmt::format("--{} wants a whole number up to {}, not '{}'", name, most, *value));
  }
  return static_cast<int>(number);
}

std::vector<std::string> Option::Parse(std::span<const std::string> arguments) {
  for (const auto& [name, option] : Options()) option->value.reset();
  std::vector<std::string> others;
  for (size_t i = 0; i < arguments.size(); ++i) {
    std::string_view argument = arguments[i];
    if (!argument.starts_with("--")) {
      others.emplace_back(argument);
      continue;
    }
    argument.remove_prefix(2);
    // Only the first '=' divides: '--a=b=c' gives the name 'a' and the value 'b=c'. Without one,
    // the name is the whole argument.
    const std::string_view name = argument.substr(0, argument.find('='));
    const auto found = Options().find(name);
    if (found == Options().end()) throw UsageError(fmt::format("there is no option --{}", name));

    Option& option = *found->second;
    const bool hasValueAttached = name.size() < argument.size();
    if (option.valueName.empty()) {
      if (hasValueAttached) throw UsageError(fmt::format("--{} takes no value", name));
      // For a switch it only matters that a value is present.
      option.value = "";
    } else if (hasValueAttached) {
      option.value = argument.substr(name.size() + 1);
    } else if (++i < arguments.size()) {
      // The next argument is taken as it is, even if it starts with '--'.
      option.value = arguments[i];
    } else {
      throw UsageError(fmt::format("--{} wants its {}", name, option.valueName));
    }
  }
  return others;
}

std::string Option::Help() {
  std::string text;
  for (const auto& [name, option] : Options()) {
    text += fmt::format("  {:<26} {}\n", fmt::format("--{} {}", name, option->valueName), option->help);
  }
  return text;
}

}  // namespace Qel
