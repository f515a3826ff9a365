#pragma once

// The order in which the game's classes run within a step, chosen so that a touch affects the picture in the same
// frame: `static constexpr int StepOrder = StepPlace::Players;` The default order is 0, which runs before all of these.
namespace Qel::StepPlace {

enum : int {
  Pad = 1,  // turns touches into keys
  Session,  // takes in packets: the server's, then the client's
  Rule,     // moves the battle through its phases
  Players,  // act on the keys
  Bullets,  // what weapons have spawned
  Volumes,  // attacks, chests and items meet the players where these have moved to
  Pools,    // take a volume back only after it has had its hit
  Hud,      // the rank, the gold and the team mates; the aiming follows the cameras
  Cockpit,  // the look point, which the cameras follow
};

}  // namespace Qel::StepPlace
