#pragma once

#include <filesystem>
#include <string>

#include "tools/homeserver/Http.h"

namespace Qel::Serving {

// Serves the catalogues of a folder by their digest. The Service owns it, and sees to maintenance and faults.
class MasterData {
 public:
  explicit MasterData(std::filesystem::path folder) : folder(std::move(folder)) {}

  // `request` is a serialized `master.Request`.
  Answer Respond(const std::string& request);

 private:
  const std::filesystem::path folder;
};

}  // namespace Qel::Serving
