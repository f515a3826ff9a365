#pragma once

#include "home/gacha/GachaNetworkClient.h"
#include "ui/framework/screens/OnlineState.h"

namespace Qel {

class BulletGachaResult;

// A draw of cards, which the server has booked already. It runs before the lobby, which waits for it, and comes back
// whatever happens here.
class StateGachaBullet final : public OnlineState {
 public:
  struct Regulation {
    BulletGachaAnswer playGachaResult;
    PlayBulletGachaParam playGachaParam;
  };

  std::optional<Regulation> regulation;

 private:
  void OnStart() override { Begin(Run()); }
  Task<> Run();
  Task<> Show();
  // Shows what was drawn until the player draws again, or wants no more.
  Task<std::optional<BulletGachaAnswer>> DrawAgain(Ref<BulletGachaResult> result, BulletGachaAnswer last) const;
};

}  // namespace Qel
