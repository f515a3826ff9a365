#pragma once

#include "actor/Actor.h"
#include "actor/Face.h"
#include "actor/LookTargets.h"
#include "audio/CharacterVoicePlayer.h"

namespace Qel {

class FootIK;
class LookAtIK;

// The actor of a gang, in a battle, the lobby or a menu. It adds a face, a head that turns to what matters, feet that
// meet the ground, and the idles and reactions of the lobby.
class ActorPlayer : public Actor, public IVoiceActor {
 public:
  void Fields(FieldVisitor& f) override;
  void UpdateFromSystem(float deltaTime) override;
  void AfterAnimationStep() override;
  void OnChangedPlayerState(PlayerStateId state, PlayerStateId prev) override;

  // --- The face. It stands still unless `canUpdateBlendShape` is set ---

  // Sets `canUpdateBlendShape` if the mesh has blend shapes. Outside a battle, call it after the combine.
  void CheckBlendshapeCount();
  void SetFacialState(PlayerStateId state);
  // The expression of the lobby, without blinking.
  void SetFacialHome();
  void SetLipSynch(std::string_view lipsynchStr, float playTime) override;
  void ClearLipSynch() { face.ClearLipSynch(); }

  // --- The lobby and the menus ---

  void IdleCenter() { IdleAt(NameHash("trg_state_idle_centor"), 0); }
  void IdleLeft() { IdleAt(NameHash("trg_state_idle_left"), 1); }
  void IdleRight() { IdleAt(NameHash("trg_state_idle_right"), 2); }
  void IdleAtGangSelection(bool withWeapon);
  void BulletGachaWalk() { SetTrigger(NameHash("trg_state_bullet_gacha_walk")); }
  void TouchReaction(int index);
  // Empty if the controller has none of this name.
  AssetRef<AnimationClip> GetAnimationClip(std::string_view animName) const;

  // --- Animator states. Unlike those of Actor, during a cross-fade these mean the state that is being left ---

  bool IsInTransition(size_t layer = 0) const;
  bool IsIdleAtGangSelection(size_t layer = 0) const;
  bool IsBulletGachaWalk(size_t layer = 0) const { return IsCurrentTag(NameHash("bullet gacha walk"), layer); }
  bool IsHomeIdle(size_t layer = 0) const { return IsCurrentTag(NameHash("idle center"), layer); }
  bool IsTagGangActionCharging(size_t layer = 0) const { return IsCurrentTag(NameHash("gang action charging"), layer); }
  bool IsCurrentTagGangAction(size_t layer = 0) const { return IsCurrentTag(NameHash("gang action"), layer); }
  bool IsTagSpecialSkill(size_t layer = 0) const { return IsCurrentTag(NameHash("special skill"), layer); }

  // --- IK. A solver runs while all its switches are on; after changing one, call its Update function ---

  void UpdateLookAtIKEnabled();
  void UpdateFullBodyBipedIKEnabled();

  bool LookAtIKEnabledLOD = true;
  bool LookAtIKEnabledLocalClient = true;    // false on the local player's own character
  bool FullBodyBipedIKEnabledState = false;  // the player's state wants its feet on the ground
  bool FullBodyBipedIKEnabledLOD = true;
  bool FullBodyBipedIKEnabledLocalClient = true;

  Face face;
  LookTargets lookTargets;
  LookAtReason lookAtReason = LookAtReason::None;

  Ref<LookAtIK> lookAtIK;                  // the one on its own object, if empty
  Ref<SceneObject> lookAtTargetTransform;  // the solver's target, which glides to the chosen point; made if empty
  // Shares of the remaining way in 1/60 s.
  float lookAtTargetMoveInterpolation = 0.15f;
  float lookAtIKWeightInterpolation = 0.1f;
  float lookAtIKBodyWeight = 0.1f;
  float lookAtIKBodyWeightWhenIdle = 0.3f;
  float lookAtIKHeadWeight = 0.6f;
  float lookAtIKHeadWeightWhenIdle = 0.9f;

 protected:
  void InitIK() override;
  void OnCombineComplete() override;

 private:
  void IdleAt(int32_t trigger, int place);
  bool IsCurrentTag(int32_t tagHash, size_t layer) const;
  void UpdateLookAtIK(bool initialize);

  Ref<PlayerShared> battlePlayer;
  Ref<FootIK> footIK;
  Vec3 lookAtTargetPosition;
};

}  // namespace Qel
