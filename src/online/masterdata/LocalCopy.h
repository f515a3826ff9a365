#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

#include "engine/base/Bytes.h"

// The encrypted copies of the server's answers on the device.
namespace Qel::LocalCopy {

std::filesystem::path PathOf(std::string_view name);

// Nothing if there is no copy; throws for one that can't be read or decrypted. It takes less than handing it to a job.
std::optional<Bytes> Read(std::string_view name);
// These two wait for the disk off the main thread, in the order of the calls. A failure is only logged: the next start
// fetches what it lacks.
void Write(std::string_view name, Bytes store);
void Remove(std::string_view name);

}  // namespace Qel::LocalCopy
