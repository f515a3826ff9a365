#pragma once

#include <string>

#include "engine/task/Task.h"
#include "proto/Forward.h"

namespace Qel {

enum class NetworkButtonMode { RETRY, CLOSE, RETRY_AND_CANCEL };

// What the network dialog shows. The texts may come from the server: they are for the player, not for the log.
struct NetworkDialogContent {
  NetworkButtonMode buttonMode = NetworkButtonMode::RETRY;
  ::enm::Result result{};
  std::string hostName;
  std::string dbgMessage;
  std::string stackTrace;
  int failures = 1;  // how often the request has failed by now
};

// What the home connection needs of the screens. An Object that has them puts itself into HomeRequest::dialogs.
// It is asked for one dialog at a time, and loads, keeps and reloads them as it sees fit.
class INetworkDialogs {
 public:
  // Ends when the dialog has closed: true if the player chose to retry.
  virtual Task<bool> RunNetworkDialog(NetworkDialogContent content) = 0;
  // Tells that the server refuses this version of the program.
  virtual Task<> RunUpdateDialog() = 0;
  // The overlay that blocks input. Either value may come several times in a row.
  virtual void SetNetworkLoading(bool shown) = 0;

 protected:
  ~INetworkDialogs() = default;
};

}  // namespace Qel
