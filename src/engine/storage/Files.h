#pragma once

#include <filesystem>
#include <optional>

#include "engine/base/Bytes.h"
#include "engine/task/Task.h"

// Whole files. Every failure is a std::system_error that names the file.
namespace Qel {

// Nothing if there is no such file.
std::optional<Bytes> ReadFile(const std::filesystem::path& path);
// Writes the file atomically: after a full disk or a kill it has either its old content or all of `content`. The file
// and any new folders are readable only by this user.
void ReplaceFile(const std::filesystem::path& path, ByteView content);

// Asynchronous versions, which run on the thread pool in the order of the calls: a read sees earlier writes, and the
// last write wins. Writes are completed even when the program quits.
Task<std::optional<Bytes>> ReadFileAsync(std::filesystem::path path);
Task<> ReplaceFileAsync(std::filesystem::path path, Bytes content);

// Renames a file that can't be understood to "<name>.damaged", so that nothing overwrites it; logs what it did.
void SetAsideDamagedFile(const std::filesystem::path& path, std::string_view reason);
// The same with another word than "damaged".
void SetAsideFile(const std::filesystem::path& path, std::string_view state, std::string_view reason);

// Whether a path from outside stays below the folder that it is appended to.
bool StaysInside(std::string_view relativePath);

}  // namespace Qel
