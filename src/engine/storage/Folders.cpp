/*
 * Builds the paths for the player's files without making any folder. UseProfile or UseRoot must
 * come first: they set the two variables that Data and Cache return by reference, so a later
 * choice also changes what earlier callers hold.
 */
#include "engine/storage/Folders.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <stdexcept>

namespace Qel::Folders {
namespace {

std::filesystem::path dataFolder;
std::filesystem::path cacheFolder;

std::filesystem::path UserFolder(const char* variable, std::string_view belowHome) {
  // Only an absolute path counts; a variable that is unset, empty or relative gives the folder
  // below HOME.
  if (const char* chosen = std::getenv(variable); chosen && *chosen == '/') return chosen;
  const char* home = std::getenv("HOME");
  if (!home) throw std::runtime_error("HOME is not set: there is no place for the player's files");
  return std::filesystem::path(home) / belowHome;
}

const std::filesystem::path& Chosen(const std::filesystem::path& folder) {
  if (folder.empty()) throw std::logic_error("no profile is chosen");
  return folder;
}

}  // namespace

void UseProfile(std::string_view application, std::string_view profile) {
  // isalnum must not get a negative char, hence the unsigned parameter. As '/' and '.' are
  // refused, the profile is a single folder name and can't lead elsewhere.
  const auto isAllowed = [](unsigned char letter) { return std::isalnum(letter) || letter == '-' || letter == '_'; };
  if (profile.empty() || !std::ranges::all_of(profile, isAllowed)) {
    throw std::invalid_argument("a profile's name is made of letters, digits, '-' and '_'");
  }
  const std::filesystem::path below = std::filesystem::path(application) / "profiles" / profile;
  dataFolder = UserFolder("XDG_DATA_HOME", ".local/share") / below;
  cacheFolder = UserCache() / below;
}

void UseRoot(const std::filesystem::path& root) {
  dataFolder = root / "data";
  cacheFolder = root / "cache";
}

std::filesystem::path UserCache() { return UserFolder("XDG_CACHE_HOME", ".cache"); }

const std::filesystem::path& Data() { return Chosen(dataFolder); }

const std::filesystem::path& Cache() { return Chosen(cacheFolder); }

std::filesystem::path Program() { return std::filesystem::read_symlink("/proc/self/exe").parent_path(); }

}  // namespace Qel::Folders
