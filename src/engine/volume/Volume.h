#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/volume/VolumeProfile.h"

namespace Qel {

// Lays a profile over the picture of every camera whose `volumeMask` has its object's layer, wherever that stands.
class Volume : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // A copy of the shared profile, made at the first call, which counts from then on: to be changed freely.
  AssetRef<VolumeProfile> Profile();
  // In place of that copy; empty goes back to the shared one.
  void SetProfile(AssetRef<VolumeProfile> profile) { ownProfile = std::move(profile); }
  // The one that counts, without making a copy. It may be null.
  const VolumeProfile* ProfileInUse() const { return (ownProfile ? ownProfile : sharedProfile).Get(); }

  AssetRef<VolumeProfile> sharedProfile;  // stored as "profile"
  float weight = 1;                       // 0 to 1
  float priority = 0;                     // a higher one is laid over a lower one

 private:
  AssetRef<VolumeProfile> ownProfile;
};

}  // namespace Qel
