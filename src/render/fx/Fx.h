#pragma once

#include <vector>

#include "core/game/StageMaterial.h"
#include "render/fx/FxBone.h"

namespace Qel {

class IFxActor;
struct UniqueEffectInfo;

namespace Game {

using Effects = std::vector<Ref<SceneObject>>;

// An effect as the settings describe it: a template, a sound, and how it sits on a bone. What a play gives belongs to
// the caller, who may hand it to Stop. Nothing here fails: without managers, paths or an actor there is no effect.
struct Fx : FxBone {
  virtual ~Fx() = default;

  void Fields(FieldVisitor& f);

  // On every bone of that name. Without one: at the actor's root, or at its dummy hip until the bone is there.
  virtual Effects Play(IFxActor* actor, bool selfManageFx) const;

  Ref<SceneObject> Play(SceneObject& parent, const FxOptions& options, const Vec3& addPositionOffset = {}) const;
  // `fxAdditionalName` is appended to the path, and so picks a variant.
  Ref<SceneObject> Play(const Vec3& position, const Quat& rotation, const FxOptions& options,
                        std::string_view fxAdditionalName = {}) const;
  // Turned by `rotationOffset`.
  Ref<SceneObject> Play(const Vec3& position, const FxOptions& options, std::string_view fxAdditionalName = {}) const;

  // Plays it out if it can do that, else destroys it. With `moveSceneRoot` it plays out where it is, whatever its
  // parent does meanwhile. Both empty what they are given.
  static void Stop(Ref<SceneObject>& effect, bool moveSceneRoot);
  static void Stop(Effects& effects, bool moveSceneRoot);

  // Switches off what is tagged as not for this viewer: the effect itself, and its direct children.
  static void ApplyPlayerTag(Ref<SceneObject> effect, const IFxPlayer* player);

  std::string fxPath;
  std::string sePath;

 protected:
  FxOptions OptionsFor(const IFxActor& actor, bool selfManageFx) const;
  // `seat` names the bone and how to sit on it; this record decides the rest.
  void PlayOnBones(IFxActor& actor, const FxBone& seat, const std::string& path, bool selfManageFx,
                   Effects& effects) const;
};

// Knows no dummy hip: without its bone it plays at a fixed place beside the actor, or at the actor's root.
struct FxExt : Fx {
  void Fields(FieldVisitor& f);

  using Fx::Play;
  Effects Play(IFxActor* actor, bool selfManageFx) const override;

  bool playIfBoneNull = false;
  Vec3 posIfBoneNull;
};

// The effect for one kind of surface.
struct MaterialFx : Fx {
  void Fields(FieldVisitor& f);

  StageMaterial material = StageMaterial::Default;
};

// Lets an actor that knows `uniqueEffectKey` choose the bones, and the variant among `options`.
struct ActorFx : Fx {
  void Fields(FieldVisitor& f);

  using Fx::Play;
  Effects Play(IFxActor* actor, bool selfManageFx) const override;

  std::string uniqueEffectKey;
  std::vector<std::string> options;  // those that the actor has are appended to the path, in this order

 private:
  std::string PathFor(const UniqueEffectInfo& info) const;
};

}  // namespace Game
}  // namespace Qel
