#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Qel {

// Whatever goes wrong with the master data: a look-up, or a load.
class ParamException : public std::runtime_error {
 public:
  enum class Kind { NotFound, NotLoad, Parse, Network, Maintenance };

  static ParamException NotFound(std::string_view name, std::string_view id);
  static ParamException NotFound(std::string_view name, int64_t id);
  static ParamException NotLoad(std::string_view name);
  static ParamException Parse(std::string_view name, std::string cause);
  static ParamException Network(const std::string& message);
  static ParamException Maintenance(std::string maintenanceText, const std::string& message);

  bool IsMaintenance() const { return kind == Kind::Maintenance; }

  Kind kind;
  std::string detail;  // Parse: what is wrong with the table. Maintenance: the server's text for the player

 private:
  ParamException(Kind kind, const std::string& message, std::string detail = {});
};

}  // namespace Qel
