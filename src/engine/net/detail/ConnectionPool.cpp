#include "engine/net/detail/ConnectionPool.h"

#include "engine/frame/Time.h"

namespace Qel {
namespace {

constexpr size_t MaxIdleCount = 16;
// Load balancers and routers drop an idle connection after about a minute, some without notice.
constexpr double MaxIdleSeconds = 45;

}  // namespace

Own<Connection> ConnectionPool::Take(const Url& url) {
  while (!idle.empty() && Time::Real() - idle.front().since > MaxIdleSeconds) idle.pop_front();

  const std::string origin = url.Origin();
  for (size_t i = idle.size(); i-- > 0;) {
    if (idle[i].origin != origin) continue;
    Own<Connection> connection = std::move(idle[i].connection);
    idle.erase(idle.begin() + static_cast<ptrdiff_t>(i));
    if (connection->IsQuiet()) return connection;
  }
  return nullptr;
}

void ConnectionPool::Keep(const Url& url, Own<Connection> connection) {
  if (idle.size() == MaxIdleCount) idle.pop_front();
  idle.push_back({url.Origin(), std::move(connection), Time::Real()});
}

}  // namespace Qel
