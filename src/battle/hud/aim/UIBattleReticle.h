#pragma once

#include "battle/hud/HudParts.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class FillableGraphic;
class Graphic;
class Weapon;

// The look of one of the HUD's reticles, with its ammunition. It only shows what it is told. Every part but
// `rootReticle` is optional.
class UIBattleReticle final : public UiComponent {
 public:
  void Fields(FieldVisitor& f) override;

  void OnChangeAmmo(const Weapon& weapon);
  // It closes in on a target, and takes the enemy's colour.
  void ShowLock(const Weapon& weapon, bool isLocked, float deltaTime);
  // `metresTooFar` is how far the held target lies beyond the weapon's range.
  void ShowMarks(bool canMeleeAttack, int32_t metresTooFar);

  Ref<SceneObject> rootPlayerStatus;  // the HUD puts the player's status here

 private:
  void OnEnable() override { lockRate = 0; }
  void ShowAmmoIcons(int32_t ammo, int32_t ammoMax);

  Ref<RectTransform> rootReticle;
  std::vector<Ref<Graphic>> imageReticleParts;
  Color colorDefault;
  Color colorEnterEnemy;
  Vec2 sizeLocked;            // a region's reticle takes the weapon's region instead
  float sizeExpandDelta = 0;  // it is this much larger without a target
  float lockOnDuration = 0.1f;

  Ref<FillableGraphic> imageAmmoGauge;
  Vec2 ammoFillRange{0, 1};  // the gauge's fill amount when it is empty, and when it is full
  Color colorAmmoGaugeDefault;
  Color colorAmmoGaugeHeatMin;
  Color colorAmmoGaugeHeatMax;
  Color colorAmmoGaugeOverheat;
  NumberText textAmmo;
  Ref<SceneObject> rootAmmoIconGauge;    // its first child is copied for each shot, and has the child "On"
  Ref<SceneObject> imageAmmoIconBullet;  // these two tell what the gauge shows
  Ref<SceneObject> imageAmmoIconHeat;
  Ref<SceneObject> imageAmmoEmpty;
  Ref<SceneObject> imageAmmoOverheat;

  Ref<SceneObject> imageCanMeleeAttack;
  Ref<SceneObject> rootTargetDistance;
  NumberText textTargetDistance;

  float lockRate = 0;
};

}  // namespace Qel
