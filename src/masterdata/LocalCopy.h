#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

#include "engine/base/Bytes.h"
#include "engine/task/Task.h"

// The encrypted copies of the server's answers on the device. The work is done off the main thread, in the order of
// the calls.
namespace Qel::LocalCopy {

std::filesystem::path PathOf(std::string_view name);

// Nothing if there is no copy; fails for one that can't be read or decrypted.
Task<std::optional<Bytes>> Read(std::string_view name);
// A failure of these two is only logged: the next start fetches what it lacks.
void Write(std::string_view name, Bytes store);
void Remove(std::string_view name);

}  // namespace Qel::LocalCopy
