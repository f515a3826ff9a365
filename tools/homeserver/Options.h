#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

namespace Qel::Serving {

// content/masterdata, which the build links beside the programs.
inline std::filesystem::path OwnMasterData() {
  return std::filesystem::read_symlink("/proc/self/exe").replace_filename("masterdata");
}

// How a home server is set up. The defaults suit a test.
struct Options {
  uint16_t port = 0;                                   // 0: the system chooses
  std::filesystem::path database;                      // empty: the accounts end with the server
  std::filesystem::path content;                       // the packed content tree; empty: no files
  std::filesystem::path masterData = OwnMasterData();  // the catalogues; empty: no rows, and nobody can register
  // What the tree's catalogues are encrypted with: 16, 24 or 32 characters. Every client is told, so it is no secret.
  std::string contentKey = "jyrn-local-tree!";
};

}  // namespace Qel::Serving
