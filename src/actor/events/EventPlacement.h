#pragma once

#include "actor/events/TimelineEvent.h"

namespace Qel {

class Canvas;

// How an event sits on its bone.
struct EventSeat {
  static EventSeat Of(const HeroPosEvent& event) {
    return {event.offset, event.offrot, event.is_attach, event.attach_type};
  }

  Vec3 offset;
  Vec3 offrot;  // degrees
  bool isAttach = false;
  HeroAttachType attachType = HeroAttachType::All;
};

// Where in the world an event takes place.
struct EventPlacement {
  Vec3 position;
  Quat rotation;
  Ref<SceneObject> parent;     // empty unless it is attached
  bool isFixRotation = false;  // it follows its parent without turning
  Ref<Canvas> canvas;          // set if it is on the battle's canvas
};

// Without a bone or its name, the event is placed relative to `root`.
EventPlacement PlaceEvent(Ref<SceneObject> bone, std::string_view boneName, SceneObject& root, EventSeat seat);

// The main camera for "Camera", the battle's canvas for "CanvasBattle", and nothing for any other name.
Ref<SceneObject> FindViewerBone(std::string_view name);

}  // namespace Qel
