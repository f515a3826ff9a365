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
  // From that object, at that offset.
  void Launch(const std::string& number, Ref<SceneObject> start, const Vec3& offset = {}, float scale = 1);

  Ref<Text> textValue;

 private:
  float randomRotationMin = 0;  // degrees anticlockwise from straight up
  float randomRotationMax = 0;
  Ref<SceneObject> transformRotation;
  Ref<SceneObject> transformMove;  // stays upright
};

// The damage of one hit.
class UIFloatDamage final : public UIFloatNumber {
 public:
  static constexpr size_t MaxConcurrentCount = 20;

  // Splits `total` over the attack's hits, and shows a number for each while there are not too many.
  static void Spawn(UIFloatRoot& root, const AimTarget& target, const AttackParam& attack, int32_t total);

  void Fields(FieldVisitor& f) override;

 private:
  void Setup(const AimTarget& target, int32_t damageValue, const AttackParam& attack);

  Ref<Graphic> imageDamageValueBG;  // optional; it takes the number's colour
  Color colorDamageNormal;
  Color colorDamagePoison;
  Color colorDamageBurn;
  Curve curveDamageValueToScaleRate = Curve::Constant(1);
};

// Gold that the player has gained.
class UIFloatGetMoney final : public UIFloatNumber {
 public:
  static void Spawn(UIFloatRoot& root, const PlayerShared& player, int32_t gain);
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
