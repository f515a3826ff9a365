/*
 * Join requests fill a map of connections to participant types, which then decides who gets
 * snapshots and whose acknowledgements count.
 */
#include "tools/wiretrial/TrialServer.h"

#include "battle/protocol/JoinRefusal.h"
#include "tools/wiretrial/Trial.h"

namespace Qel {

TrialServer::TrialServer() : link(MakeOwn<Packet::ServerLink>(TrialHistorySize)) {
  link->On<Packet::JoinRequest>([this](ConnectionId from, const Packet::JoinRequest& request) {
    if (const auto refusal = Packet::CheckJoin(request, {})) {
      // A refused connection never enters viewers, so SendWorld skips it.
      link->Send(from, Packet::ToError(*refusal));
      return;
    }
    viewers[from] = request.participantType;
    link->LetIn(from);
    link->Send(from, Packet::JoinResponse{});
  });
  // Without this erase, SendWorld would keep addressing a connection that has gone.
  link->disconnected.Add(&*link, [this](ConnectionId connection) { viewers.erase(connection); });
}

int32_t TrialServer::PlayersFrame() const {
  int32_t frame = 0;
  for (const auto& [connection, type] : viewers) {
    // Players at 3 and 7 give 7; with no players the result stays 0.
    if (type == ParticipantType::Player) frame = std::max(frame, link->AcknowledgedFrame(connection));
  }
  return frame;
}

void TrialServer::Receive() {
  link->Poll();
  link->DrainLocal();
}

void TrialServer::SendWorld() {
  for (const auto& [connection, type] : viewers) link->SendSnapshot(connection, world.SeenBy(type));
}

}  // namespace Qel
