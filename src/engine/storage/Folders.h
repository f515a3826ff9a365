#pragma once

#include <filesystem>
#include <string_view>

// Where files go. The folders are made when the first file is written.
namespace Qel::Folders {

// Chooses <XDG data or cache folder>/<application>/profiles/<profile>. Throws std::invalid_argument for a profile
// that is not made of letters, digits, '-' and '_'.
void UseProfile(std::string_view application, std::string_view profile);
// Chooses <root>/data and <root>/cache: for tests.
void UseRoot(const std::filesystem::path& root);

// For what must not be lost. Both throw std::logic_error before one of the above was called.
const std::filesystem::path& Data();
// For what can be fetched again.
const std::filesystem::path& Cache();
// The user's folder for what any program can fetch again. Throws std::runtime_error if HOME is not set.
std::filesystem::path UserCache();
// The folder that contains the executable.
std::filesystem::path Program();

}  // namespace Qel::Folders
