#pragma once

#include <optional>

#include "battle/weapons/Weapon.h"

namespace Qel {

class CockpitBattle;
class FxFieldArea;

struct ChargedActionData : GangActionData {
  void Fields(FieldVisitor& f);

  float requiredChargeTime = 0;
  std::optional<float> startCameraAngle;  // the pitch that the owner's camera takes as the charge begins
};

// A gang action that is held until it is charged, and then released. Its record is a ChargedActionData. The player who
// steers it sees a preview of its reach from the moment that it is charged. Overrides call these functions first.
class ChargedAction : public Weapon {
 public:
  void StartAimState() override;
  void UpdateAimIntel(KeyInput& key, float deltaTime) override;
  void EndAimState() override;

 protected:
  bool IsCharged() const { return chargeLevel.value >= chargeLevel.max; }

  // These two run only on the device that steers the owner. BeginPreview shapes the cleared indicator as the charge
  // begins. UpdatePreview runs after UpdateAim, in each frame in which the action is fully charged.
  virtual void BeginPreview(FxFieldArea&) {}
  virtual void UpdatePreview(FxFieldArea&) {}
  // In each frame of the charge, on the server and on the steering device.
  virtual void UpdateAim(KeyInput&) {}

  // The distance that the owner chooses, within these limits. It writes the choice into the keys, as a share of the
  // span in `attackRotationX`, which is how the server and the other clients learn it.
  float UpdateRange(KeyInput& key, float minDistance, float maxDistance);
  // The share that the camera chooses. By default it is where the reticle meets the ground.
  virtual float UpdateRangeByCamera(const CockpitBattle& cockpit, float minDistance, float maxDistance) const;
  // The distance that such a key holds. It lies within the limits, whatever a client has sent.
  static float ChosenDistance(const KeyInput& key, float minDistance, float maxDistance);

 private:
  FxFieldArea* Indicator() const;
};

}  // namespace Qel
