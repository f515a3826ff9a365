// Nemo's main weapon: a great sword appears at his target, and slashes there for as long as he attacks. The sword is
// one spawned object for the whole battle, which is hidden and shown.

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/kits/common/Enchantments.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/LastingEffect.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/kits/nemo/FxFloatingSwordHolder.h"
#include "battle/kits/nemo/SlashRhythm.h"
#include "core/game/Layers.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"
#include "render/effects/EffectManager.h"
#include "render/effects/InOutEffect.h"
#include "render/movers/MoveToTarget.h"

namespace Qel {

namespace {

// Reload: the magazine is empty, and the last slash is seen to its end.
enum class SwordState { Invisible, Attack, Reload, Exit = -1 };

// Server and client each keep a `rhythm` in their weapon, and the sword object of that side steps
// it. Through the weapon, a hit can slow the sword down, and the sword can see whether the owner
// still attacks.
class WeaponFloatingSwordShared : public WeaponAutomaticFirearmShared {
 public:
  const FloatingSwordData& Sword() const { return RecordOf<FloatingSwordData>(*this); }
  // Overheating stops the slashes even while the attack flag stays set. Both the owner's clip and
  // the sword's state hang on this test.
  bool IsSlashing() const {
    return owner->GetState() == PlayerStateId::Aim && owner->flag.isAttack.Value() && !isOverheat;
  }

  // The fire clip only goes with the slashes: it has no event.
  void UpdateAimAction(const KeyInput&, float) override {
    const Actor& actor = *owner->actor;
    // Fires the clip again when it is not running or is more than 95% through, so that it repeats
    // without a gap while the slashes go on.
    trgFire = IsSlashing() && (!actor.IsTagFire() || actor.GetAnimationNormalizedTime() > 0.95f);
  }

  // The sword slows down, not its owner.
  void OnAttackHit(const AttackParam&, AimTarget&) override {
    // Because the slowdown goes into the rhythm, the path of the blade and the timing of the next
    // beats slow down together.
    if (Data().useHitStop) rhythm.SetHitstop(Data().selfHitStopTime, Data().selfHitStopSpeed);
  }

  SlashRhythm rhythm;

 private:
  float AutoAttackReach() const override { return Range(); }
};

class WeaponFloatingSwordServer final : public WeaponFloatingSwordShared {
 public:
  void Setup() override;

  // At the target, within the weapon's limits; without a target in sight, in front of the owner.
  Vec3 SwordPosition() const {
    const Vec3 origin = owner->CenterPosition();
    const Ref<AimTarget> target = owner->attackTarget;
    // `target` is used below without a null test, so this check has to fail when there is no
    // target.
    if (!IsTargetWithinLimits()) return origin + owner->object->Forward() * Sword().minDistance;

    Vec3 point = target->GetAimTargetPosition();
    if (!target.As<PlayerShared>()) {
      // A large thing is struck at its surface.
      const LayerMask things = LayerMask::Of(Game::LayerObjectServer);
      // If the line meets nothing on that layer, the target's aim point is kept.
      if (const RaycastHit surface = Physics::Linecast(origin, point, {things, *owner->object})) point = surface.point;
    }
    // Keeps the direction and limits the distance. With a minimum of 2 and a range of 10, targets
    // at 1, 7 and 14 put the sword at 2, 7 and 10. The minimum wins should it exceed the range.
    return origin +
           Normalized(point - origin) * std::max(Sword().minDistance, std::min(glm::distance(origin, point), Range()));
  }

  HeldVolume CreateAttack(const FloatingSwordData::AttackInfo& slash, const SceneObject& sword) {
    // Without a shot to spend there is no volume and no attack callback. The caller gets an empty
    // handle, which it must test.
    if (!SpendShot()) return {};
    const Ref<AttackServer> volume = TakeCut(slash, sword.Position(), sword.Rotation());
    // The rate from the record is scaled by the owner's robbery power, so a power of 0 drops no
    // gold.
    volume->attackParam.goldDropRate = RobberyPower() * Sword().hit.goldDropRate;
    volume->attackParam.range = Sword().radius;
    volume->attackParam.hitSpot = HitSpot::DoNotCheck;
    volume->SetShapeBox(sword.Position(), sword.Rotation(), slash.colSize, AttackServer::BoxCenter::Ahead);
    volume->isHitOnlyNearestOne = true;
    owner->onAttack();
    return volume;
  }
};

// Works out its state anew in each update from the weapon, then lets the rhythm decide when to
// place the sword and when to cut. While a volume is held, it is carried along the slash's path.
class BulletFloatingSwordServer final : public ServerBullet<SwordState> {
 public:
  Ref<WeaponFloatingSwordServer> weapon;

 private:
  void Update(float deltaTime) override {
    // The sword cannot outlive its weapon, since its data, rhythm and ammunition all come from
    // there.
    if (!weapon) return End();
    const FloatingSwordData& data = weapon->Sword();
    SlashRhythm& rhythm = weapon->rhythm;
    // Only an overheated weapon whose sword is already out may finish its slash. Letting go of the
    // attack with shots left hides the sword at once.
    const bool isFinishing = GetState() != State::Invisible && weapon->isOverheat && rhythm.Elapsed(data) < 2;
    SetState(weapon->IsSlashing() ? State::Attack : isFinishing ? State::Reload : State::Invisible);
    if (GetState() == State::Invisible) return;

    // The sword turns with its owner in each update, but its position changes only at the start of
    // a slash. A target that moves away in mid-slash is not followed.
    object->SetRotation(Owner()->GetOwnerRotation());
    // The last argument is false in `Reload`, when the current slash is to be finished. The slash
    // is looked up after this step, so that it fits the advanced rhythm.
    const SlashRhythm::Beat beat = rhythm.Step(data, deltaTime, GetState() == State::Attack);
    const FloatingSwordData::AttackInfo& slash = data.attacks[rhythm.AttackCount()];
    if (beat == SlashRhythm::Beat::Start) object->SetPosition(weapon->SwordPosition());
    // If no shot could be spent, this leaves the handle empty, and the test below ends the update.
    if (beat == SlashRhythm::Beat::Hit) attackServer = weapon->CreateAttack(slash, *object);
    if (!attackServer) return;
    const RigidPose pose = slash.PoseAt(rhythm.Elapsed(data));
    // The slash's pose is relative to the sword, so it is turned and moved by the sword's own
    // pose. Turning the owner therefore swings a running cut along.
    attackServer->object->SetPose(object->Position() + object->Rotation() * pose.position,
                                  object->Rotation() * pose.rotation);
  }

  void OnStateChanged(State state, State) override {
    // Returning early keeps the volume, so the last slash can still hit while the weapon is
    // overheated.
    if (state == State::Reload) return;
    // On entering `Attack` or `Invisible`, a volume left from an earlier slash must not go on
    // hitting.
    attackServer.End();
    if (state != State::Attack) return;
    // A new attack begins its rhythm afresh. The sword is moved at once, as it may still stand
    // where it was last hidden.
    weapon->rhythm.Restart(weapon->Sword());
    object->SetPosition(weapon->SwordPosition());
  }

  // `targetId` carries the weapon's ammunition.
  void WriteRecord(Packet::BulletSync& record) override { record.targetId = weapon ? weapon->ammo : 0; }

  HeldVolume attackServer;
};

void WeaponFloatingSwordServer::Setup() {
  WeaponFloatingSwordShared::Setup();
  // Spawned once at setup. The callback gives the sword its weapon, without which its first update
  // would end it.
  SpawnBullet<BulletFloatingSwordServer>(*owner, "Bullet/BulletFloatingSwordServer", BulletType::FloatingSword,
                                         {owner->CenterPosition(), {}},
                                         [this](BulletFloatingSwordServer& sword) { sword.weapon = this; });
}

class WeaponFloatingSwordClient final : public WeaponFloatingSwordShared {
 public:
  // The ammunition count comes from the server, by way of the sword's records.
  void Update(float deltaTime) override { AwaitServerAmmo(deltaTime); }

  void UpdateAimAction(const KeyInput& key, float deltaTime) override {
    WeaponFloatingSwordShared::UpdateAimAction(key, deltaTime);
    const Ref<SceneObject> staff = owner->actor->GetBoneByName("Character1_weaponL");
    // `EndAimState` doubles as the cleanup here, so the light, beam and ring vanish as soon as one
    // condition fails, even though the owner may still be aiming.
    if (!IsVisualClient() || !IsSlashing() || !staff) return EndAimState();
    // An effect that already runs is left alone. Playing it in each update would keep restarting
    // it.
    if (!staffLight) staffLight.Play("Fx/fx_ch_nm_00/fx_nm_staff_light", *staff);
    // Without a target the staff still glows, but the beam and the ring have nothing to bind.
    if (!owner->attackTarget) return Unbind();

    if (!bindBeam) bindBeam.Play("Fx/fx_ch_nm_00/fx_nm_bind_target", *owner->object);
    if (!bindRing) bindRing.Play("Fx/fx_ch_nm_00/fx_nm_bind_target_ring", *owner->object);
    const Vec3 target = owner->attackTarget->GetAimTargetPosition();
    // Both ends move, so the beam is stretched anew in each update.
    bindBeam.Stretch(staff->Position(), target);
    if (bindRing) bindRing->SetPosition(target);
  }

  void EndAimState() override {
    staffLight.Stop();
    Unbind();
  }

  // A soul flies from a wounded player to the owner.
  void OnAttackHit(const AttackParam& attack, AimTarget& target) override {
    WeaponFloatingSwordShared::OnAttackHit(attack, target);
    // Things that are not players can be hit too, but they give no soul.
    if (!IsVisualClient() || !dynamic_cast<PlayerShared*>(&target)) return;
    EffectManager& effects = *EffectManager::I();
    const Vec3 chest = target.GetAimTargetPosition();
    effects.CreateEffect({.path = "Fx/fx_ch_nm_00/fx_nm_physical_absorption", .position = chest});
    const auto soul =
        effects.CreateEffect({.path = "Fx/fx_ch_nm_00/fx_nm_physical_absorption_soul", .position = chest});
    MoveToTarget::Launch(soul, owner->CenterPosition());
  }

 private:
  void Unbind() {
    bindBeam.Stop();
    bindRing.Stop();
  }

  LastingEffect staffLight;
  LastingEffect bindBeam;
  LastingEffect bindRing;
};

// Its blade follows the same path as the server's volume.
class BulletFloatingSwordClient final : public ReplicaBullet<SwordState> {
 public:
  void Fields(FieldVisitor& f) override {
    f("blade", blade);
    f("inoutEffect", inoutEffect);
    f("angleOffset", angleOffset);
    f("trailDefault", trails.plain);
    f("trailPoison", trails.poison);
    f("trailSlow", trails.slow);
    f("trailPenetrate", trails.penetrate);
    f("trailPaint", trails.paint);
    f("trailDiarrhea", trails.diarrhea);
    f("trailStun", trails.stun);
  }

  void Setup() override {
    // The sword needs its weapon for the data and the rhythm. If the current weapon is of another
    // kind, the sword ends itself, and the null `weapon` makes the callbacks below do nothing with
    // it.
    weapon = Owner()->status.CurrentWeapon().As<WeaponFloatingSwordClient>();
    if (!weapon) return End();
    const std::string path = WeaponPartEffectPath("Fx/fx_ch_nm_00/fx_nm_sword_ef", *Owner());
    const Ref<SceneObject> effect = EffectManager::I()->CreateEffect(path, object, /*selfManage=*/true);
    if (effect) fxSword = effect->Get<FxFloatingSwordHolder>();
    // Comes after `fxSword` is set, or the sword's own effect would miss the offset.
    ForEachHolder([this](FxFloatingSwordHolder& holder, bool) { holder.SetAngleOffset(angleOffset); });
  }

 private:
  void ReadRecord(const Packet::BulletSync& record) override {
    // The pose is only stored. `Update` glides towards it, which hides the steps between records.
    syncPose = {Unpack(record.position), FromEuler(Unpack(record.rotation))};
    if (weapon) weapon->TakeServerAmmo(record.targetId);
  }

  void OnStateChanged(State state, State) override {
    if (state == State::Invisible) inoutEffect->PlayOut(/*reset=*/true, 0);
    // `Reload` is left out so that the effect of the last slash can play to its end.
    if (state != State::Reload) OnAttackEffect(FxFloatingSwordHolder::NoSlash);
    if (state != State::Attack || !weapon) return;
    weapon->rhythm.Restart(weapon->Sword());
    // Jumps to the synced pose, so the sword appears at the new target and does not glide there
    // from its old place.
    object->SetPose(syncPose.position, syncPose.rotation);
    inoutEffect->PlayIn(/*reset=*/true);
  }

  void Update(float deltaTime) override {
    constexpr float FollowSpeed = 14, WindUpSpeed = 25;
    if (GetState() == State::Invisible || !weapon) return;
    // Covers a share of the remaining way: about 0.23 at 60 updates a second. The clamp prevents
    // overshooting when an update takes longer than 1/14 s.
    const float follow = Clamp01(FollowSpeed * deltaTime);
    object->SetPose(Lerp(object->Position(), syncPose.position, follow),
                    Lerp(object->Rotation(), syncPose.rotation, follow));

    const FloatingSwordData& data = weapon->Sword();
    SlashRhythm& rhythm = weapon->rhythm;
    // The client steps its own rhythm with the same data, and takes the moments for effects and
    // sounds from it.
    const SlashRhythm::Beat beat = rhythm.Step(data, deltaTime, GetState() == State::Attack);
    if (beat == SlashRhythm::Beat::Start) OnAttackEffect(int(rhythm.AttackCount()));
    if (beat == SlashRhythm::Beat::Hit) OnAttack(rhythm.AttackCount());
    // The effects are made for a slash of one second.
    const float effectSpeed = rhythm.MotionSpeed() / data.attackInterval;
    // Set in each update because a hit stop can change the motion speed in mid-slash. At a motion
    // speed of 1, an interval of 0.5 s plays the effects twice as fast.
    ForEachHolder([effectSpeed](FxFloatingSwordHolder& holder, bool) { holder.SetEffectSpeed(effectSpeed); });

    const float elapsed = rhythm.Elapsed(data);
    const RigidPose pose = data.attacks[rhythm.AttackCount()].PoseAt(elapsed);
    // Before time 0 the blade eases from wherever the last slash left it towards the new start, by
    // half the way for an update of 0.02 s. From 0 on it follows the path exactly.
    const float share = elapsed < 0 ? Clamp01(WindUpSpeed * deltaTime) : 1;
    blade->SetLocalPose(Lerp(blade->LocalPosition(), pose.position, share),
                        Lerp(blade->LocalRotation(), pose.rotation, share));
  }

  // Calls `visit(holder, isShown)` for the sword's own effect and for each trail.
  void ForEachHolder(auto visit) const {
    if (fxSword) visit(*fxSword, true);
    // The owner can be gone before the sword is, and the trails depend on his status effects.
    if (const Ref<PlayerShared> owner = Owner()) trails.ForEach(owner->statusEffects, visit);
  }

  void OnAttackEffect(int index) const {
    ForEachHolder([index](FxFloatingSwordHolder& holder, bool isShown) {
      // Trails that are not shown are switched off explicitly. This is done at the start of each
      // slash, so a trail whose status effect has ended disappears with the next one.
      holder.SetActive(isShown ? index : FxFloatingSwordHolder::NoSlash);
    });
  }

  void OnAttack(size_t index) const {
    constexpr std::array Sounds{"Sound/SE/Actors/ch_010_nm/se_ch010mn_aim_fire00_a",
                                "Sound/SE/Actors/ch_010_nm/se_ch010mn_aim_fire00_b",
                                "Sound/SE/Actors/ch_010_nm/se_ch010mn_aim_fire00_c"};
    PlayerShared& owner = *Owner();
    owner.status.ResetAllAutoStartTimeRate();
    owner.onAttack();
    // The sounds repeat if there are more slashes than sounds: index 3 plays the first again.
    PlaySeAt(Sounds[index % Sounds.size()], object->Position());
    // The ground impact belongs to the last slash of the series alone. With three slashes, indices
    // 0 and 1 return here.
    if (index + 1 < weapon->Sword().attacks.size()) return;

    Vec3 ground = object->Position() - Axis::Up;
    // Without a target, the ground is taken to be 1 below the sword. A target gives the height of
    // its own position.
    if (owner.attackTarget) ground.y = owner.attackTarget->GetOwnerPosition().y;
    EffectManager::I()->CreateEffect(
        {.path = "Fx/fx_ch_nm_00/fx_nm_sword_ef_ground_impact", .position = ground, .rotation = object->Rotation()});
  }

  Ref<SceneObject> blade;  // it points along z
  Ref<InOutEffect> inoutEffect;
  float angleOffset = 0;
  Enchantments<FxFloatingSwordHolder> trails;

  Ref<FxFloatingSwordHolder> fxSword;
  Ref<WeaponFloatingSwordClient> weapon;
  // The latest pose from the server, which `Update` approaches.
  RigidPose syncPose;
};

const RegisteredSettings<FloatingSwordData> floatingSwordDataClass;
const WeaponKind<WeaponFloatingSwordServer, WeaponFloatingSwordClient> floatingSwordKind(WeaponType::FloatingSword,
                                                                                         "floatingSword");
const BulletKind<BulletFloatingSwordClient> swordObjectKind(BulletType::FloatingSword,
                                                            "Bullet/BulletFloatingSwordClient");

}  // namespace

}  // namespace Qel
