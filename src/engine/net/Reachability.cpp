/*
 * Tells whether a network interface is up and remembers the answer until the kernel reports a
 * change. Current asks the system when nothing is known; a notification merely forgets the answer,
 * so that the next call asks again. An override stops the listening and sets the answer, which
 * then stays.
 */
#include "engine/net/Reachability.h"

#include <array>
#include <optional>

#include <boost/asio/generic/raw_protocol.hpp>
#include <ifaddrs.h>
#include <linux/rtnetlink.h>
#include <net/if.h>

#include "engine/app/Option.h"
#include "engine/base/Finally.h"
#include "engine/frame/Frame.h"
#include "engine/net/detail/Network.h"
#include "engine/object/Service.h"

namespace Qel {
namespace {

Option reachabilityOption("reachability", "none|carrier|lan", "take this for the way to the network");

NetworkReachability AskTheSystem() {
  ifaddrs* interfaces = nullptr;
  // If the interfaces can't be listed, assume that the network is reachable.
  if (getifaddrs(&interfaces) != 0) return NetworkReachability::ViaLocalAreaNetwork;
  const Finally release([&] { freeifaddrs(interfaces); });

  for (const ifaddrs* entry = interfaces; entry; entry = entry->ifa_next) {
    // An interface without an address has a null pointer here.
    const int family = entry->ifa_addr ? entry->ifa_addr->sa_family : AF_UNSPEC;
    // Compares both flags at once: running, and not the loopback.
    const bool isUp = (entry->ifa_flags & (IFF_RUNNING | IFF_LOOPBACK)) == IFF_RUNNING;
    if (isUp && (family == AF_INET || family == AF_INET6)) return NetworkReachability::ViaLocalAreaNetwork;
  }
  return NetworkReachability::NotReachable;
}

// Tracks the reachability by listening for the kernel's link and address notifications.
class InterfaceWatch : public Service<InterfaceWatch> {
 public:
  NetworkReachability Current() {
    if (!known) {
      // Listens before it asks, so that a change between the two still makes the socket readable
      // and the answer is dropped.
      Listen();
      known = AskTheSystem();
    }
    return *known;
  }

  void Fix(NetworkReachability reachability) {
    // Otherwise a notification would wipe out the fixed answer. As `known` is set from then on,
    // Current doesn't listen again.
    StopListening();
    known = reachability;
  }

 private:
  using Protocol = boost::asio::generic::raw_protocol;

  // Opens a new socket after each notification. Notifications are never read, so none can pile up or be missed.
  void Listen() {
    const sockaddr_nl topics{.nl_family = AF_NETLINK,
                             .nl_groups = RTMGRP_LINK | RTMGRP_IPV4_IFADDR | RTMGRP_IPV6_IFADDR};
    boost::system::error_code error;
    // Replacing the old socket discards its unread notifications and cancels a wait that is still
    // pending.
    news.emplace(Network::Context()).open(Protocol(AF_NETLINK, NETLINK_ROUTE), error);
    if (!error) news->bind(Protocol::endpoint(&topics, sizeof topics, NETLINK_ROUTE), error);
    // Without notifications, the first answer is kept.
    if (error) return;
    news->async_wait(Protocol::socket::wait_read, [self = Ref(this)](boost::system::error_code error) {
      // A cancelled wait comes with an error. `news` is checked as well, because StopListening may
      // run when a successful wait is already queued.
      if (!error && self && self->news) self->known.reset();
    });
  }

  void StopListening() { news.reset(); }
  void OnDestroy() override { StopListening(); }

  std::optional<NetworkReachability> known;
  std::optional<Protocol::socket> news;
};

void ApplyOption() {
  if (!reachabilityOption) return;
  // In the order of NetworkReachability, as the index becomes its value: "carrier" is 1,
  // ViaCarrierDataNetwork.
  constexpr std::array<std::string_view, 3> Words = {"none", "carrier", "lan"};
  const auto word = std::ranges::find(Words, reachabilityOption.Text());
  if (word == Words.end()) throw UsageError("--reachability is none, carrier or lan");
  OverrideReachability(static_cast<NetworkReachability>(word - Words.begin()));
}

const FramePass applying(FrameStage::Startup, "Reachability", &ApplyOption);

}  // namespace

NetworkReachability Reachability() { return InterfaceWatch::I()->Current(); }

void OverrideReachability(NetworkReachability reachability) { InterfaceWatch::I()->Fix(reachability); }

}  // namespace Qel
