#pragma once

#include <set>

#include "online/net/INetworkDialogs.h"

namespace Qel {

// What to do when one request fails in an ordinary way. An old version, a maintenance and the results that need a
// reboot are dealt with whatever it says.
struct HomeRequestOption {
  static HomeRequestOption Default() { return {}; }
  static HomeRequestOption Cancellation() { return {.buttonMode = NetworkButtonMode::RETRY_AND_CANCEL}; }
  static HomeRequestOption Pass() { return {.ignoreAllError = true}; }
  // While the player is doing something else: the loading overlay would swallow a press.
  static HomeRequestOption InBackground() { return {.ignoreAllError = true, .dontShowLoading = true}; }
  // The same for a request whose failure the player has to know.
  static HomeRequestOption CancellationInBackground() {
    return {.buttonMode = NetworkButtonMode::RETRY_AND_CANCEL, .dontShowLoading = true};
  }

  HomeRequestOption& AddIgnoreError(::enm::Result result) {
    ignoreError.insert(result);
    return *this;
  }

  NetworkButtonMode buttonMode = NetworkButtonMode::RETRY;
  std::set<::enm::Result> ignoreError;  // these go to the caller without a dialog or an exception
  bool ignoreAllError = false;
  bool dontShowLoading = false;
};

}  // namespace Qel
