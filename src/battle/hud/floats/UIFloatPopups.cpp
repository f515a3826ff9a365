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
#include "engine/scene/Search.h"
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
constexpr float OwnDamageRotationRate = -0.3f;
constexpr float MinorDamageScale = 0.65f;  // for the viewed player's own, which the life bar tells too, and those aside

// Shares from 0 to 1 that scatter the numbers. Each lies far from the last few. It takes nothing from Random, so that
// the picture can't change a battle.
class NumberScatter : public Service<NumberScatter> {
 public:
  float Next() { return share = Repeat(share + 0.381966f, 1); }  // the golden section

 private:
  float share = 0;
};

int32_t ShareOfOneHit(const AttackParam& attack) {
  return Ceil(Lerp(0.95f, 1.05f, NumberScatter::I()->Next()) * float(attack.finalPower / attack.hitNum));
}

bool IsViewed(const AimTarget& target) {
  const auto* player = dynamic_cast<const PlayerShared*>(&target);
  return player && player->IsCockpitTargetPlayer();
}

}  // namespace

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
  UIFloatPooled::FrameStep();
}

template <class Number>
int32_t UIFloatNumber::TakeRecent(const SceneObject& start) {
  constexpr float SecondsToAdd = 0.35f;
  Ref<Number> last;
  ForEachEnabled<Number>([&](Number& number) {
    if (number.target == &start && number.LifeTime() < SecondsToAdd) last = &number;
  });
  if (!last) return 0;
  last->onLifespanEnd();
  return last->value;
}

void UIFloatNumber::Launch(const std::string& number, Ref<SceneObject> start, const Flight& flight) {
  target = start;
  textValue->SetText(number);
  const float degrees = Lerp(randomRotationMin, randomRotationMax, NumberScatter::I()->Next()) * flight.rotationRate;
  transformRotation->SetLocalRotation(FromEuler({0, 0, degrees}));
  transformRotation->SetLocalScale(Vec3(flight.scale));
  transformMove->SetLocalRotation(FromEuler({0, 0, -degrees}));

  FollowTransform3DTo2D& follower = *object->Get<FollowTransform3DTo2D>();
  follower.worldPositionOffset2 = flight.offset;
  follower.depthOffset = NumberDepthOffset;
  follower.Setup(start);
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

void UIFloatDamage::Spawn(UIFloatRoot& root, const AimTarget& target, const AttackParam& attack, int32_t total,
                          bool isAside) {
  const std::string_view path = attack.hitSpot == HitSpot::Headshot ? HeadShotPath : DamagePath;
  const bool addsUp = IsViewed(target);
  if (addsUp) total += TakeRecent<UIFloatDamage>(*target.object);
  MakeRoom(*target.object);
  for (int32_t hitsLeft = addsUp ? 1 : attack.hitNum; hitsLeft > 0; --hitsLeft) {
    if (root.CountLive(DamagePath) + root.CountLive(HeadShotPath) >= MaxConcurrentCount) return;
    const int32_t value = hitsLeft == 1 ? total : std::min(ShareOfOneHit(attack), total);
    total -= value;
    if (value > 0) root.AddFromPool<UIFloatDamage>(path)->Setup(target, value, attack, isAside);
  }
}

void UIFloatDamage::MakeRoom(const SceneObject& victim) {
  constexpr float SecondsToRead = 0.2f;
  Ref<UIFloatDamage> oldest;
  ForEachEnabled<UIFloatDamage>([&](UIFloatDamage& number) {
    if (number.target == &victim && number.LifeTime() > (oldest ? oldest->LifeTime() : SecondsToRead)) oldest = &number;
  });
  if (oldest) oldest->onLifespanEnd();
}

void UIFloatDamage::Setup(const AimTarget& target, int32_t damageValue, const AttackParam& attack, bool isAside) {
  textValue->SetColor(attack.Has(AttackAttr::Poison) ? colorDamagePoison
                      : attack.Has(AttackAttr::Burn) ? colorDamageBurn
                                                     : colorDamageNormal);
  value = damageValue;
  const Vec3 offset = attack.hitPosition.value_or(target.GetAimTargetPosition()) - target.object->Position();
  if (imageDamageValueBG)
    imageDamageValueBG->SetColor(textValue->GetColor().WithAlpha(imageDamageValueBG->GetColor().a));
  const bool isOwn = IsViewed(target);
  // What adds up doesn't grow with it, or it would cover the figure.
  const float size = curveDamageValueToScaleRate.Evaluate(float(isOwn ? attack.finalPower : damageValue));
  Launch(std::to_string(damageValue), target.object,
         {.offset = offset,
          .scale = size * (isOwn || isAside ? MinorDamageScale : 1),
          .rotationRate = isOwn ? OwnDamageRotationRate : 1});
}

void UIFloatGetMoney::Spawn(UIFloatRoot& root, const PlayerShared& player, int32_t gain) {
  gain += TakeRecent<UIFloatGetMoney>(*player.object);
  const bool isBig = gain >= BattleParams().common.bigGainAmount;
  const auto number =
      root.AddFromPool<UIFloatGetMoney>(isBig ? "UI/Battle/UIFloatGetBigMoney" : "UI/Battle/UIFloatGetMoney");
  number->value = gain;
  number->Launch("$" + FormatValue(gain, "#,0"), player.object, {});
}

void UIBattleDamageDirection::Fields(FieldVisitor& f) {
  UIFloatPooled::Fields(f);
  f("transformDirectionAxis", transformDirectionAxis);
  f("rootBehind", rootBehind);
}

void UIBattleDamageDirection::Spawn(UIFloatRoot& root, Ref<SceneObject> attacker, Ref<SceneObject> victim,
                                    int32_t damage) {
  Ref<UIBattleDamageDirection> arrow;
  ForEachEnabled<UIBattleDamageDirection>([&](UIBattleDamageDirection& shown) {
    if (shown.attackerTransform == attacker && shown.damagerTransform == victim) arrow = &shown;
  });
  if (arrow) {
    arrow->damage = arrow->RecentDamage() + float(damage);
    arrow->OnPopFromPool();
    arrow->object->Get<TweenSet>()->Play();
  } else {
    arrow = root.AddFromPool<UIBattleDamageDirection>("UI/Battle/UIBattleDamageDirection");
    arrow->attackerTransform = attacker;
    arrow->damagerTransform = victim;
    arrow->damage = float(damage);
    arrow->isLarge = false;
  }
  ChooseLarge();
  arrow->UpdatePosition();
}

void UIBattleDamageDirection::ChooseLarge() {
  constexpr float Lead = 1.5f;  // of another attacker, or equal ones would take turns
  Ref<UIBattleDamageDirection> large;
  float most = -1;
  ForEachEnabled<UIBattleDamageDirection>([&](UIBattleDamageDirection& arrow) {
    const float weight = arrow.RecentDamage() * (arrow.isLarge ? Lead : 1);
    if (weight <= most) return;
    most = weight;
    large = &arrow;
  });
  ForEachEnabled<UIBattleDamageDirection>(
      [&](UIBattleDamageDirection& arrow) { arrow.isLarge = large.Get() == &arrow; });
}

float UIBattleDamageDirection::AngleBetween(const Vec3& victimPoint, const Vec3& attackerPoint) {
  Vec2 way(attackerPoint - victimPoint);
  if (SquaredLength(way) < 1e-10f) way = {0, -1};
  return -Degrees(std::atan2(way.x, way.y)) + (attackerPoint.z < 0 ? 180.0f : 0.0f);
}

void UIBattleDamageDirection::UpdatePosition() {
  if (!attackerTransform || !damagerTransform) return;
  const Camera& camera = *GameManager::I()->mainCamera;
  const Vec3 attacker = camera.WorldToScreen(attackerTransform->Position());
  const float angle = AngleBetween(camera.WorldToScreen(damagerTransform->Position()), attacker);
  if (std::isfinite(angle)) transformDirectionAxis->SetLocalRotation(FromEuler({0, 0, angle}));
  rootBehind->SetLocalRotation(glm::inverse(transformDirectionAxis->LocalRotation()));
  rootBehind->SetActive(isLarge && attacker.z < 0);
  transformDirectionAxis->Child(0)->SetLocalScale(Vec3(Scale(attacker)));
}

float UIBattleDamageDirection::Scale(const Vec3& attacker) const {
  constexpr float ScaleForOthers = 0.3f;
  constexpr float ScaleForSeen = 0.6f;  // an attacker in the picture has an outline as well
  if (!isLarge) return ScaleForOthers;
  const float width = float(GameManager::I()->mainCamera->PixelSize().x);
  return attacker.z > 0 && attacker.x >= 0 && attacker.x <= width ? ScaleForSeen : 1;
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
  if (duration <= 0) Destroy(object);
}

void UIFloatChatBalloon::MovePosition(float height) const {
  object->Get<FollowTransform3DTo2D>()->uiPositionOffset = {0, height};
}

}  // namespace Qel
