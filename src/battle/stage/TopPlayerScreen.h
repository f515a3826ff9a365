#pragma once

#include <vector>

#include "engine/base/Math.h"
#include "engine/object/Asset.h"
#include "engine/object/Service.h"
#include "engine/scene/Component.h"

namespace Qel {

class RenderTexture;

// A giant screen in the stage. It makes the texture that the top player's camera draws into, and shows it on the
// renderers at and below its object.
class TopPlayerScreenObject : public Component {
 public:
  TopPlayerScreenObject();
  ~TopPlayerScreenObject() override;
  void Fields(FieldVisitor& f) override;

  Vec2Int resolution{256, 144};
  AssetRef<RenderTexture> renderTexture;

 protected:
  void OnCreate() override;
  void OnDestroy() override;
};

// Lists the stage's screens for the battle.
class TopPlayerScreenManager : public Service<TopPlayerScreenManager> {
 public:
  // These two tell whether the list has changed.
  bool AddObject(Ref<TopPlayerScreenObject> object);
  bool RemoveObject(Ref<TopPlayerScreenObject> object);
  void ClearObjects() { screenObjects = std::vector<Ref<TopPlayerScreenObject>>(); }

  // The texture of the first screen that has one; empty without any.
  AssetRef<RenderTexture> TryFindTopPlayerScreenRenderTexture() const;

 private:
  std::vector<Ref<TopPlayerScreenObject>> screenObjects;
};

}  // namespace Qel
