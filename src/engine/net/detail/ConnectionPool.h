#pragma once

#include <deque>
#include <string>

#include "engine/net/detail/Connection.h"
#include "engine/object/Service.h"

namespace Qel {

// The connections that wait for another HTTP request.
class ConnectionPool : public Service<ConnectionPool> {
 public:
  // Empty if there is none to that server.
  Own<Connection> Take(const Url& url);
  void Keep(const Url& url, Own<Connection> connection);
  void Clear() { idle.clear(); }

 private:
  struct Idle {
    std::string origin;
    Own<Connection> connection;
    double since;
  };

  void OnDestroy() override { Clear(); }

  std::deque<Idle> idle;  // the oldest first
};

}  // namespace Qel
