#pragma once

#include "online/net/IMaintenanceHandler.h"
#include "ui/framework/screens/OnlineState.h"

namespace Qel {

// Shows the maintenance message, and asks the server again each time the player closes it. The application reboots when
// the server no longer reports maintenance.
class StateMaintenance : public OnlineState, public IMaintenanceHandler {
 public:
  // The delay after each response, which limits how often a player can ask the server.
  static constexpr float PauseSeconds = 5;

  Delivery MaintenanceDelivery() const override { return Delivery::Response; }

 private:
  void OnStart() override;
  void GoBoot() override;
  Task<> Run();
  Task<> WaitForTheEnd();

  bool isAsking = false;  // a 503 makes the connection ask for a reboot, which must then wait
};

}  // namespace Qel
