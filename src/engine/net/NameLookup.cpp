/*
 * Finds a host's numeric addresses through the system. LookUpHost first has the text read as a
 * numeric address, which needs no network; if that yields nothing, it asks for the name in a job,
 * as the answer may take long.
 */
#include "engine/net/NameLookup.h"

#include <algorithm>

#include <netdb.h>

#include "engine/base/Finally.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

std::vector<std::string> AskTheSystem(const std::string& host, int flags) {
  // Without a socket type, each address would be listed once per type.
  const addrinfo wanted{.ai_flags = flags, .ai_socktype = SOCK_STREAM};
  addrinfo* found = nullptr;
  if (getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0) return {};
  const Finally release([&] { freeaddrinfo(found); });

  std::vector<std::string> addresses;
  // One pass per family puts IPv4 first, whatever the system's order.
  for (const int family : {AF_INET, AF_INET6}) {
    for (const addrinfo* entry = found; entry; entry = entry->ai_next) {
      char text[NI_MAXHOST];
      if (entry->ai_family != family) continue;
      if (getnameinfo(entry->ai_addr, entry->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) != 0) continue;
      if (std::ranges::count(addresses, text) == 0) addresses.emplace_back(text);
    }
  }
  return addresses;
}

}  // namespace

Task<std::vector<std::string>> LookUpHost(std::string host) {
  std::vector<std::string> addresses = AskTheSystem(host, AI_NUMERICHOST);
  if (addresses.empty()) addresses = co_await RunJob([host] { return AskTheSystem(host, 0); });
  if (addresses.empty()) throw NetError(NetError::Kind::NameNotFound, "can't find the host " + host);
  co_return addresses;
}

}  // namespace Qel
