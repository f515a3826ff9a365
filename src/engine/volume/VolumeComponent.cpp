/*
 * Finds effect classes by name, and stores, copies and blends effects through their lists of
 * parameters. Parameters enter the list as they are constructed, so two components of one class
 * have the same members at the same index; pairing them by index relies on that.
 */
#include "engine/volume/VolumeComponent.h"

#include "engine/base/Hash.h"

namespace Qel {
namespace {

// The map is inside a function because globals in other source files register classes, perhaps
// before this file's globals exist.
TextMap<const VolumeComponentClass*>& Classes() {
  static TextMap<const VolumeComponentClass*> classes;
  return classes;
}

}  // namespace

AnyVolumeParameter::AnyVolumeParameter(VolumeComponent* owner, const char* name) : name(name) {
  owner->parameters.push_back(this);
}

void VolumeComponent::Fields(FieldVisitor& f) {
  f("active", active);
  for (AnyVolumeParameter* parameter : parameters) parameter->Visit(f);
}

void VolumeComponent::CopyFrom(const VolumeComponent& other) {
  active = other.active;
  for (size_t i = 0; i < parameters.size(); ++i) {
    parameters[i]->BlendTowards(*other.parameters[i], 1);
    parameters[i]->overridden = other.parameters[i]->overridden;
  }
}

void VolumeComponent::BlendTowards(const VolumeComponent& other, float weight) {
  for (size_t i = 0; i < parameters.size(); ++i) {
    // What the other leaves alone keeps the value blended so far.
    if (other.parameters[i]->overridden) parameters[i]->BlendTowards(*other.parameters[i], weight);
  }
}

const VolumeComponentClass& VolumeComponentClass::Named(std::string_view name) {
  const auto found = Classes().find(name);
  if (found == Classes().end()) throw JsonError("there is no such effect");
  return *found->second;
}

// For a name that is already taken, the first class stays.
void VolumeComponentClass::Register(std::string name) const { Classes().emplace(std::move(name), this); }

}  // namespace Qel
