/*
 * Turns a held aim into shots, on the server and on the clients. UpdateAimIntel decides whether
 * the attack flag is up, UpdateAimAction counts the interval down and raises trgFire, and later
 * the clip's event reaches OnTimelineEventSkill, where SpendShot settles the round. From there the
 * server makes an attack volume, while a client shows tracers and impacts. Between shots, Update
 * cools an overheated weapon or refills its magazine, so the flag, the ammunition and the heat tie
 * all these steps together.
 */
#include "battle/weapons/AutomaticFirearm.h"

#include "actor/Actor.h"
#include "actor/events/TimelineEventHandler.h"
#include "audio/SeEmitter.h"
#include "audio/SoundManager.h"
#include "battle/attack/AttackServer.h"
#include "battle/attack/ShotRay.h"
#include "battle/player/PlayerShared.h"
#include "core/helpers/Numbers.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "render/effects/EffectManager.h"
#include "render/movers/MoveToTarget.h"
#include "render/movers/Movers.h"

namespace Qel {

namespace {

// Its barrels spin while it fires.
class WeaponMinigunClient final : public WeaponAutomaticFirearmClient {
 public:
  void UpdateAimAction(const KeyInput& key, float deltaTime) override {
    constexpr float DegreesPerSecond = 360;
    // The trigger must run on every device that has this weapon, so it comes before the checks
    // that concern only the show.
    WeaponAutomaticFirearmClient::UpdateAimAction(key, deltaTime);
    if (!IsVisualClient()) return;
    const Ref<SceneObject> bone = owner->actor->GetBoneByName("Character1_shoot_muzzle_rotation");
    if (!bone) return;
    const bool spins = owner->flag.isAttack.Value() && !isOverheat;
    // The motor also records whether the barrels spun in the last step, so the start and end
    // sounds play once for each change and not in every step.
    if (spins != bool(motor)) spins ? StartMotor(*bone) : StopMotor();
    if (!spins) return;
    // The angle stays below a full turn: 357 degrees and a step of 1/60 s make 363, which wraps to
    // 3. It is kept while the barrels rest, so the next burst goes on from there.
    barrelAngle = Repeat(barrelAngle + DegreesPerSecond * deltaTime, 360);
    TransformOverrider& barrel = *bone->GetOrAdd<TransformOverrider>();
    barrel.active = true;
    barrel.applyRotation = TransformOverrider::ApplyType::Local;
    barrel.targetRotation = FromEuler({0, 0, barrelAngle});
  }

  // Aiming can end in the middle of a burst, and the loop sound would then play on.
  void EndAimState() override { StopMotor(); }

 private:
  static constexpr float MotorReach = 25;

  void StartMotor(SceneObject& bone) {
    SoundManager::I()->PlaySe("Sound/SE/Actors/ch_002_ds/se_ch002ds_aim_start00", bone.Position());
    motor = bone.GetOrAdd<SeEmitter>();
    motor->option = {.distance = MotorReach, .enableWorldPosition = true};
    motor->Reserve("Sound/SE/Actors/ch_002_ds/se_ch002ds_aim_loop00", /*isLoop=*/true);
  }

  // Does nothing when the barrels already rest, so an aim that ends without fire makes no end
  // sound.
  void StopMotor() {
    if (!motor) return;
    motor->Cancel();
    SoundManager::I()->PlaySe("Sound/SE/Actors/ch_002_ds/se_ch002ds_aim_end00", motor->object->Position());
    motor = nullptr;
  }

  Ref<SeEmitter> motor;  // while the barrels spin
  float barrelAngle = 0;
};

using FirearmKind = WeaponKind<WeaponAutomaticFirearmServer, WeaponAutomaticFirearmClient>;
// These types share both classes and differ only in the record that each row names.
const FirearmKind firearmKinds[] = {{WeaponType::Handgun, "handgun"},
                                    {WeaponType::EliteRifle, "eliteRifle"},
                                    {WeaponType::ColtPython, "coltPython"},
                                    {WeaponType::AssaultRifle, "assaultRifle"},
                                    {WeaponType::Shotgun, "shotgun"}};
// Only the client's class is special here; on the server a minigun shoots like the other firearms.
const WeaponKind<WeaponAutomaticFirearmServer, WeaponMinigunClient> minigunKind(WeaponType::Minigun, "minigun");
const RegisteredSettings<AutomaticFirearmData> firearmDataClass;

}  // namespace

void ShotData::Fields(FieldVisitor& f) {
  f("range", range);
  f("autoAimCheckRange", autoAimCheckRange);
  f("radius", radius);
  f("penetratePlayer", penetratePlayer);
  f("penetrateStage", penetrateStage);
  f("hitInterval", hitInterval);
  f("duration", duration);
  f("attackInterval", attackInterval);
  hit.Fields(f);
}

void AutomaticFirearmData::Fields(FieldVisitor& f) {
  WeaponData::Fields(f);
  ShotData::Fields(f);
  f("shape", shape);
  f("firstAttackDelay", firstAttackDelay);
  f("curveDistanceToHitNum", curveDistanceToHitNum);
  f("ammoType", ammoType);
  f("maxAmmo", maxAmmo);
  f("autoSupplyAmmoAmount", autoSupplyAmmoAmount);
  f("overheatCoolingTime", overheatCoolingTime);
  f("fxImpacts", fxImpacts);
}

// --- The trigger and the magazine ---

void WeaponAutomaticFirearmShared::Setup() { ammo = AmmoMax(); }

void WeaponAutomaticFirearmShared::Update(float deltaTime) {
  if (isOverheat) {
    // The aim state ends its own phase.
    if (CoolDown(deltaTime) && owner->GetState() != PlayerStateId::Aim) OnReloadEnd();
  } else if (!owner->flag.isAttack.Value()) {
    autoSupplyAmmo += FirearmData().autoSupplyAmmoAmount * deltaTime;
    // Only whole rounds go into the magazine, and the fraction waits. At 8 rounds a second and
    // steps of 0.05 s, each step adds 0.4; the third reaches 1.2, gives one round and keeps 0.2. A
    // full magazine also uses up the whole rounds, so none pile up for later.
    const int32_t whole = Floor(autoSupplyAmmo);
    autoSupplyAmmo -= float(whole);
    ammo = std::min(ammo + whole, AmmoMax());
  }
}

void WeaponAutomaticFirearmShared::UpdateAimIntel(KeyInput& key, float) {
  trgFire = false;
  // An empty magazine lowers the flag even while the player still wants to attack. That matters to
  // Update, which supplies rounds only while the flag is down.
  key.boolAttack = WantsAttack(key, AutoAttackReach()) && ammo > 0;
  owner->flag.isAttack.SetValue(key.boolAttack);
}

void WeaponAutomaticFirearmShared::UpdateAimAction(const KeyInput&, float deltaTime) {
  trgFire = false;
  if (!owner->flag.isAttack.Value()) return;
  // What a step overshoots counts towards the next shot, so that the rate of fire is the same at every frame rate.
  attackIntervalTime = std::max(attackIntervalTime - deltaTime, -deltaTime);
  // The order counts: the pending mark is dropped only when a shot is due and the weapon is
  // raised. If the last clip's event has still not come by then, this step gives up waiting for it
  // and the next one may fire, so a lost event can't block the weapon for good.
  if (attackIntervalTime > 0 || !IsRaised() || std::exchange(isShotPending, false)) return;
  // Adding, not assigning, keeps the overshoot. With an interval of 0.1 s and steps of 0.03 s, the
  // time falls to 0.07, 0.04, 0.01 and -0.02, and 0.08 is then left until the next shot.
  attackIntervalTime += FirearmData().attackInterval;
  trgFire = isShotPending = ammo > 0;
}

bool WeaponAutomaticFirearmShared::SpendShot() {
  // The event has come, whatever the magazine says. Clearing the mark first keeps a refused shot
  // from delaying the next one.
  isShotPending = false;
  if (owner->ActorRole() != ActorType::Client && !SpendAmmo()) return false;
  owner->status.ResetAllAutoStartTimeRate();
  return true;
}

// --- The server's half of a shot ---

Ref<AttackServer> WeaponAutomaticFirearmShared::FireVolume(const Vec3& muzzle, const Quat& rotation, float setBack) {
  const AutomaticFirearmData& data = FirearmData();
  AttackParam attack = MakeAttack(data.hit);
  // The attack gets a pointer into the weapon's record, not a copy, so the record must outlive it.
  attack.curveDistanceToHitNum = &data.curveDistanceToHitNum;

  const Vec3 direction = rotation * Axis::Forward;
  const Vec3 start = muzzle - direction * setBack;
  // The way back to the start is added, so the shot still ends at its range in front of the
  // muzzle: a range of 10 with a set-back of 0.75 gives a length of 10.75.
  float length = Range() + setBack;
  if (!data.penetrateStage) {
    // A ray doesn't report a wall that it starts in, so it always starts behind the muzzle.
    const Vec3 rayStart = muzzle - direction * std::max(setBack, ShotSetBack);
    // The wall's distance is measured along the aim from the volume's start. A wall 4 in front of
    // the muzzle, with a set-back of 0.75, leaves 4.75. With a set-back of 0, the wall may lie
    // behind the start, and the length is then 0 instead of negative.
    if (const ShotHit wall = CastShot(rayStart, start + direction * length, ShotStopLayers, *owner->object))
      length = std::max(0.0f, glm::dot(wall.point - start, direction));
  }

  const Ref<AttackServer> volume = TakeVolume(start, rotation, std::move(attack));
  volume->SetShape(data.shape, start, rotation, length, data.radius);
  volume->hitInterval = data.hitInterval;
  volume->SetDuration(data.duration);
  volume->isHitOnlyVisibleOne = true;
  volume->isHitOnlyNearestOne = !data.penetratePlayer;
  return volume;
}

void WeaponAutomaticFirearmServer::OnTimelineEventSkill(const HeroAttackEvent& event) {
  if (!SpendShot()) return;
  const Vec3 muzzle = owner->timelineEventHandler->GetEventWorldPosition(event).position;
  FireVolume(muzzle, ServerShotRotation(muzzle));
  owner->onAttack();
}

// --- The clients' half ---

LayerMask WeaponAutomaticFirearmShared::ClientShotStoppers() const {
  const AutomaticFirearmData& data = FirearmData();
  // Each kind of penetration takes its layers out of the mask; with both, the mask is empty.
  return (data.penetrateStage ? LayerMask() : ShotStopLayers) |
         (data.penetratePlayer ? LayerMask() : LayerMask::Of(Game::LayerPlayerHit, Game::LayerObjectClient));
}

Vec3 WeaponAutomaticFirearmShared::ShowShot(const HeroAttackEvent& event, const Vec3& muzzle, const Quat& rotation) {
  const Vec3 direction = rotation * Axis::Forward;
  const Vec3 farthest = muzzle + direction * Range();
  // The ray starts as far back as the server's volume does by default, so a wall that the muzzle
  // sticks in also stops the tracer.
  const ShotHit hit = CastShot(muzzle - direction * ShotSetBack, farthest, ClientShotStoppers(), *owner->object);
  const Vec3 end = hit ? hit.point : farthest;

  TimelineEventHandler& events = *owner->timelineEventHandler;
  for (const std::string& suffix : events.FxSuffixes(event)) {
    // A player who is hit ends the tracer too, but only the stage gets an impact effect here.
    if (hit && hit.IsOnStage()) ShowImpact(hit.point, hit.normal, hit.Material(), suffix);
    const Ref<SceneObject> tracer = events.CreateEffect(event, EffectManager::VariantOf(event.name, suffix));
    if (tracer) OnTracerMade(*tracer);
    MoveToTarget::Launch(tracer, end);
  }
  return end;
}

void WeaponAutomaticFirearmShared::ShowImpact(const Vec3& point, const Vec3& normal, Game::StageMaterial material,
                                              std::string_view suffix) const {
  const std::vector<Game::MaterialFx>& impacts = FirearmData().fxImpacts;
  // A material without a row falls back to Default before the loop. All rows of the chosen
  // material play, and if Default has no row either, nothing does.
  if (std::ranges::count(impacts, material, &Game::MaterialFx::material) == 0) material = Game::StageMaterial::Default;
  for (const Game::MaterialFx& impact : impacts) {
    if (impact.material == material) impact.Play(point, LookRotation(normal), {.player = owner.Get()}, suffix);
  }
}

// A count below 1 overheats the weapon, and a later count of 1 or more ends that. The exchange
// makes sure that OnReloadEnd follows only the record that ends the overheat, not each one after
// it.
void WeaponAutomaticFirearmShared::TakeServerAmmo(int32_t count) {
  ammo = count;
  if (ammo < 1) return Overheat();
  // The aim state ends its own phase.
  if (std::exchange(isOverheat, false) && owner->GetState() != PlayerStateId::Aim) OnReloadEnd();
}

void WeaponAutomaticFirearmShared::AwaitServerAmmo(float deltaTime) {
  // Some time is always left until the server has filled it, or the reticle's heat gauge would jump back to full.
  constexpr float LeastLeft = 0.01f;
  // With 0.02 s left, a step of 0.016 s would leave 0.004, so the time stays at 0.01. This
  // countdown never ends the overheat by itself; TakeServerAmmo does.
  overheatCoolingTime = std::max(LeastLeft, overheatCoolingTime - deltaTime);
}

// Until the first shot no event tells where the muzzle is, so the hand's bone stands in for it, or
// the body's centre if the model has no such bone.
Vec3 WeaponAutomaticFirearmClient::MuzzlePosition() {
  if (lastAttackEvent) return owner->timelineEventHandler->GetEventWorldPosition(*lastAttackEvent).position;
  const Ref<SceneObject> hand = owner->actor->GetBoneByName("weapon_Right");
  return hand ? hand->Position() : owner->CenterPosition();
}

void WeaponAutomaticFirearmClient::UpdateAimIntel(KeyInput& key, float deltaTime) {
  WeaponAutomaticFirearmShared::UpdateAimIntel(key, deltaTime);
  if (IsVisualClient()) AimAtReticle(MuzzlePosition());
}

void WeaponAutomaticFirearmClient::OnTimelineEventSkill(const HeroAttackEvent& event) {
  // Stored before the ammunition check, since MuzzlePosition reads it below and in each later aim
  // step, even after a refused shot.
  lastAttackEvent = &event;
  if (!SpendShot()) return;
  const Vec3 muzzle = MuzzlePosition();
  AimAtReticle(muzzle);
  KickCamera();
  ShowShot(event, muzzle, owner->localCurrentKey.GetAttackRotation());
  owner->onAttack();
}

}  // namespace Qel
