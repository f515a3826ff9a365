/*
 * Moves an object through an in phase and one of several out phases. PlayIn and PlayOut choose the
 * phase and place currentTime in it, LateStep advances it, and Apply turns it into a pose, an
 * alpha and newly created effects. StepIn and StepOut decide when a phase is over; the end of the
 * out phase can hide or destroy the object. Resume prepares a used instance but starts no phase,
 * so a PlayIn has to follow.
 */
#include "render/effects/InOutEffect.h"

#include "engine/effects/ParticleSystem.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/render/Renderer.h"
#include "engine/rig/FollowTransform.h"
#include "render/effects/EffectManager.h"
#include "render/effects/RendererExtensions.h"
#include "render/fx/EffectFollow.h"
#include "render/movers/AcAttachPosition.h"

namespace Qel {
namespace {

const Registered<InOutEffect> registered;

// The time in a phase of `toDuration` that undoes as much as `time` has done in a phase of `fromDuration`.
float MirroredTime(float time, float fromDuration, float toDuration) {
  // At 1 s of a 2 s phase, half is done, so a phase of 0.5 s starts at 0.25 s. A time past the end
  // counts as the end and gives 0.
  return fromDuration > 0 ? toDuration * (1 - Clamp01(time / fromDuration)) : 0;
}

}  // namespace

template <class T>
void InOutEffect::Animation<T>::Fields(FieldVisitor& f) {
  f("isEnabled", isEnabled);
  f("curve", curve);
  f("from", from);
  f("to", to);
}

void InOutEffect::FloatAnimation::Fields(FieldVisitor& f) {
  Animation::Fields(f);
  f("useCustomAlpha", useCustomAlpha);
}

void InOutEffect::FxCreateEvent::Fields(FieldVisitor& f) {
  f("name", name);
  f("time", time);
  f("offset", offset);
  f("rotation", rotation);
  f("scale", scale);
  f("isRelativeInitialParent", isRelativeInitialParent);
  f("parentType", parentType);
}

void InOutEffect::FxEffect::Fields(FieldVisitor& f) {
  f("duration", duration);
  f("scale", scale);
  f("rotation", rotation);
  f("position", position);
  f("alpha", alpha);
  f("otherEffectEvents", otherEffectEvents);
}

void InOutEffect::FxOutTimer::Fields(FieldVisitor& f) {
  f("isEnabled", isEnabled);
  f("time", time);
  f("isOutFromStart", isOutFromStart);
}

void InOutEffect::Fields(FieldVisitor& f) {
  f("inEffect", inEffect);
  f("outEffects", outEffects);
  f("outTimer", outTimer);
  f("isStopEmissionWhenHide", isStopEmissionWhenHide);
  f("isOverwriteParticleScaleSetting", isOverwriteParticleScaleSetting);
  f("playInWhenEnabled", playInWhenEnabled);
  f("inactivateInsteadDestroyWhenOut", inactivateInsteadDestroyWhenOut);
}

void InOutEffect::OnCreate() {
  if (!initialScale) initialScale = object->LocalScale();
  particleSystems = object->GetAllInChildren<ParticleSystem>();
  if (isOverwriteParticleScaleSetting) {
    for (const Ref<ParticleSystem>& system : particleSystems) {
      system->scaling = ParticleScaling::Hierarchy;
      system->subEmittersEnabled = true;
    }
  }
  const auto fadesMaterials = [](const FxEffect& phase) {
    return phase.alpha.isEnabled && !phase.alpha.useCustomAlpha;
  };
  if (!fadesMaterials(inEffect) && std::ranges::none_of(outEffects, fadesMaterials)) return;
  for (const Ref<Renderer>& renderer : object->GetAllInChildren<Renderer>()) {
    std::ranges::copy(RendererExtensions::GetMaterialsSafe(*renderer), std::back_inserter(materialArrayList));
  }
}

void InOutEffect::OnEnable() {
  if (playInWhenEnabled) PlayIn(/*reset=*/true);
}

// Null is an ordinary result: the index is -1 after a PlayOut without out phases, and 0 is out of
// range while the list is empty.
InOutEffect::FxEffect* InOutEffect::OutEffect() {
  return outEffectIndex >= 0 && outEffectIndex < std::ssize(outEffects) ? &outEffects[outEffectIndex] : nullptr;
}

void InOutEffect::PlayIn(bool reset) {
  // Has to be tested before SetActive, which would hide whether the object was already active.
  if (object->IsActive() && isStopEmissionWhenHide) PlayParticles();
  object->SetActive(true);
  // Reads isForward before BeginPhase overwrites it. Interrupting a 1 s out phase at 0.25 s starts
  // a 2 s in phase at 1.5 s. If the in phase was already current, its time stays.
  if (const FxEffect* out = OutEffect(); out && !isForward) {
    currentTime = MirroredTime(currentTime, out->duration, inEffect.duration);
  }
  if (reset) currentTime = 0;
  BeginPhase(/*forward=*/true);
}

void InOutEffect::PlayOut(bool reset, int outIndex) {
  StopEmission();
  // An index past the end picks the last phase: 5 becomes 1 in a list of two. With an empty list
  // it becomes -1, and StepOut then takes the duration as 0.
  outEffectIndex = std::min(outIndex, static_cast<int>(outEffects.size()) - 1);
  if (isForward) currentTime = OutEffect() ? MirroredTime(currentTime, inEffect.duration, OutEffect()->duration) : 0;
  if (reset) currentTime = 0;
  BeginPhase(/*forward=*/false);
}

void InOutEffect::BeginPhase(bool forward) {
  isForward = forward;
  isPlaying = true;
  if (FxEffect* phase = Phase()) {
    const auto& events = phase->otherEffectEvents;
    // Relies on the events being sorted by time. With events at 0, 0.5 and 1, a start at 0.6 makes
    // the third the next one.
    const auto next = std::ranges::find_if(events, [this](const auto& event) { return event.time >= currentTime; });
    if (next != events.end()) phase->otherEffectEventIndex = next - events.begin();
  }
  // Writes the first pose at once instead of in the next LateStep, and creates the events that are
  // due at the start, such as one at time 0.
  Apply();
}

// Apply also creates the pending events up to the new point. A jump backwards does not rewind the
// event index, so events already created are not repeated.
void InOutEffect::SetCurrentTime(float normalizedTime, bool forward) {
  isForward = forward;
  currentTime = Phase() ? Phase()->duration * normalizedTime : 0;
  Apply();
}

void InOutEffect::PlayParticles() {
  for (const Ref<ParticleSystem>& system : particleSystems) {
    // The list was gathered from the children too, so each system is addressed singly.
    if (system) system->Play(WithChildren::No);
  }
}

void InOutEffect::StopEmission() {
  if (!isStopEmissionWhenHide) return;
  for (const Ref<ParticleSystem>& system : particleSystems) {
    if (system) system->Stop(WithChildren::No);
  }
}

void InOutEffect::RestoreAlpha() {
  // Goes through the channel of the out phase chosen last, since that one has lowered the alpha.
  // Resume therefore leaves outEffectIndex as it is.
  if (const FxEffect* out = OutEffect()) WriteAlpha(out->alpha, 1);
}

void InOutEffect::Resume() {
  timeScale = 1;
  // Must precede RestoreAlpha, which multiplies by it: an old rate of 0.5 would bring the effect
  // back half faded.
  alphaRate = 1;
  currentTime = 0;
  isForward = true;
  isPlaying = false;
  outTimer.currentTime = 0;
  outTimer.isComplete = false;
  inEffect.otherEffectEventIndex = 0;
  for (FxEffect& out : outEffects) out.otherEffectEventIndex = 0;
  RestoreAlpha();  // an effect that only fades out would otherwise come back invisible
  object->SetActive(true);
}

void InOutEffect::LateStep() {
  // The scale applies to the out timer as well: at 0.5, a timer of 2 s fires after 4 s.
  const float seconds = Time::Delta() * timeScale;
  if (isPlaying) {
    currentTime += seconds;
    isForward ? StepIn() : StepOut();
    Apply();
  } else if (isForward && inEffect.alpha.isEnabled) {
    // Apply doesn't run between the phases, so this is what makes a change of alphaRate show while
    // the effect stays.
    WriteAlpha(inEffect.alpha, 1);
  }
  StepOutTimer(seconds);
}

void InOutEffect::StepIn() {
  if (currentTime < inEffect.duration) return;
  currentTime = inEffect.duration;
  // Cleared before the event, because a handler may call PlayOut, and clearing it afterwards would
  // stop that new phase.
  isPlaying = false;
  onInEffectEnd();
}

void InOutEffect::StepOut() {
  StopEmission();  // the emitters begin anew if a parent has been inactive meanwhile
  const float duration = OutEffect() ? OutEffect()->duration : 0;
  if (currentTime < duration) return;
  currentTime = duration;
  const auto isAlive = [](const Ref<ParticleSystem>& system) { return system && !system->IsStopped(); };
  // Leaves isPlaying set, so each frame returns here with the time held at the duration until all
  // systems have stopped. Only then do the hiding or destruction and onOutEffectEnd follow.
  if (isStopEmissionWhenHide && std::ranges::any_of(particleSystems, isAlive)) return;

  // Hiding a pooled object makes IsActive return false, which is how this part reports that it is
  // free for reuse.
  if (destroyWhenOut && (inactivateInsteadDestroyWhenOut || isCacheEnabled)) {
    object->SetActive(false);
  } else if (destroyWhenOut) {
    Destroy(object);
  }
  isPlaying = false;
  onOutEffectEnd();
}

void InOutEffect::StepOutTimer(float seconds) {
  if (!outTimer.isEnabled || outTimer.isComplete) return;
  outTimer.currentTime += seconds;
  outTimer.isComplete = outTimer.currentTime >= outTimer.time;
  // isOutFromStart serves as the reset argument. If it is false and the timer fires during the in
  // phase, the out phase begins at the mirrored time. isComplete keeps the timer from firing again
  // until Resume.
  if (outTimer.isComplete) PlayOut(outTimer.isOutFromStart, 0);
}

void InOutEffect::Apply() {
  FxEffect* phase = Phase();
  if (!phase) return;
  // A phase without a duration counts as complete, which also avoids dividing by zero.
  const float progress = phase->duration > 0 ? std::min(1.0f, currentTime / phase->duration) : 1;
  // Only the scale builds on an initial value: 2 with an animated 0.5 gives 1. Position and
  // rotation replace the local ones.
  if (phase->scale.isEnabled) object->SetLocalScale(InitialScale() * phase->scale.At(progress));
  if (phase->position.isEnabled) object->SetLocalPosition(phase->position.At(progress));
  if (phase->rotation.isEnabled) object->SetLocalRotation(FromEuler(phase->rotation.At(progress)));
  if (phase->alpha.isEnabled) WriteAlpha(phase->alpha, phase->alpha.At(progress));

  const auto& events = phase->otherEffectEvents;
  // The index persists between calls, so a long frame catches up without repeats: going from 0.1
  // to 0.6 creates the events at 0.2 and 0.5 once each.
  size_t& next = phase->otherEffectEventIndex;
  while (next < events.size() && currentTime >= events[next].time) Spawn(events[next++]);
}

void InOutEffect::WriteAlpha(const FloatAnimation& channel, float alpha) {
  alpha *= alphaRate;
  if (channel.useCustomAlpha) {
    for (const Ref<ParticleSystem>& system : particleSystems) {
      // Keeps the red, green and blue of a custom colour that is already set.
      if (system) system->customColor = system->customColor.value_or(Color()).WithAlpha(alpha);
    }
    return;
  }
  for (const AssetRef<Material>& material : materialArrayList) {
    material->Set("_Color", material->GetColor("_Color").WithAlpha(alpha));
  }
}

void InOutEffect::Spawn(const FxCreateEvent& event) {
  using enum FxCreateEvent::ParentType;
  const Ref<EffectManager> manager = EffectManager::I();
  if (!manager) return;
  const Vec3 factor = event.isRelativeInitialParent ? InitialScale() : Vec3(1);
  const Vec3 offset = event.offset * factor;
  const Quat turn = FromEuler(event.rotation);
  // This comparison and the one for followsScale depend on the order of ParentType: the four
  // Follow values come last, and the final two include the scale. Without a FollowTransform here,
  // the new effect stays at the world pose it is created with.
  const Ref<FollowTransform> leader =
      event.parentType >= FollowSameTargetPositionOnly ? object->Get<FollowTransform>() : nullptr;

  EffectOrder order{.path = event.name,
                    .position = object->Position() + object->Rotation() * offset,
                    .rotation = (leader ? object->LocalRotation() : object->Rotation()) * turn,
                    .scale = event.scale * factor};
  // Here the offset is taken from the parent's origin; ThisParentSameOffset starts from this
  // object's local position instead.
  if (event.parentType == ThisParent || event.parentType == ThisParentAndAttachPosition) {
    PlaceUnder(order, object->Parent(), offset, turn);
  } else if (event.parentType == ThisParentSameOffset) {
    PlaceUnder(order, object->Parent(), object->LocalPosition() + object->Rotation() * offset,
               object->LocalRotation() * turn);
  }
  const Ref<SceneObject> effect = manager->CreateEffect(order);
  if (!effect) return;

  const Ref<AcAttachPosition> attachment = object->Get<AcAttachPosition>();
  if (attachment && event.parentType == ThisParentAndAttachPosition) {
    effect->GetOrAdd<AcAttachPosition>()->Copy(*attachment);
  }
  if (!leader) return;
  const EffectFollow follow{.target = leader->target,
                            .offset = offset,
                            .turnsOffset = event.parentType == FollowSameTargetPositionAndOffsetRotation,
                            .followsScale = event.parentType >= FollowSameTargetPositionAndScale};
  follow.ApplyTo(*effect);
}

}  // namespace Qel
