/*
 * Copies an animator's parameter values and current states into plain lists and plays them back.
 * Rebind uses the pair to carry them across the animator's own Rebind, and keeps the layer weights
 * beside the snapshot because the snapshot has no place for them.
 */
#include "character/combine/AnimatorSnapshot.h"

namespace Qel {

AnimatorSnapshot AnimatorUtility::TakeSnapshot(Animator& animator) {
  AnimatorSnapshot snapshot;
  // An empty snapshot is valid: applying it changes nothing.
  if (!animator.Controller()) return snapshot;
  for (const AnimatorParameter& parameter : animator.Controller()->parameters.All()) {
    const int32_t hash = parameter.hash;
    switch (parameter.type) {
      using enum AnimatorParameter::Type;
      case Float: snapshot.floatParameters.push_back({hash, animator.GetFloat(hash)}); break;
      case Integer: snapshot.intParameters.push_back({hash, animator.GetInteger(hash)}); break;
      case Bool: snapshot.boolParameters.push_back({hash, animator.GetBool(hash)}); break;
      case Trigger: break;
    }
  }
  for (size_t layer = 0; layer < animator.LayerCount(); ++layer) {
    snapshot.animatorStateInfoArray.push_back(animator.CurrentState(layer));
  }
  return snapshot;
}

void AnimatorUtility::ApplySnapshot(Animator& animator, const AnimatorSnapshot& snapshot) {
  for (const auto& [hash, value] : snapshot.floatParameters) animator.SetFloat(hash, value);
  for (const auto& [hash, value] : snapshot.intParameters) animator.SetInteger(hash, value);
  for (const auto& [hash, value] : snapshot.boolParameters) animator.SetBool(hash, value);
  // A state's place in the list is its layer. Each state is entered at its saved normalized time,
  // after the parameters have been set.
  for (size_t layer = 0; const AnimatorStateInfo& state : snapshot.animatorStateInfoArray) {
    animator.Play(state.fullPathHash, layer++, state.normalizedTime);
  }
}

void AnimatorUtility::Rebind(Animator& animator) {
  const AnimatorSnapshot snapshot = TakeSnapshot(animator);
  std::vector<float> weights;
  // Must be read before the animator is bound again, as the snapshot is.
  for (size_t layer = 0; layer < animator.LayerCount(); ++layer) weights.push_back(animator.LayerWeight(layer));
  animator.Rebind();
  ApplySnapshot(animator, snapshot);
  for (size_t layer = 0; layer < weights.size(); ++layer) animator.SetLayerWeight(layer, weights[layer]);
}

}  // namespace Qel
