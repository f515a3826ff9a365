#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "battle/protocol/records/Join.h"
#include "proto/battle_host.pb.h"

namespace Qel {

// The users of a match that no home server has seated: what their battle server is given, and what each of them sends.
struct Guests {
  // Their user ids count from 1, and they take the gangs and the cards in turn.
  static Guests Numbered(int count);

  // Writes the two files into `folder`, and returns the server's options that name them.
  std::vector<std::string> ServerOptions(const std::filesystem::path& folder) const;
  // With that user's player session id, if they have a seat.
  Packet::JoinRequest RequestOf(int64_t userId) const;

  ::common::BattleInitInfo initInfo;
  ::Battle::MatchSecrets secrets;
};

}  // namespace Qel
