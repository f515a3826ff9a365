/*
 * Turns what the culling reports and the quality setting allow into switches for a battle actor's
 * IK solvers, spring managers and cloth groups, and passes the ground height to the latter two.
 * Setup comes in two stages: the first collects the solvers, the second the spring managers and
 * cloth groups, which belong to the finished model. Each handler stores its value and then calls
 * Apply, which works out both switches from all stored values, so the events may come in any
 * order.
 */
#include "actor/ActorLOD.h"

#include "actor/ActorPlayer.h"
#include "battle/player/PlayerShared.h"
#include "character/cloth_bone/ClothBoneProxies.h"
#include "engine/rig/AimIK.h"
#include "engine/rig/FootIK.h"
#include "engine/rig/LookAtIK.h"
#include "engine/rig/SpringBone.h"
#include "render/culling/CustomCulling.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/QualityLevelSettings.h"

namespace Qel {
namespace {

const Registered<ActorLOD, SpringBoneGroundModifier> registered;

Ref<PlayerShared> PlayerOf(const Ref<Actor>& actor) { return actor ? actor->player.As<PlayerShared>() : nullptr; }

// The actor combines several switches of its own for these three. Setting them directly here would
// overrule the others, so SwitchIK sets only their LOD flag and lets the actor decide.
bool IsSwitchedByActor(const Ref<IKSolver>& solver) {
  return dynamic_cast<AimIK*>(solver.Get()) || dynamic_cast<LookAtIK*>(solver.Get()) ||
         dynamic_cast<FootIK*>(solver.Get());
}

}  // namespace

SecondaryMotion SecondaryMotion::Of(const SceneObject& model) {
  return {model.GetAllInChildren<SpringManager>(Inactive::Include),
          model.GetAllInChildren<ClothBoneGroupProxy>(Inactive::Include)};
}

// Without a height the collision is turned off, and the 0 that is passed along is only a filler.
void SecondaryMotion::SetGround(std::optional<float> height) const {
  for (const Ref<SpringManager>& manager : springManagers) {
    if (!manager) continue;
    manager->collideWithGround = height.has_value();
    manager->groundHeight = height.value_or(0);
  }
  for (const Ref<ClothBoneGroupProxy>& group : clothBoneGroups) {
    if (group) group->UpdateGroundCollisionParameters(height.has_value(), height.value_or(0));
  }
}

void ActorLOD::OnCreate() {
  actor = object->GetInParents<Actor>();
  // A report that comes before setup is only stored: switchesIK is still false and the lists are
  // empty, so Apply changes nothing. OnSetupComplete applies it later.
  object->GetOrAdd<CustomCulling>()->onStateChanged.Add(this, &ActorLOD::OnStateChanged);
}

void ActorLOD::OnDestroy() { AccountManager::RemoveConfigEventListener(this); }

// Client and Local bodies stay; every other type goes. After true the caller must return at once,
// because the component is on its way out.
bool ActorLOD::RemoveUnlessShown(ActorType actorType) {
  if (actorType == ActorType::Client || actorType == ActorType::Local) return false;
  if (const Ref<CustomCulling> culling = object->Get<CustomCulling>()) culling->SetEnabled(false);
  Destroy(Ref<Component>(this));
  return true;
}

void ActorLOD::OnSetupComplete(ActorType actorType) {
  if (RemoveUnlessShown(actorType)) return;
  // Only a remote player's IK depends on visibility. For a local body Apply leaves the solvers as
  // they are.
  switchesIK = actorType == ActorType::Client;
  otherSolvers = object->GetAllInChildren<IKSolver>(Inactive::Include);
  std::erase_if(otherSolvers, &IsSwitchedByActor);
  AccountManager::AddConfigEventListener(this);
  Apply();
}

void ActorLOD::OnDelayedSetupComplete(ActorType actorType) {
  if (RemoveUnlessShown(actorType)) return;
  secondaryMotion = SecondaryMotion::Of(*object);
  if (AccountManager::IsValid()) OnConfigChanged(AccountManager::I()->config);
  // Without an account manager OnConfigChanged hasn't run, and this is the only call that reaches
  // the newly collected lists.
  Apply();
}

void ActorLOD::OnConfigChanged(const Config& config) {
  configUseSpringBone = config.quality.CurrentSetting().player.useSpringBone;
  Apply();
}

void ActorLOD::OnStateChanged(int distanceBand, bool visible) {
  currentIndex = distanceBand;
  currentVisible = visible;
  Apply();
}

void ActorLOD::Apply() {
  const Ref<PlayerShared> player = PlayerOf(actor);
  const bool isShownPlayer = player && player->IsCockpitTargetPlayer();
  if (switchesIK) SwitchIK(currentVisible || isShownPlayer);
  // In view in band 1, a remote player has IK but no swinging hair. In band 0 but out of view, it
  // has neither. The player in the cockpit has both, even in band 2 with the setting off.
  SwitchSecondaryMotion((currentIndex == 0 && currentVisible && configUseSpringBone) || isShownPlayer);
}

void ActorLOD::SwitchIK(bool on) {
  for (const Ref<IKSolver>& solver : otherSolvers) {
    if (solver) solver->SetEnabled(on);
  }
  if (!actor) return;
  actor->AimIKEnabledLOD = on;
  actor->UpdateAimIKEnabled();
  if (auto* gang = dynamic_cast<ActorPlayer*>(actor.Get())) {
    gang->LookAtIKEnabledLOD = gang->FullBodyBipedIKEnabledLOD = on;
    gang->UpdateLookAtIKEnabled();
    gang->UpdateFullBodyBipedIKEnabled();
  }
}

// What is switched on starts from the animated pose, and what is switched off goes back to it.
void ActorLOD::SwitchSecondaryMotion(bool on) {
  for (const Ref<SpringManager>& manager : secondaryMotion.springManagers) {
    if (manager) manager->SetEnabled(on);
  }
  for (const Ref<ClothBoneGroupProxy>& group : secondaryMotion.clothBoneGroups) {
    if (group) group->SetSuspended(!on);
  }
}

void SpringBoneGroundModifier::OnDelayedSetupComplete(ActorType actorType) {
  if (actorType == ActorType::Server) return Destroy(Ref<Component>(this));
  playerShared = PlayerOf(object->GetInParents<Actor>(Inactive::Include));
  secondaryMotion = SecondaryMotion::Of(*object);
  // Without a player or anything that swings there is no ground to pass on, so no frame step is
  // wanted.
  SetEnabled(playerShared && !(secondaryMotion.springManagers.empty() && secondaryMotion.clothBoneGroups.empty()));
}

void SpringBoneGroundModifier::FrameStep() {
  if (!playerShared) return;
  const PlayerMotion& motion = playerShared->motion;
  // Standing at height 1.5 gives a floor of 1.5. In the air there is no height, so the last ground
  // doesn't hold up the hair.
  secondaryMotion.SetGround(motion.isLand ? std::optional(motion.groundPosition.y) : std::nullopt);
}

}  // namespace Qel
