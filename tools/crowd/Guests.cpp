/*
 * Seats a match by hand, so that a battle server can be run and joined without a home server.
 * Numbered fills two records that have to agree, the players in one and a session id for each seat
 * in the other. ServerOptions hands both to the server as files, and RequestOf builds a client's
 * join request from the same records, so the two sides match as long as the records aren't changed
 * in between.
 */
#include "tools/crowd/Guests.h"

#include <fstream>

#include <fmt/format.h>
#include <google/protobuf/util/json_util.h>

#include "battle/protocol/MessageUtility.h"

namespace Qel {
namespace {

constexpr int GangIds[] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 501};
constexpr int CardCount = 45;
constexpr int CardSlots = 4;
constexpr int FirstRankId = 101;

std::string WritePrivately(const std::filesystem::path& file, const google::protobuf::Message& record) {
  std::string json;
  // A stream that failed to open also fails at the output, so one test covers both. The stream is
  // a temporary of the condition and is closed before the permissions change.
  if (!google::protobuf::util::MessageToJsonString(record, &json).ok() || !(std::ofstream(file) << json)) {
    throw std::runtime_error("can't write " + file.string());
  }
  std::filesystem::permissions(file, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
  return file;
}

}  // namespace

Guests Guests::Numbered(int count) {
  Guests guests;
  guests.initInfo.set_battleid("guests");
  guests.secrets.set_secret("secret of the match");
  for (int index = 0; index < count; ++index) {
    auto& player = *guests.initInfo.add_player();
    player.set_userid(index + 1);
    player.mutable_profile()->set_name(fmt::format("Guest {}", player.userid()));
    player.mutable_battlerank()->set_rankid(FirstRankId);
    // There are 13 gangs: index 12 gets 501, and index 13 starts again with 1.
    player.mutable_gang()->set_id(GangIds[index % std::size(GangIds)]);
    player.mutable_gang()->mutable_costume();
    for (int slot = 0; slot < CardSlots; ++slot) {
      // Each guest takes the next four cards. Index 0 gets 1 to 4, and index 11 gets 45, 1, 2, 3,
      // as the numbers wrap at 45.
      player.add_bullet()->set_bulletid((index * CardSlots + slot) % CardCount + 1);
    }
    auto& seat = *guests.secrets.add_seat();
    seat.set_userid(player.userid());
    seat.set_playersessionid(fmt::format("secret of seat {}", player.userid()));
  }
  return guests;
}

std::vector<std::string> Guests::ServerOptions(const std::filesystem::path& folder) const {
  return {"--game-session=" + initInfo.battleid(), "--init-info=" + WritePrivately(folder / "init.json", initInfo),
          "--match-secrets=" + WritePrivately(folder / "secrets.json", secrets)};
}

Packet::JoinRequest Guests::RequestOf(int64_t userId) const {
  Packet::JoinRequest request{.userData = Packet::UserData{.userId = userId},
                              .gameSessionId = initInfo.battleid(),
                              .protocolHash = std::string(Packet::MessageUtility::MessageHash())};
  for (const auto& seat : secrets.seat()) {
    if (seat.userid() == userId) request.playerSessionId = seat.playersessionid();
  }
  return request;
}

}  // namespace Qel
