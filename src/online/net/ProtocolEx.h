#pragma once

#include <string>
#include <vector>

#include "core/game/Character.h"
#include "engine/base/Math.h"
#include "engine/task/Task.h"
#include "online/net/Results.h"
#include "proto/Forward.h"

// The home server's records in the game's terms. A record that lacks a part throws AbsentRecord; a catalogue that
// isn't loaded, or lacks the row, ParamException.
namespace Qel::ProtocolEx {

// The store that this build is sold in.
::enm::AppType GetAppType();

// Bought and granted together.
int32_t Total(const ::common::Credit& credit);
Vec2 ToVector2(const ::common::HomeVector2& vector);
// Whether it tells of a post, a reply or an invitation to a team.
bool IsOfCommunity(const ::Notification_Remote& notification);

// Parts that the master data doesn't know are left off.
Game::Character ToBattle(const ::common::Character& character);
// In its chosen costume. Throws std::out_of_range if it has no such one.
::common::Character ToCharacter(const ::common::Gangster& gangster);
// Whether both look the same. `other` may be null.
bool ModelEquals(const ::common::Character& self, const ::common::Character* other);

struct BulletLevel {
  bool operator==(const BulletLevel&) const = default;

  int level = 1;
  int limitBreakCount = 0;
};
// The lowest for a bullet without a row.
BulletLevel GetBulletLevel(const ::common::BattleBullet& bullet);
::common::BattleBullet ToBattle(const ::common::Bullet& owned);
// By their position.
std::vector<int32_t> GetBulletIds(const ::common::Magazine& magazine);

// It loads the catalogue and the texts that it needs.
Task<std::string> Name(::common::Reward reward);
std::string CountString(const ::common::Reward& reward);
// What buying it grants.
std::vector<::common::Reward> ToReward(const ::Home::GetProduct_Product& product);

}  // namespace Qel::ProtocolEx
