// Marvelous Hot's main weapon: an automatic firearm whose shots are one continuous flame, which sets its targets on
// fire.

#include "actor/Actor.h"
#include "actor/events/TimelineEventHandler.h"
#include "battle/attack/AttackServer.h"
#include "battle/attack/ShotRay.h"
#include "battle/kits/common/Flight.h"
#include "battle/kits/common/LastingEffect.h"
#include "battle/kits/marvelous/BurnData.h"
#include "battle/player/PlayerShared.h"
#include "battle/weapons/AutomaticFirearm.h"
#include "engine/assets/Settings.h"
#include "engine/effects/ParticleSystem.h"
#include "render/effects/EffectManager.h"

namespace Qel {

namespace {

struct FlameThrowerData : AutomaticFirearmData {
  void Fields(FieldVisitor& f) {
    AutomaticFirearmData::Fields(f);
    burn.Fields(f);
  }

  BurnData burn;
};

// A component of a flame's effect. It gives the flame its direction and its length. The flame's particles stay behind
// in the world, so it bends as the aim sweeps.
class FxFlameThrowerHolder final : public Component {
 public:
  void Fields(FieldVisitor& f) override { f("jets", jets); }

  void SetRotation(const Quat& rotation) { object->SetRotation(curRotation = rotation); }
  void LerpRotation(const Quat& rotation, float deltaTime) {
    SetRotation(Lerp(curRotation, rotation, FollowShare(deltaTime)));
  }

  void UpdateEffect(float distance, float deltaTime) {
    curDistance = Lerp(curDistance, distance, FollowShare(deltaTime));
    for (const Ref<ParticleSystem>& jet : jets) jet->lifetime = curDistance / FlameSpeed;
  }

 private:
  static constexpr float FlameSpeed = 22;  // of the jets' particles

  std::vector<Ref<ParticleSystem>> jets;
  Quat curRotation;  // the hand that carries the flame doesn't turn it
  float curDistance = 0;
};

class WeaponFlameThrowerServer final : public WeaponAutomaticFirearmServer {
 public:
  void StartAimState() override {
    WeaponAutomaticFirearmServer::StartAimState();
    const Battle::StatusEffect rider = RecordOf<FlameThrowerData>(*this).burn.MakeRider(*owner);
    burnSkillId = rider.createId;
    owner->statusEffects.Add(rider);
  }

  void EndAimState() override { owner->statusEffects.Remove(burnSkillId); }

  void OnTimelineEventSkill(const HeroAttackEvent& event) override {
    if (!SpendShot()) return;
    const Vec3 muzzle = owner->timelineEventHandler->GetEventWorldPosition(event).position;
    // The stage only shortens a flame: it licks around corners.
    FireVolume(muzzle, ServerShotRotation(muzzle), 0)->isHitOnlyVisibleOne = false;
    owner->onAttack();
  }

 private:
  int32_t burnSkillId = 0;
};

class WeaponFlameThrowerClient final : public WeaponAutomaticFirearmClient {
 public:
  void UpdateAimAction(const KeyInput& key, float deltaTime) override {
    WeaponAutomaticFirearmClient::UpdateAimAction(key, deltaTime);
    if (!IsVisualClient() || !owner->flag.isAttack.Value() || isOverheat) return PutOut();
    ChooseFlames(key.GetAttackRotation());
    for (const LastingEffect& flame : flames) {
      if (!flame) continue;
      FxFlameThrowerHolder& holder = *flame->Get<FxFlameThrowerHolder>();
      holder.LerpRotation(key.GetAttackRotation(), deltaTime);
      holder.UpdateEffect(lastAttackDistance, deltaTime);
    }
  }

  void EndAimState() override { PutOut(); }

  void OnTimelineEventSkill(const HeroAttackEvent& event) override {
    if (!SpendShot()) return;
    owner->onAttack();
    if (!IsVisualClient()) return;
    const Vec3 muzzle = owner->timelineEventHandler->GetEventWorldPosition(event).position;
    AimAtReticle(muzzle);
    KickCamera();

    const Vec3 farthest = muzzle + owner->localCurrentKey.GetAttackRotation() * Vec3(0, 0, Range());
    const ShotHit wall = CastShot(muzzle, farthest, ClientShotStoppers(), *owner->object);
    lastAttackDistance = wall ? wall.distance : Range();
    if (!wall.IsOnStage()) return;
    for (const std::string& suffix : suffixes) ShowImpact(wall.point, wall.normal, wall.Material(), suffix);
  }

 private:
  // One flame for each status that the owner's attacks carry, or else the plain one.
  void ChooseFlames(const Quat& rotation) {
    const std::span<const std::string> wanted = owner->timelineEventHandler->FxSuffixes();
    if (std::ranges::equal(wanted, suffixes)) return;

    PutOut();
    suffixes.assign(wanted.begin(), wanted.end());
    lastAttackDistance = Range();
    const Ref<SceneObject> hand = owner->actor->GetBoneByName("weapon_Right");
    if (!hand) return;
    for (const std::string& suffix : suffixes) {
      const char* sound = flames.empty() ? "Sound/SE/Actors/ch_009_nt/se_ch009nt_aim_loop00" : "";
      flames.emplace_back().Play(EffectManager::VariantOf("Fx/fx_ch_nt_00/fx_nt_flame_thrower_00_bullet", suffix),
                                 *hand, sound);
      if (flames.back()) flames.back()->Get<FxFlameThrowerHolder>()->SetRotation(rotation);
    }
    PlaySeAt("Sound/SE/Actors/ch_009_nt/se_ch009nt_aim_start00", hand->Position());
  }

  void PutOut() {
    if (flames.empty()) return;
    for (LastingEffect& flame : flames) flame.Stop();
    flames.clear();
    suffixes.clear();
    PlaySeAt("Sound/SE/Actors/ch_009_nt/se_ch009nt_aim_end00", owner->CenterPosition());
  }

  std::vector<LastingEffect> flames;
  std::vector<std::string> suffixes;  // of those flames
  float lastAttackDistance = 0;
};

const Registered<FxFlameThrowerHolder> flameHolderClass;
const RegisteredSettings<FlameThrowerData> flameThrowerDataClass;
const WeaponKind<WeaponFlameThrowerServer, WeaponFlameThrowerClient> flameThrowerKind(WeaponType::FlameThrower,
                                                                                      "flameThrower");

}  // namespace

}  // namespace Qel
