/*
 * Plays the named timelines of a weapon and acts on the markers they pass. A weapon event reaches
 * WeaponTimelineEventHandler, which tells the TimelineOrchestrator on the same object to play or
 * stop. The orchestrator runs one director at a time and remembers it in currentDirector.
 * WeaponMarkerReceiver turns effect markers into placed effects, and aims those that can fly to a
 * target.
 */
#include "actor/events/WeaponTimeline.h"

#include "actor/IActorOwner.h"
#include "actor/events/EventPlacement.h"
#include "render/effects/EffectManager.h"
#include "render/movers/MoveToTarget.h"

namespace Qel {
namespace {

const Registered<TimelineOrchestrator, WeaponTimelineEventHandler, WeaponMarkerReceiver, WeaponMarkerReceiverClient,
                 WeaponMarkerReceiverServer>
    registeredComponents;
const RegisteredTrack<WeaponMarkerTrack> registeredTrack;
const RegisteredMarker<EffectMarker> registeredEffect;
const RegisteredMarker<LogMarker> registeredLog;

}  // namespace

void WeaponMarker::Fields(FieldVisitor& f) {
  TimelineMarker::Fields(f);
  f("Retroactive", retroactive);
  f("EmitOnce", once);
}

void EffectMarker::Fields(FieldVisitor& f) {
  WeaponMarker::Fields(f);
  f("EffectName", EffectName);
  f("AddEnchantName", AddEnchantName);
  f("BaseTransformName", BaseTransformName);
  f("PositionOffset", PositionOffset);
  f("RotationOffset", RotationOffset);
  f("ScaleOffset", ScaleOffset);
  f("AttachToTransform", AttachToTransform);
}

void LogMarker::Fields(FieldVisitor& f) {
  WeaponMarker::Fields(f);
  f("Message", Message);
}

void TimelineOrchestrator::Fields(FieldVisitor& f) { f("Directors", Directors); }

void TimelineOrchestrator::Play(std::string_view name) {
  // The running timeline stops even when no director has the requested name. The name is that of
  // the director's object, and the first match wins.
  Stop();
  const auto found = std::ranges::find_if(
      Directors, [name](const Ref<PlayableDirector>& each) { return each && each->object->name == name; });
  if (found == Directors.end()) return;
  currentDirector = *found;
  // FrameStep only ends directors set to Hold, so one without a wrap mode is switched to it. The
  // change stays on the director after it stops.
  if (currentDirector->wrapMode == PlayableDirector::WrapMode::None) {
    currentDirector->wrapMode = PlayableDirector::WrapMode::Hold;
  }
  currentDirector->Play();
}

void TimelineOrchestrator::Stop() {
  // The link is cleared before the director is stopped, so a second call finds nothing to do.
  if (const Ref<PlayableDirector> director = std::exchange(currentDirector, nullptr)) director->Stop();
}

void TimelineOrchestrator::FrameStep() {
  // Other wrap modes, such as looping, run on until Stop or another Play.
  const bool holds = currentDirector && currentDirector->wrapMode == PlayableDirector::WrapMode::Hold;
  if (holds && currentDirector->GetTime() >= currentDirector->Duration()) Stop();
}

void WeaponTimelineEventHandler::SendTrigger(WeaponEventType type, std::string_view timelineName) {
  const Ref<TimelineOrchestrator> orchestrator = object->Get<TimelineOrchestrator>();
  if (!orchestrator) return;
  if (type == WeaponEventType::PlayTimeline) orchestrator->Play(timelineName);
  if (type == WeaponEventType::Stop) orchestrator->Stop();
}

void WeaponMarkerReceiver::OnStart() {
  nameToTransform.RegisterTree(*object);
  // An owner assigned before start is kept.
  if (!owner) owner = object->GetInParents<IActorOwner>();
}

void WeaponMarkerReceiver::OnMarker(const TimelineMarker& marker, PlayableDirector&) {
  // Other kinds of marker, LogMarker among them, are ignored here.
  if (const auto* effect = dynamic_cast<const EffectMarker*>(&marker)) OnNotifyEffectMarker(*effect);
}

void WeaponMarkerReceiver::OnNotifyEffectMarker(const EffectMarker& marker) {
  const Ref<EffectManager> effects = EffectManager::I();
  if (!effects || marker.EffectName.empty()) return;
  std::vector<std::string> suffixes;
  // Only the first suffix is used later, so an owner with several still gets one effect; with
  // none, the plain name is used.
  if (marker.AddEnchantName && owner) owner->GetFxAdditionalNames(suffixes);

  // If several transforms share the name, the last in the list is taken, whereas
  // TimelineEventHandler looks up the first.
  const auto named = nameToTransform.All(marker.BaseTransformName);
  const EventPlacement placed = PlaceEvent(named.empty() ? nullptr : named.back(), marker.BaseTransformName, *object,
                                           {marker.PositionOffset, marker.RotationOffset, marker.AttachToTransform});
  const Ref<SceneObject> effect = effects->CreateEffect(
      {.path = EffectManager::VariantOf(marker.EffectName, suffixes.empty() ? "" : suffixes.front()),
       .position = placed.position,
       .rotation = placed.rotation,
       .scale = marker.ScaleOffset,
       .parent = placed.parent});
  const Ref<MoveToTarget> mover = effect ? effect->Get<MoveToTarget>() : nullptr;
  if (!mover) return;
  // Without a reticle position the target lies straight ahead, as far as the mover flies: speed 20
  // and duration 0.5 put it 10 units away, duration 0 puts it 20 away.
  const std::optional<Vec3> reticle = owner ? owner->ReticleLookAtPosition() : std::nullopt;
  mover->Setup();
  // Without a duration of its own it flies for a second.
  mover->SetTarget(reticle.value_or(effect->Position() +
                                    effect->Forward() * mover->speed * (mover->duration > 0 ? mover->duration : 1)));
}

}  // namespace Qel
