#pragma once

#include <string>
#include <vector>

#include "engine/base/Recycled.h"
#include "engine/object/Event.h"
#include "engine/physics/ContactListeners.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

namespace Qel {

// Watches the trigger on its own object: it keeps the colliders that are inside, and raises events for them. Only
// colliders on the named layers count, and only those with the tag if one is given.
class CollisionChecker : public Component, public ITriggerListener {
 public:
  void Fields(FieldVisitor& f) override;

  // Call it after changing checkLayerNames.
  void ApplyCheckLayer();
  // Whether any collider is inside that still takes part in physics.
  bool IsEnter() const;
  // In the order in which they entered. One that was destroyed or switched off meanwhile may still be listed.
  const RecycledVector<Ref<Collider>>& HitColliders() const { return hitColliders; }
  // The normal of the trigger's surface where the forward line of `other` meets it, else the trigger's forward.
  Vec3 GetWallNormal(const Collider& other) const;

  void OnTriggerEnter(Collider& other) override;
  void OnTriggerStay(Collider& other) override;
  void OnTriggerExit(Collider& other) override;

  std::string checkTag;
  std::vector<std::string> checkLayerNames{"Default"};
  Ref<Collider> collider;  // the one on the same object
  Event<Collider&> onTriggerEnter;
  Event<Collider&> onTriggerStay;
  Event<Collider&> onTriggerExit;

 protected:
  void OnCreate() override;
  void OnDisable() override { hitColliders.clear(); }

 private:
  bool Counts(const Collider& other) const;

  LayerMask checkLayers;
  RecycledVector<Ref<Collider>> hitColliders;
};

}  // namespace Qel
