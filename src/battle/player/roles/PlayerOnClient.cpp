/*
 * Turns the server's records and hits into what a client shows of a player: effects, sounds,
 * outlines and auras. Both arrive in queues. ApplySyncs sorts the records by frame and passes them
 * to the role's ApplySync, and ShowHits drains the hits into the role's OnDamage, for which the
 * push, the flinch and the hit effects here are the building blocks. Effects that last, such as
 * the aura and the sign of a reserved skill, are kept in members until they are stopped, while
 * those of a hit are started and left to themselves.
 */
#include "battle/player/roles/PlayerOnClient.h"

#include "actor/Actor.h"
#include "actor/events/TimelineEventHandler.h"
#include "audio/CharacterVoicePlayer.h"
#include "audio/SoundManager.h"
#include "battle/attack/StealEffect.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/weapons/GangSkill.h"
#include "battle/weapons/Weapon.h"
#include "engine/frame/Time.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Rigidbody.h"
#include "render/effects/EffectManager.h"

namespace Qel {

namespace {

std::string_view HitSoundPath(const AttackParam& attack, const PlayerShared* attacker) {
  // A headshot outranks the attacker's own sound. Without an attacker, or if it names no sound,
  // the common one is played.
  if (attack.hitSpot == HitSpot::Headshot) return "Sound/SE/Battle/se_battle_hit_headshot";
  const std::string_view own = attacker ? attacker->HitSePath(attack) : std::string_view();
  return own.empty() ? "Sound/SE/Battle/se_battle_hit_player01" : own;
}

std::string_view HitEffectPath(const AttackParam& attack, bool isByGang) {
  // Melee is tested first, so a blow to the head shows the blow and not the headshot effect.
  if (attack.Has(AttackAttr::MeleeAttack)) return EffectManager::FxPathBattleCommonHitBlow0001;
  const bool isHeadshot = attack.hitSpot == HitSpot::Headshot;
  if (isByGang) return isHeadshot ? EffectManager::FxPathBattleCommonHit0002 : EffectManager::FxPathBattleCommonHit0001;
  return isHeadshot ? EffectManager::FxPathBattleCommonHit0004 : EffectManager::FxPathBattleCommonHit0003;
}

// The variants of the hit effect that an attack's riders ask for.
RecycledVector<std::string_view> HitEffectSuffixes(const AttackParam& attack) {
  using enum AttackAttr;
  // Several may apply at once. The two kinds of poison share an entry, so an attack with stun and
  // both poisons yields two suffixes, not three.
  const std::pair<bool, std::string_view> variants[] = {
      {attack.Has(StunBullet), EffectManager::FxAdditionalStun},
      {attack.Has(Poison) || attack.Has(PoisonBullet), EffectManager::FxAdditionalPoison},
      {attack.Has(Penetrate), EffectManager::FxAdditionalPenetrate},
      {attack.Has(DownMoveSpeedBullet), EffectManager::FxAdditionalDebuffSpeed},
      {attack.Has(PaintBullet), EffectManager::FxAdditionalPaint},
      {attack.Has(DiarrheaBullet), EffectManager::FxAdditionalDiarrhea}};
  RecycledVector<std::string_view> suffixes;
  for (const auto& [applies, suffix] : variants) {
    if (applies) suffixes.push_back(suffix);
  }
  return suffixes;
}

// Returns how long the longest of them lasts.
float SendEffectsTo(const PlayerShared& thief, const std::vector<Game::Fx>& effects, Actor& from) {
  // Stays zero if nothing was played, which puts no wait on the next effect in PlayStealEffects.
  float longest = 0;
  for (const Game::Fx& fx : effects) {
    for (const Ref<SceneObject>& effect : fx.Play(&from, /*selfManageFx=*/false)) {
      longest = std::max(longest, SendStealEffect(*effect, thief));
    }
  }
  return longest;
}

}  // namespace

void PlayerOnClient::Setup() {
  // No death is known yet. PlayerClient::SyncResultValue later replaces this by what the server
  // counted.
  result.deadTime = PlayerResult::Never;
  PlayerShared::Setup();
}

void PlayerOnClient::OnChangeCockpitTargetPlayer() { actor->OnChangeViewer(); }

void PlayerOnClient::Say(SoundDefine::VoiceGroupId group) const {
  // The event handler and its voice may both be missing, and then the line is dropped without a
  // sound.
  const Ref<CharacterVoicePlayer> voice = timelineEventHandler ? timelineEventHandler->voicePlayer : nullptr;
  if (voice && voice->object->IsActive() && !IsEnemy()) voice->Play(group);
}

Ref<SceneObject> PlayerOnClient::PlayEffect(std::string_view path) const {
  return EffectManager::I()->CreatePlayerEffect(
      this, {.path = path, .position = object->Position(), .rotation = object->Rotation(), .parent = object});
}

// --- The server's records ---

void PlayerOnClient::ApplySyncs() {
  const auto timeOf = [](const auto& sync) { return sync->localTimeCount; };
  // Sorting allocates, and records seldom overtake each other.
  if (!std::ranges::is_sorted(receivedPlayerSyncs, {}, timeOf))
    std::ranges::stable_sort(receivedPlayerSyncs, {}, timeOf);
  // The queue is also emptied after an exception, or a bad record would fail again in every frame.
  const Finally clear([this] { receivedPlayerSyncs.clear(); });
  for (const auto& sync : receivedPlayerSyncs) {
    // Tested for each record, so that if applying one sets the flag, those queued behind it are
    // dropped.
    if (!isDoNotSyncAll) ApplySync(*sync);
  }
}

void PlayerOnClient::ApplyWeaponParams(const Packet::PlayerSync& sync) {
  // Each piece of gear reads its own part of the record, and is passed over if this player doesn't
  // have it.
  if (const Ref<Weapon> weapon = status.CurrentWeapon()) weapon->OnSyncData(sync.weaponParams);
  if (status.gangAction) status.gangAction->OnSyncData(sync.gangActionParams);
  if (status.gangSkill) status.gangSkill->OnSyncData(sync.specialSkillParams);
}

// --- Recovery ---

void PlayerOnClient::UpdateRecovery(float deltaTime) {
  // The order matters: a knocked out player's heal timer doesn't advance. No hp is added here,
  // this just decides when healing is shown.
  if (IsKnockOut() || !AdvanceHealTimer(deltaTime)) return;
  if (status.hp.Value() < float(status.maxHp.Value()) && !battle->IsResultStarted()) OnHealingBegins();
}

void PlayerOnClient::OnHealingBegins() { PlayEffect(EffectManager::FxPathBattleCommonHeal00); }

// --- Hits ---

void PlayerOnClient::ShowHits() {
  attackParamBuffer.Drain([this](AttackParam& attack) { OnDamage(attack); });
}

void PlayerOnClient::ApplyDamageForce(const AttackParam& attack) {
  // A player without hp is not pushed, nor is one whose body is kinematic at the moment.
  if (status.hp.Value() > 0 && !rigidbody->isKinematic) motion.AddPush(attack.force);
}

void PlayerOnClient::PlayDamageReaction(const AttackParam& attack) {
  if (status.hp.Value() <= 0) return;
  // Flinch and hit stop are independent: an attack without a reaction can still halt the animation
  // for a moment.
  if (attack.damageReaction != AttackReaction::NoReaction) SetDamage(attack.Direction());
  if (attack.hitStopTime > 0) actor->SetHitStop(attack.hitStopTime, attack.hitStopSpeed);
}

void PlayerOnClient::PlayDamage(const AttackParam& attack, const Vec3& position) {
  const Ref<PlayerClient> attacker = battleClient->GetPlayer(attack.ownerObjectId);
  const bool isMelee = attack.Has(AttackAttr::MeleeAttack);
  // An attacker this client doesn't know counts as no gang member: the hit gets the other set of
  // effects, no variants, and no steal effects, which need a player to go to.
  const bool isByGang = attacker && !attacker->IsEnemy();
  const std::string_view path = HitEffectPath(attack, isByGang);
  RecycledVector<std::string_view> suffixes;
  if (isByGang && !isMelee) suffixes = HitEffectSuffixes(attack);
  // One blank entry makes the loop run once, so that a hit without riders still shows its effect.
  // With stun and paint it runs twice, once for each variant.
  if (suffixes.empty()) suffixes.emplace_back();
  for (const std::string_view suffix : suffixes) {
    EffectManager::I()->CreatePlayerEffect(
        this, {.path = EffectManager::VariantOf(path, suffix), .position = position, .parent = object});
  }

  if (attack.Has(AttackAttr::DamageStop)) {
    for (const Game::Fx& fx : BattleParams().player.fxShieldBreak) fx.Play(actor.Get(), /*selfManageFx=*/false);
  }
  if (attacker) PlayStealEffects(attack, *attacker);
  SoundManager::I()->PlaySe(HitSoundPath(attack, attacker.Get()), position);
  battleClient->playerHurt(*this, attack);
}

void PlayerOnClient::PlayStealEffects(const AttackParam& attack, const PlayerShared& attacker) {
  const BattleParamSettings::Skills& skill = BattleParams().skill;
  if (attack.Has(AttackAttr::GangSkillPowerStealDamager)) SendEffectsTo(attacker, skill.fxGangSkillPowerSteal, *actor);
  if (attack.Has(AttackAttr::StaminaStealDamager)) SendEffectsTo(attacker, skill.fxGangActionPowerSteal, *actor);
  // Hits may follow faster than the effect ends, so a new one waits for the longest of the last.
  // If that took 1.5 seconds from time 10, hits before 11.5 show none. The two other steals have
  // no such wait.
  if (attack.Has(AttackAttr::HpStealDamager) && Time::Now() >= hpStealFxEndTime) {
    hpStealFxEndTime = Time::Now() + SendEffectsTo(attacker, skill.fxHpSteal, *actor);
  }
}

void PlayerOnClient::PlayBlockedHit(const std::optional<Vec3>& hitPosition) {
  // Without a hit position the barrier appears at the aim point, unturned.
  Vec3 position = GetAimTargetPosition();
  Quat rotation;
  if (hitPosition) {
    // The height is taken out of the direction, so that the barrier stands upright however steeply
    // the shot came in.
    const Vec3 outwards = Normalized(ProjectOnPlane(*hitPosition - position, Axis::Up));
    // Moves from the axis of the body to its surface: a radius of 0.5 and an effect scale of 2 put
    // it 1 unit out. The height is then that of the hit itself.
    position += outwards * (colliderActor->Radius() * actor->effectScale);
    position.y = hitPosition->y;
    rotation = LookRotation(outwards);
  }
  EffectManager::I()->CreatePlayerEffect(
      this, {.path = EffectManager::FxPathBattleCommonGsBarrier, .position = position, .rotation = rotation});
  SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_hit_shield", position);
}

// --- Outlines and auras ---

bool PlayerOnClient::UpdateOutline(const OutlineDisplayInfo& info) {
  const bool isViewed = IsCockpitTargetPlayer();
  // Team mates of the viewed player are left as they are, and reported as unchanged.
  if (!isViewed && IsCockpitTargetPlayerTeamMember()) return false;

  // An audience sees the player it watches without the marks an opponent would get; just a full
  // gauge outlines it.
  const bool isWatched = isViewed && battle->cockpit->IsAudience();
  const bool hasModel = actor->isPartsCombined || actor->character.modelType != Game::CharacterModelType::Combined;
  if (!hasModel || !IsValidAimTarget() || !(isWatched || info.IsVisible())) {
    // Kept in a variable because both calls must run: written as one condition, a true result of
    // the first would skip the second.
    const bool wasOutlined = actor->DisableOutline();
    return actor->ExcludeOutline() || wasOutlined;
  }

  const BattleParamSettings::Common& look = BattleParams().common;
  // A target that is marked and in range but out of sight still counts as only marked, and gets
  // the out of range look.
  const bool isOnlyMarked = info.isMarking && !(info.isInWeaponRange && info.isInWeaponSight);
  // A full gauge outranks the colours for marks and range. Blinking is set up just when the
  // outline is new, so that later calls don't start it over.
  if (status.GangSkillPowerRate() >= 1) {
    const bool isNew = actor->EnableOutline(!isOnlyMarked, look.outlineColorGangSkill, look.outlineScaleGangSkill,
                                            look.outlineColorGangSkill, look.outlineScaleGangSkill);
    if (isNew) actor->SetOutlineBlink(/*isBlink=*/true, look.outlineColorGangSkill, /*isUpdateImmediately=*/false);
    return isNew;
  }
  return !isWatched &&
         actor->EnableOutline(!isOnlyMarked,
                              isOnlyMarked ? look.outlineColorOtherTeamOutOfRange : look.outlineColorOtherTeam,
                              isOnlyMarked ? look.outlineScaleOtherTeamOutOfRange : look.outlineScaleOtherTeam,
                              look.outlineHighlightColorOtherTeam, look.outlineHighlightScaleOtherTeam);
}

void PlayerOnClient::ShowGangSkillReady() {
  const BattleParamSettings::Common& look = BattleParams().common;
  // An outline already shown keeps its shape and starts to blink; otherwise a blinking one is
  // made. The cockpit then works out the outlines again in its next update.
  if (actor->isVisibleOutline) {
    actor->SetOutlineBlink(/*isBlink=*/true, look.outlineColorGangSkill, /*isUpdateImmediately=*/true);
  } else {
    actor->EnableOutline(look.outlineColorGangSkill, look.outlineScaleGangSkill, /*isBlink=*/true);
  }
  RefreshOutlines();
}

void PlayerOnClient::RefreshOutlines() const {
  if (battle->cockpit) battle->cockpit->isNeedUpdateOutlineNextUpdate = true;
}

void PlayerOnClient::PlayAura(const Game::Fx& fx) {
  // The old aura goes first, since the assignment below would lose the only list by which it can
  // be stopped.
  StopAura();
  auraEffects = fx.Play(actor.Get(), /*selfManageFx=*/true);
  actor->AddRendererCacheExclude(auraEffects);
}

void PlayerOnClient::StopAura() {
  // The exclusion is taken back while the list still holds the effects, so before Stop is given
  // that list.
  actor->RemoveRendererCacheExclude(auraEffects);
  Game::Fx::Stop(auraEffects, /*moveSceneRoot=*/false);
}

void PlayerOnClient::CreateGangSkillReserveEffect() {
  // A second call while the effect plays does nothing; it would overwrite the list needed to stop
  // the first.
  if (fxGangSkillReserves.empty())
    fxGangSkillReserves = BattleParams().player.fxGangSkillReserve.Play(actor.Get(), /*selfManageFx=*/true);
}

void PlayerOnClient::DeleteGangSkillReserveEffect() { Game::Fx::Stop(fxGangSkillReserves, /*moveSceneRoot=*/false); }

}  // namespace Qel
