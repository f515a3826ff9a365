#pragma once

#include <vector>

#include "core/IGameSystem.h"
#include "core/Singleton.h"
#include "core/fx/FxServices.h"
#include "core/pools/Recyclable.h"

namespace Qel {

// Makes effects from the templates that the ResourceManager has loaded, and uses an instance again once all its
// IRecyclable parts rest. Effects end by themselves. One of the managers; on a server it makes nothing.
class EffectManager : public Singleton<EffectManager>, public IGameSystem, public IEffectSpawner {
 public:
  void Setup() override { isReady = true; }
  bool IsReady() const override { return isReady; }

  // Empty also if the template is not loaded.
  Ref<SceneObject> CreateEffect(const EffectOrder& order);
  // Hides the parts that are tagged as not for this viewer.
  Ref<SceneObject> CreatePlayerEffect(const IFxPlayer* player, const EffectOrder& order) override;

 private:
  struct EffectCache {
    bool IsActive() const;

    std::string name;  // of its template's root
    Ref<SceneObject> object;
    std::vector<Ref<IRecyclable>> recyclables;
    std::vector<Ref<SceneObject>> taggedParts;  // that the template has switched on
  };

  Ref<SceneObject> Reuse(const SceneObject& original, const EffectOrder& order);
  Ref<SceneObject> Make(const SceneObject& original, const EffectOrder& order);

  std::vector<EffectCache> effectCache;
  bool isReady = false;
};

}  // namespace Qel
