#pragma once

#include <string>
#include <string_view>

#include "render/fx/EffectOrder.h"
#include "render/fx/IFxPlayer.h"

namespace Qel {

class FieldVisitor;

namespace Game {

// The options of one call to Play.
struct FxOptions {
  float effectScaleRate = 1;
  const IFxPlayer* player = nullptr;  // decides which tagged parts are hidden
  bool selfManageFx = false;          // see EffectOrder
};

// How an effect is attached to a bone. It is part of the settings, and playing never changes it.
struct FxBone {
  enum class AttachType : int {
    Hierarchy,  // a child of the bone; with the other types it has no parent and follows the bone
    PositionOnly,
    PositionAndOffsetRotation,
    PositionAndScale,
    PositionAndOffsetRotationAndScale,  // does not turn the offset, despite its name
  };

  static constexpr std::string_view ActorFootReference = "Character1_Reference";

  void Fields(FieldVisitor& f);

  // Either path may be empty. Returns the effect, if one was created.
  Ref<SceneObject> Play(const std::string& fxPath, const std::string& sePath, SceneObject& parent,
                        const Vec3& addPositionOffset, const FxOptions& options) const;

  bool isAttach = true;
  AttachType attachType = AttachType::Hierarchy;
  std::string boneName;
  Vec3 positionOffset;
  Vec3 rotationOffset;  // degrees
  Vec3 scale{1, 1, 1};
  bool useActorEffectScale = true;

 protected:
  static Ref<SceneObject> Spawn(const EffectOrder& order, const std::string& sePath, const IFxPlayer* player);

 private:
  bool Follows() const;
  void Follow(SceneObject& effect, SceneObject& bone, const Vec3& offset) const;
};

}  // namespace Game
}  // namespace Qel
