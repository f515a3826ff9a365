#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <string>

#include "engine/storage/Folders.h"
#include "tools/LocalContentKey.h"

namespace Qel::Serving {

// How a home server is set up. The defaults suit a test.
struct Options {
  uint16_t port = 0;               // 0: the system chooses
  std::filesystem::path database;  // empty: the accounts end with the server
  std::filesystem::path content;   // the packed content tree; empty: no files
  // The catalogues. Empty: none has rows, and nobody can register.
  std::filesystem::path masterData = Folders::Program() / "masterdata";
  // What the tree's catalogues are encrypted with: 16, 24 or 32 characters.
  std::string contentKey = LocalContentKey;
  // Where the server leaves its ControlSecrets. Empty: it takes no commands over the network.
  std::filesystem::path secretFile;
  // The game's own program. Players who ask for a match get one, on a battle server that it runs. Empty: they don't.
  std::filesystem::path battleServer;
  // Of the texts that the server sends, and of the battle servers that it starts: "jp", the default, or "us".
  std::string language;
  // For tests: the server's clock moves only by `Advance`.
  bool clockStandsStill = false;
  // A connection is closed if a request that has begun is not complete after this long.
  std::chrono::milliseconds requestTimeLimit = std::chrono::seconds(30);
};

}  // namespace Qel::Serving
