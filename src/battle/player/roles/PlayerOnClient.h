#pragma once

#include "audio/SoundDefine.h"
#include "battle/player/PlayerShared.h"
#include "battle/protocol/records/PlayerSync.h"
#include "battle/status/StatusEffectDisplay.h"
#include "render/fx/Fx.h"

namespace Qel {

class BattleClient;

// What the two roles of a client share: they take in the server's records, and show hits, status effects and outlines.
class PlayerOnClient : public PlayerShared, public IDamageReceiver {
 public:
  void Setup() override;
  bool IsClient() const override { return true; }

  // Both queue what they are given for the next step.
  void OnEvent(const Packet::Shared<Packet::PlayerSync>& sync) { receivedPlayerSyncs.push_back(sync); }
  void OnDamagePacket(const Packet::Damage& damage) override { attackParamBuffer.Add(damage); }

  bool UpdateOutline(const OutlineDisplayInfo& info) override;
  void CreateGangSkillReserveEffect() override;
  void DeleteGangSkillReserveEffect() override;
  // A line of that group, in its own voice. Enemies have none.
  void Say(SoundDefine::VoiceGroupId group) const;
  // The cockpit has turned to this player, or away from it.
  void OnChangeCockpitTargetPlayer();

  Ref<BattleClient> battleClient;
  Battle::StatusEffectDisplay statusEffectDisplay{*this};
  bool isDoNotSyncAll = false;  // the battle is over: it neither sends nor applies anything

 protected:
  // Calls ApplySync for each queued record, the oldest first.
  void ApplySyncs();
  virtual void ApplySync(const Packet::PlayerSync& sync) = 0;
  void ApplyWeaponParams(const Packet::PlayerSync& sync);
  void UpdateStatusEffect(float) override { statusEffectDisplay.Update(); }
  void UpdateRecovery(float deltaTime) override;
  virtual void OnHealingBegins();

  // Shows the queued hits by OnDamage.
  void ShowHits();
  virtual void OnDamage(AttackParam& attack) = 0;
  // These push the body and make it flinch. If a guard holds the hit off, the server has already removed its force and
  // its reaction.
  void ApplyDamageForce(const AttackParam& attack);
  void PlayDamageReaction(const AttackParam& attack);
  // The effect and the sound of a hit.
  void PlayDamage(const AttackParam& attack, const Vec3& position);
  void PlayBlockedHit(const std::optional<Vec3>& position);

  // At its feet, and moving with it.
  Ref<SceneObject> PlayEffect(std::string_view path) const;
  void ShowGangSkillReady();
  void RefreshOutlines() const;
  // It has one aura at a time.
  void PlayAura(const Game::Fx& fx);
  void StopAura();

 private:
  void PlayStealEffects(const AttackParam& attack, const PlayerShared& attacker);

  std::vector<Packet::Shared<Packet::PlayerSync>> receivedPlayerSyncs;
  Game::Effects auraEffects;
  Game::Effects fxGangSkillReserves;
  double hpStealFxEndTime = 0;
};

}  // namespace Qel
