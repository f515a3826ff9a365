#pragma once

#include "actor/Actor.h"

namespace Qel {

class Ragdoll;

// The actor of an enemy character: a ready-made model that falls limp when it dies.
class ActorEnemy : public Actor {
 public:
  void SetRagdoll(bool enable);

 private:
  bool ragdollEnabled = false;
};

// Blends an enemy's body from its death animation into a ragdoll. Its object, below the model, is active while the
// ragdoll is on.
class RagdollController : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  // Starts the blend afresh.
  void Init(Ref<Ragdoll> next);

  float startTime = 0.8f;  // seconds for which the animation alone poses the body
  float speed = 0.25f;     // the weight that is gained in a second after that
  bool selfInactivate = false;

 private:
  Ref<Ragdoll> ragdoll;
  float curTime = 0;
  float weight = 0;
};

}  // namespace Qel
