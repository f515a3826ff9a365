#pragma once

#include "battle/hud/floats/UIFloatRoot.h"

// The floating elements that show for a moment.
namespace Qel {

class AimTarget;
class Graphic;
class PlayerShared;
class Text;
struct AttackParam;

// The life that a hit takes: no more than is left, and never past the stop point, which is a share of `maxHp`.
int32_t DamageToShow(int32_t power, float hp, int32_t maxHp, float damageStopPoint);

// The base of the numbers that jump out of something, each in a direction of its own. Numbers that follow each other
// take directions that lie far apart, so that a burst of them can be read.
class UIFloatNumber : public UIFloatPooled {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 protected:
  struct Flight {
    Vec3 offset;  // from the target to the start
    float scale = 1;
    float rotationRate = 1;  // multiplies the template's direction
  };

  void Launch(const std::string& number, Ref<SceneObject> start, const Flight& flight);
  // Takes away a number of this kind that has just come out of that object. What it returns, the next number adds.
  template <class Number>
  static int32_t TakeRecent(const SceneObject& start);

  int32_t value = 0;
  Ref<SceneObject> target;
  Ref<Text> textValue;

 private:
  float randomRotationMin = 0;  // degrees anticlockwise from straight up
  float randomRotationMax = 0;
  Ref<SceneObject> transformRotation;
  Ref<SceneObject> transformMove;  // stays upright
};

// The damage of one hit. What the viewed player deals flies to the side. What they take rises over them, and adds up in
// one number, as their life bar tells the rest.
class UIFloatDamage final : public UIFloatNumber {
 public:
  static constexpr size_t MaxConcurrentCount = 20;

  // Splits `total` over the attack's hits, and shows a number for each while there are not too many. Those of a target
  // aside from the viewer's aim are small.
  static void Spawn(UIFloatRoot& root, const AimTarget& target, const AttackParam& attack, int32_t total, bool isAside);

  void Fields(FieldVisitor& f) override;

 private:
  // Takes away the oldest number of a stream of hits on the same victim, if it has been read.
  static void MakeRoom(const SceneObject& victim);
  void Setup(const AimTarget& target, int32_t damageValue, const AttackParam& attack, bool isAside);

  Ref<Graphic> imageDamageValueBG;  // optional; it takes the number's colour
  Color colorDamageNormal;
  Color colorDamagePoison;
  Color colorDamageBurn;
  Curve curveDamageValueToScaleRate = Curve::Constant(1);
};

// Gold that the player has gained. Gains in quick succession add up in one number.
class UIFloatGetMoney final : public UIFloatNumber {
 public:
  static void Spawn(UIFloatRoot& root, const PlayerShared& player, int32_t gain);
};

// An arrow round the middle of the screen, which points to whoever has hit the viewed player. Only that of the attacker
// who hurts most is large.
class UIBattleDamageDirection final : public UIFloatPooled {
 public:
  static void Spawn(UIFloatRoot& root, Ref<SceneObject> attacker, Ref<SceneObject> victim, int32_t damage);
  // Degrees anticlockwise from straight up, for two projected points.
  static float AngleBetween(const Vec3& victimPoint, const Vec3& attackerPoint);

  void Fields(FieldVisitor& f) override;
  void LateStep() override { UpdatePosition(); }
  void UpdatePosition();

 private:
  static void ChooseLarge();
  // It wears off, so that a rival who has stopped doesn't count for long.
  float RecentDamage() const { return damage * LifeLeft(); }
  float Scale(const Vec3& attacker) const;

  Ref<SceneObject> transformDirectionAxis;
  Ref<SceneObject> rootBehind;
  Ref<SceneObject> attackerTransform;
  Ref<SceneObject> damagerTransform;  // the victim
  float damage = 0;
  bool isLarge = false;
};

// A line of chat over its sender. It destroys itself after its time.
class UIFloatChatBalloon final : public UiComponent {
 public:
  static Ref<UIFloatChatBalloon> Spawn(UIFloatRoot& root, UIOwner owner, const PlayerShared& sender,
                                       const std::string& message);

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  // Lifts it over a status panel of that height.
  void MovePosition(float height) const;

 private:
  Ref<Text> textMessage;
  std::vector<Ref<Graphic>> imagesBalloon;
  Color colorMyMessage;
  Color colorOtherPlayerMessage;
  float duration = 3;  // what is left of it
};

// An icon over any object of the stage.
class UIFloatBankIcon final : public Component {
 public:
  void Setup(Ref<SceneObject> target) const { object->Get<FollowTransform3DTo2D>()->Setup(target); }
};

}  // namespace Qel
