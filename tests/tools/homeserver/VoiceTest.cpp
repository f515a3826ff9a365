/*
 * Takes the tokens that the home server hands to team members to the voice service, and checks who
 * may use a channel and what they hear of each other. A speaker first enters a team and gets both
 * tokens, then puts the login token, and only then exchanges states with the join token. Each
 * exchange reports the speaker's own state and returns that of everyone in the channel.
 */
#include "proto/home.pb.h"
#include "tests/tools/homeserver/Lobby.h"

namespace Qel::Serving {
namespace {

using namespace testing;

class VoiceTest : public Lobby {
 protected:
  struct Speaker : Player {
    std::string loginToken;
    std::string joinToken;
  };

  // A teamId of 0 opens a new team; any other joins that team. The team's id is left in lastTeam
  // for the next speaker.
  Speaker EnterVoice(const std::string& name, int teamId) {
    Speaker speaker{Enter(name)};
    const auto team =
        teamId == 0
            ? speaker.device.Send("createTeam {}").createteam().team()
            : speaker.device.Send(fmt::format("joinTeam {{ byInput {{ teamId: {} }} }}", teamId)).jointeam().team();
    lastTeam = team.teamid();
    speaker.loginToken = speaker.device.Send(fmt::format("vivoxLogin {{ vivoxUserId: '{}' }}", speaker.id))
                             .vivoxlogin()
                             .vivoxlogintoken();
    // The channel is named after the team's id and creation date, so the team has to be known
    // before this token can be requested.
    speaker.joinToken = speaker.device
                            .Send(fmt::format("vivoxJoin {{ vivoxUserId: '{}' vivoxChannelId: '{}-{}' }}", speaker.id,
                                              team.teamid(), team.createdate()))
                            .vivoxjoin()
                            .vivoxjointoken();
    return speaker;
  }
  Answer Put(const char* path, const std::string& body) {
    return service->Respond({.method = "PUT", .path = path, .body = body});
  }
  Answer Exchange(const Speaker& speaker, const std::string& state) {
    // The body is the token, a line break and the state.
    return Put(VoiceService::ChannelPath, speaker.joinToken + "\n" + state);
  }

  int lastTeam = 0;
};

TEST_F(VoiceTest, TellsATeamWhoIsThereAndWhoSpeaks) {
  const Speaker mika = EnterVoice("Mika", 0);
  const Speaker ren = EnterVoice("Ren", lastTeam);
  const Speaker stranger = EnterVoice("Stranger", 0);
  EXPECT_EQ(Exchange(mika, "silent").status, Answer::Forbidden) << "the login comes first";
  for (const Speaker* speaker : {&mika, &ren, &stranger}) {
    EXPECT_EQ(Put(VoiceService::LoginPath, speaker->loginToken).status, Answer::Ok);
  }
  EXPECT_EQ(Exchange(mika, "speaks").body, fmt::format("{} speaks\n", mika.id));
  // The stranger logged in as well but has another team, and so sees only themselves.
  EXPECT_EQ(Exchange(stranger, "silent").body, fmt::format("{} silent\n", stranger.id));
  EXPECT_EQ(Exchange(ren, "silent").body, fmt::format("{} speaks\n{} silent\n", mika.id, ren.id));
  EXPECT_EQ(Exchange(mika, "leaves").status, Answer::Ok);
  EXPECT_EQ(Exchange(ren, "silent").body, fmt::format("{} silent\n", ren.id));
  // Leaving ends the right to the channel: the same token no longer works.
  EXPECT_EQ(Exchange(mika, "silent").status, Answer::Forbidden);

  EXPECT_EQ(Put(VoiceService::LoginPath, "").status, Answer::Forbidden);
  // A line break with nothing before it is an empty token and is forbidden; without a line break
  // the body has no valid form at all.
  EXPECT_EQ(Put(VoiceService::ChannelPath, "\n").status, Answer::Forbidden);
  EXPECT_EQ(Put(VoiceService::ChannelPath, "").status, Answer::BadRequest);
}

}  // namespace
}  // namespace Qel::Serving
