/*
 * Runs the server's side of a breakable chest and holds the model and collider set-up that both
 * sides use. Setup copies the spawn area's values, builds the chest and locks it. Attacks are only
 * queued when they arrive; FrameStep hands the queue to the battle server with OnDamage as the
 * callback, which takes off life and rewards the attacker. The state then goes one way, from
 * Locked through Unlock and EmitGold to Exit, and CreateSyncPacket describes the chest until that
 * last state.
 */
#include "battle/loot/TreasureChest.h"

#include "assets/ResourceManager.h"
#include "battle/attack/AttackServer.h"
#include "battle/attack/DamageRules.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/stage/SpawnAreas.h"
#include "battle/status/Riders.h"
#include "core/game/Layers.h"
#include "core/helpers/Numbers.h"
#include "engine/base/Random.h"
#include "engine/frame/Time.h"
#include "engine/navigation/NavigationObstacle.h"
#include "engine/physics/ColliderExtensions.h"
#include "engine/physics/Colliders.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"

namespace Qel {

namespace {

const Registered<TreasureChestServer> treasureChestServerClass;

// The hit collider lies this far around the model's own.
constexpr float HitMargin = 0.01f;

Ref<Collider> AddHitCollider(SceneObject& holder, const TreasureChestSettings::Data& data) {
  using enum TreasureChestSettings::ColliderType;
  Ref<Collider> collider;
  if (data.colliderType == Box) {
    const Ref<BoxCollider> box = holder.Add<BoxCollider>();
    box->SetSize(data.colliderSize + HitMargin);
    collider = box;
  } else {
    const Ref<CapsuleCollider> capsule = holder.Add<CapsuleCollider>();
    capsule->SetRadius(data.colliderRadius + HitMargin);
    // A sphere is made as a capsule of height 0, so only the Capsule kind takes its height from
    // the settings.
    capsule->SetHeight(data.colliderType == Capsule ? data.colliderHeight + HitMargin : 0);
    capsule->SetDirection(data.colliderDirection);
    collider = capsule;
  }
  // Half the enlarged height puts the bottom of a box at the holder's origin: a box 2 high becomes
  // 2.01 and is centred at 1.005. CenterPosition repeats this sum, so change both together.
  collider->SetCenter(Axis::Up * ((data.colliderSize.y + HitMargin) / 2));
  collider->SetTrigger(true);
  return collider;
}

// Makes bots walk around a chest. Both sides share the navigation mesh, so only the server's chest adds an obstacle.
Ref<NavigationObstacle> AddNavigationObstacle(SceneObject& holder, const TreasureChestSettings::Data& data) {
  using enum TreasureChestSettings::ColliderType;
  const Ref<NavigationObstacle> obstacle = holder.Add<NavigationObstacle>();
  obstacle->shape = data.colliderType == Box ? NavigationObstacle::Form::Box : NavigationObstacle::Form::Capsule;
  obstacle->center = Axis::Up * (data.colliderSize.y / 2);
  obstacle->size = data.colliderSize + HitMargin;
  obstacle->radius = data.colliderRadius;
  obstacle->height = data.colliderType == Capsule ? data.colliderHeight : 0;
  return obstacle;
}

// The remainder by 180 folds the back onto the front. With a half sector of 30, an angle of 170
// gives 200, then 20, which is within 60 and so inside, while 90 gives 120 and is outside.
bool IsInFrontOrBehind(float angle, float halfSector) { return Repeat(angle + halfSector, 180) <= 2 * halfSector; }

}  // namespace

Vec3 TreasureChestShared::GetOwnerPosition() const { return object->Position(); }

Vec3 TreasureChestShared::CenterPosition() const {
  return object->Position() + Axis::Up * ((data->colliderSize.y + HitMargin) / 2);
}

void TreasureChestShared::SetType(TreasureChestType type) {
  const ResourceManager& resources = *ResourceManager::I();
  settings = resources.RequireAsset<TreasureChestSettings>("System/TreasureChestSettings");
  data = &settings->Of(type);
  model = Instantiate(resources.RequireAsset<Template>(data->fxPath), object);
  for (const Ref<Collider>& solid : model->GetAllInChildren<Collider>())
    solid->object->SetLayer(Game::LayerCharacterObstacle);
  // Sits on the chest itself and not under the model, so the loop above leaves its layer alone.
  hitCollider = AddHitCollider(*object, *data);
}

void TreasureChestShared::RemoveColliders() {
  for (const Ref<Collider>& collider : object->GetAllInChildren<Collider>()) collider->SetEnabled(false);
}

// --- The server's ---

void TreasureChestServer::Setup(BattleServer& server, TreasureChestSpawnArea& area) {
  battleServer = &server;
  isShowIcon = area.isShowIcon;
  isShowSign = area.isShowSign;
  goldValue = area.GoldValue();
  goldDropNum = area.goldDropNum;
  goldDropForceMin = area.goldDropForceMin;
  goldDropForceMax = area.goldDropForceMax;
  // The area gives the whole sector: 60 degrees there are 30 to each side here.
  goldDropNgHalfDegree = area.goldDropNgDegree / 2;
  unlockTime = area.unlockTime;
  hp = maxHp = area.maxHp;
  state = State::Locked;

  // Has to come before the obstacle and the renderers, which need the data and the model that it
  // fills in.
  SetType(area.tier);
  navMeshObstacle = AddNavigationObstacle(*object, *data);
  // Only the model's colliders are of use here.
  for (const Ref<Renderer>& renderer : model->GetAllInChildren<Renderer>()) renderer->SetEnabled(false);
}

// Finds where the attack meets the chest and queues a copy. Life falls later, when FrameStep
// resolves the queue.
void TreasureChestServer::OnAttackedHit(const AttackServer& volume, std::span<const Ref<Collider>>) {
  if (hp <= 0 || volume.attackParam.ownerObjectId == GetObjectId()) return;
  AttackParam attack = volume.attackParam;
  // An attack that starts and ends at one point has no direction to normalize, so it is aimed at
  // the chest's centre instead.
  const Vec3 way = (attack.to == attack.from ? CenterPosition() : attack.to) - attack.from;
  const RaycastHit hit = hitCollider->Raycast({attack.from, Normalized(way)}, glm::length(way));
  attack.SetHitPosition(hit ? hit.point : hitCollider->ClosestPoint(attack.CurrentPosition()));
  ApplyAttacked(attack);
}

void TreasureChestServer::FrameStep() {
  constexpr float WreckSyncSeconds = 10;
  switch (state) {
    case State::Locked:
      battleServer->ResolveHits(GetObjectId(), attackParamBuffer, [this](AttackParam& attack) { OnDamage(attack); });
      if (hp <= 0) state = State::Unlock;
      break;
    case State::Unlock:
      state = State::EmitGold;
      // The gold's starting points are measured on the hit collider, so this comes before the
      // colliders are switched off.
      EmitGold();
      if (!data->disableAllOnUnlock) break;
      RemoveColliders();
      navMeshObstacle->SetEnabled(false);
      break;
    case State::EmitGold:
      // The wreck stays in the snapshots for this time, so that clients can still learn of the
      // break. After it, CreateSyncPacket returns nothing.
      timer += Time::Delta();
      if (timer >= WreckSyncSeconds) state = State::Exit;
      break;
    default: break;
  }
}

void TreasureChestServer::OnDamage(AttackParam& attack) {
  if (!battleServer->battle->rule->CanGiveDamage()) return;
  const Ref<PlayerServer> attacker = battleServer->GetPlayer(attack.ownerObjectId);
  // An additional attack keeps the final power it came with. Others are rounded down but take at
  // least 1: 12.7 becomes 12 and 0.4 becomes 1.
  if (!attack.isAdditional) {
    const float power = DamageRules::BasePower(attack, attacker ? attacker->AttackBonus(attack) : 0);
    if (power <= 0) return;
    attack.finalPower = Floor(std::max(1.0f, power));
  }
  const bool wasIntact = hp > 0;
  // Life may drop below 0, as when 8 is taken from 5. Tests therefore use <= 0, and BrokenRate
  // clamps its result.
  hp -= attack.finalPower;
  // Damage without a known player still counts, but nobody is rewarded for it.
  if (!attacker) return;
  if (attacker->IsAbleToApplyCardEffect(attack))
    Battle::Riders::AfterDamage(attack, *attacker, std::nullopt, attackParamBuffer);
  attacker->OnAttackHit(attack, *this);
  if (hp > 0) return;

  // Every attacker from the breaking hit on gains skill power, but only that hit counts in the results.
  const ActionSettings::Character& character = attacker->CharacterSettings();
  attacker->ChargeGangSkill(isShowIcon ? character.gangSkillpowerOnDestroyGreatATM
                                       : character.gangSkillpowerOnDestroyATM);
  if (wasIntact) CountAsBrokenBy(*attacker);
}

void TreasureChestServer::CountAsBrokenBy(PlayerServer& attacker) const {
  using enum TreasureChestType;
  // A truck adds to neither count, and any kind besides it and these two counts as a transport
  // car.
  if (TypeId() == ATM || TypeId() == ATM_Triangle) {
    ++attacker.result.atmDestroyedCount;
  } else if (TypeId() != Truck) {
    ++attacker.result.transportCarDestroyedCount;
  }
}

void TreasureChestServer::EmitGold() {
  // A count below 1 must stop here, since the step is a division by it.
  if (goldValue <= 0 || goldDropNum < 1) return;
  Random& random = Random::Shared();
  const float yaw = ToEuler(object->Rotation()).y;
  const float step = 360 / float(goldDropNum);
  float angle = 0;
  for (const int32_t value :
       DamageRules::SplitGold(goldValue, goldDropNum, BattleParams().teamBattle.chestGoldRandomWidth, random)) {
    // Without a barred sector the pieces are spaced evenly from the front: 8 of them leave 45
    // degrees apart. With one, each piece first turns by a random angle, then steps on until it is
    // clear of the sector.
    if (goldDropNgHalfDegree > 0) {
      angle += random.Range(0.0f, 180.0f);
      // One or two pieces make steps of 360 or 180 degrees, which never leave the sector. The
      // limit ends the search then, and the angle is used as it stands.
      for (int triesLeft = 10; triesLeft > 0 && IsInFrontOrBehind(angle, goldDropNgHalfDegree); --triesLeft)
        angle += step;
    }
    const Vec3 outwards = FromEuler({0, yaw + angle, 0}) * Axis::Forward;
    // Moves on before the check for an empty share, so a skipped piece still takes up its place in
    // the circle.
    angle += step;
    if (value <= 0) continue;
    // One part up against one to three parts outwards gives a throw between 45 and about 18
    // degrees above the ground.
    const Vec3 throwDirection = Normalized(outwards * random.Range(1.0f, 3.0f) + Axis::Up);
    battleServer->AddItem({.value = value,
                           .placement = {PointOnSurface(outwards), FromEuler({0, random.Range(0.0f, 360.0f), 0})},
                           .jumpVelocity = throwDirection * random.Range(goldDropForceMin, goldDropForceMax)});
  }
}

// A point just outside the chest, at half its height.
Vec3 TreasureChestServer::PointOnSurface(const Vec3& direction) const {
  constexpr float Clearance = 0.3f;
  return ClosestPointOnSurface(*hitCollider, CenterPosition() + direction * HitMargin) + direction * Clearance;
}

Packet::Shared<Packet::TreasureChestSync> TreasureChestServer::CreateSyncPacket() {
  // Nothing is sent before Setup has run, or after the wreck's time is up.
  if (state == State::Invalid || state == State::Exit) return {};
  return sync.Refill([this](Packet::TreasureChestSync& record) {
    record.objectId = GetObjectId();
    record.tier = TypeId();
    record.isShowIcon = isShowIcon;
    record.isShowSign = isShowSign;
    record.goldValue = goldValue;
    record.goldDropNum = goldDropNum;
    record.unlockTime = unlockTime;
    record.position = Packet::Pack(object->Position());
    record.rotation = Packet::Pack(Vec2(ToEuler(object->Rotation())));
    record.state = state;
    record.hp = hp;
    record.maxHp = maxHp;
  });
}

}  // namespace Qel
