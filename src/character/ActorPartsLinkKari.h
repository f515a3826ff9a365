#pragma once

#include "engine/scene/Template.h"

namespace Qel {

// A component on the root of a part or weapon template. It points to the model that is combined or mounted.
class ActorPartsLinkKari : public Component {
 public:
  // Returns null if the template, its link or the model is missing. The model lives as long as the template.
  static Ref<SceneObject> ModelOf(const AssetRef<Template>& part);

  void Fields(FieldVisitor& f) override;

  Ref<SceneObject> linkedModel;
};

}  // namespace Qel
