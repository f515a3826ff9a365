// Marvelous Hot's main weapon: an automatic firearm whose shots are one continuous flame. It sets its targets on fire
// and passes through them. Only walls end it.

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
#include "engine/render/SkinnedMeshRenderer.h"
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

// A component of a flame's effect, which gives the flame its direction, its length and its bend.
class FxFlameThrowerHolder final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("mainRenderer", mainRenderer);
    f("subParticle", subParticle);
  }

  void Begin(const Quat& rotation) {
    object->SetRotation(curRotation = rotation);
    curDistance = 0;
  }
  void LerpRotation(const Quat& rotation, float deltaTime) {
    object->SetRotation(curRotation = Lerp(curRotation, rotation, FollowShare(deltaTime)));
  }

  // `bend` is the pitch and the yaw by which the flame's end lags behind the aim.
  void UpdateEffect(float distance, const Vec2& bend, float deltaTime) {
    curDistance = Lerp(curDistance, distance, FollowShare(deltaTime));
    mainRenderer->object->SetLocalScale({1, 1, curDistance});
    const Vec4 tiling(curDistance, 1, 0, 0);  // so the patterns keep their size
    mainRenderer->properties.Set("_MainTex_ST", tiling);
    mainRenderer->properties.Set("_DissolveTex_ST", tiling);

    const float weight = std::min(100.0f, 4 * curDistance);    // a long flame bends further
    const float bends[] = {-bend.y, bend.y, -bend.x, bend.x};  // left, right, up, down
    for (size_t shape = 0; shape < std::size(bends); ++shape) {
      mainRenderer->SetBlendShapeWeight(shape, weight * std::max(bends[shape], 0.0f));
    }
    subParticle->maxParticles = static_cast<int>(std::lround(distance));
  }

 private:
  Ref<SkinnedMeshRenderer> mainRenderer;
  Ref<ParticleSystem> subParticle;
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
    ChooseFlames(key);
    UpdateBend(key, deltaTime);
    for (const LastingEffect& flame : flames) {
      if (!flame) continue;
      FxFlameThrowerHolder& holder = *flame->Get<FxFlameThrowerHolder>();
      holder.LerpRotation(key.GetAttackRotation(), deltaTime);
      holder.UpdateEffect(lastAttackDistance, bend, deltaTime);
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
  void ChooseFlames(const KeyInput& key) {
    const std::span<const std::string> wanted = owner->timelineEventHandler->FxSuffixes();
    if (std::ranges::equal(wanted, suffixes)) return;

    PutOut();
    bend = {};
    lastAim = {key.attackRotationX, key.attackRotationY};
    lastAttackDistance = Range();
    suffixes.assign(wanted.begin(), wanted.end());
    const Ref<SceneObject> hand = owner->actor->GetBoneByName("weapon_Right");
    if (!hand) return;
    for (const std::string& suffix : suffixes) {
      const char* sound = flames.empty() ? "Sound/SE/Actors/ch_009_nt/se_ch009nt_aim_loop00" : "";
      flames.emplace_back().Play(EffectManager::VariantOf("Fx/fx_ch_nt_00/fx_nt_flame_thrower_00_bullet", suffix),
                                 *hand, sound);
      if (flames.back()) flames.back()->Get<FxFlameThrowerHolder>()->Begin(key.GetAttackRotation());
    }
    PlaySeAt("Sound/SE/Actors/ch_009_nt/se_ch009nt_aim_start00", hand->Position());
  }

  // A sweeping aim bends the flame back, and it straightens within about a second.
  void UpdateBend(const KeyInput& key, float deltaTime) {
    const Vec2 aim(key.attackRotationX, key.attackRotationY);
    const Vec2 turn(DeltaAngle(lastAim.x, aim.x), DeltaAngle(lastAim.y, aim.y));
    lastAim = aim;
    bend = (bend - turn * BendPerDegree) * std::exp(-deltaTime);
  }

  void PutOut() {
    if (flames.empty()) return;
    for (LastingEffect& flame : flames) flame.Stop();
    flames.clear();
    suffixes.clear();
    PlaySeAt("Sound/SE/Actors/ch_009_nt/se_ch009nt_aim_end00", owner->CenterPosition());
  }

  static constexpr float BendPerDegree = 1.0f / 60;

  std::vector<LastingEffect> flames;
  std::vector<std::string> suffixes;  // of those flames
  float lastAttackDistance = 0;
  Vec2 lastAim;  // pitch and yaw
  Vec2 bend;
};

const Registered<FxFlameThrowerHolder> flameHolderClass;
const RegisteredSettings<FlameThrowerData> flameThrowerDataClass;
const WeaponKind<WeaponFlameThrowerServer, WeaponFlameThrowerClient> flameThrowerKind(WeaponType::FlameThrower,
                                                                                      "flameThrower");

}  // namespace

}  // namespace Qel
