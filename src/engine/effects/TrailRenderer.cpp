/*
 * Remembers where its object has been and offers that path, newest point first, to the ribbon
 * code. Record adds the present position, then cuts what has outlived `time`, and may destroy the
 * object when its trail has just run out.
 */
#include "engine/effects/TrailRenderer.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

const Registered<TrailRenderer> registered;
const FramePass recording(FrameStage::Followers, "Trails",
                          [] { ForEachEnabled<TrailRenderer>(&TrailRenderer::Record); });

}  // namespace

void TrailRenderer::Fields(FieldVisitor& f) {
  RibbonRenderer::Fields(f);
  f("time", time);
  f("minVertexDistance", minVertexDistance);
  f("emitting", emitting);
  f("autodestruct", autodestruct);
}

void TrailRenderer::Record() {
  // Taken before the marks change: an object that never moved had no trail and isn't destroyed.
  const bool hadTrail = marks.size() > 1;
  if (emitting && IsFinite(object->Position())) Extend({object->Position(), Time::Now()});
  DropBefore(Time::Now() - time);
  if (autodestruct && hadTrail && marks.size() <= 1) Destroy(object);
}

void TrailRenderer::Extend(const Mark& now) {
  const size_t count = marks.size();
  if (count > 0 && marks.back().position == now.position) {
    if (count == 1) marks.back().time = now.time;  // a trail starts when the object begins to move
  } else if (count > 1 && glm::distance(marks[count - 2].position, marks.back().position) < minVertexDistance) {
    // With a distance of 0.1 and marks at 0 and 0.06, the last mark moves on to 0.12; only the
    // next position is appended.
    marks.back() = now;
  } else {
    marks.push_back(now);
  }
}

// The oldest point slides along its segment, so that the tail shortens smoothly.
void TrailRenderer::DropBefore(double oldest) {
  const auto alive = std::ranges::find_if(marks, [oldest](const Mark& mark) { return mark.time > oldest; });
  if (alive == marks.end()) return Clear();
  if (alive == marks.begin()) return;
  Mark& tail = alive[-1];
  // The divisor is positive, as tail.time <= oldest < alive->time.
  const auto share = static_cast<float>((oldest - tail.time) / (alive->time - tail.time));
  tail = {Lerp(tail.position, alive->position, share), oldest};
  marks.erase(marks.begin(), alive - 1);
}

}  // namespace Qel
