/*
 * Runs the skill that loads a black hole shot, and the hole which that shot opens. A timeline
 * event adds the status effect that marks the shot as loaded; LoadedBlackhole reads it, and Fire
 * removes it, spawns the hole and lays a damaging volume over the same radius and duration. The
 * pull goes through PullTarget on both sides: the server applies it to its players, a client to
 * its local player alone.
 */
#include "battle/kits/anti/BlackholeBullet.h"

#include "actor/Actor.h"
#include "actor/events/TimelineEventHandler.h"
#include "audio/CharacterVoicePlayer.h"
#include "battle/attack/AttackServer.h"
#include "battle/attack/ShotRay.h"
#include "battle/client/BattleClient.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/session/StateBattle.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"
#include "render/effects/InOutEffect.h"

namespace Qel {

namespace {

enum class BlackholeState { Draw, Exit = -1 };

// The owner of a black hole has this skill.
const BlackholeBulletData& BlackholeOf(const PlayerShared& owner) {
  return RecordOf<BlackholeBulletData>(*owner.status.gangSkill);
}

// Does nothing to the hole's owner, nor to a player out of reach or behind a wall.
void PullTarget(const Bullet& hole, PlayerShared& player) {
  if (player.GetObjectId() == hole.ownerId || !player.IsValidAimTarget()) return;
  const BlackholeBulletData& data = BlackholeOf(*hole.Owner());
  const Vec3 center = hole.object->Position();
  const Vec3 way = center - player.GetAimTargetPosition();
  if (glm::length(way) > data.radius) return;
  if (Physics::Linecast(center, player.GetAimTargetPosition(), {ObstacleLayers, *hole.object})) return;
  // Reach is measured in space, but the pull is level and equally strong at any distance. With the
  // centre 3 m to the side and 4 m up, the 5 m between them are checked against the radius, and
  // the player is drawn sideways at the full pullForce. The velocity is assigned, not added, so
  // repeated updates do not build up speed.
  player.motion.forceVelocity = Normalized(ProjectOnPlane(way, Axis::Up)) * data.pullForce;
}

class BulletBlackholeServer final : public ServerBullet<BlackholeState> {
  void Update(float) override {
    // The step that finds the time over ends the hole and pulls nobody.
    if (time > BlackholeOf(*Owner()).duration) return End();
    for (const Ref<PlayerServer>& player : battleServer->players) PullTarget(*this, *player);
  }
};

class BulletBlackholeClient final : public ReplicaBullet<BlackholeState> {
 public:
  void Fields(FieldVisitor& f) override { f("effectTransform", effectTransform); }

  void Setup() override {
    // The look has a radius of 1 m, so the scale is the radius itself and the drawn edge matches
    // the reach that PullTarget checks.
    effectTransform->SetLocalScale(Vec3(BlackholeOf(*Owner()).radius));
    PlaySeAt("Sound/SE/Actors/ch_003_an/se_ch003an_skill_fire00_exploded", object->Position());
    PlayLoop("Sound/SE/Actors/ch_003_an/se_ch003an_skill_loop00");
  }

 private:
  // The local player moves by itself, so it is pulled here.
  void Update(float) override {
    if (battleClient->localPlayer) PullTarget(*this, *battleClient->localPlayer);
  }

  // Draw has no other state to go to than Exit, so a change means that the hole is closing.
  void OnStateChanged(State, State) override {
    PlaySeAt("Sound/SE/Actors/ch_003_an/se_ch003an_skill_end00", object->Position());
  }

  Ref<SceneObject> effectTransform;  // holds a look that is 1 m in radius
};

class SpecialSkillBlackholeBulletClient final : public GangSkill {
 public:
  void Update(float) override {
    // Comes first, since it may replace the effects that the loop below shows or hides.
    UpdateLoaded();
    // At the muzzle, it would cover what the owner sees through the scope.
    const bool isInScope = owner->IsCockpitTargetPlayerLocal() && owner->GetState() == PlayerStateId::Aim;
    for (const Ref<SceneObject>& effect : reloadEffects) {
      if (effect) effect->SetActive(!isInScope);
    }
  }

 private:
  void UpdateLoaded() {
    // A knock-out or the start of the result hides the loaded look even while the status effect
    // lasts. If the player gets up with the shot still loaded, the look returns.
    const bool isShown = IsVisualClient() && !owner->IsKnockOut() && !owner->battle->IsResultStarted();
    const BlackholeBulletData* loaded = isShown ? LoadedBlackhole(*owner) : nullptr;
    // Goes on only when the answer differs from the last one. The first loaded frame swaps false
    // for true and starts the effects; the next one finds true on both sides and returns, so they
    // are not started anew each frame.
    if (std::exchange(isShownLoaded, loaded != nullptr) == (loaded != nullptr)) return;
    Game::Fx::Stop(reloadEffects, /*moveSceneRoot=*/true);
    if (loaded) reloadEffects = loaded->fxReload.Play(owner->actor.Get(), /*selfManageFx=*/false);

    const Ref<CharacterVoicePlayer> voice = owner->timelineEventHandler->voicePlayer;
    if (!voice || owner->ActorRole() != ActorType::Local) return;
    using enum SoundDefine::VoiceGroupId;
    // Cleared in either case, so that the override lasts only while the shot is loaded. Until then
    // Skill_Fire stands in for the Aim_Start voice.
    voice->overrideVoiceGroupId.reset();
    if (loaded) voice->overrideVoiceGroupId = {.overrideId = Skill_Fire, .targetId = Aim_Start};
  }

  bool isShownLoaded = false;
  Game::Effects reloadEffects;
};

const RegisteredSettings<BlackholeBulletData> blackholeDataClass;
const GangSkillKind<SpecialSkillBlackholeBulletServer, SpecialSkillBlackholeBulletClient> blackholeSkillKind(
    GangSkillType::BlackholeBullet, "blackholeBullet");
const BulletKind<BulletBlackholeClient> blackholeKind(BulletType::Blackhole, "Bullet/BlackholeObjectClient");

}  // namespace

void BlackholeBulletData::Fields(FieldVisitor& f) {
  SpecialSkillBase::Fields(f);
  f("range", range);
  f("radius", radius);
  f("pullForce", pullForce);
  f("duration", duration);
  hit.BasicAttackFields(f);
  f("hitInterval", hitInterval);
  f("fxReload", fxReload);
  f("fxBullet", fxBullet);
  f("fxMuzzle", fxMuzzle);
}

const BlackholeBulletData* LoadedBlackhole(const PlayerShared& player) {
  if (!player.status.gangSkill || !player.statusEffects.Has(Game::Skill::Id::BlackholeBullet)) return nullptr;
  // The cast gives null if the player's skill is of another kind, so callers need only one check.
  return dynamic_cast<const BlackholeBulletData*>(&player.status.gangSkill->Data());
}

void SpecialSkillBlackholeBulletServer::OnTimelineEventSpecialSkill(int32_t, float, int32_t) {
  // A second event while loaded changes nothing. Otherwise loadedEffectId would name only the
  // newer effect, and Fire would leave the older one behind.
  if (LoadedBlackhole(*owner)) return;
  const auto loaded = MakeStatusEffect(*owner, Game::Skill::Id::BlackholeBullet, Battle::StatusEffect::Infinite);
  loadedEffectId = loaded.createId;
  owner->statusEffects.Add(loaded);
}

void SpecialSkillBlackholeBulletServer::Fire(const Vec3& position) {
  // The shot is used up from here on, and LoadedBlackhole no longer finds it. The data below is
  // therefore read from the skill's own record.
  owner->statusEffects.Remove(loadedEffectId);
  SpawnBullet<BulletBlackholeServer>(*owner, "Bullet/BlackholeObjectServer", BulletType::Blackhole,
                                     {position, owner->GetOwnerRotation()});

  const BlackholeBulletData& data = RecordOf<BlackholeBulletData>(*this);
  AttackParam attack = MakeAttack(data.hit);
  attack.range = data.radius;
  attack.damageReaction = AttackReaction::NoReaction;
  attack.hitSpot = HitSpot::DoNotCheck;
  const Ref<AttackServer> volume = TakeVolume(position, owner->GetOwnerRotation(), std::move(attack));
  volume->SetShapeSphere(position, data.radius);
  // Walls shield from the damage as they do from the pull.
  volume->isHitOnlyVisibleOne = true;
  volume->hitInterval = data.hitInterval;
  volume->SetDuration(data.duration);
}

}  // namespace Qel
