#pragma once

#include <string>
#include <vector>

#include "battle/protocol/values/TreasureChestKinds.h"
#include "engine/object/Asset.h"
#include "engine/physics/Colliders.h"
#include "render/fx/Fx.h"

namespace Qel {

// The shape, the look and the sounds of each kind of treasure chest.
struct TreasureChestSettings : Asset {
  enum class ColliderType { Box, Capsule, Sphere };

  // Effects that play while the life is between the two rates.
  struct DamageEffect {
    void Fields(FieldVisitor& f);
    std::vector<Game::Fx> fx;
    float triggerHpRate = 0;
    float releaseHpRate = -1;
    bool useHpAnimation = false;  // the effect's clip "hp animation" follows the life
    float hpAnimationMaxTimeRate = 1;
  };

  // A sound that loops from that rate of life on.
  struct RemainingHpPhaseSe {
    void Fields(FieldVisitor& f);
    float triggerHpRate = 0;
    std::string sePath;
  };

  struct Data {
    void Fields(FieldVisitor& f);
    TreasureChestType typeId = TreasureChestType::Invalid;
    std::string fxPath;  // the model's template
    ColliderType colliderType = ColliderType::Box;
    Vec3 colliderSize;  // its y also lifts the round shapes
    float colliderRadius = 0;
    float colliderHeight = 0;
    AxialCollider::Along colliderDirection = AxialCollider::Along::Y;
    Vec3 aimTargetOffset;
    Vec3 badgePosition;
    bool isValidAutoAimTarget = true;
    bool disableMainFxOnUnlock = false;  // breaking hides the model
    bool disableAllOnUnlock = false;     // and takes the colliders away too
    float maxBrokenRatio = 0.85f;
    std::vector<DamageEffect> damageFx;
    float seDistance = 1;
    std::vector<RemainingHpPhaseSe> remainingHpPhaseSe;
  };

  void Fields(FieldVisitor& f);
  // Throws std::out_of_range for a kind without an entry.
  const Data& Of(TreasureChestType type) const;

  std::vector<Data> datas;
};

}  // namespace Qel
