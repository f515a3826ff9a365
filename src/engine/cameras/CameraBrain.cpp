/*
 * Keeps a list of shots, oldest first, and shows their mixture. Each update picks the best virtual
 * camera, appends a shot if it is a new one, and mixes the list from front to back. Impulses then
 * shake the result before it goes to the object's pose and the Camera's lens. Shots that a
 * finished blend covers are dropped, so without a running blend one shot remains.
 */
#include "engine/cameras/CameraBrain.h"

#include "engine/cameras/ImpulseSource.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/render/Camera.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

const Registered<CameraBrain> registered;
const FramePass updating(FrameStage::Cameras, "Camera brains",
                         [] { ForEachEnabled<CameraBrain>(&CameraBrain::Update); });

// Blends the angles one by one, so that a level horizon stays level.
CameraState Between(const CameraState& from, const CameraState& to, float weight) {
  const Vec3 a = ToEuler(from.rotation);
  const Vec3 b = ToEuler(to.rotation);
  return {Lerp(from.position, to.position, weight),
          FromEuler({LerpAngle(a.x, b.x, weight), LerpAngle(a.y, b.y, weight), LerpAngle(a.z, b.z, weight)}),
          Lens::Between(from.lens, to.lens, weight)};
}

}  // namespace

void CameraBlend::Fields(FieldVisitor& f) {
  f("style", style);
  f("time", time);
  f("curve", curve);
}

float CameraBlend::WeightAt(float elapsed) const {
  // This also catches a duration of 0, so that the division below is never by zero.
  if (elapsed >= Duration()) return 1;
  const float t = elapsed / time;
  switch (style) {
    // Slow at both ends: a quarter of the time gives a weight of about 0.16, half of it 0.5.
    case BlendStyle::EaseInOut: return t * t * (3 - 2 * t);
    case BlendStyle::EaseIn: return std::sin(t * Pi / 2);
    case BlendStyle::EaseOut: return 1 - std::cos(t * Pi / 2);
    case BlendStyle::HardIn: return t * t * t;
    case BlendStyle::HardOut: return 1 - (1 - t) * (1 - t) * (1 - t);
    case BlendStyle::Custom: return Clamp01(curve.Evaluate(t));
    default: return t;
  }
}

void CameraBrain::CustomBlend::Fields(FieldVisitor& f) {
  f("from", from);
  f("to", to);
  // The blend's fields stand beside the two names, not in a group of their own.
  blend.Fields(f);
}

void CameraBrain::Fields(FieldVisitor& f) {
  f("channel", channel);
  f("defaultBlend", defaultBlend);
  f("customBlends", customBlends);
}

std::optional<CameraBrain::RunningBlend> CameraBrain::ActiveBlend() const {
  if (!IsBlending()) return std::nullopt;
  const Shot& last = shots.back();
  // If blends overlap, this reports just the newest, although older shots may still have a share
  // in the picture.
  return RunningBlend{shots[shots.size() - 2].camera, last.camera, last.blend.Duration(),
                      last.blend.WeightAt(last.elapsed)};
}

void CameraBrain::Update() {
  const Ref<VirtualCamera> best = BestCamera();
  const Ref<Camera> camera = object->Get<Camera>();
  if (camera) camera->isolated = best ? best->isolated : nullptr;
  if (!best) return shots.clear();
  // A due cut waits while there is no best camera, since the method returns before it clears the
  // flag.
  if (std::exchange(isCutDue, false)) {
    shots.clear();
    best->ResetDamping();
  }
  if (best != ActiveCamera()) {
    const std::string& name = best->object->name;
    // The first shot has nothing to blend from, so it cuts. The name is stored in the shot, so
    // that a custom blend can still be found after its camera has been destroyed.
    shots.push_back(
        {best, name, {}, shots.empty() ? CameraBlend{BlendStyle::Cut} : BlendBetween(shots.back().name, name)});
  }

  // Mix needs at least one shot. There is one, since a best camera with an empty list has just
  // been added.
  CameraState state = Mix();
  if (best->listensToImpulses) {
    ForEachEnabled<ImpulseSource>([&state](const ImpulseSource& source) { source.Shake(state); });
  }
  object->SetPose(state.position, state.rotation);
  if (camera) state.lens.ApplyTo(*camera);
}

Ref<VirtualCamera> CameraBrain::BestCamera() const {
  Ref<VirtualCamera> best;
  ForEachEnabled<VirtualCamera>([&](VirtualCamera& camera) {
    if (camera.channel == channel && camera.Priority() > 0 && (!best || camera.Outranks(*best))) best = &camera;
  });
  return best;
}

const CameraBlend& CameraBrain::BlendBetween(std::string_view from, std::string_view to) const {
  const CameraBlend* found = &defaultBlend;
  int bestScore = -1;
  for (const CustomBlend& entry : customBlends) {
    if ((!entry.from.empty() && entry.from != from) || (!entry.to.empty() && entry.to != to)) continue;
    // Both names score 3, only `to` 2, only `from` 1 and neither 0. Among equal scores the first
    // entry wins, and even an entry without names beats the default.
    const int score = (entry.to.empty() ? 0 : 2) + (entry.from.empty() ? 0 : 1);
    if (score <= bestScore) continue;
    bestScore = score;
    found = &entry.blend;
  }
  return *found;
}

CameraState CameraBrain::Mix() {
  auto firstSeen = shots.begin();
  for (auto shot = shots.begin(); shot != shots.end(); ++shot) {
    shot->elapsed += Time::Delta();
    // A finished blend has a weight of 1 and hides all shots before it. If the second of three
    // shots is done, the first one goes and the second becomes the base.
    if (shot->elapsed >= shot->blend.Duration()) firstSeen = shot;
  }
  shots.erase(shots.begin(), firstSeen);

  std::optional<CameraState> mixed;
  for (Shot& shot : shots) {
    // A camera that is gone or disabled keeps its last state, so the blend away from it goes on
    // without a jump.
    if (shot.camera && shot.camera->IsActiveAndEnabled()) shot.state = shot.camera->Evaluate();
    // Each shot is blended over the mixture so far, not over its predecessor alone. An interrupted
    // blend therefore continues from the picture on screen.
    mixed = mixed ? Between(*mixed, shot.state, shot.blend.WeightAt(shot.elapsed)) : shot.state;
  }
  return *mixed;
}

}  // namespace Qel
