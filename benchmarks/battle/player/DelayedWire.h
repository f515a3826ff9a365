#pragma once

#include <functional>
#include <map>

#include "battle/client/BattleClient.h"
#include "battle/protocol/Messages.h"
#include "battle/protocol/link/ClientLink.h"
#include "battle/protocol/link/ServerLink.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "engine/base/Random.h"

namespace Qel {

// A network between the two roles of an offline battle. It runs on the game's time, so a match through a bad line is
// always the same, and takes no longer than another. It carries whole messages.
class DelayedWire {
 public:
  struct Line {
    double delay = 0;  // seconds, each way
    float lost = 0;    // the share of the messages. A reliable one comes later
    double holdInterval = 1e9;
    double hold = 0;  // for so long, and so often, nothing arrives. Half of it is lost, the rest only late
  };

  DelayedWire(StateBattle& battle, const Line& line, uint64_t seed) : line(line), random(seed) {
    battle.battleServer->Link().Attach(*client);
    server->Attach(battle.battleClient->Link());
    server->LetIn(Packet::LocalConnection);
    Packet::ForEachMessage([this]<class M> {
      client->On<M>([this](const M& message) {
        Carry(lastToClient, message, [this](const M& late) { server->Send(Packet::LocalConnection, late); });
      });
      server->On<M>([this](ConnectionId, const M& message) {
        if constexpr (std::same_as<M, Packet::PlayerUpdates>) {
          Gather(message);
        } else {
          Carry(lastToServer, message, [this](const M& late) { client->Send(late); });
        }
      });
    });
  }

  // After each frame.
  void Step(double seconds) {
    now += seconds;
    client->DrainLocal();
    server->DrainLocal();
    SendGathered(seconds);
    for (; !underWay.empty() && underWay.begin()->first <= now; underWay.erase(underWay.begin())) {
      underWay.begin()->second();
    }
  }

  // A cheat's client changes its updates. No batch of them is sent while `isMute`.
  std::function<void(Packet::PlayerUpdate&)> forge;
  bool isMute = false;
  // The newest place that the server has been told, from its next frame on.
  std::optional<Vec3> toldPosition;

 private:
  template <Packet::Message M, class Deliver>
  void Carry(double& lastReliable, const M& message, Deliver deliver) {
    constexpr Packet::Delivery Kind = Packet::DeliveryOf(M::Type);
    const double retryDelay = 2 * line.delay + 0.05;
    double due = now + line.delay;
    while (random.Value() < line.lost) {
      if (Kind == Packet::Delivery::Unreliable) return;
      due += Kind == Packet::Delivery::Reliable ? retryDelay : 0;
    }
    if (const double intoHold = std::fmod(due + line.holdInterval / 2, line.holdInterval); intoHold < line.hold) {
      const bool isLost = random.Value() < 0.5f;
      if (isLost && Kind != Packet::Delivery::Reliable) return;
      // Each is sent again at a time of its own.
      due += line.hold - intoHold + (isLost ? random.Value() * retryDelay : 0);
    }
    if (Kind == Packet::Delivery::Reliable) due = lastReliable = std::max(due, lastReliable);
    underWay.emplace(due, [message, deliver] { deliver(message); });
  }

  // An offline client sends every frame. An online one does so in batches.
  void Gather(const Packet::PlayerUpdates& updates) {
    for (const Packet::Shared<Packet::PlayerUpdate>& update : updates.playerUpdates) {
      Packet::PlayerUpdate& sent = gathered.playerUpdates.emplace_back(*update).Edit();
      if (forge) forge(sent);
      isUrgent |= previous.IsImmediateSendChange(sent);
      previous = sent;
    }
  }

  void SendGathered(double seconds) {
    gatheredFor += seconds;
    if (gathered.playerUpdates.empty()) return;
    if (gatheredFor < BattleParams().environment.playerUpdateIntervalOnline && !isUrgent) return;
    gatheredFor = 0;
    isUrgent = false;
    const Packet::PlayerUpdates batch = std::exchange(gathered, {});
    if (isMute) return;
    Carry(lastToServer, batch, [this](const Packet::PlayerUpdates& late) {
      client->Send(late);
      if (const auto& position = late.playerUpdates.back()->position) toldPosition = Unpack(position);
    });
  }

  const Line line;
  // What the battle's server takes for its client, and the battle's client for its server.
  const Own<Packet::ClientLink> client = MakeOwn<Packet::ClientLink>(1);
  const Own<Packet::ServerLink> server = MakeOwn<Packet::ServerLink>(1);
  double lastToClient = 0, lastToServer = 0;              // when the last reliable message arrives
  std::multimap<double, std::function<void()>> underWay;  // by when they are due
  double now = 0;
  Random random;

  Packet::PlayerUpdates gathered;
  Packet::PlayerUpdate previous;
  double gatheredFor = 0;
  bool isUrgent = false;
};

}  // namespace Qel
