/*
 * Shows one slash effect at a time out of several child objects, and sets the speed and angle for
 * all of them. The particle systems are gathered once at creation, so systems added later keep
 * their own speed.
 */
#include "battle/kits/nemo/FxFloatingSwordHolder.h"

#include "engine/effects/ParticleSystem.h"
#include "engine/fields/Fields.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

namespace {
const Registered<FxFloatingSwordHolder> swordHolderClass;
}

void FxFloatingSwordHolder::Fields(FieldVisitor& f) {
  f("attack01", attacks[0]);
  f("attack02", attacks[1]);
  f("attack03", attacks[2]);
}

// Slash objects may be switched off at this point, and a search without them would leave their
// speed unset.
void FxFloatingSwordHolder::OnCreate() { systems = object->GetAllInChildren<ParticleSystem>(Inactive::Include); }

void FxFloatingSwordHolder::SetActive(int slashIndex) {
  // `NoSlash` passes and just hides everything. An index outside the array changes nothing.
  if (slashIndex < NoSlash || slashIndex >= std::ssize(attacks)) return;
  for (const Ref<SceneObject>& attack : attacks) {
    if (attack) attack->SetActive(false);
  }
  if (slashIndex != NoSlash && attacks[size_t(slashIndex)]) attacks[size_t(slashIndex)]->SetActive(true);
}

void FxFloatingSwordHolder::SetEffectSpeed(float speed) {
  for (const Ref<ParticleSystem>& system : systems) system->simulationSpeed = speed;
}

void FxFloatingSwordHolder::SetAngleOffset(float angle) { object->SetLocalRotation(FromEuler({0, angle, 0})); }

}  // namespace Qel
