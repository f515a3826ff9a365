#pragma once

// The places of the game's classes within a step, from first to last, so that a touch reaches the picture in the
// frame in which it came: `static constexpr int StepOrder = StepPlace::Players;`
// A class that names no place has 0, and so runs before all of these.
namespace Qel::StepPlace {

enum : int {
  Pad = 1,  // turns touches into keys
  Session,  // takes in packets: the server's, then the client's
  Rule,     // moves the battle through its phases
  Players,  // act on the keys
  Bullets,  // what weapons have spawned
  Volumes,  // attacks, chests and items meet the players where these have moved to
  Pools,    // take a volume back only after it has had its hit
  Hud,      // reticle and auto-aim
  Cockpit,  // the look point, which the cameras follow
};

}  // namespace Qel::StepPlace
