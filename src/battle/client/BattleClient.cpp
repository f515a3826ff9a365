/*
 * Runs the client's side of a battle over one link to the server. Start installs the message
 * handlers and loads the prefabs; once the link connects, Join asks for admission, and the answer
 * opens the way for player updates. Update then polls the link each frame, sends those updates and
 * watches for a join that takes too long or a server that falls silent. Incoming messages are
 * passed to objects found by their id. Failures end in RunExit, which shows a single message and
 * leaves the battle.
 */
#include "battle/client/BattleClient.h"

#include "assets/Resources.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/protocol/JoinRefusal.h"
#include "battle/protocol/MessageUtility.h"
#include "battle/protocol/Messages.h"
#include "battle/result/ResultScreens.h"
#include "battle/session/StateBattle.h"
#include "battle/session/UserDataPacket.h"
#include "core/helpers/Numbers.h"
#include "engine/base/Log.h"
#include "engine/frame/Time.h"
#include "engine/render/Camera.h"
#include "engine/rig/FollowTransform.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"
#include "online/masterdata/texts/Texts.h"
#include "shell/settings/CameraSettings.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/dialogs/TextOnlyDialog.h"

namespace Qel {

namespace {

float UpdateIntervalOf(const StateBattle& battle) {
  const BattleParamSettings::Environment& limits = BattleParams().environment;
  return battle.regulation.isOnline ? limits.playerUpdateIntervalOnline : limits.playerUpdateIntervalOffline;
}

std::string RefusalMessage(Packet::JoinRefusal refusal) {
  switch (refusal) {
    case Packet::JoinRefusal::BattleFull: return TextOf(TextUIBattle::JOIN_FAILED_FULL);
    case Packet::JoinRefusal::BattleRunning: return TextOf(TextUIBattle::JOIN_FAILED_RUNNING);
    case Packet::JoinRefusal::OtherProtocol: return TextOf(TextUIBattle::JOIN_FAILED_PROTOCOL);
    default: return TextOf(TextUIBattle::JOIN_FAILED_UNKNOWN);
  }
}

}  // namespace

BattleClient::BattleClient(StateBattle& battle)
    : battle(&battle),
      link(MakeOwn<Packet::ClientLink>(BattleParams().environment.worldSnapshotClientHistorySize)),
      playerUpdates(UpdateIntervalOf(battle)) {}

BattleClient::~BattleClient() = default;

void BattleClient::OnDestroy() {
  // Raised before the link goes, so that a disconnect reported on the way neither reconnects nor
  // opens a dialog.
  isIgnoreError = true;
  link.Reset();
}

Task<> BattleClient::Start() {
  // Done before the first wait, so the handlers are in place while the prefabs still load.
  HandleMessages();
  playerPrefab = co_await Resources::Require<Template>("Player/PlayerClient");
  localPlayerPrefab = co_await Resources::Require<Template>("Player/LocalPlayer");
  dronePrefab = co_await Resources::Require<Template>("Drone/DroneClient");
  treasureChestPrefab = co_await Resources::Require<Template>("TreasureChest/TreasureChestClient");
  itemPrefab = co_await Resources::Require<Template>("Item/ItemClient");
}

void BattleClient::Update() {
  // Until the battle has a rule, the link isn't even polled.
  if (!battle->rule) return;
  const float deltaTime = Time::Delta();
  snapshotsInThisFrame = 0;
  watch.Count(deltaTime);
  link->Poll();
  link->DrainLocal();
  objects.Sweep(bullets);
  if (isJoinComplete) playerUpdates.Step(deltaTime, *link);
  WatchJoin(deltaTime);

  // Only a network link is checked for silence.
  if (!link->IsConnected() || !battle->rule->CanViewNetworkCondition()) return;
  if (watch.Judge(BattleParams().environment)) {
    link->Disconnect();
    // If the link reports the same loss too, RunExit still shows only one message.
    OnDisconnected();
  }
}

// --- The connection ---

void BattleClient::Connect() {
  const GameManager& game = *GameManager::I();
  link->Connect(game.serverIPAddress, uint16_t(game.serverPort));
}

void BattleClient::Join() {
  const Battle::UserData& user = battle->battleUserData;
  // Starts the join timeout, and also tells OnDisconnected that the link has been up.
  joinWait.emplace();
  link->Send(Packet::JoinRequest{.userData = Battle::ToPacket(user),
                                 .participantType = battle->regulation.participantType,
                                 .playerSessionId = user.playerSessionId,
                                 .gameSessionId = user.gameSessionId,
                                 .protocolHash = std::string(Packet::MessageUtility::MessageHash())});
}

// The viewer waits behind the fade until the server has answered and has sent the local player.
void BattleClient::WatchJoin(float deltaTime) {
  if (!joinWait) return;
  // The server's answer alone isn't enough: the local player must have received its object id.
  // Without a local player, any data received will do.
  if (isJoinComplete && (localPlayer ? localPlayer->GetObjectId() != 0 : watch.HasReceived())) return joinWait.reset();
  joinWait->Count(deltaTime);
  if (!joinWait->HasReached(BattleParams().environment.joinTimeout)) return;
  // Cleared before leaving, so the timeout strikes once.
  joinWait.reset();
  Log::Warning("the server has not let this client in");
  LeaveAsRefused();
}

// The text of BattleFull names no cause, so it fits every join that fails.
void BattleClient::LeaveAsRefused() { RunExit(RefusalMessage(Packet::JoinRefusal::BattleFull)); }

void BattleClient::SendPlayerUpdate(const Packet::PlayerUpdate& update) {
  // Updates from before the join, or from a player without an id, are dropped and not kept for
  // later.
  if (isJoinComplete && update.objectId != 0) playerUpdates.Add(update);
}

void BattleClient::HandleMessages() {
  using namespace Packet;
  // The join request goes out whenever the link connects, so a connection that succeeds on a later
  // attempt needs no extra step.
  link->connected.Add(this, &BattleClient::Join);
  link->disconnected.Add(this, &BattleClient::OnDisconnected);
  link->failed.Add(this, [this](DatagramError) { RunExit(TextOf(TextUIBattle::CONNECTION_ERROR)); });
  watch.condition.ValueChanged.Add(this, [this](Battle::NetworkCondition condition) {
    // The dialog closes itself when the condition changes, so nothing here has to.
    if (condition == Battle::NetworkCondition::NoResponse_Level2) ShowWaitingDialog().EndWith(this).Ignore();
  });

  link->On<JoinResponse>([this](const JoinResponse&) { isJoinComplete = true; });
  link->On<Error>([this](const Error& error) {
    // Errors that carry no refusal are passed over.
    if (const std::optional<JoinRefusal> refusal = RefusalOf(error)) RunExit(RefusalMessage(*refusal));
  });
  link->On<WorldSnapshotDiff>([this](const WorldSnapshotDiff& diff) { OnSnapshot(diff); });
  link->On<Damages>([this](const Damages& damages) { OnDamages(damages); });
  link->On<PlayerStateChanges>([this](const PlayerStateChanges& changes) {
    for (const Shared<PlayerStateChange>& change : changes.values) {
      // A change for a player that isn't here is skipped.
      if (const Ref<PlayerClient> player = GetPlayer(change->objectId)) player->ApplyStateChange(*change);
    }
  });
  link->On<Packet::BattleResult>([this](const Packet::BattleResult& result) { OnBattleResult(result); });
  link->On<Packet::Chat>([this](const Packet::Chat& chat) { battle->cockpit->OnChat(chat.objectId, chat.chatId); });
  link->On<MapPinSync>([this](const MapPinSync& pin) {
    // Pins of other players are ignored; a cleared pin is announced as an empty value.
    if (IsLocalPlayer(pin.objectId)) mapPinChanged(pin.isClear ? std::nullopt : std::optional(Unpack(pin.position)));
  });
}

void BattleClient::OnDamages(const Packet::Damages& damages) {
  // The frame number decides for the whole message: if the window refuses it, none of its damages
  // is applied.
  if (!damageWindow.Accept(damages.frame)) return;
  for (const Packet::Shared<Packet::Damage>& damage : damages.damages) {
    if (const auto receiver = GetObject<IDamageReceiver>(damage->objectId)) receiver->OnDamagePacket(*damage);
  }
}

void BattleClient::OnBattleResult(const Packet::BattleResult& result) {
  // Only the first result counts, so a repeated message can't replace the contexts.
  if (isBattleResultReceived) return;
  std::vector<Battle::UserContext> contexts;
  for (const Packet::Shared<Packet::PlayerResult>& one : result.playerResults) {
    if (const Ref<PlayerClient> player = GetPlayer(one->objectId)) player->SyncResultValue(*one);
    // Built from the packet and not from the player object, so a player who is no longer here
    // still gets a context.
    if (one->userData) contexts.push_back(Battle::UserContext::FromPacket(*one));
  }
  battle->userContexts = std::move(contexts);
  isBattleResultReceived = true;
}

void BattleClient::OnDisconnected() {
  // A battle server that has only just been started doesn't answer before it has loaded.
  const bool hasConnected = joinWait || isJoinComplete;
  // Only a link that has never been up is retried. With connectAttempts at 3, the first two
  // failures connect again and the third goes on to the exit.
  if (!hasConnected && !isIgnoreError && --connectAttempts > 0) return Connect();
  // This also ends the loop of an open waiting dialog.
  watch.condition.SetValue(Battle::NetworkCondition::Disconnected);
  // The message for a lost match needs a local player who is still standing, and a rule that
  // allows damage at this moment.
  const bool isFighting = localPlayer && !localPlayer->IsKnockOut() && battle->rule->CanGiveDamage();
  RunExit(TextOf(isFighting ? TextUIBattle::CONNECTION_LOST_IN_MATCH : TextUIBattle::CONNECTION_LOST));
}

void BattleClient::RunExit(std::string message) {
  // The first caller wins: a disconnect that follows a refusal can't cover the refusal's message
  // with its own.
  if (!std::exchange(isIgnoreError, true)) ShowErrorAndExit(std::move(message)).EndWith(this).Ignore();
}

Task<> BattleClient::ShowErrorAndExit(std::string message) {
  co_await DialogHelper::ShowInformationDialog(std::move(message), UI::Canvas::System);
  const Own<ResultScreens> result = MakeOwn<ResultScreens>(*battle, /*targetId=*/0);
  // A knocked-out user has their reward also if they lose the connection.
  if (localPlayer && localPlayer->IsKnockOut() && result->HasHomeResult()) {
    const bool isFetched = co_await result->SendGetBattleResult();
    if (!isFetched) co_return;
  }
  battle->Exit(result->Response());
}

Task<> BattleClient::ShowWaitingDialog() {
  const Ref<TextOnlyDialogPresenter> dialog = co_await DialogHelper::ShowTextOnlyDialog(
      TextOf(TextUIBattle::CONNECTION_WAITING), UI::Canvas::System, /*isSharedInstance=*/false);
  // Closes the dialog however the task ends, also when it is cut short along with the client. The
  // dialog itself may be gone by then.
  const Finally close([&] {
    if (dialog) dialog->CloseView().Ignore();
  });
  while (watch.condition.Value() == Battle::NetworkCondition::NoResponse_Level2) co_await NextFrame();
}

// --- Finding objects ---

Ref<PlayerClient> BattleClient::GetPlayer(int32_t objectId) const { return GetObject<PlayerClient>(objectId); }

Ref<PlayerShared> BattleClient::GetPlayerOrLocalPlayer(int32_t objectId) const {
  // Asked first, so that for the viewer's own id the caller gets the local player and not a
  // PlayerClient with the same id.
  if (IsLocalPlayer(objectId)) return localPlayer;
  return GetPlayer(objectId);
}

bool BattleClient::IsLocalPlayer(int32_t objectId) const {
  // Zero means that no id has been given yet; without this test a message with id 0 would match a
  // local player who is still waiting for one.
  return localPlayer && objectId > 0 && localPlayer->GetObjectId() == objectId;
}

std::vector<Ref<PlayerClient>> BattleClient::GetPlayersByTeamId(int32_t teamId) const {
  return PlayersWhere(players, [teamId](const PlayerShared& player) { return player.teamId == teamId; });
}

std::vector<Ref<PlayerClient>> BattleClient::GetPlayersWithoutEnemy() const {
  return PlayersWhere(players, std::not_fn(&PlayerShared::IsEnemy));
}

std::vector<Ref<PlayerClient>> BattleClient::GetEnemyPlayers() const {
  return PlayersWhere(players, std::mem_fn(&PlayerShared::IsEnemy));
}

int32_t BattleClient::GetLivingPlayerNum() const {
  return int32_t(std::ranges::count_if(
      players, [](const Ref<PlayerClient>& player) { return !player->IsEnemy() && !player->IsKnockOut(); }));
}

bool BattleClient::IsAnyLockGreatTreasureChest() const {
  // The tutorial's lock counts as a locked chest, even if there is no great chest at all.
  return isLockByTutorial || std::ranges::any_of(treasureChests, [](const Ref<TreasureChestClient>& chest) {
           return chest->IsGreatTreasureChest() && !chest->IsUnlocked();
         });
}

void BattleClient::ChangeAttackable(bool attackable) {
  for (const Ref<PlayerClient>& player : players) player->ChangeAttackable(attackable);
}

void BattleClient::UpdateTopPlayer() {
  // Chosen anew at each call, so there is no top player while a great chest is locked. This
  // happens before the camera test below, so `topPlayer` stays current even when nothing is
  // filmed.
  topPlayer = nullptr;
  if (!IsAnyLockGreatTreasureChest()) {
    for (const Ref<PlayerClient>& player : players) {
      if (player->IsEnemy() || player->IsKnockOut()) continue;
      // Only more gold displaces the leader: with 50, 80 and 80, the second player stays on top.
      if (!topPlayer || player->status.gold.Value() > topPlayer->status.gold.Value()) topPlayer = player;
    }
  }

  // If the top player is the viewer, the camera films the local player object. Without a top
  // player it films the local player as well.
  const Ref<PlayerShared> filmed = topPlayer ? GetPlayerOrLocalPlayer(topPlayer->GetObjectId()) : localPlayer;
  if (!filmed || !battle->topPlayerCamera || !battle->topPlayerCamera->object->IsActive()) return;
  SceneObject& point = *battle->topPlayerLookPoint;
  FollowTransform& follower = *point.Get<FollowTransform>();
  follower.target = filmed->object;
  follower.positionOffset = filmed->CharacterSettings().lookPointOffset;
  const float share =
      ShareOfStep(CameraSettings::Current().lookPoint.lookActionTargetRotationInterpolation, Time::Delta());
  // Only the heading follows the player, so the view stays level. A share of 0.25 turns the point
  // from 0 to 10 degrees when the player faces 40.
  point.SetRotation(
      FromEuler({0, LerpAngle(ToEuler(point.Rotation()).y, ToEuler(filmed->GetOwnerRotation()).y, share), 0}));
}

}  // namespace Qel
