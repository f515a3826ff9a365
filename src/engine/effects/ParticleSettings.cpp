/*
 * Names the fields of a particle system's records, and draws where a particle starts and which way
 * it goes. The draws share one generator, so their number and order decide what a seed produces.
 */
#include "engine/effects/ParticleSettings.h"

#include "engine/effects/ParticleSystem.h"

namespace Qel {

void FieldKind<RandomRange>::Read(RandomRange& range, const Json& json, FieldReader&) {
  const Vec2 ends = json.IsArray() ? ValueFromJson<Vec2>(json) : Vec2(ValueFromJson<float>(json));
  range = {ends.x, ends.y};
}

void EmitterShape::Fields(FieldVisitor& f) {
  f("kind", kind);
  f("radius", radius);
  f("thickness", thickness);
  f("angle", angle);
  f("size", size);
}

Ray EmitterShape::Draw(Random& random) const {
  // A random distance as a fraction of the radius, evenly distributed over an area or a volume.
  const auto distanceIn = [&](float dimensions) {
    const float hollow = std::pow(1 - Clamp01(thickness), dimensions);
    // The root keeps particles from crowding in the middle: for a full disc, a random 0.25 gives
    // half the radius. With a thickness of 0, all are at the rim.
    return std::pow(Lerp(hollow, 1.0f, random.Value()), 1 / dimensions);
  };
  if (kind == Kind::Box) return {(Vec3{random.Value(), random.Value(), random.Value()} - 0.5f) * size};
  if (kind == Kind::Sphere || kind == Kind::Hemisphere) {
    Vec3 outwards = random.OnUnitSphere();
    if (kind == Kind::Hemisphere) outwards.z = std::abs(outwards.z);
    return {outwards * radius * distanceIn(3), outwards};
  }
  const float turn = random.Range(0.0f, 2 * Pi);
  const Vec3 outwards(std::cos(turn), std::sin(turn), 0);
  const float distance = distanceIn(2);
  // Halfway to the rim, a cone of 30 degrees tilts by 15. A circle's right angle leaves no forward
  // part.
  const float tilt = kind == Kind::Circle ? Pi / 2 : Radians(angle) * distance;
  return {outwards * radius * distance, outwards * std::sin(tilt) + Axis::Forward * std::cos(tilt)};
}

void ParticleBurst::Fields(FieldVisitor& f) {
  f("time", time);
  f("count", count);
}

void SubEmitter::Fields(FieldVisitor& f) {
  f("on", on);
  f("system", system);
  f("count", count);
}

}  // namespace Qel
