#pragma once

#include <set>
#include <span>
#include <string>
#include <vector>

#include "battle/protocol/records/PlayerUpdate.h"
#include "tests/game/BattleTest.h"

namespace Qel {

class PlayerClient;

// What shows that a move has worked.
enum class Proof {
  HurtsDummy,
  MovesPlayer,
  HurtsWithNextShot,  // again and again
  HurtsAfterShot,     // with what the main weapon has left
  MarksDummy,
  SpawnsObject,
};

struct KitMove {
  enum class Kind { Weapon, Melee, Action, Skill };

  Kind kind;
  float dummyDistance;
  Proof proof = Proof::HurtsDummy;
};

struct KitCase {
  std::string name;
  int32_t gang;
  std::string code;  // in the names of its content
  std::vector<KitMove> moves;
  size_t companions = 0;  // spawned objects that last for the whole battle
};

inline void PrintTo(const KitCase& kit, std::ostream* out) { *out << kit.name; }

// One row for each gang.
std::span<const KitCase> KitCases();
std::string_view NameOf(KitMove::Kind kind);

// Plays a gang's moves against a dummy in the trial. The local player plays a move first. What it has reported to the
// server is then sent again for a second player of the same gang, whom the local player watches.
class KitFixture : public BattleTest {
 protected:
  // Open ground in the trial.
  static constexpr Vec3 Start{8, 0, -30};
  // A truck stands 20 m ahead of that, but not ahead of this.
  static constexpr Vec3 LongLane{14, 0, -30};
  static constexpr int FramesPerSecond = 30;

  // What one move has done, from its first key to its player's rest.
  struct Outcome {
    bool isProven = false;
    int serverAttacks = 0;
    int shownAttacks = 0;
    std::set<std::string> effects;  // and the replicas that draw something
    std::set<std::string> sounds;
  };

  using BattleTest::BattleTest;

  void StartKit(const KitCase& kit);
  Outcome PlayLocally(const KitMove& move);
  Outcome ReplayRemotely(const KitMove& move);
  // Called after each frame of those two.
  virtual void OnMoveFrame(const Outcome&) {}

  // Puts the dummy there, unhurt and at rest.
  void PlaceDummy(const Vec3& position);
  // Turns the camera a little towards the target, as a finger would.
  static void AimAt(const AimTarget& target);
  void AimAtDummy() { AimAt(*dummy); }
  static void HoldFire() { Keys().boolAiming = Keys().bool3DTouch = true; }
  static void ReleaseFire() { Keys().boolAiming = Keys().bool3DTouch = false; }

  static bool IsIdle();
  // Waits until the objects, attack volumes, effects and looping sounds that have appeared since StartKit are gone.
  // Returns the names of those that stay.
  std::set<std::string> AwaitLeftovers();

  Ref<PlayerServer> dummy;
  Ref<PlayerServer> remote;

 private:
  struct Report {
    Packet::PlayerUpdate update;
    bool fillsSkillGauge = false;
    std::optional<Vec3> dummyPlace;
  };

  void BeginMove(const KitMove& move, PlayerServer& server, PlayerShared& shown);
  Outcome EndMove();
  // Runs frames of the move until the condition holds.
  bool PlayUntil(const std::function<bool()>& condition, float seconds);
  void PlayFor(float seconds, const std::function<void()>& eachFrame = {});
  void Observe();
  bool IsProven() const;

  void Shoot();
  void Strike();
  void MissAShot();
  void UseGangAction();
  void UseSkill();
  std::set<std::string> Leftovers() const;

  const KitCase* kit = nullptr;
  std::set<std::string> scenery;  // the effects and loops that were there before any move
  std::vector<Report> reports;    // of the last local move, one for each frame

  const KitMove* move = nullptr;
  Ref<PlayerServer> attacker;
  Own<Object> moveListener;
  Outcome outcome;
  int hitsTaken = 0;
  size_t objectsBefore = 0;
};

}  // namespace Qel
