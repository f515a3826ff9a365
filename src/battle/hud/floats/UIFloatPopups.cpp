/*
 * Launches the short-lived elements of the battle screen: damage and gold numbers, arrows towards
 * an attacker, and chat balloons. The static Spawn methods are the way in. Numbers and arrows come
 * from the root's pools, so a spawn must overwrite whatever the last use left behind; balloons are
 * made anew for an owner and destroy themselves. Damage numbers draw both their size and their
 * direction from one shared NumberScatter.
 */
#include "battle/hud/floats/UIFloatPopups.h"

#include "battle/attack/AttackParam.h"
#include "battle/player/PlayerShared.h"
#include "battle/settings/BattleParamSettings.h"
#include "core/helpers/Numbers.h"
#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/frame/Time.h"
#include "engine/object/Service.h"
#include "engine/render/Camera.h"
#include "engine/ui/graphics/Text.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

const Registered<UIFloatDamage, UIFloatGetMoney, UIBattleDamageDirection, UIFloatChatBalloon, UIFloatBankIcon>
    registered;

constexpr std::string_view DamagePath = "UI/Battle/UIFloatDamage";
constexpr std::string_view HeadShotPath = "UI/Battle/UIFloatDamageHeadShot";
constexpr float NumberDepthOffset = -10;  // numbers are sorted in front of the other elements
constexpr float DepthPerSecond = 0.1f;    // and older ones sink behind newer ones

// Shares from 0 to 1 that scatter the numbers. Each lies far from the last few. It takes nothing from Random, so that
// the picture can't change a battle.
class NumberScatter : public Service<NumberScatter> {
 public:
  // From 0 the shares run 0.382, 0.764, 0.146 and so on, wrapping round at 1.
  float Next() { return share = Repeat(share + 0.381966f, 1); }  // the golden section

 private:
  float share = 0;
};

// Varies an even share by up to 5 percent either way and rounds up: an even share of 100 with a
// scatter of 0.382 gives 98.8, so 99. Spawn calls it only with two or more hits left, so hitNum
// isn't zero here.
int32_t ShareOfOneHit(const AttackParam& attack) {
  return Ceil(Lerp(0.95f, 1.05f, NumberScatter::I()->Next()) * float(attack.finalPower / attack.hitNum));
}

}  // namespace

// With hp 80.7, maxHp 100 and a stop point of 0.5, life is 80 and the stop 50, so a power of 60
// shows as 30. Once life is at or below the stop, only the life itself limits the number: at hp 40
// the same power shows as 40.
int32_t DamageToShow(int32_t power, float hp, int32_t maxHp, float damageStopPoint) {
  const int32_t life = Floor(hp);
  const int32_t stop = Floor(damageStopPoint * float(maxHp));
  return std::min(power, stop < life ? life - stop : life);
}

void UIFloatNumber::Fields(FieldVisitor& f) {
  UIFloatPooled::Fields(f);
  f("textValue", textValue);
  f("randomRotationMin", randomRotationMin);
  f("randomRotationMax", randomRotationMax);
  f("transformRotation", transformRotation);
  f("transformMove", transformMove);
}

void UIFloatNumber::FrameStep() {
  object->Get<FollowTransform3DTo2D>()->depthOffset += DepthPerSecond * Time::Delta();
  // This comes last because it can end the number's life and put it back in the pool.
  UIFloatPooled::FrameStep();
}

void UIFloatNumber::Launch(const std::string& number, Ref<SceneObject> start, const Vec3& offset, float scale) {
  textValue->SetText(number);
  const float degrees = Lerp(randomRotationMin, randomRotationMax, NumberScatter::I()->Next());
  transformRotation->SetLocalRotation(FromEuler({0, 0, degrees}));
  transformRotation->SetLocalScale(Vec3(scale));
  // The opposite turn cancels the one above, so the number flies off at an angle but its text
  // stays level.
  transformMove->SetLocalRotation(FromEuler({0, 0, -degrees}));

  FollowTransform3DTo2D& follower = *object->Get<FollowTransform3DTo2D>();
  follower.worldPositionOffset2 = offset;
  // A reused number still carries the depth that FrameStep added during its last flight, so it is
  // set afresh here.
  follower.depthOffset = NumberDepthOffset;
  follower.Setup(start);
  // Placing it at once keeps a reused number from showing at its old position until the follower's
  // next update.
  follower.UpdateMethod();
}

void UIFloatDamage::Fields(FieldVisitor& f) {
  UIFloatNumber::Fields(f);
  f("imageDamageValueBG", imageDamageValueBG);
  f("colorDamageNormal", colorDamageNormal);
  f("colorDamagePoison", colorDamagePoison);
  f("colorDamageBurn", colorDamageBurn);
  f("curveDamageValueToScaleRate", curveDamageValueToScaleRate);
}

void UIFloatDamage::Spawn(UIFloatRoot& root, const AimTarget& target, const AttackParam& attack, int32_t total) {
  const std::string_view path = attack.hitSpot == HitSpot::Headshot ? HeadShotPath : DamagePath;
  // The number of hits comes from the server, which may be broken.
  for (int32_t hitsLeft = std::min<int32_t>(attack.hitNum, MaxConcurrentCount); hitsLeft > 0; --hitsLeft) {
    // Normal and headshot numbers share one limit, although they have separate pools. When it is
    // reached, the rest of the total goes unshown.
    if (root.CountLive(DamagePath) + root.CountLive(HeadShotPath) >= MaxConcurrentCount) return;
    // The last hit takes what is left, so the numbers add up to the total: for 100 over three
    // hits, shares of 33 and 34 leave 33. If the total is smaller than the shares, it runs out
    // early and the later hits, now at 0, show nothing.
    const int32_t value = hitsLeft == 1 ? total : std::min(ShareOfOneHit(attack), total);
    total -= value;
    if (value > 0) root.AddFromPool<UIFloatDamage>(path)->Setup(target, value, attack);
  }
}

void UIFloatDamage::Setup(const AimTarget& target, int32_t damageValue, const AttackParam& attack) {
  // Poison wins over burn when an attack has both.
  textValue->SetColor(attack.Has(AttackAttr::Poison) ? colorDamagePoison
                      : attack.Has(AttackAttr::Burn) ? colorDamageBurn
                                                     : colorDamageNormal);
  // The hit point is kept relative to the target, so the number moves along with it. Without a hit
  // position it starts from the aim point.
  const Vec3 offset = attack.hitPosition.value_or(target.GetAimTargetPosition()) - target.object->Position();
  if (imageDamageValueBG)
    imageDamageValueBG->SetColor(textValue->GetColor().WithAlpha(imageDamageValueBG->GetColor().a));
  Launch(std::to_string(damageValue), target.object, offset, curveDamageValueToScaleRate.Evaluate(float(damageValue)));
}

void UIFloatGetMoney::Spawn(UIFloatRoot& root, const PlayerShared& player, int32_t gain) {
  const bool isBig = gain >= BattleParams().common.bigGainAmount;
  root.AddFromPool<UIFloatGetMoney>(isBig ? "UI/Battle/UIFloatGetBigMoney" : "UI/Battle/UIFloatGetMoney")
      ->Launch("$" + FormatValue(gain, "#,0"), player.object);
}

void UIBattleDamageDirection::Fields(FieldVisitor& f) {
  UIFloatPooled::Fields(f);
  f("transformDirectionAxis", transformDirectionAxis);
}

void UIBattleDamageDirection::Spawn(UIFloatRoot& root, Ref<SceneObject> attacker, Ref<SceneObject> victim) {
  const auto arrow = root.AddFromPool<UIBattleDamageDirection>("UI/Battle/UIBattleDamageDirection");
  arrow->attackerTransform = attacker;
  arrow->damagerTransform = victim;
  // A reused arrow still has the angle of its last use, so it is turned before LateStep first gets
  // to it.
  arrow->UpdatePosition();
}

float UIBattleDamageDirection::AngleBetween(const Vec3& victimPoint, const Vec3& attackerPoint) {
  Vec2 way(attackerPoint - victimPoint);
  // Points that coincide on the screen give no direction, so the arrow points straight down.
  if (SquaredLength(way) < 1e-10f) way = {0, -1};
  // An attacker to the right of the victim gives -90, a quarter turn clockwise. A negative z means
  // a point behind the camera, whose projection is mirrored, so half a turn is added.
  return -Degrees(std::atan2(way.x, way.y)) + (attackerPoint.z < 0 ? 180.0f : 0.0f);
}

void UIBattleDamageDirection::UpdatePosition() {
  if (!attackerTransform || !damagerTransform) return;
  const Camera& camera = *GameManager::I()->mainCamera;
  const float angle = AngleBetween(camera.WorldToScreen(damagerTransform->Position()),
                                   camera.WorldToScreen(attackerTransform->Position()));
  // If the projection yields no usable angle, the arrow keeps its last one.
  if (std::isfinite(angle)) transformDirectionAxis->SetLocalRotation(FromEuler({0, 0, angle}));
}

void UIFloatChatBalloon::Fields(FieldVisitor& f) {
  f("textMessage", textMessage);
  f("imagesBalloon", imagesBalloon);
  f("colorMyMessage", colorMyMessage);
  f("colorOtherPlayerMessage", colorOtherPlayerMessage);
  f("duration", duration);
}

Ref<UIFloatChatBalloon> UIFloatChatBalloon::Spawn(UIFloatRoot& root, UIOwner owner, const PlayerShared& sender,
                                                  const std::string& message) {
  const auto balloon = root.Add<UIFloatChatBalloon>("UI/Battle/UIFloatChatBalloon", owner);
  balloon->textMessage->SetText(message);
  for (const Ref<Graphic>& image : balloon->imagesBalloon) {
    image->SetColor(sender.IsCockpitTargetPlayer() ? balloon->colorMyMessage : balloon->colorOtherPlayerMessage);
  }
  FollowTransform3DTo2D& follower = *balloon->object->Get<FollowTransform3DTo2D>();
  follower.worldPositionOffset = Axis::Up * sender.CharacterSettings().height;
  follower.Setup(sender.object);
  return balloon;
}

void UIFloatChatBalloon::FrameStep() {
  duration -= Time::Delta();
  // The status panel that spawned the balloon holds a reference to it and checks that before each
  // move.
  if (duration <= 0) Destroy(object);
}

void UIFloatChatBalloon::MovePosition(float height) const {
  object->Get<FollowTransform3DTo2D>()->uiPositionOffset = {0, height};
}

}  // namespace Qel
