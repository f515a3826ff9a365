#pragma once

#include <cstdint>

namespace Qel {

class BattleClient;

// Tells the server whom a spectator watches: at an interval, and at once when that changes. The server then sends the
// world around that player. The spectator's cockpit owns it.
class AudienceUpdateComponent {
 public:
  void Update(BattleClient& client, int32_t objectId, float deltaTime);

  float sendingInterval = 0;

 private:
  float sendingTimer = 0;
  int32_t lastObjectId = 0;
};

}  // namespace Qel
