/*
 * Shows and hides parts of an effect on two outside signals: the visibility that a CustomCulling
 * reports, and the quality level in the account's Config. Both components set a first state in
 * OnStart and then only react to callbacks, so they cost nothing per frame. Null entries in their
 * lists are skipped.
 */
#include "render/effects/FxDetail.h"

#include "engine/effects/ParticleSystem.h"
#include "engine/render/Renderer.h"
#include "render/culling/CustomCulling.h"
#include "shell/settings/AccountManager.h"

namespace Qel {
namespace {

const Registered<FxLOD, FxQualityOnOff> registered;

void SetAllActive(const std::vector<Ref<SceneObject>>& objects, bool on) {
  for (const Ref<SceneObject>& object : objects) {
    if (object) object->SetActive(on);
  }
}

}  // namespace

void FxLOD::Fields(FieldVisitor& f) {
  f("particleSystems", particleSystems);
  f("renderers", renderers);
}

void FxLOD::OnStart() {
  // Without a CustomCulling nothing calls Cull from here again, and the parts stay shown.
  Cull(/*visible=*/true);
  if (const Ref<CustomCulling> culling = object->Get<CustomCulling>()) {
    culling->onStateChanged.Add(this, [this](int, bool visible) { Cull(visible); });
  }
}

void FxLOD::Cull(bool visible) {
  for (const Ref<Renderer>& renderer : renderers) {
    if (renderer) renderer->SetEnabled(visible);
  }
  for (const Ref<ParticleSystem>& system : particleSystems) {
    if (!system) continue;
    // Only a paused system goes on: one that an out phase has stopped must not start again.
    if (!visible) system->Pause(WithChildren::No);
    if (visible && system->IsPaused()) system->Play(WithChildren::No);
  }
}

void FxQualityOnOff::Fields(FieldVisitor& f) {
  f("goListLv1", goListLv1);
  f("goListLv3", goListLv3);
  f("realTimeReflection", realTimeReflection);
}

void FxQualityOnOff::OnStart() {
  // Without an AccountManager the listed objects keep the active states they already have.
  if (!AccountManager::I()) return;
  Apply(AccountManager::I()->config);
  AccountManager::AddConfigEventListener(this);
}

void FxQualityOnOff::OnConfigChanged(const Config& config) {
  if (realTimeReflection) Apply(config);
}

void FxQualityOnOff::Apply(const Config& config) {
  SetAllActive(goListLv1, true);
  // Runs in both directions: a change to a level below Lv3 switches these parts off again.
  SetAllActive(goListLv3, config.quality.level >= Config::Quality::Level::Lv3);
}

}  // namespace Qel
