#pragma once

#include "engine/object/Service.h"
#include "online/net/INetworkDialogs.h"

namespace Qel {

// Answers the dialogs while there are no screens: it logs the result, waits a moment, and retries where that is the
// only button.
class UnattendedDialogs : public Service<UnattendedDialogs>, public INetworkDialogs {
 public:
  Task<bool> RunNetworkDialog(NetworkDialogContent content) override;
  Task<> RunUpdateDialog() override;
  void SetNetworkLoading(bool) override {}
};

}  // namespace Qel
