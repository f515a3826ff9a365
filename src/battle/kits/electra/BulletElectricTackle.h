#pragma once

#include <vector>

#include "battle/kits/common/ServerBullet.h"

namespace Qel {

enum class TackleBoxState { Init, Dash, Attack, Exit = -1 };

// A box that rides with a tackling player and carries its victims along. Clients know its type, but no weapon spawns
// it at present: the electric tackle uses a plain attack volume. Its owner's gang action is that tackle.
class BulletElectricTackleServer final : public ServerBullet<TackleBoxState> {
 public:
  void Setup() override;

  // Puts the box at its owner.
  void Move();
  // Catches the player and knocks it back, unless the box is full.
  void AddTarget(PlayerShared& player);
  // Draws the caught players in front of the box.
  void PullTargets() const;
  void StopTargets() const;

 private:
  void Update(float deltaTime) override;

  std::vector<Ref<PlayerShared>> hitTargets;
};

}  // namespace Qel
