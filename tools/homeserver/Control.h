#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

#include "tools/homeserver/Http.h"

namespace Qel::Serving {

// The secrets with which a server and its owner authenticate each other. They are new at every start, and are stored in
// a file that only the owner can read. Another program on the port would receive `command`, but no running server
// accepts that secret.
struct ControlSecrets {
  // Makes new ones, and writes them to `file`.
  static ControlSecrets Create(const std::filesystem::path& file);
  // Throws if there is no such file.
  static ControlSecrets Read(const std::filesystem::path& file);

  std::string command;  // the first line of a command
  std::string answer;   // the first line of its answer
};

// Sends a command to the server on `port`. Throws if none answers, or if it is not the one that wrote `secretFile`.
Answer SendCommand(uint16_t port, const std::filesystem::path& secretFile, const std::string& command);

}  // namespace Qel::Serving
