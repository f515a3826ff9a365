#pragma once

#include "battle/hud/HudParts.h"
#include "battle/hud/floats/FollowTransform3DTo2D.h"

// The floating elements that stay with a player, an enemy, a drone or a chest for the whole battle.
namespace Qel {

class AimTarget;
class Cockpit;
class FillableGraphic;
class Graphic;
class PlayerShared;
class TreasureChestClient;
class UIFloatChatBalloon;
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
  void Follow(AimTarget& followed, const Vec3& offset);
  // Whether the viewed player has hit the target in the last moments.
  bool WasHitBy(const Cockpit& viewer) const;

  Ref<AimTarget> target;
  Ref<FollowTransform3DTo2D> followTransform;

 private:
  struct Hit {
    int32_t attackerObjectId = 0;
    double time = 0;
  };

  Ref<TweenSet> animDamageShake;
  std::vector<Hit> lastHits;  // one for each attacker
};

// A player's name, level, life and gold. Team mates always have theirs, and rivals for a while after the viewed player
// has hit them. The HUD embeds one more, which stands beside the reticle.
class UIFloatPlayerStatus final : public UIFloatWidget {
 public:
  void Fields(FieldVisitor& f) override;
  void Setup(PlayerShared& shown);
  void SetupEmbedded(PlayerShared& shown);
  void UpdateMethod(const Cockpit& viewer) override;

 private:
  struct TeamColors {
    void Fields(FieldVisitor& f);
    Color name;
    Color hpGauge;
    Color shieldGauge;
  };

  void Bind(PlayerShared& shown);
  bool IsVisibleTo(const Cockpit& viewer) const;
  void ShowLevel();
  void ShowLife(const TeamColors& colors);
  void ShowTeamMembers(bool isShown) const;
  void ShowChat(const Cockpit& viewer, bool isShown);

  Ref<Text> textPlayerName;
  NumberText textGold;
  NumberText textLevel;
  Ref<TweenSet> animLevelUp;
  Ref<FillableGraphic> imageHpGauge;      // up to the damage stop point
  Ref<FillableGraphic> imageShieldGauge;  // all of the life, behind it
  Ref<FillableGraphic> imageLossGauge;    // behind both, and slower
  Ref<TweenSet> animShieldBreak;
  Ref<SceneObject> rootGoldRank;
  Ref<SceneObject> rootEnemyTeamMember;  // a mark for each team mate
  Color colorEnemyTeamMemberAlive;
  Color colorEnemyTeamMemberDead;
  TeamColors friendColors;
  TeamColors enemyColors;
  float hpAnimationDuration = 0.1f;
  float lossAnimationDuration = 0.6f;
  float goldAnimationDuration = 0.5f;
  float ownHeightRate = 0;  // the viewed player's own sits at this share of its height, and by this offset
  Vec2 ownUiPositionOffset;

  Ref<PlayerShared> player;
  bool manageSelf = false;
  AnimationValue hpAnimation;
  AnimationValue lossAnimation;
  AnimationValue goldAnimation;
  size_t messageLogNum = 0;
  Ref<UIFloatChatBalloon> prevBalloon;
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

// The base of the marks that lead somewhere: with the distance, and with an arrow if that is off the screen and much
// higher or lower.
class UIFloatTarget : public UIFloatWidget {
 public:
  void Fields(FieldVisitor& f) override;
  void ShowBeginnerGuide(bool isShown) const { Show(imageBeginnerGuide, isShown); }

 protected:
  Vec3 FromCamera(const Cockpit& viewer) const;
  void ShowWay(const Vec3& fromCamera, bool withDistance);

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

// The mark of a chest that is worth going to, or that the viewed player is breaking, with how far it is broken.
class UIFloatTreasureChest final : public UIFloatTarget {
 public:
  void Fields(FieldVisitor& f) override;
  void Setup(TreasureChestClient& shown);
  void UpdateMethod(const Cockpit& viewer) override;

 private:
  void ShowSign(const Cockpit& viewer, bool isShown);

  Ref<FillableGraphic> imageProgress;
  float progressAnimationDuration = 0.2f;

  Ref<TreasureChestClient> chest;
  AnimationValue progressAnimation;
  Ref<FollowTransform3DTo2D> targetSign;
};

}  // namespace Qel
