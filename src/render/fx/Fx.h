#pragma once

#include <vector>

#include "core/game/StageMaterial.h"
#include "render/fx/FxBone.h"

namespace Qel {

class IFxActor;
struct UniqueEffectInfo;

namespace Game {

using Effects = RecycledVector<Ref<SceneObject>>;

// An effect as the settings describe it: a template, a sound, and how it is attached to a bone. The caller may keep
// what Play returns, and pass it to Stop. Play never throws: without managers, paths or an actor it creates nothing.
struct Fx : FxBone {
  virtual ~Fx() = default;

  void Fields(FieldVisitor& f);

  // Plays on every bone of that name. If there is none, it plays at the actor's root, or at its dummy hip until the
  // bone exists.
  virtual Effects Play(IFxActor* actor, bool selfManageFx) const;

  Ref<SceneObject> Play(SceneObject& parent, const FxOptions& options, const Vec3& addPositionOffset = {}) const;
  // `fxAdditionalName` is appended to the path, and so picks a variant.
  Ref<SceneObject> Play(const Vec3& position, const Quat& rotation, const FxOptions& options,
                        std::string_view fxAdditionalName = {}) const;
  // Uses `rotationOffset` as the rotation.
  Ref<SceneObject> Play(const Vec3& position, const FxOptions& options, std::string_view fxAdditionalName = {}) const;

  // Plays the effect's out phase, or destroys the effect if it has none. With `moveSceneRoot` the effect is first
  // detached from its parent. Both overloads clear their argument.
  static void Stop(Ref<SceneObject>& effect, bool moveSceneRoot);
  static void Stop(Effects& effects, bool moveSceneRoot);

  // Deactivates the effect and its direct children where their tag excludes this player.
  static void ApplyPlayerTag(Ref<SceneObject> effect, const IFxPlayer* player);

  std::string fxPath;
  std::string sePath;

 protected:
  FxOptions OptionsFor(const IFxActor& actor, bool selfManageFx) const;
  // `seat` gives the bone and the attachment; the other values come from this record.
  void PlayOnBones(IFxActor& actor, const FxBone& seat, const std::string& path, bool selfManageFx,
                   Effects& effects) const;
};

// An Fx that never uses the dummy hip. Without its bone it plays at a fixed offset from the actor, or at the actor's
// root.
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
