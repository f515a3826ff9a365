/*
 * Stores a volume's settings and gives it a profile of its own on demand.
 */
#include "engine/volume/Volume.h"

namespace Qel {
namespace {

const Registered<Volume> registered;

}  // namespace

void Volume::Fields(FieldVisitor& f) {
  f("profile", sharedProfile);
  f("weight", weight);
  f("priority", priority);
}

AssetRef<VolumeProfile> Volume::Profile() {
  // With no shared profile to copy, it starts from a new one.
  if (!ownProfile) ownProfile = sharedProfile ? sharedProfile->Copy() : MakeAsset<VolumeProfile>();
  return ownProfile;
}

}  // namespace Qel
