// The battle server's connections, and what it does with their messages.

#include "battle/player/roles/PlayerServer.h"
#include "battle/protocol/Messages.h"
#include "battle/server/BattleHost.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "engine/base/Log.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Combine.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "proto/tables/BattleChat.pb.h"

namespace Qel {

namespace {

// A client asks as soon as it is connected.
constexpr float SecondsToJoin = 6;

}  // namespace

// Hooks up the handlers for connections and messages. Only a server with a host dismisses
// connections that don't join in time. Apart from JoinRequest, the handlers look the sender up by
// its connection, so what comes from one that hasn't been admitted is dropped.
void BattleServer::HandleMessages() {
  using namespace Packet;
  if (battle->host) {
    link->connected.Add(this, [this](ConnectionId from) { DismissUnlessJoined(from).EndWith(this).Ignore(); });
  }
  link->disconnected.Add(this, &BattleServer::OnDisconnected);
  link->On<JoinRequest>([this](ConnectionId from, const JoinRequest& request) { TakeJoinRequest(from, request); });
  link->On<PlayerUpdate>([this](ConnectionId from, const PlayerUpdate& update) { TakeUpdate(from, update); });
  link->On<PlayerUpdates>([this](ConnectionId from, const PlayerUpdates& batch) {
    for (const Shared<PlayerUpdate>& update : batch.playerUpdates) TakeUpdate(from, update);
  });
  link->On<AudienceUpdate>([this](ConnectionId from, const AudienceUpdate& update) { ChangeWatched(from, update); });
  link->On<MapPinSync>([this](ConnectionId from, const MapPinSync& pin) { RelayMapPin(from, pin); });
  link->On<ChatRequest>([this](ConnectionId from, const ChatRequest& request) { RelayChat(from, request); });
}

// Or connections that never join would fill the server's places.
Task<> BattleServer::DismissUnlessJoined(ConnectionId connection) {
  co_await Delay(SecondsToJoin);
  if (!link->HasKeptPlace(connection)) link->Network().Disconnect(connection);
}

// A repeated request from a viewer gets a plain response again, not a second player. The request
// is taken by value because it moves on into a task that can outlast this handler.
void BattleServer::TakeJoinRequest(ConnectionId from, Packet::JoinRequest request) {
  if (FindViewer(from)) {
    link->Send(from, Packet::JoinResponse{});  // it is in already
    return;
  }
  // Only a host can refuse here. Without one the optional is empty and the request goes on to the
  // rule.
  if (const auto refusal = battle->host ? battle->host->Authenticate(request) : std::nullopt) {
    Log::Info("a join is refused");
    link->Send(from, Packet::ToError(*refusal));
    return;
  }
  LetRuleJoin(from, std::move(request)).EndWith(this).Ignore();
}

// A join that fails is refused, or its client would wait for an answer.
Task<> BattleServer::LetRuleJoin(ConnectionId from, Packet::JoinRequest request) {
  // The caller ignores how this task ends, so the failure has to be caught here to reach the reply
  // below.
  const Outcome<void> joined = co_await Try(battle->rule->OnEventJoinRequest(from, std::move(request)));
  if (joined) co_return;
  Log::Warning("a join has failed: {}", Log::Describe(joined.failure));
  link->Send(from, Packet::ToError(Packet::JoinRefusal::BattleFull));
  // The client has 6 seconds to read the error or try again. If a later request has made it a
  // viewer by then, it stays connected.
  co_await Delay(SecondsToJoin);
  if (!FindViewer(from)) link->Network().Disconnect(from);
}

// An empty player makes the connection a member of the audience. The viewer is stored before the
// check at the end, because OnDisconnected finds the player through `viewers` when the connection
// has already gone.
void BattleServer::Admit(ConnectionId connection, Ref<PlayerServer> player) {
  viewers.push_back({.connection = connection, .player = player});
  if (player) player->connectionId = connection;
  link->LetIn(connection);
  link->Send(connection, Packet::JoinResponse{});
  if (battle->host) Log::Info("user {} has joined", player ? player->userData.userId : 0);
  // It may have gone while its player was being made.
  if (std::ranges::count(link->Connections(), connection) == 0) OnDisconnected(connection);
}

// The player is looked up before the erase, since the lookup goes through `viewers`. For the
// audience, or a connection that hasn't joined, there is nothing more to do. A player isn't
// removed here: while there is a rule, a bot takes over. The exchange on isDeadLeaveRoom keeps a
// second departure from being reported to the rule.
void BattleServer::OnDisconnected(ConnectionId connection) {
  const Ref<PlayerServer> player = GetPlayerByConnectionId(connection);
  std::erase_if(viewers, [&](const Viewer& viewer) { return viewer.connection == connection; });
  if (!player) return;
  // The match is over for a knocked-out user, so they get their result even if they just disconnect.
  if (battle->rule && player->IsKnockOut() && !std::exchange(player->isDeadLeaveRoom, true))
    battle->rule->OnPlayerLeft(*player);
  player->connectionId.reset();
  if (battle->host) Log::Info("user {} has left", player->userData.userId);
  if (battle->rule) player->SetBot(true);
}

// Ends early once nobody is left to watch. Time is counted in whole frames, so the wait can run
// over by part of one; with zero or less it doesn't wait at all.
Task<> BattleServer::WaitWhileWatched(float seconds) {
  for (; seconds > 0 && !viewers.empty(); seconds -= Time::Delta()) co_await NextFrame();
}

void BattleServer::SendResult(const Packet::BattleResult& result) {
  for (const Viewer& viewer : viewers) link->Send(viewer.connection, result);
}

void BattleServer::LogTotalPacketSizes() const {
  // Without viewers there would be no least or most to read, and the average would divide by zero.
  if (viewers.empty()) return;
  const auto [least, most] = std::ranges::minmax_element(viewers, {}, &Viewer::totalSentBytes);
  size_t total = 0;
  for (const Viewer& viewer : viewers) total += viewer.totalSentBytes;
  Log::Debug("bytes sent to a viewer: {} to {}, {} on average", least->totalSentBytes, most->totalSentBytes,
             total / viewers.size());
}

// The pointer leads into `viewers`, so don't keep it across a join or a disconnect.
Viewer* BattleServer::FindViewer(ConnectionId connection) {
  const auto found = std::ranges::find(viewers, connection, &Viewer::connection);
  return found == viewers.end() ? nullptr : &*found;
}

Ref<PlayerServer> BattleServer::GetPlayerByConnectionId(ConnectionId connection) const {
  const auto found = std::ranges::find(viewers, connection, &Viewer::connection);
  return found == viewers.end() ? nullptr : found->player;
}

// Null unless the message names the sender's own player, so a client can't act for somebody
// else's. Callers drop the message then.
Ref<PlayerServer> BattleServer::OwnPlayer(ConnectionId connection, int32_t objectId) const {
  const Ref<PlayerServer> player = GetPlayerByConnectionId(connection);
  return player && player->GetObjectId() == objectId ? player : nullptr;
}

void BattleServer::TakeUpdate(ConnectionId from, const Packet::Shared<Packet::PlayerUpdate>& update) {
  if (const Ref<PlayerServer> player = OwnPlayer(from, update->objectId)) player->OnEvent(update);
}

// Reports that aren't newer than the last one taken are dropped, so a late packet can't turn the
// view back: after frame 50, those of frames 48 and 50 do nothing.
void BattleServer::ChangeWatched(ConnectionId from, const Packet::AudienceUpdate& update) {
  Viewer* viewer = FindViewer(from);
  if (!viewer || update.frame <= viewer->referenceFrame) return;
  if (viewer->player && !viewer->player->IsKnockOut()) return;  // a player would learn where everybody is
  viewer->referenceFrame = update.frame;
  // Only a real change of target starts a new run of complete sends. A repeated report just moves
  // the frame on.
  if (std::exchange(viewer->referenceObjectId, update.objectId) == update.objectId) return;
  viewer->completeSendsLeft = BattleParams().environment.worldSnapshotReferenceChangeBufferSize;
}

// A turn is earned every 0.1 seconds, up to 10, and a message costs one. With 0.4 turns left and
// 0.25 seconds passed there are 2.9, so the message goes out and 1.9 remain. `from` must be a
// viewer, as the pointer isn't checked; both callers have made sure through OwnPlayer.
bool BattleServer::TakeRelayTurn(ConnectionId from) {
  constexpr float SecondsForATurn = 0.1f;
  constexpr float MostTurns = 10;
  Viewer& viewer = *FindViewer(from);
  // The clock moves on even if the turn is then refused. No time is lost by that, since it has
  // been added as a fraction of a turn.
  const float passed = battle->ElapsedTime() - std::exchange(viewer.lastRelayTime, battle->ElapsedTime());
  viewer.relayTurns = std::min(viewer.relayTurns + passed / SecondsForATurn, MostTurns);
  if (viewer.relayTurns < 1) return false;
  --viewer.relayTurns;
  return true;
}

void BattleServer::RelayMapPin(ConnectionId from, const Packet::MapPinSync& pin) {
  const Ref<PlayerServer> sender = OwnPlayer(from, pin.objectId);
  if (!sender || !TakeRelayTurn(from)) return;
  for (const Viewer& viewer : viewers) {
    if (!viewer.player || viewer.player == sender || viewer.player->teamId != sender->teamId) continue;
    // The packet carries the receiver's own object id, not the sender's.
    link->Send(viewer.connection,
               Packet::MapPinSync{viewer.player->GetObjectId(), pin.time, pin.position, pin.isClear});
  }
}

void BattleServer::RelayChat(ConnectionId from, const Packet::ChatRequest& request) {
  const Ref<PlayerServer> sender = OwnPlayer(from, request.objectId);
  // The turn is taken last, so a line dropped for another reason doesn't use one up.
  if (!sender || request.IsEmotion() || !BattleChatCatalog::I()->FindById(request.chatId) || !TakeRelayTurn(from))
    return;
  // Unlike a pin, a line goes to every viewer: the sender, the other teams and the audience too.
  for (const Viewer& viewer : viewers) link->Send(viewer.connection, Packet::Chat{request.objectId, request.chatId});
  if (battle->rule->TeamProgress() == TeamSurvivalProgress::PlayingRobberyPhase) ++sender->result.chatCount;
}

}  // namespace Qel
