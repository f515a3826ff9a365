/*
 * Turns the server's drone records into sight and sound on a client. Init has to come first,
 * because it makes the model that OnEvent switches on and off. A DroneSync record stores the pose,
 * hp and status effects, and the model's active flag remembers whether the drone was last shown
 * whole, so appearing and breaking each play once per change. FrameStep glides towards the stored
 * pose between records. Damage packets take a path of their own, which plays the hits and leaves
 * hp to the next record.
 */
#include "battle/drones/DroneClient.h"

#include "assets/ResourceManager.h"
#include "audio/SeEmitter.h"
#include "audio/SoundManager.h"
#include "audio/SoundSettings.h"
#include "battle/attack/ShotRay.h"
#include "battle/attack/StealEffect.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/cockpit/OutlineDisplayInfo.h"
#include "battle/drones/DroneActor.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/protocol/records/Damages.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/status/StatusSettings.h"
#include "battle/weapons/AutomaticFirearm.h"
#include "core/helpers/Vectors.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/Template.h"
#include "render/effects/EffectManager.h"
#include "render/movers/MoveToTarget.h"
#include "render/outline/OutlineController.h"

namespace Qel {

namespace {
const Registered<DroneClient> droneClientClass;
}

void DroneClient::Fields(FieldVisitor& f) {
  f("syncPositionThreshold", syncPositionThreshold);
  f("syncSpeed", syncSpeed);
  f("moveSeDistance", moveSeDistance);
}

void DroneClient::Init(BattleClient& client, int32_t typeIndex) {
  SetKind(*client.battle, typeIndex);
  battleClient = &client;
  // The object id as seed gives each drone its own sequence, and the first wait is drawn from the
  // whole gap, so drones made together don't all try to speak at once.
  random = Random(GetObjectId());
  talkVoicePlayCooldown = random.Range(0.0f, SoundManager::I()->CommonSettings().drone.voiceRandomGapSec);
  seEmitter = object->Add<SeEmitter>();
  seEmitter->option = {.distance = moveSeDistance, .enableWorldPosition = true, .isAllowedDuplication = false};

  const ResourceManager& resources = *ResourceManager::I();
  droneModel = Instantiate(resources.RequireAsset<Template>(enemyData->modelPath), object);
  // Collected before SetShadow adds its object, so that the shadow isn't outlined along with the
  // model.
  renderers = droneModel->GetAllInChildren<Renderer>();
  actor = droneModel->GetOrAdd<DroneActor>();
  actor->SetShadow(Actor::ShadowType::Effect);
  if (actor->shadowObject) actor->shadowObject->SetLocalScale({0.8f, 1, 0.8f});
  // Hidden until a record shows it whole. If the first record already says broken, the flag and
  // the state agree, and no explosion plays.
  droneModel->SetActive(false);
}

// --- The server's records ---

void DroneClient::OnEvent(const Packet::DroneSync& sync) {
  syncPosition = Unpack(sync.position);
  syncRotation = FromEuler({0, sync.rotationY.ToFloat(), 0});
  // This reads the state from the record, because the member still holds the previous one here.
  SyncStatusEffects(sync);
  maxHp = sync.maxHp;
  gold = sync.gold;
  // hp already has its new value when the listeners run, and maxHp was set before it. The null
  // says that no particular attack is behind the change.
  if (std::exchange(hp, sync.hp) != sync.hp) onDamage(nullptr);

  state = sync.state;
  // Equal values mean a mismatch: broken but still visible plays the break, whole but hidden makes
  // it appear. Otherwise nothing has changed.
  if (IsBroken() == droneModel->IsActiveSelf()) IsBroken() ? ShowBreak() : Appear();
  if (IsBroken()) return;
  if (sync.onCombat) PlayAlertEffect();
  if (sync.isAttacking) ShowShot(Unpack(sync.targetPosition));
}

// A broken drone shows none.
void DroneClient::SyncStatusEffects(const Packet::DroneSync& sync) {
  // The list is rebuilt at every record, while statusEffectFx keeps what is already playing.
  statusEffects.Clear();
  if (sync.state != State::Broken) {
    for (const auto& effect : sync.statusEffects) statusEffects.Add(Battle::StatusEffect::FromPacket(*effect));
  }
  UpdateStatusEffect();
}

void DroneClient::OnDamagePacket(const Packet::Damage& damage) {
  for (const auto& attack : damage.attackParams) ShowHit(AttackParam::FromPacket(*attack));
}

void DroneClient::FrameStep() {
  if (state == State::Invalid || IsBroken()) return;
  const bool isFarOff = IsDistanceGreater(GetOwnerPosition(), syncPosition, syncPositionThreshold);
  // The exponential makes the glide independent of the frame rate. With syncSpeed 12 and a frame
  // of 0.016 s the share is 1 - exp(-0.192), about 0.17 of what is left. Beyond the threshold the
  // share is 1, which also completes the turn at once.
  const float share = isFarOff ? 1 : 1 - std::exp(-syncSpeed * Time::Delta());
  object->SetPosition(Lerp(GetOwnerPosition(), syncPosition, share));
  // The glide alone would only creep closer, so a remaining angle below 1 is closed in one step.
  const bool isAlmostTurned = Angle(object->Rotation(), syncRotation) < 1;
  object->SetRotation(isAlmostTurned ? syncRotation : Lerp(object->Rotation(), syncRotation, share));
  if (IsAliveInPlayingPhase()) UpdateTalk(Time::Delta());
}

// --- What is seen and heard ---

void DroneClient::PlayEffect(std::string_view path, const Vec3& position, Ref<SceneObject> parent) const {
  EffectManager::I()->CreateEffect(
      {.path = path, .position = position, .rotation = object->Rotation(), .parent = parent});
}

void DroneClient::PlayAlertEffect() const {
  PlayEffect("Fx/fx_drone_00/fx_drone_exclamation", GetOwnerPosition(), object);
  SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_drone_alert", CenterPosition());
}

void DroneClient::Appear() {
  // Placed directly, so a drone that respawned elsewhere doesn't glide there from where it broke.
  object->SetPosition(syncPosition);
  object->SetRotation(syncRotation);
  droneModel->SetActive(true);
  seEmitter->Reserve("Sound/SE/Battle/se_battle_drone_move", /*isLoop=*/true);
}

void DroneClient::ShowBreak() {
  PlayEffect("Fx/fx_drone_00/fx_drone_00_explosion", GetAimTargetPosition());
  SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_drone_break", CenterPosition());
  // Ends the looping sound that Appear reserved.
  seEmitter->Cancel();
  droneModel->SetActive(false);
}

// The client traces the shot again just to see where the bullet should stop; no damage comes of
// it. The muzzle is asked for once, so that ray, flash, bullet and sound share one point.
void DroneClient::ShowShot(const Vec3& farthest) {
  const AutomaticFirearmData& gun = *weaponData;
  const Vec3 muzzle = NextMuzzlePosition();
  // Each kind of penetration takes its layers out of the mask. With both, the mask is empty and
  // the bullet flies on to the farthest point.
  const LayerMask stoppers = (gun.penetrateStage ? LayerMask() : ShotStopLayers) |
                             (gun.penetratePlayer ? LayerMask() : LayerMask::Of(Game::LayerPlayerHit));
  const ShotHit hit = CastShot(muzzle, farthest, stoppers, *object);
  if (hit.IsOnStage()) {
    // A material without an entry uses the Default one. If that is missing too, the wall shows no
    // impact.
    auto impact = std::ranges::find(gun.fxImpacts, hit.Material(), &Game::MaterialFx::material);
    if (impact == gun.fxImpacts.end())
      impact = std::ranges::find(gun.fxImpacts, Game::StageMaterial::Default, &Game::MaterialFx::material);
    if (impact != gun.fxImpacts.end()) impact->Play(hit.point, LookRotation(hit.normal), {});
  }

  PlayEffect("Fx/fx_drone_00/fx_drone_00_muzzle", muzzle);
  const Ref<SceneObject> bullet = EffectManager::I()->CreateEffect(
      {.path = "Fx/fx_drone_00/fx_drone_00_bullet", .position = muzzle, .rotation = LookRotation(farthest - muzzle)});
  MoveToTarget::Launch(bullet, hit ? hit.point : farthest);
  SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_drone_shot", muzzle);
  onAttack();
}

void DroneClient::ShowHit(const AttackParam& attack) {
  // An attack without a hit position is shown at the aim point.
  const Vec3 position = attack.hitPosition.value_or(GetAimTargetPosition());
  EffectManager::I()->CreateEffect({.path = attack.Has(AttackAttr::MeleeAttack)
                                                ? EffectManager::FxPathBattleCommonHitBlow0001
                                                : EffectManager::FxPathBattleCommonHit0001,
                                    .position = position});
  SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_hit_drone", position);
  // The attacker may be unknown here. The hit is still shown and reported to the listeners,
  // without the attacker's part.
  if (const Ref<PlayerShared> attacker = battleClient->GetPlayerOrLocalPlayer(attack.ownerObjectId)) {
    attacker->OnAttackHit(attack, *this);
    if (attack.Has(AttackAttr::HpStealDamager)) ShowLifeSteal(*attacker);
  }
  onDamage(&attack);
}

void DroneClient::ShowLifeSteal(const PlayerShared& thief) {
  // A new burst waits until the last one has arrived, so rapid hits don't pile up effects. The
  // longest flight counts: with 0.5 s and 1.2 s, the next can start after 1.2 s.
  if (Time::Now() < hpStealFxEndTime) return;
  for (const Game::Fx& fx : BattleParams().skill.fxHpSteal) {
    const Ref<SceneObject> effect = fx.Play(*object, {}, CenterPosition() - GetOwnerPosition());
    if (effect) hpStealFxEndTime = std::max(hpStealFxEndTime, Time::Now() + SendStealEffect(*effect, thief));
  }
}

void DroneClient::UpdateStatusEffect() {
  // First stops the effects of types that are no longer in the list, then starts those that are
  // missing.
  for (auto& [type, playing] : statusEffectFx) {
    if (!statusEffects.Has(type)) Game::Fx::Stop(playing, /*moveSceneRoot=*/false);
  }
  for (const Battle::StatusEffect& effect : statusEffects) {
    const StatusEffectSettings::Entry* look = StatusEffectSettings::GetDataById(effect.type);
    Game::Effects& playing = statusEffectFx[effect.type];
    // This runs at every record, so a type that already has something playing isn't started a
    // second time.
    if (!effect.enable || !look || !playing.empty()) continue;
    for (const Game::Fx& fx : look->fx) playing.push_back(fx.Play(*object, {.selfManageFx = true}));
  }
}

void DroneClient::UpdateTalk(float deltaTime) {
  talkVoicePlayCooldown -= deltaTime;
  if (talkVoicePlayCooldown > 0) return;
  const SoundCommonSettings::Drone& voice = SoundManager::I()->CommonSettings().drone;
  // The wait restarts before the draw, so a failed draw also costs a whole gap. With a percentage
  // of 30, about three gaps in ten bring a voice.
  talkVoicePlayCooldown = voice.voiceRandomGapSec;
  if (random.Range(0.0f, 100.0f) > voice.voiceRandomPercent) return;
  SoundManager::I()->PlayVoice(voice.talkVoiceFilePath,
                               {.position = GetOwnerPosition(), .cutoffDistance = voice.voiceCutoffDistance});
}

// The wanted outline has three values: none, in weapon range and out of range. Comparing it with
// the last one avoids adding the same renderers again at every call. Updates are deferred, and the
// result passes on whether the controller reported a change.
bool DroneClient::UpdateOutline(const OutlineDisplayInfo& info) {
  const auto wanted = IsValidAimTarget() && info.IsVisible() ? std::optional(info.isInWeaponRange) : std::nullopt;
  const bool hasChanged = std::exchange(isOutlineInWeaponRange, wanted) != wanted;
  OutlineController& outlines = *battle->outlineController;
  if (!wanted) {
    // Without an outline of its own, it still covers those of others.
    const bool isRemoved = hasChanged && outlines.RemoveRenderers(renderers, /*isUpdateImmediately=*/false);
    // The removal has already run by now, so the result of the exclusion can't skip it. The
    // exclusion itself is requested again at every call without an outline.
    return outlines.AddExcluders(renderers, /*isUpdateImmediately=*/false) || isRemoved;
  }
  if (!hasChanged) return false;
  const BattleParamSettings::Common& look = BattleParams().common;
  return *wanted ? outlines.AddRenderers(renderers, look.outlineColorOtherTeam, look.outlineScaleOtherTeam,
                                         /*isBlink=*/false, /*isUpdateImmediately=*/false)
                 : outlines.AddRenderers(renderers, look.outlineColorOtherTeamOutOfRange,
                                         look.outlineScaleOtherTeamOutOfRange, /*isBlink=*/false,
                                         /*isUpdateImmediately=*/false);
}

}  // namespace Qel
