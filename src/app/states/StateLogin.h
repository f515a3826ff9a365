#pragma once

#include "online/net/IMaintenanceHandler.h"
#include "proto/Forward.h"
#include "ui/framework/screens/OnlineState.h"

namespace Qel {

// Logs the client in after the boot: asks for the server addresses, logs the stored user in, and opens the push
// channel. The next state is the home (for a new account, the opening first), the introduction if there is no such
// user, or the maintenance state.
class StateLogin : public OnlineState, public IMaintenanceHandler {
 public:
  struct Regulation {
    bool fromIntroduction = false;  // the servers are known, and the session is open
    bool needLinkAccountAfterLogin = false;
  };

  Delivery MaintenanceDelivery() const override { return Delivery::Exception; }

  // Asks the home server where the content and the web pages are. That needs no login.
  static Task<> FindServers();

  Regulation regulation;

 private:
  void OnStart() override;
  Task<> Run();
  Task<> LogIn();
  void HandleRefusal(::enm::Result result);
  void OpenSession(const ::common::User& user);
};

}  // namespace Qel
