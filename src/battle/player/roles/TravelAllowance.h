#pragma once

namespace Qel {

// How far a player may have got since the server last followed a report of their client: the arithmetic of
// ReportedWay, in metres and seconds. Time earns metres, and each followed report pays for its distance.
//
// An honest client has to be followed at once, also after its line has stalled. A cheat can claim all that such a
// client reports, so no purse holds more than the honest one needs.
class TravelAllowance {
 public:
  // What the server knows about the player in one frame.
  struct Frame {
    float seconds = 0;
    bool isHeard = false;  // some update of the client has come
    bool isOnGround = false;
    float topSpeed = 0;  // that the stick can reach
    float moved = 0;     // how far the server itself has moved them, seen from above
  };
  void Earn(const Frame& frame);
  // For a player who sits in a bus, which each side drives by itself.
  void Fill();
  // The client will jump up to so far, and onto a wall, as soon as it hears of it.
  void AllowJump(float distance);

  // What a walk can cost now, and how much higher it may end.
  float Reach() const { return own + extra; }
  float Climb() const { return climb; }
  void Pay(float distance, float rise);
  // Whether it is too far for a walk, but a jump was allowed.
  bool IsJump(float distance) const { return distance > Reach() && distance <= jump; }
  void PayJump(float distance, float rise);

 private:
  float own = 0;    // what the stick can have done since the last report, and a reserve
  float extra = 0;  // what only happens now and then: a silence, or a skill's rush, which one side begins later
  float jump = 0;
  float climb = 0;

  float silence = 0;   // seconds since the last update
  float jumpTime = 0;  // seconds for which the jump is still allowed
  float lead = 0;      // how far the server's moves are ahead of the stick's. Metres above 0 are earned at once
};

}  // namespace Qel
