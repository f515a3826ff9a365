#pragma once

namespace Qel {

// An application state that shows the maintenance message itself. While it is the running state, a request that fails
// because of maintenance shows no dialog.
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
