// Nemo's gang action: a giant claw appears at the place that he has aimed at, sweeps through a fan, and slows down
// whoever it hits. The claw is a bone of his own model.

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/kits/common/ChargedAction.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/LastingEffect.h"
#include "battle/player/PlayerShared.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "render/indicators/FxFieldArea.h"
#include "render/movers/Movers.h"

namespace Qel {

namespace {

struct DemonHandData : ChargedActionData {
  void Fields(FieldVisitor& f) {
    ChargedActionData::Fields(f);
    f("range", range);
    f("angle", angle);
    f("radius", radius);
    f("duration", duration);
    f("swingStartTime", swingStartTime);
    f("swingSpeed", swingSpeed);
    f("hideTime", hideTime);
    f("collisionOffset", collisionOffset);
    f("collisionSize", collisionSize);
    hit.Fields(f);
    f("slowRate", slowRate);
    f("slowDuration", slowDuration);
  }

  float range = 0;  // to the tip of the fan, at most
  float angle = 0;
  float radius = 0;
  float duration = 0;  // of the volume
  float swingStartTime = 0;
  float swingSpeed = 0;  // degrees a second
  float hideTime = 0;
  Vec3 collisionOffset;  // from the fan's rim
  Vec3 collisionSize;
  HitData hit;
  float slowRate = 0;
  float slowDuration = 0;
};

class WeaponDemonHandShared : public ChargedAction {
 public:
  // The fan opens from a tip that is itself up to `range` away: a range of 6 and a radius of 3
  // reach 9.
  float Range() const override { return Hand().range + Hand().radius; }
  // The clip decides when firing ends. `duration` and `hideTime` have no say in it.
  bool IsFireEnd() const override { return IsClipOver(0.5f); }

  // Fixes the tip and the facing for the whole swing, so the fan stays where it was placed while
  // the owner moves or turns. Resetting `curTime` starts the sweep and the claw's growth afresh.
  void StartFireState() override {
    boundPosition = PositionAhead(ChosenDistance(owner->localCurrentKey, 0, Hand().range));
    boundRotation = owner->GetOwnerRotation();
    curTime = 0;
  }
  void UpdateFireAction(const KeyInput&, float deltaTime) override { curTime += deltaTime; }

 protected:
  const DemonHandData& Hand() const { return RecordOf<DemonHandData>(*this); }
  // During aiming this only moves the preview. The start of firing sets the tip anew.
  void UpdateAim(KeyInput& key) override { boundPosition = PositionAhead(UpdateRange(key, 0, Hand().range)); }

  // Where a point is that sweeps with the hand. `offset` leads to it from the fan's tip.
  RigidPose SweptPose(const Vec3& offset) const {
    constexpr float HandHeight = 1.5f;
    // The clamp holds the hand at the fan's edges before and after the swing. With an angle of
    // 120, a speed of 240 and a start at 0.2 s, the yaw is -60 until 0.2 s, 0 at 0.45 s, and stays
    // at +60 from 0.7 s.
    const float swept = std::clamp((curTime - Hand().swingStartTime) * Hand().swingSpeed, 0.0f, Hand().angle);
    const Quat rotation = boundRotation * FromEuler({0, swept - Hand().angle / 2, 0});
    // The height is added after the rotation, along the world's up axis, so it is the same
    // throughout the sweep.
    return {boundPosition + rotation * offset + Axis::Up * HandHeight, rotation};
  }

  Vec3 boundPosition;  // the tip of the fan
  float curTime = 0;

 private:
  Vec3 PositionAhead(float distance) const {
    return owner->GetOwnerPosition() + owner->GetOwnerRotation() * Vec3(0, 0, distance);
  }

  // Set when firing starts. `SweptPose` needs it, so it must not be called earlier.
  Quat boundRotation;
};

class WeaponDemonHandServer final : public WeaponDemonHandShared {
 public:
  void OnTimelineEventSkill(const HeroAttackEvent&) override {
    AttackParam attack = MakeAttack(Hand().hit);
    attack.range = Hand().radius;
    attack.hitSpot = HitSpot::DoNotCheck;
    attack.statusEffects.push_back(
        MakeStatusEffect(*owner, Game::Skill::Id::DownMoveSpeed, Hand().slowDuration, {Hand().slowRate}));
    // The event may come in mid-swing, so the volume is created at the hand's present pose and not
    // at the fan's edge.
    const RigidPose pose = VolumePose();
    attackServer = TakeVolume(pose.position, pose.rotation, std::move(attack));
    attackServer->SetShapeBox(pose.position, pose.rotation, Hand().collisionSize, AttackServer::BoxCenter::Ahead);
    attackServer->SetDuration(Hand().duration);
    owner->onAttack();
  }

  void UpdateFireAction(const KeyInput& key, float deltaTime) override {
    // The base advances `curTime` first. In the other order the volume would lag one update
    // behind.
    WeaponDemonHandShared::UpdateFireAction(key, deltaTime);
    const RigidPose pose = VolumePose();
    // There is nothing to move before the timeline event has created the volume.
    if (attackServer) attackServer->object->SetPose(pose.position, pose.rotation);
  }

  // An interrupted swing must not leave its volume behind, even if `duration` is not over yet.
  void EndFireState() override { attackServer.End(); }

 private:
  // With a radius of 3 and an offset of -1 along z, the volume sits 2 ahead of the tip, and turns
  // about the tip with the sweep.
  RigidPose VolumePose() const { return SweptPose(Axis::Forward * Hand().radius + Hand().collisionOffset); }

  HeldVolume attackServer;
};

class WeaponDemonHandClient final : public WeaponDemonHandShared {
 public:
  void OnTimelineEventSkill(const HeroAttackEvent&) override { owner->onAttack(); }

  void StartFireState() override {
    // Must run first: `PoseHand` below reads the fixed tip, the facing and the time that it sets.
    WeaponDemonHandShared::StartFireState();
    const Ref<SceneObject> bone = IsVisualClient() ? owner->actor->object->FindDeepChild("wpB_hand01") : nullptr;
    // With no bone, `hand` and `body` stay null, and the later steps skip the claw.
    if (!bone) return;
    hand = bone->GetOrAdd<TransformOverrider>();
    hand->active = hand->applyScale = true;
    // The pose is given in world space, so the claw stays in the fan and does not follow the
    // owner's skeleton.
    hand->applyPosition = hand->applyRotation = TransformOverrider::ApplyType::Global;
    PoseHand();
    wake.Play("Fx/fx_ch_nm_00/fx_nm_ga_wake", *owner->object);

    // The model must not be culled while only its hand is in view.
    body = owner->actor->MergedSkinnedMeshRenderer;
    // The old bounds are saved for `EndFireState`. A second start without an end between would
    // save the widened ones as the resting bounds.
    if (body) restBounds = std::exchange(body->localBounds, Bounds{{}, Vec3(Range())});
  }

  void UpdateFireAction(const KeyInput& key, float deltaTime) override {
    WeaponDemonHandShared::UpdateFireAction(key, deltaTime);
    if (hand) PoseHand();
  }

  void EndFireState() override {
    wake.Stop();
    if (body) body->localBounds = restBounds;
    if (hand) {
      // The override is switched off before the bone gets its resting pose. The tiny scale then
      // keeps the claw out of sight until the next use.
      hand->active = false;
      hand->object->SetLocalPose({}, {});
      hand->object->SetLocalScale(Vec3(HiddenScale));
    }
    body = nullptr;
    hand = nullptr;
  }

 private:
  // Growth starts from this scale and the bone rests at it, so neither the start nor the end makes
  // the claw jump in size.
  static constexpr float HiddenScale = 0.001f;

  void BeginPreview(FxFieldArea& area) override { area.SetFan(Hand().radius, Hand().angle); }
  void UpdatePreview(FxFieldArea& area) override { area.SetPosition(boundPosition + FxFieldArea::HomePositionOffset); }

  void PoseHand() {
    constexpr float FullScale = 2.6f, GrowTime = 0.12f, ClawLength = 3;
    // The bone is placed one claw length short of the rim, so that the claw ends at the rim: a
    // radius of 5 puts it 2 ahead of the tip.
    const RigidPose pose = SweptPose(Axis::Forward * (Hand().radius - ClawLength));
    // Takes the smaller of the time since the start and the time left. With a `hideTime` of 1,
    // both 0.06 s and 0.94 s give half, a scale of about 1.3. After 1 s the clamp holds it at 0.
    const float shown = Clamp01(std::min(curTime, Hand().hideTime - curTime) / GrowTime);
    hand->targetPosition = pose.position;
    hand->targetRotation = pose.rotation;
    hand->targetScale = Vec3(Lerp(HiddenScale, FullScale, shown));
    // The wake goes with the claw, though the fire state may last longer. The test below then
    // skips the stopped effect.
    if (curTime > Hand().hideTime) wake.Stop();
    if (wake) wake->SetPose(pose.position, pose.rotation);
  }

  Ref<TransformOverrider> hand;
  Ref<SkinnedMeshRenderer> body;
  std::optional<Bounds> restBounds;
  LastingEffect wake;
};

const RegisteredSettings<DemonHandData> demonHandDataClass;
const WeaponKind<WeaponDemonHandServer, WeaponDemonHandClient> demonHandKind(WeaponType::DemonHand, "demonHand",
                                                                             WeaponKindEntry::Start::Replayed);

}  // namespace

}  // namespace Qel
