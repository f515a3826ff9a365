#pragma once

#include <optional>

#include "battle/cockpit/AttackCameraEffect.h"
#include "battle/protocol/values/AttackKinds.h"
#include "core/StepOrder.h"
#include "engine/object/Asset.h"
#include "render/fx/Fx.h"

namespace Qel {

class Cockpit;
class ImpulseSource;
class VirtualCameraController;
class Volume;
class VolumeProfile;

// Lets the viewer feel a hit (a shake, a flash and a glitch) and their own shots (a push and a kick). It sits below
// the main camera. A request starts at the next step, if the quality level has that effect.
class CameraEffect final : public Component {
 public:
  static constexpr int StepOrder = StepPlace::Hud;  // before the cockpit turns the look point

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  void RequestDamage(DamageEffectType type) { requestedDamage = type; }
  void RequestAttack() { isAttackRequested = true; }
  // `controller` is that of the camera which is shown while the weapon fires.
  void SetAttackEffect(const AttackCameraEffect& effect, Ref<VirtualCameraController> controller, Ref<Cockpit> owner);
  void ClearReferences();

 private:
  struct DamageEffect {
    void Fields(FieldVisitor& f);

    std::vector<Game::Fx> fx;
    std::vector<Game::Fx> fxShield;
    Ref<ImpulseSource> impulseSource;
    Vec3 shakeImpulseVelocity;
    Ref<Volume> postProcessVolume;
    AssetRef<VolumeProfile> postProcessProfileDefault;
    AssetRef<VolumeProfile> postProcessProfileShield;
    float postProcessDuration = 0.4f;
    Curve postProcessIntensity;
    float analogGlitchDuration = 0.2f;
    Curve analogGlitchScanLineJitterIntensity;
    Curve analogGlitchVerticalJumpIntensity;
    Curve analogGlitchHorizontalShakeIntensity;
    Curve analogGlitchColorDriftIntensity;
  };
  // Degrees by which the pitch is raised.
  struct Recoil {
    float secondsLeft = 0;
    float power = 0;
    float carried = 0;
    float applied = 0;
  };

  void OnStart() override;
  void BeginDamage(DamageEffectType type);
  void StepDamage();
  void BeginAttack();
  void StepAttack();

  DamageEffect damageEffect;
  std::optional<DamageEffectType> requestedDamage;
  std::optional<float> secondsSinceDamage;
  AssetRef<VolumeProfile> damageProfile;

  AttackCameraEffect attackEffect;
  Ref<VirtualCameraController> attackCamera;
  Ref<Cockpit> cockpit;
  bool isAttackRequested = false;
  float zoomDurationTimeCount = 0;
  Recoil recoil;
};

}  // namespace Qel
