#pragma once

#include <optional>
#include <string>

#include "engine/base/Bytes.h"
#include "engine/task/Task.h"

namespace Qel {

// Asks the home server for a catalogue, and once more after a time-out. Returns its serialized Store, no bytes if
// `digest` is current, and nothing if the second try timed out too. Any other failure is a ParamException.
Task<std::optional<Bytes>> AskForCatalogue(std::string name, std::string digest);

}  // namespace Qel
