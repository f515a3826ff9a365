/*
 * Builds the exceptions of the master data. The constructor is private, so each comes from a
 * function that fixes its kind and wording; handlers go by the kind, as MasterDataHelper does for
 * maintenance.
 */
#include "online/masterdata/ParamException.h"

#include <utility>

#include <fmt/format.h>

namespace Qel {

ParamException::ParamException(Kind kind, const std::string& message, std::string detail)
    : runtime_error(message), kind(kind), detail(std::move(detail)) {}

ParamException ParamException::NotFound(std::string_view name, std::string_view id) {
  return {Kind::NotFound, fmt::format("{} is not found. id={}", name, id)};
}

ParamException ParamException::NotFound(std::string_view name, int64_t id) {
  return NotFound(name, std::to_string(id));
}

ParamException ParamException::NotLoad(std::string_view name) {
  return {Kind::NotLoad, fmt::format("{} is not Load.", name)};
}

// The cause goes into `detail` alone, so what() names just the table.
ParamException ParamException::Parse(std::string_view name, std::string cause) {
  return {Kind::Parse, fmt::format("Failed to parse the {} Param.", name), std::move(cause)};
}

ParamException ParamException::Network(const std::string& message) { return {Kind::Network, message}; }

// The constructor takes these two strings in the opposite order; swapped, the player's text would
// end up in what().
ParamException ParamException::Maintenance(std::string maintenanceText, const std::string& message) {
  return {Kind::Maintenance, message, std::move(maintenanceText)};
}

}  // namespace Qel
