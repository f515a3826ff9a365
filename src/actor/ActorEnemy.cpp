/*
 * Switches an enemy's ragdoll on and off: SetRagdoll ends the running one and activates the child
 * object whose controller then raises the ragdoll's weight frame by frame.
 */
#include "actor/ActorEnemy.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/rig/Ragdoll.h"

namespace Qel {
namespace {

const Registered<ActorEnemy, RagdollController> registered;

}  // namespace

void ActorEnemy::SetRagdoll(bool enable) {
  if (std::exchange(ragdollEnabled, enable) == enable) return;
  const Ref<Ragdoll> ragdoll = object->Get<Ragdoll>();
  if (!ragdoll) return;
  ragdoll->End();
  // The controller's object is inactive while the ragdoll is off, so the search has to include
  // inactive ones.
  const Ref<RagdollController> controller = object->GetInChildren<RagdollController>(Inactive::Include);
  if (!controller) return;
  controller->object->SetActive(enable);
  if (enable) controller->Init(ragdoll);
}

void RagdollController::Fields(FieldVisitor& f) {
  f("startTime", startTime);
  f("speed", speed);
  f("selfInactivate", selfInactivate);
}

void RagdollController::Init(Ref<Ragdoll> next) {
  ragdoll = next;
  curTime = weight = 0;
}

void RagdollController::FrameStep() {
  if (!ragdoll || weight >= 1) return;
  curTime += Time::Delta();
  // With the default values the weight starts to rise after 0.8 s and needs about 4 s more to
  // reach 1.
  if (curTime < startTime) return;
  if (!ragdoll->IsLimp()) ragdoll->Begin({});
  ragdoll->weight = weight = std::min(weight + Time::Delta() * speed, 1.0f);
  if (weight >= 1 && selfInactivate) object->SetActive(false);
}

}  // namespace Qel
