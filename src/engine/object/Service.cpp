/*
 * Owns the services in the order they were handed over and destroys them newest first at shutdown,
 * freeing each one's memory before the next ends.
 */
#include "engine/object/Service.h"

#include <vector>

#include "engine/frame/Frame.h"

namespace Qel {
namespace {

std::vector<Own<Object>>& Services() {
  static auto* services = new std::vector<Own<Object>>;
  return *services;
}

void EndServices() {
  auto& services = Services();
  Lifetime::FreeRetired();
  while (!services.empty()) {
    // Taken off the list first, since its OnDestroy may add another service, which the loop then
    // ends too.
    Own<Object> newest = std::move(services.back());
    services.pop_back();
    newest.Reset();
    Lifetime::FreeRetired();  // its destructor may still need the older ones
  }
}

const FramePass ending(FrameStage::Shutdown, "Services", &EndServices, ShutdownOrder::Services);

}  // namespace

void KeepUntilShutdown(Own<Object> service) { Services().push_back(std::move(service)); }

}  // namespace Qel
