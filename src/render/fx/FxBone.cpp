/*
 * Creates one effect at one bone, together with its sound. Play computes a pose in the world and
 * puts it into an order, which Spawn hands to the managers. The attachment then decides the rest:
 * a child receives a local pose, a follower receives a component that tracks the bone, and an
 * unattached effect stays where it was made.
 */
#include "render/fx/FxBone.h"

#include "audio/SoundManager.h"
#include "engine/fields/Fields.h"
#include "engine/scene/SceneObject.h"
#include "render/effects/EffectManager.h"
#include "render/fx/EffectFollow.h"

namespace Qel::Game {

void FxBone::Fields(FieldVisitor& f) {
  f("isAttach", isAttach);
  f("attachType", attachType);
  f("boneName", boneName);
  f("positionOffset", positionOffset);
  f("rotationOffset", rotationOffset);
  f("scale", scale);
  f("useActorEffectScale", useActorEffectScale);
}

Ref<SceneObject> FxBone::Play(const std::string& fxPath, const std::string& sePath, SceneObject& parent,
                              const Vec3& addPositionOffset, const FxOptions& options) const {
  const Vec3 offset = positionOffset + addPositionOffset;
  // The world position and the follower use the scaled offset, while a child gets the unscaled one
  // in its parent's space. An offset of 1 at rate 2 is thus 2 for a follower and 1 for a child.
  const Vec3 scaledOffset = offset * options.effectScaleRate;
  const Quat rotation = parent.Rotation() * FromEuler(rotationOffset);
  const bool isChild = isAttach && !Follows();

  const EffectOrder order{.path = fxPath,
                          .position = parent.Position() + rotation * scaledOffset,
                          .rotation = Follows() ? Quat() : rotation,
                          .scale = scale * options.effectScaleRate,
                          .parent = isChild ? &parent : nullptr,
                          .selfManage = options.selfManageFx};
  const Ref<SceneObject> effect = Spawn(order, sePath, options.player);
  if (effect && Follows()) Follow(*effect, parent, scaledOffset);
  if (effect && isChild) effect->SetLocalPose(offset, FromEuler(rotationOffset));
  return effect;
}

Ref<SceneObject> FxBone::Spawn(const EffectOrder& order, const std::string& sePath, const IFxPlayer* player) {
  Ref<SceneObject> effect;
  // Effect and sound do not depend on each other: with an empty effect path or no effect manager,
  // the sound still plays at the order's position.
  if (const auto effects = EffectManager::I(); effects && !order.path.empty()) {
    effect = effects->CreatePlayerEffect(player, order);
  }
  if (const auto sounds = SoundManager::I(); sounds && !sePath.empty()) {
    sounds->PlaySe(sePath, order.position);
  }
  return effect;
}

bool FxBone::Follows() const {
  // The range relies on the order of AttachType. Hierarchy lies below it, and a value outside the
  // range makes an attached effect a child.
  return isAttach && attachType >= AttachType::PositionOnly &&
         attachType <= AttachType::PositionAndOffsetRotationAndScale;
}

void FxBone::Follow(SceneObject& effect, SceneObject& bone, const Vec3& offset) const {
  // This also relies on the enum's order: both types from PositionAndScale on follow the scale,
  // and a single type turns the offset.
  const EffectFollow follow{.target = &bone,
                            .offset = offset,
                            .turnsOffset = attachType == AttachType::PositionAndOffsetRotation,
                            .followsScale = attachType >= AttachType::PositionAndScale};
  follow.ApplyTo(effect);
}

}  // namespace Qel::Game
