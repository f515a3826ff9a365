/*
 * Sorts the result codes into those that need a restart and the rest, and gives their names for
 * display or logs.
 */
#include "online/net/Results.h"

#include "proto/enumeration.pb.h"

namespace Qel::ProtocolEx {

bool IsRebootError(::enm::Result result) {
  switch (result) {
    case ::enm::ERROR_REQUEST_ID_MISMATCHING:
    case ::enm::ERROR_BAD_REQUEST_ID:
    case ::enm::ERROR_REBOOT_REQUIRED:
    case ::enm::ERROR_UNAUTHORIZED:
    case ::enm::ERROR_INVALID_REQUEST_ID:
    case ::enm::ERROR_UNDER_MAINTENANCE:
    case ::enm::ERROR_INVALID_SESSION:
    case ::enm::ERROR_AUTHENTICATION:
    case ::enm::ERROR_DATA_MISMATCH:
    case ::enm::ERROR_VERSION_APP:
    case ::enm::ERROR_UNDER_HOME_MAINTENANCE: return true;
    // A code that isn't listed, even one unknown to this schema, doesn't cause a restart.
    default: return false;
  }
}

std::string OriginalName(::enm::Result result) {
  // Checked first, because protobuf gives an empty name for an unknown number.
  return ::enm::Result_Name(::enm::Result_IsValid(result) ? result : ::enm::ERROR_UNKOWN);
}

}  // namespace Qel::ProtocolEx
