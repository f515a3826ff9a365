#pragma once

#include "engine/base/Random.h"
#include "engine/fields/Fields.h"

// The records among a ParticleSystem's fields.
namespace Qel {

class ParticleSystem;

// Each particle draws its own number. Written as one number, or as [min, max].
struct RandomRange {
  RandomRange(float value = 0) : min(value), max(value) {}
  RandomRange(float min, float max) : min(min), max(max) {}

  float Draw(Random& random) const { return Lerp(min, max, random.Value()); }

  float min, max;
};

template <>
struct FieldKind<RandomRange> {
  static void Read(RandomRange& range, const Json& json, FieldReader&);
  static Json Write(const RandomRange& range, const FieldWriter&) { return ValueToJson(Vec2(range.min, range.max)); }
};

// Where particles are born and which way they go, in the emitter's space.
struct EmitterShape {
  enum class Kind {
    Cone,        // from a disc; forwards in its middle, and `angle` away from that at its rim
    Sphere,      // these three go outwards
    Hemisphere,  // the forward half
    Circle,      // around the forward axis
    Box,         // forwards
  };

  void Fields(FieldVisitor& f);
  Ray Draw(Random& random) const;

  Kind kind = Kind::Cone;
  float radius = 0;
  float thickness = 1;  // the share of the radius that is used, from the rim inwards
  float angle = 0;
  Vec3 size{1, 1, 1};  // of a box
};

// Emits a number of particles at once, at a given time in each cycle.
struct ParticleBurst {
  void Fields(FieldVisitor& f);

  float time = 0;
  int count = 1;
};

// Lets another system emit where a particle of this one is born or dies.
struct SubEmitter {
  enum class Moment { Birth, Death };

  void Fields(FieldVisitor& f);

  Moment on = Moment::Death;
  Ref<ParticleSystem> system;
  int count = 1;
};

}  // namespace Qel
