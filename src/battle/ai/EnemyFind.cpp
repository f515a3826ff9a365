/*
 * Shows the mark again on each stay, so when one of several colliders leaves and hides it, the
 * next stay of another brings it back.
 */
#include "battle/ai/EnemyFind.h"

#include "engine/scene/SceneObject.h"

namespace Qel {

namespace {
const Registered<EnemyFind> enemyFindClass;
}

void EnemyFind::OnCreate() { exclamationText = object->FindChild("ExCanvas/ExclamationText"); }

void EnemyFind::OnTriggerStay(Collider&) {
  if (exclamationText) exclamationText->SetActive(true);
}

void EnemyFind::OnTriggerExit(Collider&) {
  if (exclamationText) exclamationText->SetActive(false);
}

}  // namespace Qel
