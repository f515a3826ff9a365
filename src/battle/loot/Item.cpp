/*
 * Takes a pile of gold from its throw to its payment on the server, and shows the same course on
 * the clients. On the server, Place starts the cycle, FrameStep moves it on by timers and looks
 * for a taker, and Deliver pays. CreateSyncPacket turns that into records, which
 * ItemClient::OnEvent follows up to the flight; the client then runs the flight by its own timer.
 * On both sides Enter is the one way to change state, because it also restarts the timer and sets
 * physics to match.
 */
#include "battle/loot/Item.h"

#include "battle/client/BattleClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "core/helpers/Numbers.h"
#include "core/helpers/Vectors.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics/Rigidbody.h"
#include "render/effects/EffectManager.h"
#include "render/effects/InOutEffect.h"
#include "shell/settings/AccountManager.h"

namespace Qel {

namespace {

const Registered<ItemServer> itemServerClass;
const Registered<ItemClient> itemClientClass;

// 0 for a pile too small to show.
int TierOf(int32_t goldValue) {
  const BattleParamSettings::Common& common = BattleParams().common;
  // Each threshold reached adds one, so they have to rise: with 10, 50 and 200, a pile of 60 is
  // tier 2.
  return (goldValue >= common.goldTier1Amount) + (goldValue >= common.goldTier2Amount) +
         (goldValue >= common.goldTier3Amount);
}

}  // namespace

void ItemShared::OnCreate() { rigidbody = object->Get<Rigidbody>(); }

void ItemShared::Launch() {
  // A kinematic body takes no velocity, so this comes first.
  rigidbody->isKinematic = false;
  rigidbody->isContinuous = true;
  rigidbody->velocity = jumpVelocity;
}

void ItemShared::Hold() {
  rigidbody->isContinuous = false;
  rigidbody->isKinematic = true;
}

// --- The server's ---

void ItemServer::Fields(FieldVisitor& f) {
  f("initTime", initTime);
  f("moveTime", moveTime);
  f("completeTime", completeTime);
}

// Clears what an earlier use left behind. The velocity has to be set before Enter, which throws
// with it.
void ItemServer::Place(const Vec3& position, const Quat& rotation, const Vec3& velocity, int32_t droppedBy) {
  object->SetPose(position, rotation);
  object->SetActive(true);
  jumpVelocity = velocity;
  droppedObjectId = droppedBy;
  secondsInWorld = 0;
  pickedObjectId = targetId = 0;
  Enter(State::Init);
}

void ItemServer::Enter(State next) {
  state = next;
  timer = 0;
  if (next == State::Init) Launch();
  if (next == State::GetMoving) Hold();
  if (next == State::Exit) object->SetActive(false);
}

void ItemServer::FrameStep() {
  timer += Time::Delta();
  secondsInWorld += Time::Delta();
  switch (state) {
    case State::Init:
      if (timer >= initTime) Enter(pickedObjectId != 0 ? State::GetMoving : State::CanGet);
      break;
    case State::CanGet:
      if (const Ref<PlayerServer> picker = FindPicker()) {
        targetId = picker->GetObjectId();
        Enter(State::GetMoving);
      }
      break;
    case State::GetMoving: Deliver(); break;
    case State::Complete:
      if (timer >= completeTime) Enter(State::Exit);
      break;
    default: break;
  }
}

// Asks for the receiver on each frame of the flight: if he is gone or may take no gold, the pile
// is free for others again.
void ItemServer::Deliver() {
  const Ref<PlayerServer> receiver = battleServer->GetPlayer(targetId);
  if (!receiver || !receiver->CanGetGold()) {
    pickedObjectId = 0;
    return Enter(State::CanGet);
  }
  if (timer < moveTime) return;
  // Complete comes first, so that the pile is already done when the gold is added.
  Enter(State::Complete);
  receiver->status.AddGold(goldValue);
  receiver->OnGetItem(goldValue);
}

Ref<PlayerServer> ItemServer::FindPicker() const {
  if (!battleServer->battle->rule->CanGetGold()) return nullptr;
  const Vec3 position = rigidbody->Position();
  Ref<PlayerServer> nearest;
  float nearestSquared = std::numeric_limits<float>::max();
  for (const auto& [player, center, reach] : battleServer->goldPickers) {
    const float squared = SquaredLength(center - position);
    // A nearer player out of his own reach does not block another: one at 2 m with a reach of 1 is
    // passed over for one at 3 m with a reach of 5.
    if (squared > reach * reach || squared >= nearestSquared) continue;
    if (!player || !player->CanGetGold() || !CanPickUp(*player)) continue;
    nearest = player;
    nearestSquared = squared;
  }
  return nearest;
}

bool ItemServer::CanPickUp(const PlayerServer& player) const {
  return player.GetObjectId() != droppedObjectId || secondsInWorld >= BattleParams().common.ownGoldPickDelay;
}

// During the throw the ids only wait for its end; a pile that lies sets off at once.
void ItemServer::Pickup(int32_t ownerId, int32_t pickerObjectId) {
  targetId = ownerId;
  pickedObjectId = pickerObjectId;
  if (state == State::CanGet) Enter(State::GetMoving);
}

Packet::Shared<Packet::ItemSync> ItemServer::CreateSyncPacket() {
  if (state == State::Invalid || state == State::Exit) return {};
  return sync.Refill([this](Packet::ItemSync& record) {
    record.objectId = GetObjectId();
    record.position = Packet::Pack(object->Position());
    record.rotation = Packet::Pack(Vec2(ToEuler(object->Rotation())));
    record.state = state;
    if (state == State::Init) record.jumpVelocity = Packet::Pack(jumpVelocity);
    record.goldValue = goldValue;
    // The clients see it fly to the fetcher, though its owner gets the gold: with owner 7 and
    // fetcher 31 the record says 31.
    record.targetId = pickedObjectId != 0 ? pickedObjectId : targetId;
  });
}

// --- The client's ---

void ItemClient::Fields(FieldVisitor& f) {
  f("syncPositionDistanceThreshold", syncPositionDistanceThreshold);
  f("moveInterpolation", moveInterpolation);
  f("moveTime", moveTime);
}

void ItemClient::OnEvent(const Packet::ItemSync& sync) {
  lastSyncTime = battleClient->battle->Time();
  goldValue = sync.goldValue;
  targetId = sync.targetId;
  syncPosition = Unpack(sync.position);
  syncRotation = FromEuler({Unpack(sync.rotation), 0});
  if (sync.jumpVelocity) jumpVelocity = Unpack(sync.jumpVelocity);

  // The flight is shown once and to its end, however early or late the records come.
  const bool isTaken = sync.state >= State::GetMoving;
  if (isTaken && state >= State::GetMoving) return;
  if (const State next = isTaken ? State::GetMoving : sync.state; next != state) Enter(next);
}

void ItemClient::Enter(State next) {
  // Reckoned before the state changes, as IsActive() reads the old one. Only a thrown or newly
  // seen pile jumps to the server's pose.
  const bool isPlaced = next == State::Init || (IsActive(next) && !IsActive());
  state = next;
  timer = 0;
  if (isPlaced) object->SetPose(syncPosition, syncRotation);
  if (!IsActive()) HidePile();
  object->SetActive(IsActive());
  if (!IsActive()) return;
  // One that is thrown falls on until it lies.
  if (next == State::Init) Launch();
  if (next == State::GetMoving || (next == State::CanGet && isPlaced)) Hold();
  ShowPile();
  // ShowPile comes first, so that a pile first seen in flight has an effect to shrink.
  if (next == State::GetMoving) ShrinkPile();
}

void ItemClient::ShowPile() {
  const int tier = TierOf(goldValue);
  if (fxTier == tier) return;
  HidePile();
  fxTier = tier;
  if (tier == 0) return;
  const bool isPlain = !AccountManager::I()->config.IsEnableQualityLevel(1);
  fxObject = EffectManager::I()->CreateEffect(
      {.path = fmt::format("Fx/battle_common/fx_gold_0{}{}", tier, isPlain ? "_low" : ""),
       .position = object->Position(),
       .rotation = object->Rotation(),
       .parent = object});
}

// A whole pile would hide who takes it. The effect then goes back to its pool by itself.
void ItemClient::ShrinkPile() {
  const Ref<InOutEffect> pile = fxObject ? fxObject->Get<InOutEffect>() : nullptr;
  if (!pile) return;
  pile->PlayOut(/*reset=*/false, 0);
  // Forgotten here, or HidePile would cut the shrinking short.
  fxObject = nullptr;
  fxTier = 0;
}

// Gives the effect back to its pool.
void ItemClient::HidePile() {
  if (const Ref<SceneObject> pile = std::exchange(fxObject, nullptr)) pile->SetActive(false);
  fxTier = 0;
}

void ItemClient::FrameStep() {
  const float share = ShareOfStep(moveInterpolation, Time::Delta());
  timer += Time::Delta();
  if (state == State::GetMoving) {
    // Covers a share of what remains, so the timer and not the distance ends the flight.
    object->SetPosition(Lerp(object->Position(), FlightDestination(), share));
    if (timer >= moveTime) Enter(State::Complete);
  } else if (state == State::CanGet) {
    if (rigidbody->IsSleeping()) Hold();
    // Small differences from the server stay: with a threshold of 0.5 m, a pile 0.3 m off is left
    // alone, and one 2 m off is drawn in until it is nearer than 0.5.
    if (!IsDistanceLess(object->Position(), syncPosition, syncPositionDistanceThreshold)) {
      Hold();
      object->SetPosition(Lerp(object->Position(), syncPosition, share));
    }
  }
  // The server makes no record for a pile that has left the world, so silence is what removes it
  // here.
  if (IsActive() && battleClient->battle->Time() - lastSyncTime >= BattleParams().environment.itemVanishTime)
    Enter(State::Exit);
}

// The target may be a player or a fetching object. With neither, the pile stays where it is until
// moveTime is over.
Vec3 ItemClient::FlightDestination() const {
  if (const Ref<PlayerShared> player = battleClient->GetPlayerOrLocalPlayer(targetId)) {
    return player->object->Position() + player->CenterPositionOffset() / 2.0f;
  }
  const Ref<Bullet> fetcher = battleClient->GetObject<Bullet>(targetId);
  return (fetcher ? fetcher->object : object)->Position();
}

}  // namespace Qel
