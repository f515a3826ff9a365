/*
 * Turns a controller's JSON into a graph that can be played without looking up names. The fields
 * are read first as they stand in the file; linking then fills in the name hashes, state indexes,
 * parsed conditions and parameter indexes. Errors are raised inside the reader's Within scopes,
 * one for each state and each transition, so that a bad one costs only itself. Transitions hold
 * indexes into their layer's states, so the states must not be reordered after linking.
 */
#include "engine/animation/AnimatorController.h"

namespace Qel {
namespace {

const AssetReader reader(".controller", &DecodeInlineAsset<AnimatorController>);

}  // namespace

void AnimatorController::Transition::Fields(FieldVisitor& f) {
  f("to", to);
  f("when", when);
  f("exitTime", exitTime);
  f("duration", duration);
  f("offset", offset);
  f("keepPhase", keepPhase);
}

void AnimatorController::State::Fields(FieldVisitor& f) {
  f("name", name);
  f("tag", tag);
  motion.Fields(f);
  f("speed", speed);
  f("speedParameter", speedParameter);
  f("transitions", transitions);
}

void AnimatorController::Layer::Fields(FieldVisitor& f) {
  f("name", name);
  f("weight", weight);
  f("mask", mask);
  f("states", states);
  f("anyState", anyState);
}

// If several states match, the first in the file wins.
const AnimatorController::State* AnimatorController::Layer::Find(AnimatorName wanted) const {
  const auto found = std::ranges::find_if(states, [wanted](const State& state) {
    return state.shortNameHash == wanted.hash || state.fullPathHash == wanted.hash;
  });
  return found == states.end() ? nullptr : &*found;
}

AssetRef<AnimatorController> AnimatorController::FromJson(const Json& json, FieldReader& reader) {
  AssetRef<AnimatorController> controller = MakeAsset<AnimatorController>();
  // The parameters come first, since linking resolves conditions, motions and speeds to indexes
  // into them. The four keys named in the next call belong to them and are no fields of the
  // controller.
  controller->parameters.Read(json);
  reader.ReadRecord(AnyRecord(*controller), json, {"floats", "integers", "bools", "triggers"});
  for (Layer& layer : controller->layers) reader.Within(layer.name, [&] { controller->Link(layer, reader); });
  return controller;
}

void AnimatorController::Link(Layer& layer, FieldReader& reader) {
  // A layer player enters the first state without asking, so even a broken layer gets one.
  if (layer.states.empty()) {
    reader.ReportError("a layer needs a state");
    layer.states.emplace_back();
  }
  // All states need their hashes before any transition is linked, because a transition may lead to
  // a state further down.
  for (State& state : layer.states) {
    state.shortNameHash = NameHash(state.name);
    state.fullPathHash = NameHash(layer.name + "." + state.name);
    state.tagHash = NameHash(state.tag);
  }
  for (State& state : layer.states) {
    reader.Within(state.name, [&] {
      // Transitions come before the motion, so that a state whose motion is invalid can still be
      // left.
      Link(state.transitions, layer, reader);
      Motion motion = std::exchange(state.motion, {});  // stays empty if it turns out to be invalid
      if (motion.clip && motion.clip->name.empty()) motion.clip->name = state.name;
      motion.Link(parameters, clips);
      state.motion = std::move(motion);
      if (!state.speedParameter.empty()) state.speedIndex = parameters.IndexOf(state.speedParameter);
    });
  }
  Link(layer.anyState, layer, reader);
}

void AnimatorController::Link(std::vector<Transition>& transitions, const Layer& layer, FieldReader& reader) const {
  // The list is emptied and refilled with the transitions that link without an error, in their old
  // order. One that throws never reaches the push_back.
  for (Transition& transition : std::exchange(transitions, {})) {
    reader.Within("to " + transition.to, [&] {
      const State* target = layer.Find(transition.to);
      if (!target) throw JsonError("there is no such state");
      if (!std::isfinite(transition.offset)) throw JsonError("the offset is out of range");
      transition.target = target - layer.states.data();
      for (const std::string& text : transition.when) {
        if (transition.conditions.emplace_back(text, parameters).Trigger()) transition.hasTrigger = true;
      }
      transitions.push_back(std::move(transition));
    });
  }
}

}  // namespace Qel
