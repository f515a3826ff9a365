// The widgets that float over players, drones and chests.

#include "battle/cockpit/Cockpit.h"

namespace Qel {

void Cockpit::AddFloatUI(TreasureChestClient&) {}
void Cockpit::AddFloatUI(DroneClient&) {}
void Cockpit::AddFloatUI(PlayerShared&) {}
void Cockpit::UpdateUITopPlayer() {}

}  // namespace Qel
