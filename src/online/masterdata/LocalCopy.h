#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

#include "engine/base/Bytes.h"

// The encrypted copies of the server's answers on the device.
namespace Qel::LocalCopy {

std::filesystem::path PathOf(std::string_view name);

// Returns nothing if there is no copy, and throws if it can't be read or decrypted. It reads synchronously, which is
// faster than starting a job.
std::optional<Bytes> Read(std::string_view name);
// Write and Remove wait for the disk off the main thread, in the order of the calls. A failure is only logged: the next
// start fetches what it lacks.
void Write(std::string_view name, Bytes store);
void Remove(std::string_view name);

}  // namespace Qel::LocalCopy
