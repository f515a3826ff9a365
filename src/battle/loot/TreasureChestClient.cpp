/*
 * Shows a chest on a client from what the server sends. Each sync record overwrites the shared
 * fields; a changed life rate goes to ShowDamage, and the step into EmitGold goes to ShowBreak.
 * Damage packets arrive separately and only play the reaction to a hit, so they never change the
 * life.
 */
#include "audio/SeEmitter.h"
#include "audio/SoundManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/loot/TreasureChest.h"
#include "battle/protocol/records/Damages.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "render/effects/EffectManager.h"
#include "render/outline/TreasureChestSilhouette.h"

namespace Qel {

namespace {
const Registered<TreasureChestClient> treasureChestClientClass;
}

void TreasureChestClient::OnEvent(const Packet::TreasureChestSync& sync) {
  // The kind is taken from the first usable record only; later records update the values but not
  // the model.
  if (!data) Setup(sync.tier);
  isShowIcon = sync.isShowIcon;
  isShowSign = sync.isShowSign;
  goldValue = sync.goldValue;
  goldDropNum = sync.goldDropNum;
  maxHp = sync.maxHp;
  hp = sync.hp;
  // BrokenRate reads hp and maxHp, so both must be copied before this.
  if (const float hpRate = 1 - BrokenRate(); hpRate != prevHpRate) ShowDamage(hpRate);

  const State previous = std::exchange(state, sync.state);
  // Holds only for the record that crosses into EmitGold, so the break is shown once. It also
  // holds if the very first record is already that far.
  if (state >= State::EmitGold && previous < State::EmitGold) ShowBreak();
}

void TreasureChestClient::Setup(TreasureChestType type) {
  SetType(type);
  renderers = model->GetAllInChildren<Renderer>();
  // One list for each entry of damageFx, since ShowDamage uses the same index for both.
  damageEffects.resize(data->damageFx.size());
  seEmitter = object->Add<SeEmitter>();
  seEmitter->option = {.distance = data->seDistance, .enableWorldPosition = true, .isAllowedDuplication = false};
}

void TreasureChestClient::OnDamagePacket(const Packet::Damage& damage) {
  if (!data) return;  // its first record was unusable
  for (const auto& attack : damage.attackParams) ShowHit(AttackParam::FromPacket(*attack));
}

void TreasureChestClient::ShowHit(const AttackParam& attack) {
  Cockpit& cockpit = *battleClient->battle->cockpit;
  EffectManager::I()->CreateEffect(
      {.path = EffectManager::FxPathBattleCommonHit0001, .position = attack.hitPosition.value_or(CenterPosition())});
  const std::string_view sound = isShowSign ? "Sound/SE/Battle/se_battle_car_hit" : "Sound/SE/Battle/se_battle_atm_hit";
  // Ends the previous hit's sound before the next one starts, so that quick hits don't pile up.
  SoundManager::I()->StopSeIff(hitSeSlotIndex, sound);
  hitSeSlotIndex = SoundManager::I()->PlaySe(sound, object->Position());
  cockpit.OnTreasureChestDamage(*this);
  onDamage(attack);
}

void TreasureChestClient::ShowDamage(float hpRate) {
  const float before = std::exchange(prevHpRate, hpRate);
  // True only in the update in which life falls to the rate or below it. From 0.8 to 0.5, the
  // rates 0.7 and 0.5 are passed but 0.8 is not. When life rises, none is.
  const auto hasPassed = [&](float rate) { return hpRate <= rate && rate < before; };
  for (const Ref<Renderer>& renderer : renderers)
    renderer->properties.Set("_BrokenRatio", (1 - hpRate) * data->maxBrokenRatio);

  for (size_t i = 0; i < damageEffects.size(); ++i) {
    const TreasureChestSettings::DamageEffect& entry = data->damageFx[i];
    Game::Effects& playing = damageEffects[i];
    if (hasPassed(entry.triggerHpRate)) {
      for (const Game::Fx& fx : entry.fx) playing.push_back(fx.Play(*object, {.selfManageFx = true}));
    }
    for (const Ref<SceneObject>& effect : playing) {
      const Ref<Animator> animator = effect && entry.useHpAnimation ? effect->GetInChildren<Animator>() : nullptr;
      // The clip's position follows the lost life: at a quarter of the life and a maximum of 1, it
      // stands at 0.75.
      if (animator) animator->Play(NameHash("hp animation"), 0, (1 - hpRate) * entry.hpAnimationMaxTimeRate);
    }
    // Comes after the start above, so a fall past both rates at once still ends in a stop. The
    // default rate of -1 is never passed, as life doesn't go below 0 here.
    if (hasPassed(entry.releaseHpRate)) Game::Fx::Stop(playing, /*moveSceneRoot=*/false);
  }
  // A steep fall can pass several phases at once; each is reserved, in the order of the settings.
  for (const TreasureChestSettings::RemainingHpPhaseSe& phase : data->remainingHpPhaseSe) {
    if (hasPassed(phase.triggerHpRate)) seEmitter->Reserve(phase.sePath, /*isLoop=*/true);
  }
}

void TreasureChestClient::ShowBreak() {
  constexpr float BurstScale = 1.5f;  // times what a knocked-out player scatters
  EffectManager::I()->CreateEffect({.path = EffectManager::FxPathBattleCommonBill01,
                                    .position = object->Position(),
                                    .rotation = object->Rotation(),
                                    .scale = Vec3(BurstScale)});
  // Meant for the looping sounds that ShowDamage has reserved, which would otherwise outlast the
  // chest's life.
  seEmitter->SetEnabled(false);
  SoundManager::I()->PlaySe(
      isShowSign ? "Sound/SE/Battle/se_ambient_car_exploded" : "Sound/SE/Battle/se_ambient_atm_exploded",
      object->Position());
  SetOutline(false);
  if (data->disableMainFxOnUnlock) {
    for (const Ref<Renderer>& renderer : renderers) renderer->SetEnabled(false);
  }
  if (!data->disableAllOnUnlock) return;
  for (Game::Effects& playing : damageEffects) Game::Fx::Stop(playing, /*moveSceneRoot=*/true);
  // Comes last, once the outline is off and the running effects have been told to stop.
  object->SetActive(false);
}

bool TreasureChestClient::UpdateOutline(const OutlineDisplayInfo& info) {
  return SetOutline(state == State::Locked && info.IsVisible());
}

bool TreasureChestClient::SetOutline(bool on) {
  // Does nothing if the outline is already as wanted, so callers may ask every frame.
  if (std::exchange(isOutlined, on) == on) return false;
  for (const Ref<Renderer>& renderer : renderers) {
    if (const auto silhouette = renderer->object->Get<RegisterDrawInstancedMesh>()) silhouette->SetEnabled(on);
  }
  return true;
}

}  // namespace Qel
