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

  void Launch(const std::string& number, Ref<SceneObject> target, const Flight& flight);

  Ref<Text> textValue;

 private:
  float randomRotationMin = 0;  // degrees anticlockwise from straight up
  float randomRotationMax = 0;
  Ref<SceneObject> transformRotation;
  Ref<SceneObject> transformMove;  // stays upright
};

// The damage of one hit. What the viewed player deals flies to the side, and what they take rises over them.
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

  Ref<SceneObject> victim;
};

// Gold that the player has gained. Gains in quick succession add up in one number.
class UIFloatGetMoney final : public UIFloatNumber {
 public:
  static void Spawn(UIFloatRoot& root, const PlayerShared& player, int32_t gain);

 private:
  int32_t value = 0;
};

// An arrow round the middle of the screen, which points to whoever has hit the viewed player.
class UIBattleDamageDirection final : public UIFloatPooled {
 public:
  static void Spawn(UIFloatRoot& root, Ref<SceneObject> attacker, Ref<SceneObject> victim);
  // Degrees anticlockwise from straight up, for two projected points.
  static float AngleBetween(const Vec3& victimPoint, const Vec3& attackerPoint);

  void Fields(FieldVisitor& f) override;
  void LateStep() override { UpdatePosition(); }
  void UpdatePosition();

 private:
  Ref<SceneObject> transformDirectionAxis;
  Ref<SceneObject> rootBehind;
  Ref<SceneObject> attackerTransform;
  Ref<SceneObject> damagerTransform;  // the victim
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
