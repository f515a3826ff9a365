// Arisa's special skill stops time in a sphere around her, also for team mates. She passes through the nearest player
// that it has frozen, who falls when she sheathes her sword. If it freezes nobody, the skill fails.

#include "actor/Actor.h"
#include "audio/SoundManager.h"
#include "battle/attack/AttackServer.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/kits/arisa/Warp.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/weapons/GangSkill.h"
#include "core/helpers/Vectors.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Rigidbody.h"
#include "render/effects/EffectManager.h"

namespace Qel {

namespace {

struct WarpKillData : SpecialSkillBase {
  void Fields(FieldVisitor& f) {
    SpecialSkillBase::Fields(f);
    f("startRadius", startRadius);
    f("lastRadius", lastRadius);
    f("transitionTime", transitionTime);
    f("stopTime", stopTime);
    f("warpTime", warpTime);
    f("succeedTime", succeedTime);
    f("damageTime", damageTime);
    f("warpOffsetDistance", warpOffsetDistance);
    f("hitInterval", hitInterval);
    hit.BasicAttackFields(f);
  }

  float startRadius = 0;
  float lastRadius = 0;
  float transitionTime = 0;  // the sphere grows for this long, and then freezes until `warpTime`
  float stopTime = 0;        // how long a player stays frozen
  float warpTime = 0;
  float succeedTime = 0;  // at the warp, the clip and the camera event jump here
  float damageTime = 0;
  float warpOffsetDistance = 0;
  float hitInterval = 0;
  HitData hit;
};

// The sphere leads on the server: Transition, Activate, then Warp or Fail; Warp goes on to Attack
// and Exit. Its replicas receive the state and call the same skill methods on the clients.
enum class WarpKillState { Transition, Activate, Warp, Attack, Fail = -1, Exit = -2 };

class SpecialSkillWarpKillShared : public GangSkill {
 public:
  // Throws std::bad_cast if the owner's gang skill is of another kind, so call it only for a
  // sphere whose owner carries this skill.
  static SpecialSkillWarpKillShared& Of(const Bullet& sphere) {
    return dynamic_cast<SpecialSkillWarpKillShared&>(*sphere.Owner()->status.gangSkill);
  }

  const WarpKillData& Tuning() const { return RecordOf<WarpKillData>(*this); }
  bool IsRunning() const { return owner->GetState() == PlayerStateId::GangSkill; }
  // Each way out before the warp then counts as a failure in OnEnd.
  void OnStart() override { isFailed = true; }
  // She keeps the direction of her warp.
  bool IsOverrideRotate() const override { return !isFailed; }

  void SetFail() const {
    // Does nothing once she has warped or has left the skill, so a late Fail can't push her out of
    // another state.
    if (IsRunning() && isFailed) owner->SetState(PlayerStateId::Idle);
  }

  void WarpToTarget(const PlayerShared& target) {
    SetSucceed();
    const Vec3 direction = WarpBehind(*owner, target.GetOwnerPosition(), Tuning().warpOffsetDistance);
    owner->rigidbody->SetRotation(LookRotation(direction));
  }

  virtual void AttackTarget(const PlayerShared& target) = 0;

 protected:
  virtual void SetSucceed() {
    isFailed = false;
    // Jumps forward only: a clip that is already past the mark is not played again.
    if (owner->actor->GetAnimationTime() < Tuning().succeedTime) owner->actor->SetAnimationTime(Tuning().succeedTime);
  }

  bool isFailed = true;  // until she has warped
};

// Tests against the full radius, since players are frozen from Activate on, when the sphere has
// finished growing. The centre is where the object stands, not where she does.
bool IsInside(const Bullet& sphere, const PlayerShared& player) {
  const float radius = SpecialSkillWarpKillShared::Of(sphere).Tuning().lastRadius;
  return IsDistanceLess(player.GetOwnerPosition(), sphere.object->Position(), radius);
}

// Returns whether the sphere has frozen the player now. It doesn't spare team mates.
bool Freeze(const Bullet& sphere, PlayerShared& player) {
  if (player.GetObjectId() == sphere.ownerId || !player.IsValidAimTarget() || player.IsInvincible()) return false;
  // Freeze is called in each update of Activate, and this keeps a stop that is still running from
  // being renewed. A player whose stop has run out inside the sphere can be frozen again.
  if (player.GetState() == PlayerStateId::Freezing && player.actor->hitstopTimeLeft > 0) return false;
  player.SetState(PlayerStateId::Freezing);
  player.actor->SetHitStop(SpecialSkillWarpKillShared::Of(sphere).Tuning().stopTime, 0);
  return true;
}

// --- The server ---

class BulletWarpKillServer final : public ServerBullet<WarpKillState> {
  // The steps up to the blow count their time from the spawn, not from the last change of state.
  // With a transitionTime of 0.3, a warpTime of 1 and a damageTime of 2, the sphere grows until
  // 0.3 s, freezes until 1 s, and strikes after 2 s.
  void Update(float) override {
    SpecialSkillWarpKillShared& skill = SpecialSkillWarpKillShared::Of(*this);
    const WarpKillData& data = skill.Tuning();
    // Checked before IsRunning, so that the object outlives a skill that ends right after the
    // blow, and the clients can still learn of the Attack state.
    if (GetState() == State::Attack) {
      if (stateTime >= EndingTime()) SetState(State::Exit);
    } else if (!skill.IsRunning()) {
      // Also ends the sphere after a failure, since SetFail has sent her back to Idle.
      End();
    } else if (GetState() == State::Transition) {
      if (time >= data.transitionTime) SetState(State::Activate);
    } else if (GetState() == State::Activate) {
      FreezePlayers();
      if (time < data.warpTime) return;
      // A target that has become invincible since it was frozen counts as none, so the skill can
      // fail here although it stopped somebody.
      SetState(HasTarget() ? State::Warp : State::Fail);
      HasTarget() ? skill.WarpToTarget(*attackTarget) : skill.SetFail();
    } else if (time > data.damageTime) {
      // The state changes even if the target is lost, as Attack is the way to the object's end.
      SetState(State::Attack);
      if (HasTarget()) skill.AttackTarget(*attackTarget);
    }
  }

  void FreezePlayers() {
    const auto distanceTo = [this](const PlayerShared& player) {
      return SqrDistance(player.GetOwnerPosition(), Owner()->GetOwnerPosition());
    };
    for (const Ref<PlayerServer>& player : battleServer->players) {
      if (!IsInside(*this, *player) || !Freeze(*this, *player)) continue;
      // Freeze returns true for a newly frozen player, so each is weighed once per stop. A nearer
      // one who is frozen later replaces the target. The distance is taken from her, not from the
      // sphere.
      if (!attackTarget || distanceTo(*player) < distanceTo(*attackTarget)) attackTarget = player;
    }
  }

  bool HasTarget() const { return attackTarget && !attackTarget->IsInvincible(); }

  void WriteRecord(Packet::BulletSync& record) override {
    // Without a target the id keeps its default, and the client's ReadRecord takes only ids above
    // 0.
    if (attackTarget) record.targetId = attackTarget->GetObjectId();
  }

  Ref<PlayerServer> attackTarget;
};

class SpecialSkillWarpKillServer final : public SpecialSkillWarpKillShared {
 public:
  void OnStart() override {
    SpecialSkillWarpKillShared::OnStart();
    // From here on the sphere's Update decides when she warps, strikes or fails.
    SpawnBullet<BulletWarpKillServer>(*owner, PlainBulletServer, BulletType::WarpKill,
                                      {owner->GetOwnerPosition(), owner->GetOwnerRotation()});
  }

  void AttackTarget(const PlayerShared& target) override {
    constexpr float BoxSize = 0.5f;
    constexpr float Duration = 0.5f;
    AttackParam attack = MakeAttack(Tuning().hit);
    attack.range = 1;
    attack.hitSpot = HitSpot::DoNotCheck;
    const Vec3 center = target.CenterPosition();
    const Ref<AttackServer> volume = TakeVolume(center, target.GetOwnerRotation(), std::move(attack));
    volume->SetShapeBox(center, target.GetOwnerRotation(), Vec3(BoxSize), AttackServer::BoxCenter::Ahead);
    volume->hitInterval = Tuning().hitInterval;
    volume->SetDuration(Duration);
  }
};

// --- The clients ---

class SpecialSkillWarpKillClient final : public SpecialSkillWarpKillShared {
 public:
  void ViewArea(FxFieldArea& area) const override { ShowCircleAround(area, Tuning().lastRadius); }

  void OnEnd() override {
    // The flag is still set when she was stopped early or froze nobody. After a warp, the camera
    // event plays on.
    if (!isFailed) return;
    if (owner->cockpit) owner->cockpit->StopGangSkillEvent();
    if (owner->ActorRole() == ActorType::Client && IsVisualClient() && !owner->IsKnockOut()) {
      owner.As<PlayerClient>()->Say(SoundDefine::VoiceGroupId::Skill_Cancel);
    }
  }

  void SetSucceed() override {
    SpecialSkillWarpKillShared::SetSucceed();
    // The camera event has to jump with the clip, or the two would run apart.
    if (owner->cockpit) owner->cockpit->SkipGangSkillEventTo(Tuning().succeedTime);
  }

  void AttackTarget(const PlayerShared& target) override {
    EffectManager::I()->CreateEffect({.path = "Fx/fx_ch_sg_00/fx_sg_gs_hit", .position = target.CenterPosition()});
    PlaySeAt("Sound/SE/Actors/ch_005_sg/se_ch005sg_skill_hit00", target.CenterPosition());
  }
};

class BulletWarpKillClient final : public ReplicaBullet<WarpKillState> {
 public:
  void Fields(FieldVisitor& f) override { f("bgObject", bgObject); }

  void Setup() override {
    bgObject->SetActive(Owner()->ActorRole() == ActorType::Local);
    Update(0);
  }

 private:
  void ReadRecord(const Packet::BulletSync& record) override {
    if (record.targetId > 0) attackTarget = battleClient->GetPlayerOrLocalPlayer(record.targetId);
  }

  void Update(float) override {
    constexpr float DrawnRadius = 5;
    const WarpKillData& data = SpecialSkillWarpKillShared::Of(*this).Tuning();
    const float radius = Lerp(data.startRadius, data.lastRadius, InverseLerp(0, data.transitionTime, time));
    // The model has a radius of 5 at scale 1, so a radius of 10 gives a scale of 2.
    object->SetLocalScale(Vec3(radius / DrawnRadius));
    if (GetState() != State::Activate) return;

    // The local player moves by itself, so it is frozen here too. The server's target is frozen wherever it stands.
    for (const Ref<PlayerClient>& view : battleClient->players) {
      const Ref<PlayerShared> player = battleClient->GetPlayerOrLocalPlayer(view->GetObjectId());
      if (!player || (player != attackTarget && !IsInside(*this, *player))) continue;
      // The tint lasts as long as the stop, and is set once per stop because Freeze reports only
      // new ones.
      if (Freeze(*this, *player)) player->actor->SetColor({0, 0.5f, 1, 1}, data.stopTime);
    }
  }

  void OnStateChanged(State state, State) override {
    if (IsAbandoned()) return;
    if (state == State::Warp) PlayEnding();
    SpecialSkillWarpKillShared& skill = SpecialSkillWarpKillShared::Of(*this);
    if (state == State::Fail) skill.SetFail();
    if (!attackTarget) return;
    // She may already have left the skill here, and must not be moved then.
    if (state == State::Warp && skill.IsRunning()) skill.WarpToTarget(*attackTarget);
    if (state != State::Attack) return;
    skill.AttackTarget(*attackTarget);
    // The client closes the object itself after the blow, without waiting for the server's Exit.
    SetState(State::Exit);
  }

  // The sphere vanishes with the warp, and this object after the blow.
  void PlayEnding() override {
    // The warp makes the first call, and the flag turns a later one into nothing.
    if (!std::exchange(isSphereVanishing, true)) ReplicaBullet::PlayEnding();
  }

  bool isSphereVanishing = false;
  Ref<SceneObject> bgObject;  // darkens the world for the player who uses the skill
  Ref<PlayerShared> attackTarget;
};

const RegisteredSettings<WarpKillData> warpKillDataClass;
const GangSkillKind<SpecialSkillWarpKillServer, SpecialSkillWarpKillClient> warpKillKind(GangSkillType::WarpKill,
                                                                                         "warpKill");
const BulletKind<BulletWarpKillClient> frozenSphereKind(BulletType::WarpKill, "Bullet/BulletWarpKillClient");

}  // namespace

}  // namespace Qel
