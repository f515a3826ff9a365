#pragma once

#include "engine/animation/LayerPlayer.h"

namespace Qel {

class Renderer;

struct AnimatorClipInfo {
  const AnimationClip* clip;  // for this step
  float weight;
};

// Plays a controller on its object and its descendants, whether or not anything is drawn. It pauses while disabled;
// when enabled again it restarts from its default states, unless a state was requested meanwhile. Deactivating the
// object also resets the parameters, unless `keepsParameters` is set.
//
// A parameter that the controller doesn't have reads as 0, and setting it does nothing: many controllers share one
// vocabulary. A layer that it doesn't have is in no state.
class Animator : public Component {
 public:
  enum class UpdateMode { Normal, FixedStep, UnscaledTime };
  enum class CullingMode {
    AlwaysAnimate,
    SkipPoseWhenUnseen,  // while no camera sees a renderer below it; states, events and root motion go on
  };

  void Fields(FieldVisitor& f) override;

  const AssetRef<AnimatorController>& Controller() const { return controller; }
  void SetController(AssetRef<AnimatorController> next);
  // Looks the clips' paths up again, and goes back to the first states and the parameters' defaults.
  void Rebind();
  // The same for a tree that has changed under a running animator, which goes on where it is.
  void RebindPaths();

  // Plays `clip` wherever the controller has the clip of this name; an empty one undoes it. False if there is none.
  bool OverrideClip(std::string_view name, AssetRef<AnimationClip> clip);
  // Includes the overriding clips.
  const ClipSlots& Clips() { return Ready().clips; }

  // --- Parameters ---

  void SetFloat(AnimatorName name, float value);
  // Moves towards `value`, most of the way in `dampSeconds`.
  void SetFloat(AnimatorName name, float value, float dampSeconds, float deltaSeconds);
  void SetInteger(AnimatorName name, int value) { SetFloat(name, static_cast<float>(value)); }
  void SetBool(AnimatorName name, bool value) { SetFloat(name, value); }
  // It stays set until a transition uses it. All layers see it in that step.
  void SetTrigger(AnimatorName name) { SetFloat(name, 1); }
  void ResetTrigger(AnimatorName name) { SetFloat(name, 0); }
  float GetFloat(AnimatorName name);
  int GetInteger(AnimatorName name) { return static_cast<int>(GetFloat(name)); }
  bool GetBool(AnimatorName name) { return GetFloat(name) != 0; }
  void ResetParameters();

  // --- States ---

  // The state info changes at once; the pose follows in the next step. `state` is a short name, a full path, or empty
  // for the current state. An unknown state is logged.
  void Play(AnimatorName state, size_t layer = 0, float normalizedTime = 0);
  void CrossFade(AnimatorName state, float seconds, size_t layer = 0, float normalizedTime = 0);
  bool HasState(AnimatorName state, size_t layer = 0);
  // One step by hand, also while it is disabled. 0 seconds apply the pose.
  void Update(float seconds) { Step(seconds, /*poses=*/true); }
  // The frame's step for all animators of this mode.
  static void UpdateAll(UpdateMode mode, float seconds);

  size_t LayerCount();
  float LayerWeight(size_t layer);
  void SetLayerWeight(size_t layer, float weight);

  // During a transition the current state is the one that is being left. Outside of one there is no next.
  AnimatorStateInfo CurrentState(size_t layer = 0);
  AnimatorStateInfo NextState(size_t layer = 0);
  bool IsInTransition(size_t layer = 0);
  AnimatorTransitionInfo Transition(size_t layer = 0);
  // Each replaces what `clips` held.
  void CurrentClips(size_t layer, std::vector<AnimatorClipInfo>& clips);
  void NextClips(size_t layer, std::vector<AnimatorClipInfo>& clips);

  // How far the clips have carried the body in the last step, in its own space.
  const Vec3& RootMotionDelta() const { return context.rootMotion; }
  // For as long as `other` lives it poses the objects, and the animator only runs its states: for a timeline.
  void YieldPoseTo(Ref<Object> other) { poser = other; }

  float speed = 1;
  bool applyRootMotion = false;  // moves its object by RootMotionDelta
  bool keepsParameters = false;  // while its object is inactive; only the triggers are reset
  UpdateMode updateMode = UpdateMode::Normal;
  CullingMode cullingMode = CullingMode::AlwaysAnimate;

 private:
  void OnEnable() override;
  void OnDisable() override;
  // Starts the controller, unless that is done.
  AnimatorContext& Ready();
  LayerPlayer* LayerAt(size_t layer);
  AnimatorStateInfo InfoOf(const LayerPlayer::Playing& entry) const;
  void ClipsOf(const LayerPlayer::Playing* entry, std::vector<AnimatorClipInfo>& clips) const;
  void Step(float seconds, bool poses);
  bool IsSeen();
  void RunLayers(float seconds);
  void ApplyPose();
  void CallEvents();

  AssetRef<AnimatorController> controller;
  std::map<std::string, AssetRef<AnimationClip>, std::less<>> overrides;

  bool isReady = false;
  bool restartsWhenEnabled = false;
  bool hasLoggedCircle = false;
  AnimatorContext context;
  std::vector<LayerPlayer> layers;
  PoseMixer mixer;
  Ref<Object> poser;
  std::vector<Ref<Renderer>> renderers;
};

}  // namespace Qel
