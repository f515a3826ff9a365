#pragma once

#include <array>
#include <map>
#include <string>

#include "engine/base/Math.h"
#include "engine/object/Object.h"

namespace Qel {

class PlayerServer;
struct AttackParam;
class StateBattle;

// The figures of one match by which the content is tuned. It is made when all players are there.
class MatchTally : public Object {
 public:
  explicit MatchTally(StateBattle& battle);

  // After each frame of the robbery.
  void Update();
  // When the players are ranked: what has happened, in one line that is the same whenever the match is.
  std::string Line() const;
  // The same in more detail, as lines of "count NAME NUMBER" that scripts/soak adds up.
  std::string Counts() const;

 private:
  void Watch(PlayerServer& player);
  void CountUser(std::map<std::string, double>& all) const;
  // How the bots behave between the fights. Called once a second.
  void NoteHabits();
  // Who fights, and how far apart they are, in each half minute. Called once a second.
  void NoteDrama();
  void NoteFight(const PlayerServer& player);
  void NoteHit(const PlayerServer& player, const PlayerServer& attacker, const AttackParam& attack);
  // From a player's leaving the bus to the first hit that it gives or takes.
  float MedianSecondsToFight() const;

  StateBattle& battle;
  std::map<std::string, double> counts;
  std::map<int32_t, float> secondsToFight;  // by object id
  float length = 0;
  float greatChestTime = -1;  // negative while it stands
  int32_t quartersCounted = 0;
  Ref<PlayerServer> richest;
  std::map<int32_t, std::array<Vec3, 2>> lastPlaces;  // a second and two seconds ago, by object id
};

}  // namespace Qel
