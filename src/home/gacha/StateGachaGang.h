#pragma once

#include "home/gacha/GachaNetworkClient.h"
#include "ui/framework/screens/OnlineState.h"

namespace Qel {

// A draw of a gang, or of a costume, which the server has booked already. The lobby waits for it, and comes back
// whatever happens here.
class StateGachaGang final : public OnlineState {
 public:
  struct Regulation {
    GangGachaAnswer playGachaResult;
  };

  std::optional<Regulation> regulation;

 private:
  void OnStart() override { Begin(Run()); }
  Task<> Run();
  Task<> Show();
};

}  // namespace Qel
