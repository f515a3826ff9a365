#pragma once

#include "online/net/IMaintenanceHandler.h"
#include "ui/framework/screens/OnlineState.h"

namespace Qel {

// Tells the player of a maintenance, and asks the server again each time that they close the message. When it is
// over, or the server answers anything else, the application starts anew.
class StateMaintenance : public OnlineState, public IMaintenanceHandler {
 public:
  // Between an answer and what follows from it, so that no player can ask more often.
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
