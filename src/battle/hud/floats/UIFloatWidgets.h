#pragma once

#include "battle/hud/HudParts.h"
#include "battle/hud/floats/FollowTransform3DTo2D.h"

// The floating elements that stay with a player, an enemy, a drone or a chest for the whole battle.
namespace Qel {

class AimTarget;
class Cockpit;
class FillableGraphic;
class PlayerShared;
class TreasureChestClient;
struct AttackParam;

bool IsSlowedByGold(const PlayerShared& player);

// Their base. Each decides by itself whether it shows, and switches its own object; so the cockpit steps it.
class UIFloatWidget : public UiComponent {
 public:
  void Fields(FieldVisitor& f) override;
  // The viewer has a viewed player.
  virtual void UpdateMethod(const Cockpit& viewer) = 0;
  int32_t TargetId() const;
  // Its target was hit: it shakes, and notes the attacker.
  void OnDamage(const AttackParam& attack);

 protected:
  static bool IsInPlay(const PlayerShared& player);
  static bool IsTopPlayer(const Cockpit& viewer, const PlayerShared& player);
  static bool ShowsStatuses(const Cockpit& viewer);
  static bool ShowsBadges(const Cockpit& viewer);

  void Follow(AimTarget& followed, const Vec3& offset);
  // Whether the viewed player has hit the target in the last moments.
  bool WasHitBy(const Cockpit& viewer) const;

  Ref<AimTarget> target;
  Ref<FollowTransform3DTo2D> followTransform;

 private:
  struct DamageDisplayInfo {
    int32_t attackerObjectId = 0;
    double time = 0;
  };

  Ref<TweenSet> animDamageShake;
  std::vector<DamageDisplayInfo> damageDisplayInfos;  // the last hit of each attacker
};

// The life of an enemy or a drone, for a while after the viewed player has hit it. Its maker reports the hits.
class UIFloatEnemyStatus final : public UIFloatWidget {
 public:
  void Fields(FieldVisitor& f) override;
  void Setup(AimTarget& enemy, float height);
  void UpdateMethod(const Cockpit& viewer) override;

 private:
  Ref<FillableGraphic> imageHpGauge;
};

// The base of the marks that lead somewhere: with the distance, and with an arrow up or down if that is outside the
// picture and much higher or lower than the camera.
class UIFloatTarget : public UIFloatWidget {
 public:
  void Fields(FieldVisitor& f) override;
  void ShowBeginnerGuide(bool isShown) const { imageBeginnerGuide->SetActive(isShown); }

 protected:
  Vec3 FromCamera(const Cockpit& viewer) const;
  void ShowArrows(const Cockpit& viewer) const;
  // Zero shows none.
  void ShowDistance(float distance);

 private:
  Ref<SceneObject> rootArrowUpper;
  Ref<SceneObject> rootArrowLower;
  NumberText textDistance;
  float textDistanceVisibleDistance = 0;
  Ref<SceneObject> imageBeginnerGuide;
};

// The medal of the top player, if that is a rival and near enough.
class UIFloatPlayerBadge final : public UIFloatTarget {
 public:
  void Fields(FieldVisitor& f) override;
  void Setup(PlayerShared& shown);
  void UpdateMethod(const Cockpit& viewer) override;

 private:
  Ref<SceneObject> iconEnemyWeight;
  Ref<PlayerShared> player;
};

// The mark of a chest whose `isShowIcon` is set, with how far it is broken.
class UIFloatTreasureChest final : public UIFloatTarget {
 public:
  void Fields(FieldVisitor& f) override;
  void Setup(TreasureChestClient& shown);
  void UpdateMethod(const Cockpit& viewer) override;

 private:
  void ShowSign(const Cockpit& viewer, bool isShown);

  Ref<FillableGraphic> imageProgress;
  float progressAnimationDuration = 0.2f;
  Ref<SceneObject> iconChest;
  Ref<SceneObject> iconGreatChest;  // the same as on the map

  Ref<TreasureChestClient> chest;
  AnimationValue progressAnimation;
  Ref<FollowTransform3DTo2D> targetSign;
};

}  // namespace Qel
