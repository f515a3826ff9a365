/*
 * Plays one client that checks every world it rebuilds against a TestWorld of its own and counts
 * the results in its report. Diffs reach OnDiff through a handler on the link. The silent
 * spectator rebuilds them apart from the link, while the other roles let the link accept them.
 */
#include "tools/wiretrial/TrialClient.h"

#include "battle/protocol/records/Join.h"

namespace Qel {

TrialClient::TrialClient(TrialRole role) : link(MakeOwn<Packet::ClientLink>(TrialHistorySize)), report{role} {
  link->connected.Add(&*link, [this] { Join(); });
  link->On<Packet::JoinResponse>([this](const Packet::JoinResponse&) { report.isAdmitted = true; });
  link->On<Packet::WorldSnapshotDiff>([this](const Packet::WorldSnapshotDiff& diff) { OnDiff(diff); });
}

void TrialClient::Join() {
  link->Send(
      Packet::JoinRequest{.participantType = Participant(), .protocolHash = Packet::MessageUtility::MessageHash()});
}

void TrialClient::Receive() {
  link->Poll();
  link->DrainLocal();
  report.drops = link->Dropped();
  report.damagedDatagrams = link->Network().Dropped().damaged;
}

void TrialClient::OnDiff(const Packet::WorldSnapshotDiff& diff) {
  const auto snapshot = report.role == TrialRole::SilentSpectator ? unacknowledged.Rebuild(diff) : link->Accept(diff);
  if (!snapshot) return;

  while (world.Frame() < snapshot->frame) world.Step();
  // By now the client's own world has stepped up to the snapshot's frame, so the two can be
  // compared as this role sees them.
  if (snapshot != world.SeenBy(Participant())) ++report.wrongSnapshots;
  // The server may send a frame repeatedly. A repeat is still compared above, but counting it
  // would distort the bytes per frame.
  if (snapshot->frame == report.lastFrame) return;
  if (report.firstFrame == 0) report.firstFrame = snapshot->frame;
  report.lastFrame = snapshot->frame;
  ++report.frames;
  // Frames start at 1, so a baseline of 0 stands for none.
  if (diff.baselineFrame == 0) ++report.fullFrames;
  report.bytes += diff.delta.bytes.size();
}

ParticipantType TrialClient::Participant() const {
  return report.role == TrialRole::Player ? ParticipantType::Player : ParticipantType::Audience;
}

}  // namespace Qel
