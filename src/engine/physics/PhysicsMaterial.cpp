/*
 * Registers the reader for .physmat files and combines the surfaces of two touching materials,
 * with friction and bounciness each worked out by its own mode.
 */
#include "engine/physics/PhysicsMaterial.h"

#include "engine/assets/Settings.h"

namespace Qel {
namespace {

const AssetReader reader(".physmat", &DecodeRecordAsset<PhysicsMaterial>);

float Combined(float a, float b, PhysicsMaterial::Combine how) {
  switch (how) {
    case PhysicsMaterial::Combine::Minimum: return std::min(a, b);
    case PhysicsMaterial::Combine::Multiply: return a * b;
    case PhysicsMaterial::Combine::Maximum: return std::max(a, b);
    default: return (a + b) / 2;
  }
}

}  // namespace

PhysicsMaterial::Surface PhysicsMaterial::Surface::Against(const Surface& other) const {
  // std::max relies on the order of the enumerators. Friction 0.6 with Average against 0.2 with
  // Minimum uses Minimum and gives 0.2.
  return {Combined(friction, other.friction, std::max(frictionCombine, other.frictionCombine)),
          Combined(bounciness, other.bounciness, std::max(bounceCombine, other.bounceCombine))};
}

void PhysicsMaterial::Fields(FieldVisitor& f) {
  f("friction", surface.friction);
  f("bounciness", surface.bounciness);
  f("frictionCombine", surface.frictionCombine);
  f("bounceCombine", surface.bounceCombine);
}

}  // namespace Qel
