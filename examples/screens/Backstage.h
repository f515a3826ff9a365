#pragma once

#include <filesystem>

#include "engine/object/Service.h"
#include "tools/homeserver/HomeServer.h"

namespace Qel {

// A home server in this process, with the master data and the icons, and the client pointed at it.
class Backstage : public Service<Backstage> {
 public:
  Backstage();
  ~Backstage() override;

  const std::filesystem::path folder;  // temporary
  HomeServer server;
};

}  // namespace Qel
