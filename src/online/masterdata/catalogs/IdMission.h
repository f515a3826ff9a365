#pragma once

namespace Qel {

// What counts towards a mission and happens on the client alone, which reports it.
enum class IdMission : int {
  TargetTwitter = 41,
  TargetYoutube = 42,
  TargetSendInvitation = 43,
  TargetViewGangProfile = 44,
};

}  // namespace Qel
