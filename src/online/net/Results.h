#pragma once

#include <string>

#include "proto/Forward.h"

// What the home server's result codes mean.
namespace Qel::ProtocolEx {

// Whether the application must start anew after it.
bool IsRebootError(::enm::Result result);
// As the schema spells it; "ERROR_UNKOWN" for a number without a name.
std::string OriginalName(::enm::Result result);

}  // namespace Qel::ProtocolEx
