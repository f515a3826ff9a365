#pragma once

#include <limits>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace Qel {

// Thrown for an invalid command line.
struct UsageError : std::runtime_error {
  using runtime_error::runtime_error;
};

// One option of the command line. A module declares its own in its own file, and --help lists it:
//   Option capture("capture", "FOLDER", "write a picture of the screen every second");
class Option {
 public:
  // Without a `valueName` it is a switch. The three texts are literals.
  Option(std::string_view name, std::string_view valueName, std::string_view help);
  ~Option();
  Option(const Option&) = delete;
  Option& operator=(const Option&) = delete;

  explicit operator bool() const { return value.has_value(); }
  std::string Text(std::string_view fallback = {}) const { return value ? *value : std::string(fallback); }
  // Throws UsageError if the value is not a number, or is negative.
  double Number(double fallback) const;
  // The same for a whole number, which may not be above `most`.
  int Whole(int fallback, int most = std::numeric_limits<int>::max()) const;

  // Sets all options anew from "--name", "--name value" and "--name=value", and returns the other arguments.
  // Throws UsageError.
  static std::vector<std::string> Parse(std::span<const std::string> arguments);
  // All options, one to a line.
  static std::string Help();

 private:
  const std::string_view name;
  const std::string_view valueName;
  const std::string_view help;
  std::optional<std::string> value;
};

}  // namespace Qel
