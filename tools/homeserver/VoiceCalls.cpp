/*
 * Gives a player the tokens for voice chat, one to log in and one to join a channel. Both handlers
 * first compare the voice user id in the request with the session's user, so no token is issued in
 * another player's name.
 */
#include <fmt/format.h>

#include "proto/home.pb.h"
#include "tools/homeserver/Domain.h"

namespace Qel::Serving {
namespace {

void CheckVoiceUser(const Call& call, const std::string& voiceUserId) {
  if (voiceUserId != std::to_string(call.session.userId))
    throw Refusal(::enm::ERROR_PERMISSION, "that is another player's voice");
}

void VivoxLogin(Call& call, const ::Home::VivoxLogin::Req& request, ::Home::VivoxLogin::Res& answer) {
  CheckVoiceUser(call, request.vivoxuserid());
  answer.set_vivoxlogintoken(call.voice.IssueLogin(call.session.userId));
}

// A team's channel is named after its id and the date of its creation.
void VivoxJoin(Call& call, const ::Home::VivoxJoin::Req& request, ::Home::VivoxJoin::Res& answer) {
  CheckVoiceUser(call, request.vivoxuserid());
  const auto team = call.store.GroupOf<::Home::GetTeam::Res>(call.session.userId);
  // Without a team the `||` stops before `team` is read. For team 12 with creation date 500, only
  // "12-500" passes.
  if (!team || request.vivoxchannelid() != fmt::format("{}-{}", team->id, team->record.team().createdate()))
    throw Refusal(::enm::ERROR_PERMISSION, "that is no channel of the player's team");
  answer.set_vivoxjointoken(call.voice.IssueJoin(call.session.userId, request.vivoxchannelid()));
}

const Domain voice([](Handlers& handlers) {
  handlers.AddSecret(Access::Player, VivoxLogin);
  handlers.AddSecret(Access::Player, VivoxJoin);
});

}  // namespace
}  // namespace Qel::Serving
