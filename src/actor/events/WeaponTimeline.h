#pragma once

#include "actor/BoneDictionary.h"
#include "actor/events/TimelineEventDetector.h"
#include "engine/timeline/PlayableDirector.h"

// For weapon models that animate by timelines, whose markers make effects.
namespace Qel {

class IActorOwner;

// A track that only carries a weapon's markers.
class WeaponMarkerTrack : public TimelineTrack {};

// The base of the markers on a weapon's timelines. It stores the marker's two flags as Retroactive and EmitOnce too.
struct WeaponMarker : TimelineMarker {
  void Fields(FieldVisitor& f) override;
};

// Makes an effect at a node of the weapon.
struct EffectMarker : WeaponMarker {
  void Fields(FieldVisitor& f) override;

  std::string EffectName;
  bool AddEnchantName = false;  // the owner's first status effect adds its suffix to the name
  std::string BaseTransformName;
  Vec3 PositionOffset;
  Vec3 RotationOffset;  // degrees
  Vec3 ScaleOffset{1, 1, 1};
  bool AttachToTransform = false;
};

// A note for whoever edits the timeline. It does nothing.
struct LogMarker : WeaponMarker {
  void Fields(FieldVisitor& f) override;

  std::string Message;
};

// Plays one of a weapon's timelines at a time, by the name of its director's object.
class TimelineOrchestrator : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // Always from the start. An unknown name only stops the current timeline.
  void Play(std::string_view name);
  void Stop();

  std::vector<Ref<PlayableDirector>> Directors;

 private:
  Ref<PlayableDirector> currentDirector;
};

// Passes triggers to the orchestrator on its object.
class WeaponTimelineEventHandler : public Component {
 public:
  void SendTrigger(WeaponEventType type, std::string_view timelineName);
};

// Carries out the markers of the tracks that are bound to its object.
class WeaponMarkerReceiver : public Component, public IMarkerReceiver {
 public:
  // Unless this is called, the owner is the player that the weapon hangs on.
  void Initialize(Ref<IActorOwner> player) { owner = player; }
  void OnMarker(const TimelineMarker& marker, PlayableDirector& director) override;

 protected:
  virtual void OnNotifyEffectMarker(const EffectMarker& marker);

 private:
  void OnStart() override;

  Ref<IActorOwner> owner;
  BoneDictionary nameToTransform;
};

class WeaponMarkerReceiverClient : public WeaponMarkerReceiver {};

// A server makes no effects.
class WeaponMarkerReceiverServer : public WeaponMarkerReceiver {
  void OnNotifyEffectMarker(const EffectMarker&) override {}
};

}  // namespace Qel
