/*
 * Adds a face, a turning head and foot IK to the common actor. When the model is complete,
 * OnCombineComplete sets up its outline, IK, expression and animation. After that UpdateFromSystem
 * moves the animator and the shadow, while AfterAnimationStep updates the face, the look target
 * and the aim. Each solver is enabled from several flags that are owned by different callers, so a
 * caller sets its flag and then calls the matching Update method instead of touching the solver.
 */
#include "actor/ActorPlayer.h"

#include "actor/IActorOwner.h"
#include "battle/player/PlayerShared.h"
#include "core/helpers/FrameBlend.h"
#include "engine/animation/Animator.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/rig/FootIK.h"
#include "engine/rig/LookAtIK.h"

namespace Qel {
namespace {

const Registered<ActorPlayer> registered;

// While one of these holds, UpdateLookAtIK fades the solver's weight to 0 and leaves the head to
// the animation.
bool IsHeadBusy(const PlayerShared& player) {
  using enum PlayerStateId;
  const PlayerStateId state = player.GetState();
  return player.motion.isFlying.Value() || state == Aim || state == Unlock || state == Dying || state == Dead ||
         state == GangActionCharging;
}

}  // namespace

void ActorPlayer::Fields(FieldVisitor& f) {
  Actor::Fields(f);
  face.Fields(f);
  lookTargets.Fields(f);
  f("lookAtIK", lookAtIK);
  f("lookAtTargetTransform", lookAtTargetTransform);
  f("lookAtTargetMoveInterpolation", lookAtTargetMoveInterpolation);
  f("lookAtIKWeightInterpolation", lookAtIKWeightInterpolation);
  f("lookAtIKBodyWeight", lookAtIKBodyWeight);
  f("lookAtIKBodyWeightWhenIdle", lookAtIKBodyWeightWhenIdle);
  f("lookAtIKHeadWeight", lookAtIKHeadWeight);
  f("lookAtIKHeadWeightWhenIdle", lookAtIKHeadWeightWhenIdle);
}

void ActorPlayer::OnCombineComplete() {
  InitOutline();
  InitIK();
  // The face must know the new renderer before it can show a state. SetFacialState then does
  // nothing if the combine has left canUpdateBlendShape false.
  face.InitFacial(MergedSkinnedMeshRenderer);
  SetFacialState(PlayerStateId::Idle);
  InitAnimation();
}

void ActorPlayer::UpdateFromSystem(float deltaTime) {
  UpdateAnimator(deltaTime);
  UpdateShadow();
}

void ActorPlayer::AfterAnimationStep() {
  if (canUpdateBlendShape) face.UpdateFacial(Time::Delta());
  UpdateLookAtIK(/*initialize=*/false);
  UpdateAimIK(Time::Delta(), /*initialize=*/false);
}

void ActorPlayer::OnChangedPlayerState(PlayerStateId state, PlayerStateId) { SetFacialState(state); }

void ActorPlayer::CheckBlendshapeCount() {
  const Ref<SkinnedMeshRenderer>& renderer = MergedSkinnedMeshRenderer;
  // Can also clear the flag. ShowCombinedMesh sets it only for a player with a battle client, so a
  // menu has to ask for it here.
  canUpdateBlendShape = renderer && renderer->mesh && !renderer->mesh->BlendShapes().empty();
}

void ActorPlayer::SetFacialState(PlayerStateId state) {
  if (canUpdateBlendShape) face.ShowState(state);
}

void ActorPlayer::SetFacialHome() {
  if (canUpdateBlendShape) face.ShowHome();
}

void ActorPlayer::SetLipSynch(std::string_view lipsynchStr, float playTime) {
  if (isPartsCombined) face.SetLipSynch(lipsynchStr, playTime);
}

void ActorPlayer::IdleAt(int32_t trigger, int place) {
  SetTrigger(trigger);
  SetInteger(NameHash("int_state_gang_place"), place);
}

void ActorPlayer::IdleAtGangSelection(bool withWeapon) {
  SetTrigger(NameHash(withWeapon ? "trg_state_gang_select_weapon" : "trg_state_gang_select"));
}

void ActorPlayer::TouchReaction(int index) {
  SetTrigger(NameHash("trg_state_touch_reaction"));
  SetInteger(NameHash("blend_reaction"), index);
}

// The name must match exactly, and the first match wins. Also empty without an animator.
AssetRef<AnimationClip> ActorPlayer::GetAnimationClip(std::string_view animName) const {
  if (!animator) return nullptr;
  for (const AssetRef<AnimationClip>& clip : animator->Clips()) {
    if (clip->name == animName) return clip;
  }
  return nullptr;
}

bool ActorPlayer::IsInTransition(size_t layer) const { return animator && animator->IsInTransition(layer); }

bool ActorPlayer::IsIdleAtGangSelection(size_t layer) const {
  if (!animator) return false;
  const AnimatorStateInfo state = animator->CurrentState(layer);
  return state.IsName("battle idle") || state.IsName("battle aim idle loop");
}

bool ActorPlayer::IsCurrentTag(int32_t tagHash, size_t layer) const {
  return animator && animator->CurrentState(layer).IsTag(tagHash);
}

// Runs again when the viewer changes, so everything but an assigned lookAtIK is fetched anew.
// Outside a battle battlePlayer is null, and the head isn't steered.
void ActorPlayer::InitIK() {
  Actor::InitIK();
  if (!lookAtIK) lookAtIK = object->Get<LookAtIK>();
  battlePlayer = player.As<PlayerShared>();
  footIK = object->Get<FootIK>();
  // Must come before UpdateLookAtIK, which returns early while the solver is disabled and would
  // skip the jump to the first target.
  UpdateLookAtIKEnabled();
  UpdateLookAtIK(/*initialize=*/true);
  UpdateFullBodyBipedIKEnabled();
}

// Without a player the solver is off, just as on a server.
void ActorPlayer::UpdateLookAtIKEnabled() {
  const bool isOnClient = player && player->ActorRole() != ActorType::Server;
  if (lookAtIK) lookAtIK->SetEnabled(isOnClient && LookAtIKEnabledLOD && LookAtIKEnabledLocalClient);
}

// The state flag starts as false, so the feet aren't corrected until the player's state asks for
// it.
void ActorPlayer::UpdateFullBodyBipedIKEnabled() {
  if (footIK)
    footIK->SetEnabled(FullBodyBipedIKEnabledState && FullBodyBipedIKEnabledLOD && FullBodyBipedIKEnabledLocalClient);
}

// Without anything to look at, the solver keeps its last target while its weight fades.
void ActorPlayer::UpdateLookAtIK(bool initialize) {
  if (!isPartsCombined || !battlePlayer || !battlePlayer->HasBattleClient() || !lookAtIK || !lookAtIK->IsEnabled())
    return;
  const PlayerShared& looker = *battlePlayer;
  const LookTargets::Choice choice = lookTargets.GetLookTarget(looker);
  const bool hasTarget = choice.reason != LookAtReason::None;
  lookAtReason = choice.reason;
  if (hasTarget) lookAtTargetPosition = choice.position;

  if (!lookAtTargetTransform) lookAtTargetTransform = SceneObject::Create("LookAtTarget", object);
  lookAtIK->target = lookAtTargetTransform;
  // At 60 frames per second a share of 0.15 moves the target 0.15 m in the first frame if it is 1
  // m away, then 0.1275 m. On initialization it jumps there, so the head doesn't sweep in from an
  // old point.
  const float moveShare = initialize ? 1 : FrameBlend(lookAtTargetMoveInterpolation);
  lookAtTargetTransform->SetPosition(Lerp(lookAtTargetTransform->Position(), lookAtTargetPosition, moveShare));

  const float share = FrameBlend(lookAtIKWeightInterpolation);
  // Either full weight or none; the blend below does the fading. With a share of 0.1 at 60 frames
  // per second the weight goes from 0 to 0.1 and then 0.19.
  const float wanted = hasTarget && !IsHeadBusy(looker) && !IsTagTurn180() ? 1 : 0;
  const bool isIdle = looker.GetState() == PlayerStateId::Idle;
  lookAtIK->weight = Lerp(lookAtIK->weight, wanted, initialize ? 1 : share);
  // These two glide even on initialization. When the player becomes idle, the head weight goes
  // from 0.6 to 0.63 in the first frame on its way to 0.9.
  lookAtIK->bodyWeight = Lerp(lookAtIK->bodyWeight, isIdle ? lookAtIKBodyWeightWhenIdle : lookAtIKBodyWeight, share);
  lookAtIK->headWeight = Lerp(lookAtIK->headWeight, isIdle ? lookAtIKHeadWeightWhenIdle : lookAtIKHeadWeight, share);
}

}  // namespace Qel
