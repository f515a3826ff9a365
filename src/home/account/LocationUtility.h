#pragma once

#include "engine/task/Task.h"
#include "proto/Forward.h"

// Where the device is. A transfer has to name it, from a source that can't easily be forged.
namespace Qel::LocationUtility {

enum class ELocationState {
  Success,
  Cancel,
  Failed,
  Zero,  // a reading of 0, 0 is none
  ErrorDeviceSetting,
  ErrorMockLocation,
  ErrorFakeLocationApp,
};

struct LocationInfo {
  ::common::LocationInfo ToProtocol() const;

  ELocationState result = ELocationState::Success;
  double latitude = 0;  // in degrees
  double longitude = 0;
};

// Asks the player for the permission, and explains it. Returns whether they have given it.
Task<bool> RequestPermission();
// Waits a few seconds for the positioning. Cancel the task to stop it. Needs the ParamAllCatalog.
Task<LocationInfo> GetLocation();
// Whether the server is told not to check the position of this model. Needs the ParamAllCatalog.
bool IsDisableLocationCheck();

}  // namespace Qel::LocationUtility
