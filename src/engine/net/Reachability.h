#pragma once

namespace Qel {

// How the device is connected to a network. A PC never reports a carrier network.
enum class NetworkReachability { NotReachable, ViaCarrierDataNetwork, ViaLocalAreaNetwork };

// The local network if any interface but the loopback is up. Cheap enough for every frame: the system is asked again
// only when it has told of a change.
NetworkReachability Reachability();
// Fixes the answer until the engine shuts down, as --reachability does.
void OverrideReachability(NetworkReachability reachability);

}  // namespace Qel
