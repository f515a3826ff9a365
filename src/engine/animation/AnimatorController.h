#pragma once

#include "engine/animation/Motion.h"
#include "engine/animation/PoseMixer.h"

namespace Qel {

// A .controller file: the parameters, layers, states and transitions by which an Animator plays clips. See
// docs/animation.md.
class AnimatorController : public Asset {
 public:
  struct Transition {
    void Fields(FieldVisitor& f);

    std::string to;
    std::vector<std::string> when;
    std::optional<float> exitTime;  // normalised: not before this; below 1, only as each round of a loop passes it
    float duration = 0;             // of the cross-fade, in seconds
    float offset = 0;               // the normalised time at which the new state starts
    bool keepPhase = false;         // counts the offset from where the old state is: from one gait to another

    size_t target = 0;
    std::vector<AnimatorCondition> conditions;
    bool hasTrigger = false;
  };

  struct State {
    void Fields(FieldVisitor& f);

    std::string name;
    std::string tag;
    Motion motion;
    float speed = 1;
    std::string speedParameter;  // multiplies the speed
    std::vector<Transition> transitions;

    int32_t shortNameHash = 0;
    int32_t fullPathHash = 0;  // of "layer.state"
    int32_t tagHash = 0;
    std::optional<size_t> speedIndex;
  };

  struct Layer {
    void Fields(FieldVisitor& f);
    // By its short name or its full path.
    const State* Find(AnimatorName state) const;

    std::string name = "Base Layer";
    float weight = 1;
    PoseMixer::Mask mask;
    std::vector<State> states;  // it starts in the first
    // Asked before a state's own. One without a trigger doesn't lead from a state to itself.
    std::vector<Transition> anyState;
  };

  // An invalid motion or transition is logged and skipped.
  static AssetRef<AnimatorController> FromJson(const Json& json, FieldReader& reader);
  void Fields(FieldVisitor& f) { f("layers", layers); }

  AnimatorParameters parameters;
  std::vector<Layer> layers;
  ClipSlots clips;

 private:
  void Link(Layer& layer, FieldReader& reader);
  void Link(std::vector<Transition>& transitions, const Layer& layer, FieldReader& reader) const;
};

template <>
struct FieldKind<AssetRef<AnimatorController>> : InlineAssetKind<AnimatorController> {};

}  // namespace Qel
