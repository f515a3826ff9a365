#pragma once

#include <exception>
#include <memory>
#include <optional>

#include "actor/AnimatorHashes.h"
#include "actor/BoneDictionary.h"
#include "character/ActorComponent.h"
#include "core/game/Character.h"
#include "engine/object/Asset.h"
#include "engine/object/OnceEvent.h"
#include "engine/scene/Component.h"
#include "render/fx/IFxActor.h"

namespace Qel {

class AimIK;
class AnimationClip;
class Animator;
class CapsuleCollider;
class Collider;
class IActorOwner;
class Material;
class OutlineController;
class Renderer;
class SkinnedMeshRenderer;
struct ActorAim;
struct ActorMotion;
struct AnimatorStateInfo;
enum class PlayerStateId : int32_t;

// Stands on the root of every character model: players of all roles, enemies, and the gangs of the lobby. It drives
// the animator from its player, aims the upper body, keeps outline and shadow, and assembles the model from its parts.
// Its creator sets `character`, and `player` unless that is among its parents, and then calls Setup.
//
// Each topic has a file: ActorAnimator.cpp, ActorAim.cpp, ActorLooks.cpp, ActorOutline.cpp and ActorSetup.cpp.
class Actor : public Component, public IFxActor, public AnimatorHashes {
 public:
  enum class DodgeDirectionType { Front, Left, Back, Right };
  enum class DamageDirectionType { Front, Left, Back, Right };
  enum class ReloadMotionType { AimingToAiming, AimingToIdle, IdleToIdle };
  enum class LowerBodyBlendType { OtherAction = -1, IdleOrWalk, Reload, Aim, Dodge };
  enum class DyingAndDeadType { Default = 0, Dying_HeadShot = 1, Dead_DyingTimeOut = 1 };
  enum class FrontLegType { Left, Right, None, Combo };
  enum class ShadowType { None, Projector, Effect };
  enum class ShadowAttachType { Foot, Hip };
  enum class LookAtReason {
    None,
    LastAutoAimTarget,
    NearestDyingFriend,
    NearestEnemy,
    NearestTreasureChest,
    WayPoint,
  };

  // Whether weapon part A or B takes part in the combine.
  struct WeaponHolsterInfo {
    void Fields(FieldVisitor& f);

    bool enable = true;
  };

  // A weapon model, and where it is mounted.
  struct WeaponInfo {
    enum class Kind { A, B };
    void Fields(FieldVisitor& f);

    std::string identifier;  // the mount node, which is made below the bone if it is missing; may be empty
    std::string bone;
    Kind kind = Kind::A;
    std::string pathFormat = "{0}";  // {0} is the weapon part's path
  };

  // The part templates of one build.
  struct CustomInfo {
    bool operator==(const CustomInfo&) const = default;

    std::vector<std::string> unionPartPaths;
    std::vector<std::string> concatPartPaths;
  };

  // How finely a model is built.
  struct CombineQuality {
    static CombineQuality Full() { return {}; }
    // For other players: the device's mesh quality, and two bones for a vertex.
    static CombineQuality Remote();

    float meshQuality = 1;  // below 1, the mesh is decimated and has no blend shapes
    int blendWeightCount = 4;
  };

  // The number of voice motion groups.
  static constexpr size_t motionGroupLength = 3;
  static constexpr std::string_view ReferenceBoneName = "Character1_Reference";
  static constexpr std::string_view HipBoneName = "Character1_Hips";

  Actor();
  ~Actor() override;
  void Fields(FieldVisitor& f) override;

  // Called for every enabled actor: once a frame before the animators, and once in each fixed step.
  virtual void UpdateFromSystem(float deltaTime);
  void FixedUpdateFromSystem(float deltaTime);
  virtual void OnChangedPlayerState(PlayerStateId /*state*/, PlayerStateId /*prev*/) {}

  // --- Set-up ---

  // A ready-made model is ready at once, and a server's body in the next frame. Any other is combined: from now on, or
  // when somebody calls CombineParts.
  void Setup(bool immediateCombineParts);
  // One combine runs at a time in the whole program. The task never fails: `onCombinePartsFailure` tells of that.
  Task<> CombineParts(CombineQuality quality, bool forceCombine = false);
  // Frees the combined mesh. CombineParts may then build it again.
  void DestroyCombinedMesh();
  // `T` is the TimelineEventHandler that each weapon with its own animator gets.
  template <class T>
  void SetWeaponHandlerType() {
    weaponHandlerType = &ClassOf<T>();
  }

  // --- Bones ---

  // An empty name finds the reference bone.
  Ref<SceneObject> GetBoneByName(std::string_view boneName) const;
  RecycledVector<Ref<SceneObject>> GetBonesByName(std::string_view boneName) override;
  void RegisterBonesDictionary(SceneObject& bone) { bones.Register(bone); }
  void ResetBonesDictionary();
  Ref<SceneObject> GetDummyHipBone() override;
  float GetCharacterHeight() const override;

  // --- Animator parameters. Without an animator these do nothing ---

  void SetFloat(int32_t hash, float value);
  void SetFloat(int32_t hash, float value, float dampTime, float deltaTime);
  void SetBool(int32_t hash, bool value) { SetFloat(hash, value); }
  void SetInteger(int32_t hash, int value) { SetFloat(hash, static_cast<float>(value)); }
  // Of the triggers that enter a state, only the last one of a frame counts.
  void SetTrigger(int32_t hash);
  void ResetTrigger(int32_t hash) { SetFloat(hash, 0); }
  void ResetAllParameters();

  void Fire() { SetTrigger(hash_trg_fire); }
  void SetThrowDistanceRatio(float ratio) { SetFloat(hash_blend_throw_distance, ratio); }
  void SetWeaponType(int weaponType) { SetInteger(hash_blend_weapon_type, weaponType); }
  void SetReloadMotionType(ReloadMotionType type) { SetInteger(hash_blend_reload_type, static_cast<int>(type)); }
  void SetDodgeDirectionType(DodgeDirectionType type) {
    SetInteger(hash_blend_dodge_direction_type, static_cast<int>(type));
  }
  void SetDeadType(DyingAndDeadType type) { SetInteger(hash_int_dead_type, static_cast<int>(type)); }
  void SetGetOverType(int type) { SetInteger(hash_int_get_over_type, type); }
  void SetSlidingType(int type) { SetInteger(hash_int_sliding_type, type); }
  // The side that is hit. `dirY` is the yaw at which the hit travels, in the body's space, in half turns.
  static DamageDirectionType DamageDirectionOf(float dirY);
  void SetDamage(float dirX, float dirY, bool playDamageMotion);
  // Puts the emotion's clip into the slot that is not playing. False if there is no such clip.
  bool SetEmotion(int emotionIndex);
  // False lets the animator skip the pose while no camera sees the model.
  void ChangeAnimatorCullingMode(bool alwaysAnimate);
  void ChangeBodyHitCollider(bool isOriginalSize);

  // --- Animator states. During a cross-fade, all of these mean the state that is being entered ---

  AnimatorStateInfo GetCurrentAnimatorStateInfo(size_t layer = 0) const;
  float GetAnimationNormalizedTime(size_t layer = 0) const;
  float GetAnimationTime(size_t layer = 0) const;
  // 0 if the controller has no such clip.
  float GetAnimationDuration(std::string_view clipName) const;
  void SetAnimationNormalizedTime(float normalizedTime, size_t layer = 0);
  void SetAnimationTime(float seconds, size_t layer = 0);
  // A transition has been running for longer than this.
  bool IsAnimatorTransition(float seconds, size_t layer = 0) const;

  bool IsTag(int32_t tagHash, size_t layer = 0) const;
  bool IsTagIdle(size_t layer = 0) const { return Has<NameHash("idle")>(layer); }
  bool IsTagAiming(size_t layer = 0) const { return Has<NameHash("aiming")>(layer); }
  bool IsTagFire(size_t layer = 0) const { return Has<NameHash("fire")>(layer); }
  bool IsTagMeleeAttack(size_t layer = 0) const { return Has<NameHash("melee attack")>(layer); }
  bool IsTagGangAction(size_t layer = 0) const { return Has<NameHash("gang action")>(layer); }
  bool IsTagGangSkill(size_t layer = 0) const { return Has<NameHash("special skill")>(layer); }
  bool IsTagJump(size_t layer = 0) const { return Has<NameHash("jump")>(layer); }
  bool IsTagFly(size_t layer = 0) const { return Has<NameHash("fly")>(layer); }
  bool IsTagLanding(size_t layer = 0) const { return Has<NameHash("landing")>(layer); }
  bool IsTagDash(size_t layer = 0) const { return Has<NameHash("dash")>(layer); }
  bool IsTagDashGetOver(size_t layer = 0) const { return Has<NameHash("dash get over")>(layer); }
  bool IsTagDashSliding(size_t layer = 0) const { return Has<NameHash("dash sliding")>(layer); }
  bool IsTagDashClimb(size_t layer = 0) const { return Has<NameHash("dash climb")>(layer); }
  bool IsTagDashLongJump(size_t layer = 0) const { return Has<NameHash("dash long jump")>(layer); }
  bool IsTagDashLanding(size_t layer = 0) const { return Has<NameHash("dash landing")>(layer); }
  bool IsTagReload(size_t layer = 0) const { return Has<NameHash("reload")>(layer); }
  bool IsTagEmotion(size_t layer = 0) const { return Has<NameHash("emotion")>(layer); }
  bool IsTagGameEvent(size_t layer = 0) const { return Has<NameHash("game event")>(layer); }
  bool IsTagKnockBack(size_t layer = 0) const { return Has<NameHash("knockback")>(layer); }
  bool IsTagKnockdown(size_t layer = 0) const { return Has<NameHash("knockdown")>(layer); }
  bool IsTagUpper(size_t layer = 0) const { return Has<NameHash("upper")>(layer); }
  bool IsTagDyingStart(size_t layer = 0) const { return Has<NameHash("dying start")>(layer); }
  bool IsTagDying(size_t layer = 0) const { return Has<NameHash("dying")>(layer) || IsTagDyingStart(layer); }
  bool IsTagDead(size_t layer = 0) const { return Has<NameHash("dead")>(layer); }
  bool IsTagRespawn(size_t layer = 0) const { return Has<NameHash("respawn")>(layer); }
  bool IsTagTurn180(size_t layer = 0) const { return Has<NameHash("turn180")>(layer); }

  // --- Aim, hit-stop and colour ---

  void UpdateAimIKEnabled();
  void UpdateAimIK(float deltaTime, bool initialize);
  // Puts the local player's aim points on the reticle at once.
  void InitAimIK();
  // Where the local player's body points for a reticle point: a little beside it, and not too steeply when it is near.
  Vec3 GetAimTargetControlLocalPlayer(const Vec3& point) const;
  // Plays the animation at `speed` and holds the player still for `stopTime` seconds.
  void SetHitStop(float stopTime, float speed);
  void RestoreHitStop();
  void SetColor(const Color& color, float changeColorTime);
  void RestoreColor();

  // --- Renderers, outline and shadow ---

  // The model's active renderers as CacheRenderers last found them.
  const std::vector<Ref<Renderer>>& Renderers();
  void CacheRenderers();
  // Leaves an object that hangs on the model, and all below it, out of the next cache.
  void AddRendererCacheExclude(Ref<SceneObject> excluded);
  void AddRendererCacheExclude(std::span<const Ref<SceneObject>> excluded);
  void RemoveRendererCacheExclude(Ref<SceneObject> excluded);
  void RemoveRendererCacheExclude(std::span<const Ref<SceneObject>> excluded);
  // For a body that nobody is to see, but whose clips must play all the same.
  void SetHidden(bool isHidden);
  // The viewer has turned to another player, which decides the outline and how the model aims.
  void OnChangeViewer();
  void SetRendererEnable(bool enable, bool includeWeapon);

  // Each returns whether the battle's outline has changed.
  bool EnableOutline(const Color& color, float scaleRate, bool isBlink);
  bool EnableOutline(bool isInWeaponRange, const Color& color, float scaleRate, const Color& blendColor,
                     float blendScale);
  bool UpdateOutline(const Color& color, float scaleRate, const Color& blendColor, float blendScale);
  bool DisableOutline();
  void ForceDisableOutline();
  bool ExcludeOutline();
  bool SetOutlineBlink(bool isBlink, bool isUpdateImmediately);
  bool SetOutlineBlink(bool isBlink, const Color& blinkColor, bool isUpdateImmediately);

  void SetShadowType(ShadowType type);
  void SetShadowAttachType(ShadowAttachType type);
  void SetShadowEnable(bool enable);
  void SetShadowForMvpCutscene();

  // --- For effects ---

  SceneObject& Root() override { return *object; }
  void AddFxToBone(SceneObject& effect, const std::string& boneName, Game::FxBone::AttachType attachType) override;
  float EffectScale() const override { return effectScale; }
  const IFxPlayer* FxPlayer() const override;
  std::span<const UniqueEffectInfo> UniqueEffectInfos() const override { return uniqueEffectInfos; }

  // --- Set by the creator ---

  Game::Character character;
  Ref<IActorOwner> player;  // empty for the lobby's and the viewer's models
  ComponentClass* weaponHandlerType = nullptr;
  OnceEvent<> onCombinePartsComplete;
  OnceEvent<std::exception_ptr> onCombinePartsFailure;

  // --- Set by the template ---

  Ref<SkinnedMeshRenderer> MergedSkinnedMeshRenderer;
  Ref<SkinnedMeshRenderer> lodSkinnedMeshRenderer;
  AssetRef<Material> outlineMaterial;
  std::vector<WeaponHolsterInfo> weaponHolsterInfos;
  std::vector<WeaponInfo> weaponInfos;
  std::vector<UniqueEffectInfo> uniqueEffectInfos;
  float effectScale = 1;
  float animatorMoveParamDampTime = 0.08f;
  FrontLegType aimFrontLegType = FrontLegType::Left;
  FrontLegType actionFrontLegType = FrontLegType::Left;
  std::vector<AssetRef<AnimationClip>> emotionAnimationClips;

  // The three points are children of the model, so they turn with the body.
  Ref<AimIK> aimIK;
  Ref<SceneObject> aimTargetControlTransform;
  Ref<SceneObject> aimTargetControlLocalPlayerTransformAdjust;
  Ref<SceneObject> aimTargetTransform;  // the solver's target, which is kept on one of the two points above
  float aimTargetMoveTowardDelta = 15;
  float aimTargetMoveInterpolation = 0.2f;
  float aimIKWeightInterpolation = 0.1f;
  float aimIKWeightReturnInterpolation = 0.5f;
  bool AimIKEnabledLOD = true;

  // --- Kept by the actor; others read them ---

  Ref<Animator> animator;
  Ref<SceneObject> referenceBone;
  std::vector<Ref<SceneObject>> weaponObjects;
  std::vector<Ref<Renderer>> weaponRenderers;
  std::vector<Ref<Collider>> hitColliders;
  Ref<CapsuleCollider> bodyHitCollider;
  Ref<Collider> headHitCollider;
  Ref<SceneObject> headHitColliderTransform;
  Bounds RotationInvariantBounds{{}, {0.5f, 0.5f, 0.5f}};
  CustomInfo customInfo;
  bool isPartsCombineStarted = false;
  bool isPartsCombined = false;
  bool isPartsCombineFailed = false;
  bool canUpdateBlendShape = false;
  bool isVisibleOutline = false;

  std::optional<Vec3> previousPosition;
  Vec3 positionBaseVelocity;  // how the player's body has really moved
  Vec3 localVelocity;
  float moveSpeedRatio = 0;
  float hitstopTimeLeft = 0;

 protected:
  void OnCreate() override;
  void OnStart() override;
  void OnDestroy() override;
  virtual void InitIK();
  // The model is ready, whichever way it was set up.
  virtual void OnCombineComplete() {}

  void InitOutline();
  // For renderers that are shown again: the outlines have left them out while they were hidden.
  void RenewOutline();
  void InitAnimation();
  void UpdateAnimator(float deltaTime);
  void UpdateShadow();

 private:
  struct Model;
  struct ReservedVelocities {
    Vec3 move;
    Vec3 force;
    Vec3 body;
  };

  template <int32_t tagHash>
  bool Has(size_t layer) const {
    return IsTag(tagHash, layer);
  }
  void SetMoveBlends(const ActorMotion& motion, float deltaTime);
  void SetMotionSpeeds(const ActorMotion& motion);
  void SetStateFlags(const ActorMotion& motion);
  // False if there is nothing to aim by.
  bool MoveAimPoints(const ActorAim& aim, float deltaTime);
  void Tint(const std::optional<Color>& color);
  // Null unless there is something to outline, too.
  OutlineController* Outliner();

  void SetupReadyMadeModel();
  Task<> SetupForServer();
  Task<> CombinePartsInternal(CombineQuality quality);
  void TearDownModel();
  void ChoosePartPaths();
  Task<> MountWeapons();
  // The mount node of a weapon, or its bone if it has none.
  Ref<SceneObject> WeaponMount(const WeaponInfo& info);
  void AddWeaponHandlers();
  void RegisterModelBones();
  void RegisterEventBones();
  void FindHitColliders();
  void TellDelayedComponents();
  void ShowCombinedMesh(bool isDecimated);
  void FinishSetup();
  void ReportFailure(std::exception_ptr error);

  BoneDictionary bones;
  std::unique_ptr<Model> model;  // what the last combine has made and loaded
  Ref<SceneObject> dummyHipBone;
  float bodyHitColliderHeightOrg = 0;

  Vec3 localMoveDirection;
  int32_t lastStateTrigger = 0;
  bool wasCrouching = false;
  int emotionSwitchIndex = 0;
  std::optional<ReservedVelocities> hitStopReserved;
  float changeColorTimeLeft = 0;

  bool aimIKEnabled = false;
  bool wasAiming = false;

  std::vector<Ref<Renderer>> renderers;
  std::vector<Ref<SceneObject>> rendererCacheExclude;
  bool isWeaponRendererEnabled = true;
  bool isOutlineInWeaponRange = true;
  Ref<SceneObject> shadowObject;
  Ref<SceneObject> shadowPositionTarget;
  bool isShadowAttachGroundPosition = false;
};

}  // namespace Qel
