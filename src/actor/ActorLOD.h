#pragma once

#include "character/ActorComponent.h"
#include "engine/scene/SceneObject.h"
#include "shell/settings/IConfigEventHandler.h"

namespace Qel {

class Actor;
class ClothBoneGroupProxy;
class IKSolver;
class PlayerShared;
class SpringManager;

// The spring managers and cloth groups of one model, as its last combine has made them.
struct SecondaryMotion {
  static SecondaryMotion Of(const SceneObject& model);
  // Keeps hair and cloth above this world height, or lets them fall freely without one.
  void SetGround(std::optional<float> height) const;

  std::vector<Ref<SpringManager>> springManagers;
  std::vector<Ref<ClothBoneGroupProxy>> clothBoneGroups;
};

// Switches off the work that a battle character doesn't need, by what the CustomCulling on its object reports. Out of
// view, a remote player has no IK. Hair and cloth swing only in view, in the nearest band, and if the quality setting
// allows it. The player that the cockpit shows keeps everything. On a server's body it removes itself.
class ActorLOD : public Component, public IActorComponent, public IDelayedActorComponent, public IConfigEventHandler {
 public:
  void OnSetupComplete(ActorType actorType) override;
  void OnDelayedSetupComplete(ActorType actorType) override;
  void OnConfigChanged(const Config& config) override;
  void OnStateChanged(int distanceBand, bool visible);
  // Applies the last state again. Call it when the cockpit shows another player.
  void Apply();

 private:
  void OnCreate() override;
  void OnDestroy() override;
  // Returns whether it has removed itself.
  bool RemoveUnlessShown(ActorType actorType);
  void SwitchIK(bool on);
  void SwitchSecondaryMotion(bool on);

  Ref<Actor> actor;
  bool switchesIK = false;
  std::vector<Ref<IKSolver>> otherSolvers;  // those that the actor doesn't switch itself
  SecondaryMotion secondaryMotion;
  int currentIndex = 0;
  bool currentVisible = true;
  bool configUseSpringBone = true;
};

// Keeps a player's spring bones and cloth bones above the ground that the player stands on.
class SpringBoneGroundModifier : public Component, public IDelayedActorComponent {
 public:
  void OnDelayedSetupComplete(ActorType actorType) override;
  void FrameStep() override;

 private:
  Ref<PlayerShared> playerShared;
  SecondaryMotion secondaryMotion;
};

}  // namespace Qel
