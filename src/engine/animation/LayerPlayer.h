#pragma once

#include "engine/animation/AnimatorController.h"

namespace Qel {

// Where a layer is in one of its states.
struct AnimatorStateInfo {
  bool IsName(AnimatorName name) const { return name.hash == shortNameHash || name.hash == fullPathHash; }
  bool IsTag(AnimatorName tag) const { return tag.hash == tagHash; }

  int32_t fullPathHash = 0;
  int32_t shortNameHash = 0;
  int32_t tagHash = 0;
  float normalizedTime = 0;  // grows past 1, also where the clip stands at its end
  float length = 0;          // seconds at the present speeds: infinite at speed 0, and 0 without a clip
  bool loop = false;
  uint32_t entry = 0;  // a new number each time that a state is entered, also the same one again
};

struct AnimatorTransitionInfo {
  float duration = 0;  // seconds
  float normalizedTime = 0;
  bool anyState = false;
};

// What the layers of one animator share.
struct AnimatorContext {
  std::vector<float> values;  // of the parameters
  ClipSlots clips;
  // What a step has brought about.
  std::vector<size_t> usedTriggers;
  std::vector<ClipEvent> passedEvents;
  Vec3 rootMotion;
};

// The state machine of one layer of an Animator, which owns it. It knows times and weights, but no objects.
class LayerPlayer {
 public:
  using State = AnimatorController::State;

  // A state that is playing. It fades in over all earlier ones.
  struct Playing {
    float Fade() const { return faded < fadeSeconds ? faded / fadeSeconds : 1; }

    const State* state = nullptr;
    double time = 0;  // normalised
    double timeBefore = 0;
    float fadeSeconds = 0;
    float faded = 0;
    bool interrupted = false;  // it came from any state, or by request
    uint32_t entry = 0;
    RecycledVector<WeightedSlot> clips;
  };

  LayerPlayer(const AnimatorController::Layer& layer, const AnimatorContext& context);

  void Enter(const State& state, double normalizedTime, float fadeSeconds, const AnimatorContext& context);
  void Advance(float seconds, AnimatorContext& context);
  // False if instant transitions lead round in a circle.
  bool FollowTransitions(AnimatorContext& context);
  void Mix(SceneObject& root, PoseMixer& mixer, const AnimatorContext& context) const;

  bool IsInTransition() const { return playing.size() > 1; }
  // During a transition, the state that is being left.
  const Playing& Current() const { return playing[playing.size() - 1 - IsInTransition()]; }
  // During a transition, the state that is being entered.
  const Playing& Newest() const { return playing.back(); }
  static AnimatorStateInfo InfoOf(const Playing& entry, const AnimatorContext& context);

  const AnimatorController::Layer* layer;
  float weight;

 private:
  using Transition = AnimatorController::Transition;

  bool IsDue(const Transition& transition, const AnimatorContext& context) const;
  bool FollowOneTransition(AnimatorContext& context);
  void Follow(const Transition& transition, AnimatorContext& context);

  RecycledVector<Playing> playing;  // the oldest first; never empty
};

}  // namespace Qel
