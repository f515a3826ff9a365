#pragma once

#include "core/Singleton.h"
#include "engine/net/Reachability.h"
#include "engine/object/Event.h"

namespace Qel {

// Tells when the device's way to the network changes. One of the managers.
class OsNetworkChecker : public Singleton<OsNetworkChecker> {
 public:
  void FrameStep() override;

  Event<NetworkReachability> OnChangeVia;

 private:
  void OnCreate() override { previousVia = Reachability(); }

  NetworkReachability previousVia = NetworkReachability::NotReachable;
};

}  // namespace Qel
