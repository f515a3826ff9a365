#pragma once

#include "core/Singleton.h"
#include "engine/net/Reachability.h"
#include "engine/object/Event.h"

namespace Qel {

// Reports changes in the device's network reachability. One of the managers.
class OsNetworkChecker : public Singleton<OsNetworkChecker> {
 public:
  void FrameStep() override;

  Event<NetworkReachability> OnChangeVia;

 private:
  void OnCreate() override { previousVia = Reachability(); }

  NetworkReachability previousVia = NetworkReachability::NotReachable;
};

}  // namespace Qel
