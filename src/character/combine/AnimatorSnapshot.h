#pragma once

#include "engine/animation/Animator.h"

namespace Qel {

// An animator's parameters and states. Triggers and running transitions are not kept.
struct AnimatorSnapshot {
  template <class T>
  struct Parameter {
    int32_t hash = 0;
    T value{};
  };

  std::vector<Parameter<float>> floatParameters;
  std::vector<Parameter<int>> intParameters;
  std::vector<Parameter<bool>> boolParameters;
  std::vector<AnimatorStateInfo> animatorStateInfoArray;  // by layer
};

namespace AnimatorUtility {

AnimatorSnapshot TakeSnapshot(Animator& animator);
void ApplySnapshot(Animator& animator, const AnimatorSnapshot& snapshot);
// Binds the animator again after its hierarchy has changed. Parameters, layer weights, states and times are kept.
void Rebind(Animator& animator);

}  // namespace AnimatorUtility
}  // namespace Qel
