#pragma once

#include "engine/object/Service.h"
#include "engine/volume/Volume.h"

namespace Qel {

class Camera;

// What the volumes say for one camera, blended from the lowest priority to the highest. For a pass:
//   if (const Bloom* bloom = VolumeStack::Of(frame.camera).Find<Bloom>()) ...
// An effect is blended when it is asked for. All cameras share the one stack: what it gives is good for one pass.
class VolumeStack : public Service<VolumeStack> {
 public:
  static VolumeStack& Of(const Camera& camera);

  // Null if no volume has that effect active.
  template <class T>
  const T* Find() {
    return static_cast<const T*>(Blend(VolumeComponentClass::Of<T>()));
  }
  // The defaults in that case.
  template <class T>
  const T& Get() {
    const T* blended = Find<T>();
    return blended ? *blended : *defaults->GetOrAdd<T>();
  }

 private:
  const VolumeComponent* Blend(const VolumeComponentClass& kind);

  std::vector<Ref<Volume>> volumes;
  const AssetRef<VolumeProfile> defaults = MakeAsset<VolumeProfile>();
  const AssetRef<VolumeProfile> results = MakeAsset<VolumeProfile>();
};

}  // namespace Qel
