#pragma once

#include "online/net/IMaintenanceHandler.h"
#include "proto/Forward.h"
#include "ui/framework/screens/OnlineState.h"

namespace Qel {

// Turns a booted client into one that is logged in: asks where the servers are, logs the stored user in, and opens
// the push channel. It leads to the home (a new account by way of the opening), to the introduction if there is no such
// user, or to the maintenance.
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
