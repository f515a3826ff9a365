/*
 * Runs an animator controller on a scene object: frame passes step the enabled animators, each
 * with the clock of its update mode. A step advances the layers and their transitions, moves the
 * object by the root motion, mixes and applies the pose, and calls the passed events last. The
 * playing state is built lazily by Ready, so methods reach the context and the layers through it
 * or through LayerAt. Rebinding merely marks that state as stale, and the next use rebuilds it
 * from the controller, the overrides and the default parameters.
 */
#include "engine/animation/Animator.h"

#include "engine/base/Log.h"
#include "engine/base/Recycled.h"
#include "engine/frame/Frame.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

using UpdateMode = Animator::UpdateMode;

const Registered<Animator> registered;

const FramePass framePass(FrameStage::Animation, "Animators", [] {
  Animator::UpdateAll(UpdateMode::Normal, Time::Delta());
  Animator::UpdateAll(UpdateMode::UnscaledTime, Time::UnscaledDelta());
});
const FramePass fixedPass(FrameStage::FixedSimulation, "Animators",
                          [] { Animator::UpdateAll(UpdateMode::FixedStep, Time::Delta()); });

}  // namespace

void Animator::Fields(FieldVisitor& f) {
  f("controller", controller);
  f("overrides", overrides);
  f("speed", speed);
  f("applyRootMotion", applyRootMotion);
  f("keepsParameters", keepsParameters);
  f("updateMode", updateMode);
  f("cullingMode", cullingMode);
}

void Animator::OnEnable() {
  // The flag is cleared even if nothing is ready. In that case there is nothing to restart, as
  // Ready will build new layers.
  if (!std::exchange(restartsWhenEnabled, false) || !isReady) return;
  for (LayerPlayer& layer : layers) layer.Enter(layer.layer->states.front(), 0, 0, context);
}

void Animator::OnDisable() {
  restartsWhenEnabled = true;
  // If the object is still active, only this component was switched off, and the parameters and
  // triggers stay as they are.
  if (object->IsActive()) return;
  if (!keepsParameters) isReady = false;
  if (!isReady || !controller) return;
  // Parameters that are kept would otherwise carry a pending trigger over, and it could fire when
  // the object returns.
  for (const AnimatorParameter& parameter : controller->parameters.All()) {
    if (parameter.type == AnimatorParameter::Type::Trigger) ResetTrigger(parameter.hash);
  }
}

AnimatorContext& Animator::Ready() {
  if (isReady) return context;
  // Must be set before the rest: ResetParameters calls Ready itself, and would recurse without
  // end.
  isReady = true;
  context = {};
  layers.clear();
  if (!controller) return context;
  context.clips = controller->clips;
  for (AssetRef<AnimationClip>& clip : context.clips) {
    const auto found = overrides.find(clip->name);
    if (found != overrides.end() && found->second) clip = found->second;
  }
  // The context gets its clips and parameter values before any layer is constructed with it.
  ResetParameters();
  for (const AnimatorController::Layer& layer : controller->layers) layers.emplace_back(layer, context);
  return context;
}

void Animator::SetController(AssetRef<AnimatorController> next) {
  // With isReady cleared, the layers of the old controller are not entered again; Ready replaces
  // them on the next use.
  Rebind();
  controller = std::move(next);
}

void Animator::Rebind() {
  RebindPaths();
  isReady = false;
}

void Animator::RebindPaths() {
  mixer.Unbind();
  renderers.clear();
}

bool Animator::OverrideClip(std::string_view name, AssetRef<AnimationClip> clip) {
  ClipSlots& slots = Ready().clips;
  bool isFound = false;
  for (size_t slot = 0; slot < slots.size(); ++slot) {
    // Slots are matched by the controller's own clip, so a name still works after its clip has
    // been overridden. A null clip brings the original back.
    if (controller->clips[slot]->name != name) continue;
    slots[slot] = clip ? clip : controller->clips[slot];
    isFound = true;
  }
  // Remembered by name, so that Ready can apply it again after a rebind. The move has to wait
  // until the loop has made its copies.
  if (isFound) overrides[std::string(name)] = std::move(clip);
  return isFound;
}

void Animator::SetFloat(AnimatorName name, float value) {
  const std::optional<size_t> index = controller ? controller->parameters.Find(name) : std::nullopt;
  // Unknown names and values that aren't finite are ignored, and the old value stays.
  if (index && std::isfinite(value)) Ready().values[*index] = value;
}

// Closes in on the value exponentially: after dampSeconds about 37% of the distance is left, so
// going from 0 to 1 reaches about 0.63. Two half steps give the same as one whole step, which
// makes the result independent of the frame rate.
void Animator::SetFloat(AnimatorName name, float value, float dampSeconds, float deltaSeconds) {
  SetFloat(name, dampSeconds > 0 ? Lerp(value, GetFloat(name), std::exp(-deltaSeconds / dampSeconds)) : value);
}

float Animator::GetFloat(AnimatorName name) {
  const std::optional<size_t> index = controller ? controller->parameters.Find(name) : std::nullopt;
  return index ? Ready().values[*index] : 0;
}

void Animator::ResetParameters() {
  if (!controller) return;
  std::vector<float>& values = Ready().values;
  // Needed even after a fresh build: Ready has then already filled the list through this same
  // method, and indices into it must match the controller's parameters.
  values.clear();
  for (const AnimatorParameter& parameter : controller->parameters.All()) values.push_back(parameter.defaultValue);
}

size_t Animator::LayerCount() {
  Ready();
  return layers.size();
}

LayerPlayer* Animator::LayerAt(size_t layer) { return layer < LayerCount() ? &layers[layer] : nullptr; }

void Animator::Play(AnimatorName state, size_t layer, float normalizedTime) {
  CrossFade(state, 0, layer, normalizedTime);
}

void Animator::CrossFade(AnimatorName name, float seconds, size_t layer, float normalizedTime) {
  LayerPlayer* player = LayerAt(layer);
  const AnimatorController::State* state = nullptr;
  // An empty name stands for the state that was entered last, which is thus started again.
  if (player) state = name.hash == NameHash("") ? player->Newest().state : player->layer->Find(name);
  if (!state) return Log::Error("{}: layer {} has no state with the hash {}", Describe(), layer, name.hash);
  // A state chosen while disabled must survive the next OnEnable, which would otherwise go back to
  // the first state.
  restartsWhenEnabled = false;
  player->Enter(*state, std::isfinite(normalizedTime) ? normalizedTime : 0, seconds, context);
}

bool Animator::HasState(AnimatorName state, size_t layer) {
  const LayerPlayer* player = LayerAt(layer);
  return player && player->layer->Find(state);
}

void Animator::UpdateAll(UpdateMode mode, float seconds) {
  ForEachEnabled<Animator>([&](Animator& animator) {
    if (animator.updateMode != mode) return;
    // An unseen animator still advances, moves and calls its events; culling saves only the pose.
    animator.Step(seconds, animator.cullingMode == CullingMode::AlwaysAnimate || animator.IsSeen());
  });
}

bool Animator::IsSeen() {
  // The search is kept until RebindPaths clears it. An object without renderers counts as seen,
  // and is searched again each time.
  if (renderers.empty()) renderers = object->GetAllInChildren<Renderer>(Inactive::Include);
  const auto isVisible = [](const Ref<Renderer>& renderer) { return renderer && renderer->IsVisible(); };
  return renderers.empty() || std::ranges::any_of(renderers, isVisible);
}

void Animator::Step(float seconds, bool poses) {
  Ready().rootMotion = {};
  if (layers.empty()) return;
  RunLayers(seconds * speed);
  if (applyRootMotion) {
    // The motion is turned by the object's rotation, so that a step forwards follows the way it
    // faces.
    object->SetLocalPosition(object->LocalPosition() + object->LocalRotation() * context.rootMotion);
  }
  if (poses && !poser) ApplyPose();
  // Comes last, as an event may change or destroy what the lines above work on.
  CallEvents();
}

void Animator::RunLayers(float seconds) {
  context.usedTriggers.clear();
  for (LayerPlayer& layer : layers) {
    // A trigger used by one layer is raised again for the next, so several layers can react to it
    // in the same step. After the loop it is lowered for good.
    for (const size_t trigger : context.usedTriggers) context.values[trigger] = 1;
    layer.Advance(seconds, context);
    // A circle is logged once per animator, not in every step. The order matters: the flag is only
    // set when FollowTransitions fails.
    if (!layer.FollowTransitions(context) && !std::exchange(hasLoggedCircle, true)) {
      Log::Error("{}: instant transitions lead round in a circle through '{}.{}'", Describe(), layer.layer->name,
                 layer.Newest().state->name);
    }
  }
  for (const size_t trigger : context.usedTriggers) context.values[trigger] = 0;
}

void Animator::ApplyPose() {
  // The layers share one mixer in their order, and the objects are written once after the last of
  // them.
  for (const LayerPlayer& layer : layers) layer.Mix(*object, mixer, context);
  mixer.Apply();
}

void Animator::CallEvents() {
  if (context.passedEvents.empty()) return;
  // An event may step this animator again.
  const RecycledVector<ClipEvent> events(std::move_iterator(context.passedEvents.begin()),
                                         std::move_iterator(context.passedEvents.end()));
  // Has to be empty before the first call, or a nested step would call the same events again.
  context.passedEvents.clear();
  for (const ClipEvent& event : events) {
    // Checked before each call, as an earlier event may have destroyed the object.
    if (object) event.Call(*object);
  }
}

float Animator::LayerWeight(size_t layer) { return LayerAt(layer) ? layers[layer].weight : 0; }

void Animator::SetLayerWeight(size_t layer, float weight) {
  if (LayerAt(layer) && !std::isnan(weight)) layers[layer].weight = Clamp01(weight);
}

AnimatorStateInfo Animator::InfoOf(const LayerPlayer::Playing& entry) const {
  AnimatorStateInfo info = LayerPlayer::InfoOf(entry, context);
  // Converts to the time it really takes: a length of 3 at speed 2 lasts 1.5 seconds. The sign is
  // dropped, as playing backwards takes just as long.
  if (info.length > 0) info.length /= std::abs(speed);
  return info;
}

AnimatorStateInfo Animator::CurrentState(size_t layer) {
  return LayerAt(layer) ? InfoOf(layers[layer].Current()) : AnimatorStateInfo();
}

AnimatorStateInfo Animator::NextState(size_t layer) {
  return IsInTransition(layer) ? InfoOf(layers[layer].Newest()) : AnimatorStateInfo();
}

bool Animator::IsInTransition(size_t layer) { return LayerAt(layer) && layers[layer].IsInTransition(); }

AnimatorTransitionInfo Animator::Transition(size_t layer) {
  if (!IsInTransition(layer)) return {};
  const LayerPlayer::Playing& entered = layers[layer].Newest();
  return {entered.fadeSeconds, entered.Fade(), entered.interrupted};
}

void Animator::CurrentClips(size_t layer, std::vector<AnimatorClipInfo>& clips) {
  ClipsOf(LayerAt(layer) ? &layers[layer].Current() : nullptr, clips);
}

void Animator::NextClips(size_t layer, std::vector<AnimatorClipInfo>& clips) {
  ClipsOf(IsInTransition(layer) ? &layers[layer].Newest() : nullptr, clips);
}

// The caller's list is emptied first, so without an entry it ends up empty. Slots are looked up in
// the context, so an overriding clip is reported, not the one it replaces.
void Animator::ClipsOf(const LayerPlayer::Playing* entry, std::vector<AnimatorClipInfo>& clips) const {
  clips.clear();
  if (!entry) return;
  for (const auto& [slot, weight] : entry->clips) clips.push_back({context.clips[slot].Get(), weight});
}

}  // namespace Qel
