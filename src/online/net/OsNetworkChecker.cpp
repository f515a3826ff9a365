/*
 * Compares the reachability with the previous frame's, and raises OnChangeVia once for each
 * difference.
 */
#include "online/net/OsNetworkChecker.h"

namespace Qel {
namespace {

const Registered<OsNetworkChecker> registered;

}  // namespace

void OsNetworkChecker::FrameStep() {
  const NetworkReachability via = Reachability();
  if (std::exchange(previousVia, via) != via) OnChangeVia(via);
}

}  // namespace Qel
