/*
 * Turns the values it is given into the look of a reticle and its ammunition gauge. OnChangeAmmo
 * reduces rounds or heat to one fill rate and a colour, and sets the gauge, the number and the
 * icons. ShowLock has to be called again and again, as it moves lockRate by one step each time and
 * takes the size from it. OnEnable sets that rate back to 0, so a reticle that is enabled again
 * starts wide.
 */
#include "battle/hud/aim/UIBattleReticle.h"

#include "battle/hud/aim/Aiming.h"
#include "battle/weapons/Weapon.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {
namespace {

const Registered<UIBattleReticle> registered;

}  // namespace

void UIBattleReticle::Fields(FieldVisitor& f) {
  f("rootPlayerStatus", rootPlayerStatus);
  f("rootReticle", rootReticle);
  f("imageReticleParts", imageReticleParts);
  f("colorDefault", colorDefault);
  f("colorEnterEnemy", colorEnterEnemy);
  f("sizeLocked", sizeLocked);
  f("sizeExpandDelta", sizeExpandDelta);
  f("lockOnDuration", lockOnDuration);
  f("imageAmmoGauge", imageAmmoGauge);
  f("ammoFillRange", ammoFillRange);
  f("colorAmmoGaugeDefault", colorAmmoGaugeDefault);
  f("colorAmmoGaugeHeatMin", colorAmmoGaugeHeatMin);
  f("colorAmmoGaugeHeatMax", colorAmmoGaugeHeatMax);
  f("colorAmmoGaugeOverheat", colorAmmoGaugeOverheat);
  f("textAmmo", textAmmo.text);
  f("rootAmmoIconGauge", rootAmmoIconGauge);
  f("imageAmmoIconBullet", imageAmmoIconBullet);
  f("imageAmmoIconHeat", imageAmmoIconHeat);
  f("imageAmmoEmpty", imageAmmoEmpty);
  f("imageAmmoOverheat", imageAmmoOverheat);
  f("imageCanMeleeAttack", imageCanMeleeAttack);
  f("rootTargetDistance", rootTargetDistance);
  f("textTargetDistance", textTargetDistance.text);
}

void UIBattleReticle::OnChangeAmmo(const Weapon& weapon) {
  const int32_t ammoMax = weapon.AmmoMax();
  const bool isHeat = weapon.UsesHeatGauge();
  float fill = ammoMax > 0 ? float(weapon.ammo) / float(ammoMax) : 0;
  Color color = colorAmmoGaugeDefault;
  if (isHeat && weapon.isOverheat) {
    const float coolingTime = weapon.OverheatCoolingTimeMax();
    // The fill is a share of the cooling time: 1.5 of 2 seconds give 0.75. If either is zero the
    // gauge is full, and nothing is divided by zero.
    fill = weapon.overheatCoolingTime > 0 && coolingTime > 0 ? weapon.overheatCoolingTime / coolingTime : 1;
    color = colorAmmoGaugeOverheat;
  } else if (isHeat) {
    // Heat is the part that is spent: 30 of 40 rounds fill a heat gauge to 0.25, in a colour a
    // quarter of the way from the minimum to the maximum.
    fill = 1 - fill;
    color = Lerp(colorAmmoGaugeHeatMin, colorAmmoGaugeHeatMax, fill);
  }

  if (imageAmmoGauge) {
    imageAmmoGauge->object->Parent()->SetActive(ammoMax > 0);
    // With a range of 0.1 to 0.6, a half full gauge gets 0.35.
    imageAmmoGauge->SetFillAmount(Lerp(ammoFillRange.x, ammoFillRange.y, fill));
    imageAmmoGauge->SetColor(color);
  }
  if (textAmmo.text) {
    textAmmo.text->object->SetActive(!isHeat && ammoMax > 1);
    textAmmo.Set(weapon.ammo);
  }
  if (rootAmmoIconGauge) ShowAmmoIcons(weapon.ammo, ammoMax);

  Show(imageAmmoIconBullet, !isHeat);
  Show(imageAmmoIconHeat, isHeat);

  const bool isSpent = weapon.ammo <= 0 && ammoMax > 1;
  Show(imageAmmoEmpty, isSpent && !isHeat);
  Show(imageAmmoOverheat, isSpent && isHeat);
}

void UIBattleReticle::ShowAmmoIcons(int32_t ammo, int32_t ammoMax) {
  // Icons are added but not removed: after a weapon with 6 rounds, one with 4 leaves two spare
  // icons, which the loop below switches off.
  while (std::cmp_less(rootAmmoIconGauge->ChildCount(), ammoMax))
    Instantiate(*rootAmmoIconGauge->Child(0), rootAmmoIconGauge);
  int32_t index = 0;
  for (SceneObject& icon : rootAmmoIconGauge->Children()) {
    icon.SetActive(index < ammoMax);
    icon.FindChild("On")->SetActive(index++ < ammo);
  }
}

void UIBattleReticle::ShowLock(const Weapon& weapon, bool isLocked, float deltaTime) {
  for (const Ref<Graphic>& part : imageReticleParts) part->SetColor(isLocked ? colorEnterEnemy : colorDefault);

  Vec2 size = sizeLocked;
  const WeaponData& data = weapon.Data();
  if (data.aimType == WeaponData::AimType::Region) {
    // The region scales with the height of this component: at 720, a width of 300 becomes 200.
    size = Vec2(data.aimRegionWidth, data.aimRegionHeight) * Rectangle().Size().y / RegionScreenHeight;
  }
  // A full change takes lockOnDuration: at 0.1 seconds, a frame of 0.02 moves the rate by 0.2. A
  // target lost midway turns it back from where it is, without a jump.
  lockRate = MoveTowards(lockRate, isLocked ? 1 : 0, deltaTime / lockOnDuration);
  size += sizeExpandDelta * (1 - lockRate);
  if (rootReticle->SizeDelta() != size) rootReticle->SetSizeDelta(size);
}

void UIBattleReticle::ShowMarks(bool canMeleeAttack, int32_t metresTooFar) {
  Show(imageCanMeleeAttack, canMeleeAttack);
  Show(rootTargetDistance, metresTooFar > 0);
  if (rootTargetDistance && metresTooFar > 0) textTargetDistance.Set(metresTooFar, "+0m");
}

}  // namespace Qel
