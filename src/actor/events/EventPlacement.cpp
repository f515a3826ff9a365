/*
 * Turns an event's offset, angles and attach type into a world position, a rotation and, if
 * attached, a parent. Two objects take part: the anchor, which is the bone or else the root, and
 * the frame, which lends its axes where the anchor's don't count. FindViewerBone supplies the
 * bones that belong to the viewer rather than the character.
 */
#include "actor/events/EventPlacement.h"

#include "engine/render/Camera.h"
#include "engine/ui/canvas/Canvas.h"
#include "shell/GameManager.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

Ref<Canvas> BattleCanvas() {
  const Ref<UIManager> ui = UIManager::I();
  return ui ? ui->GetCanvas(UI::Canvas::Battle) : nullptr;
}

}  // namespace

Ref<SceneObject> FindViewerBone(std::string_view name) {
  if (name == TimelineEvent::BoneCamera) return Reach(GameManager::I(), &GameManager::mainCamera, &Camera::object);
  if (name == TimelineEvent::BoneCanvasBattle) return Reach(BattleCanvas(), &Canvas::object);
  return nullptr;
}

EventPlacement PlaceEvent(Ref<SceneObject> bone, std::string_view boneName, SceneObject& root, EventSeat seat) {
  EventPlacement placed;
  SceneObject& anchor = bone && !boneName.empty() ? *bone : root;
  SceneObject* frame = boneName == TimelineEvent::BoneCamera ? &anchor : &root;
  if (boneName == TimelineEvent::BoneCanvasBattle) placed.canvas = BattleCanvas();
  if (placed.canvas) {
    frame = placed.canvas->object.Get();
    // An event on the canvas is always attached. The seat is a copy, so the caller's stays as it
    // was.
    seat.isAttach = true;
  }

  const Quat turn = FromEuler(seat.offrot);
  placed.rotation = frame->Rotation() * turn;
  SceneObject* parent = &anchor;
  switch (seat.attachType) {
    case HeroAttachType::None:
      // The offset is added along the world's axes, without being turned by the frame.
      placed.position = frame->Position() + seat.offset;
      parent = frame;
      break;
    case HeroAttachType::All:
      placed.position =
          seat.isAttach ? anchor.PointToWorld(seat.offset) : anchor.Position() + anchor.Rotation() * seat.offset;
      placed.rotation = anchor.Rotation() * turn;
      break;
    case HeroAttachType::Position:
    case HeroAttachType::LocalPosition:
      // Position turns the offset with the frame, LocalPosition with the anchor. Both keep the
      // frame's rotation from above.
      placed.position =
          anchor.Position() + (seat.attachType == HeroAttachType::Position ? *frame : anchor).Rotation() * seat.offset;
      placed.isFixRotation = seat.isAttach;
      break;
    default: return {};
  }
  if (seat.isAttach) placed.parent = parent;
  return placed;
}

}  // namespace Qel
