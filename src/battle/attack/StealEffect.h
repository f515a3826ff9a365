#pragma once

namespace Qel {

class PlayerShared;
class SceneObject;

// Sends an effect that has just begun on a victim to the thief's chest. Returns how long it lasts: 0 for an effect
// that can't fly.
float SendStealEffect(SceneObject& effect, const PlayerShared& thief);

}  // namespace Qel
