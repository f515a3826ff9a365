#pragma once

#include "battle/hud/HudParts.h"
#include "battle/hud/floats/FollowTransform3DTo2D.h"

// The floating elements that stay with a player, an enemy, a drone or a chest for the whole battle.
namespace Qel {

class AimTarget;
class CanvasGroup;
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
  // Fades while the viewer fights and the element is about something else.
  void Recede(const Cockpit& viewer, bool isInFight) const;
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
  bool HasReceded() const;

  Ref<AimTarget> target;
  Ref<FollowTransform3DTo2D> followTransform;
  Ref<CanvasGroup> fadingGroup;  // may be empty

 private:
  // Whether it can wait until the fight is over.
  virtual bool IsAside(const Cockpit& viewer) const;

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
  Ref<FillableGraphic> imageLossGauge;
  float lossAnimationDuration = 0.6f;
  AnimationValue lossAnimation;
};

// The base of the marks that lead somewhere: with the distance, with a hint if that is much higher or lower than the
// viewed player, and with the way to turn if it is outside the picture.
class UIFloatTarget : public UIFloatWidget {
 public:
  void Fields(FieldVisitor& f) override;
  void ShowBeginnerGuide(bool isShown) { hasBeginnerGuide = isShown; }
  // Of the marks that are behind the viewer, only the nearest says so. Call it once all are up to date.
  static void NameNearestBehind(std::span<const Ref<UIFloatWidget>> widgets);

 protected:
  Vec3 FromCamera(const Cockpit& viewer) const;
  void ShowWay(const Cockpit& viewer);
  // Zero shows none.
  void ShowDistance(float distance);

 private:
  Ref<SceneObject> rootArrowUpper;
  Ref<SceneObject> rootArrowLower;
  Ref<SceneObject> rootWay;  // its children: an arrow to the right, and one that turns back
  Ref<SceneObject> textBehind;
  NumberText textDistance;
  float textDistanceVisibleDistance = 0;
  Ref<SceneObject> imageBeginnerGuide;
  bool hasBeginnerGuide = false;
  std::optional<float> distanceBehind;  // while it is behind the viewer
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

// The mark of a chest with how far it is broken. The great chest has it, the nearest one close by, and those that the
// viewed player is breaking. The hint for beginners stands at the one close by, if there is any.
class UIFloatTreasureChest final : public UIFloatTarget {
 public:
  void Fields(FieldVisitor& f) override;
  void Setup(TreasureChestClient& shown, bool hasBeginnerGuide);
  void UpdateMethod(const Cockpit& viewer) override;

 private:
  void ShowSign(const Cockpit& viewer, bool isShown);

  Ref<FillableGraphic> imageProgress;
  float progressAnimationDuration = 0.2f;
  Ref<SceneObject> iconChest;
  Ref<SceneObject> iconGreatChest;  // the same as on the map

  Ref<TreasureChestClient> chest;
  bool hasGuide = false;
  AnimationValue progressAnimation;
  Ref<FollowTransform3DTo2D> targetSign;
};

}  // namespace Qel
