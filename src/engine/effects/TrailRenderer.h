#pragma once

#include "engine/effects/RibbonRenderer.h"

namespace Qel {

// Draws a ribbon along its object's recent path. It starts at the object, and is cleared when it is enabled.
class TrailRenderer : public RibbonRenderer {
 public:
  void Fields(FieldVisitor& f) override;

  // Clears the trail, for example after the object has teleported.
  void Clear() { marks.clear(); }
  // The frame calls it, once everything has moved.
  void Record();

  float time = 1;                  // how long a point lasts
  float minVertexDistance = 0.1f;  // between the points that it keeps
  bool emitting = true;            // if not, it stays behind and runs out
  bool autodestruct = false;       // destroys its object once there was a trail and it has run out

 private:
  struct Mark {
    Vec3 position;
    double time;
  };

  void OnEnable() override { Clear(); }
  size_t PathSize() const override { return marks.size(); }
  Vec3 PathPoint(size_t index) const override { return marks[marks.size() - 1 - index].position; }
  void Extend(const Mark& now);
  void DropBefore(double oldest);

  RecycledVector<Mark> marks;  // the oldest first; the last one moves with the object
};

}  // namespace Qel
