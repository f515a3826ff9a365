#pragma once

namespace Qel {

// A state of the application that tells the player of a maintenance itself. While it is the running state, a request
// that meets one shows no dialog.
class IMaintenanceHandler {
 public:
  enum class Delivery {
    Response,   // the request gives a failed response: for the maintenance's own state
    Exception,  // it throws HomeResponseException, whatever the mode: for the login
  };

  virtual Delivery MaintenanceDelivery() const = 0;

 protected:
  ~IMaintenanceHandler() = default;
};

}  // namespace Qel
