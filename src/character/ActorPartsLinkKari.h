#pragma once

#include "engine/scene/Template.h"

namespace Qel {

// Stands on the root of a part's or a weapon's template, and names the model that is combined or mounted.
class ActorPartsLinkKari : public Component {
 public:
  // Empty if the template, its link or the model is missing. The model lives as long as the template.
  static Ref<SceneObject> ModelOf(const AssetRef<Template>& part);

  void Fields(FieldVisitor& f) override;

  Ref<SceneObject> linkedModel;
};

}  // namespace Qel
