// How near the server's figure of a player stays to what their client reports, and what false reports gain.

#include <benchmark/benchmark.h>

#include "battle/ai/Draws.h"
#include "battle/ai/PlayerIntelligencePadControl.h"
#include "battle/attack/ShotRay.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/protocol/values/KeyFlag.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/status/Card.h"
#include "battle/weapons/Weapon.h"
#include "benchmarks/battle/player/DelayedWire.h"
#include "core/helpers/Vectors.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

constexpr int32_t FourTeamsOfThree = 102;
// Fields left out keep their defaults, so this line loses nothing, and with a hold of 0 the test
// for one in Carry never succeeds.
constexpr DelayedWire::Line GoodLine{.delay = 0.01};
// For a reliable message each loss adds 2 * 0.15 + 0.05 = 0.35 seconds. The holds fall where
// fmod(due + 10, 20) is below 2, so at 10 to 12 seconds of the wire's time, then at 30 to 32 and
// so on.
constexpr DelayedWire::Line BadLine{.delay = 0.15, .lost = 0.05f, .holdInterval = 20, .hold = 2};

// Steers the local player through the pad's driver, and does everything that moves one: it walks, dashes, dodges, leaps
// from what it has climbed, warps, shoots, uses its gang's skills and stands still.
class RestlessUser final : public PlayerIntelligence {
 public:
  RestlessUser(LocalPlayer& player, PlayerServer& server) : PlayerIntelligence(player), server(server), pad(player) {}

  // The walk, dash and fire keys are cleared first, since Act sets only those that its activity
  // needs. The pad's driver runs last and so sees this frame's choice. Both timers stand still in
  // the bus.
  void Update(float deltaTime) override {
    KeyInput& key = owner->localTempKey;
    key.isInputWalk = key.isInputDash = key.boolLongTouch = false;
    key.screenDirection = {};
    key.screenDistance = 0;
    if (owner->GetState() == PlayerStateId::Invisible) {
      key.trgBusTakeOff = owner->battle->rule->CanLeaveBus();
    } else {
      if ((secondsLeft -= deltaTime) <= 0) Choose();
      if ((secondsToWarp -= deltaTime) <= 0) UseWarpCard(key);
      Act(key, deltaTime);
    }
    pad.Update(deltaTime);
  }

 private:
  enum Activity { Walk, Dash, Dodges, Shoot, GangAction, GangSkill, Stand, Count };

  void Choose() {
    activity = Activity(Random::Shared().Range(0, Count));
    // If the first draw is even over the seven, Dash comes up in 0.3 + 0.7 / 7 = 40 percent of the
    // choices and each other activity in 10.
    if (Draws::Chance(0.3f)) activity = Dash;
    secondsLeft = activity == Dodges ? Draws::Between(0.3f, 1.2f) : Draws::Between(1, 4);
    course = Draws::Between(0, 360);
    hasAsked = false;
    // Only the server's gauge is filled here. Act holds the skill back until the owner's own
    // status shows a full one.
    if (activity == GangSkill) server.status.gangSkillPower.SetValue(server.status.gangSkillPowerMax);
  }

  // The card acts a moment later, whatever the player does by then.
  void UseWarpCard(KeyInput& key) {
    constexpr int32_t WarpCard = 32;
    for (PlayerShared* player : {owner.Get(), static_cast<PlayerShared*>(&server)}) {
      player->cards[0] = MakeOwn<Battle::Card>(*player, 0, &BulletDataCatalog::I()->GetById(WarpCard), 1);
      player->cards[0]->Setup();
    }
    key.useCardTimeCounts[0] = 0.2f;
    secondsToWarp = Draws::Between(5, 12);
  }

  void Act(KeyInput& key, float deltaTime) {
    constexpr float DegreesPerSecond = 400;
    float& yaw = owner->cockpit->lookPointEulerAngles.y;
    // At this rate a half turn takes 180 / 400 = 0.45 seconds. Only the difference from the course
    // is used, so a course beyond 360 does no harm.
    yaw += std::clamp(DeltaAngle(yaw, course), -DegreesPerSecond * deltaTime, DegreesPerSecond * deltaTime);
    if (activity == Stand) return;
    if (activity == GangAction) return UseGangAction(key);
    key.isInputWalk = true;
    key.screenDirection = activity == Shoot ? Vec2(1, 0) : Vec2(0, 1);
    if (activity == Dash) key.isInputDash = true;
    if (activity == Shoot) key.boolLongTouch = true;
    if (activity == Dodges && owner->States().dodge.CanInputDodge() && !key.trgDodge) {
      key.screenDirectionFlick = Normalized(Vec2(Draws::Between(-1, 1), Draws::Between(-1, 1)));
      key.Dodge(*owner);
    }
    if (activity == GangSkill && !hasAsked && owner->status.GangSkillPowerRate() >= 1) {
      key.GangSkill(*owner);
      hasAsked = true;
    }
    // Off the wall that it has met.
    stuckSeconds = owner->motion.MoveSpeed() < 1 ? stuckSeconds + deltaTime : 0;
    // The turn is at least 90 degrees either way, so the new course doesn't lead back into the
    // same wall head on. Starting the count again gives it 0.7 seconds to get going.
    if (stuckSeconds > 0.7f) course += Draws::Between(90, 270), stuckSeconds = 0;
  }

  // Holds the key until the charge has begun, then lets go once there is some charge and at most 2
  // seconds of the activity are left. With a draw of 3.5 seconds it holds on for at least 1.5,
  // with one of 1.8 it lets go at the first charge. From then on hasAsked keeps the key up.
  void UseGangAction(KeyInput& key) {
    key.isInputGangAction = !hasAsked;
    if (hasAsked || owner->GetState() != PlayerStateId::GangActionCharging) return;
    if (!owner->status.gangAction || owner->status.gangAction->chargeLevel.value <= 0 || secondsLeft > 2) return;
    key.GangAction(*owner);
    hasAsked = true;
  }

  PlayerServer& server;
  PlayerIntelligencePadControl pad;
  Activity activity = Stand;
  float secondsLeft = 0;
  float secondsToWarp = 5;
  float course = 0;
  float stuckSeconds = 0;
  bool hasAsked = false;
};

// A match in which a wire joins the two roles as if the server were far away.
class WiredMatch : public BattleTest {
 public:
  // The match reaches play before the wire takes over both ends. The shared random numbers start
  // again from the wire's seed, whatever the start has drawn. The wire is built in place, as its
  // handlers hold its address.
  WiredMatch(int32_t gang, const DelayedWire::Line& line, uint64_t seed = 0) {
    StartBattle({.rule = Battle::Rule::TeamSurvival, .stageId = FourTeamsOfThree}, Game::CharacterId{gang});
    SetClock(Rule().timeOfGreeting, 0);
    PlayUntil([] { return Rule().IsPlaying(); });
    TheBattle().regulation.isOnline = true;
    Random::Shared() = Random(seed);
    wire.emplace(TheBattle(), line, seed);
  }

  // The order counts. The wire delivers at the end of a step, so a position told then has been
  // through a server frame when the next step compares it with the figure. A step without news
  // keeps the old distance.
  void Step() {
    RunFrames();
    Server().Heal(float(Server().status.maxHp.Value()));
    Server().status.AddStamina(float(Server().status.maxStamina.Value()));
    // Without news, the server can't do better than to move the figure on.
    if (const auto told = std::exchange(wire->toldPosition, std::nullopt))
      distance = glm::distance(*told, Server().GetOwnerPosition());
    wire->Step(FrameSeconds);
  }

  using BattleTest::FrameSeconds;
  using BattleTest::Local;
  using BattleTest::Rule;
  using BattleTest::Server;
  using BattleTest::TheBattle;

  std::optional<DelayedWire> wire;
  float distance = 0;  // of the server's figure from the newest report, when that reached the server

 private:
  void TestBody() override {}
};

// Honest players, of gangs whose skills rush, leap, teleport and warp. A figure is behind when it is more than a metre
// from the newest report. How often that happens depends on where the player runs, so each repetition plays
// another match.
void FigureBehindReports(benchmark::State& state) {
  constexpr float Far = 1;
  constexpr int Frames = 150 * 60;
  // Static, so it counts on through repetitions and arguments: the 2 * 4 * 5 = 40 matches of a
  // full run get the seeds 1 to 40.
  static uint64_t seed = 0;
  WiredMatch match(int32_t(state.range(1)), state.range(0) ? BadLine : GoodLine, ++seed);
  WiredMatch::Local().intelligencePadControl = MakeOwn<RestlessUser>(WiredMatch::Local(), WiredMatch::Server());
  int frames = 0, behind = 0, spell = 0, longest = 0;
  float farthest = 0;
  for (auto _ : state) {
    for (int frame = 0; frame < Frames && !WiredMatch::Server().IsKnockOut(); ++frame) {
      match.Step();
      // Frames in the bus count neither as played nor as near, so they don't water down the
      // percentage.
      if (WiredMatch::Server().GetState() == PlayerStateId::Invisible) continue;
      ++frames;
      const bool isBehind = match.distance > Far;
      behind += isBehind;
      spell = isBehind ? spell + 1 : 0;
      longest = std::max(longest, spell);
      farthest = std::max(farthest, match.distance);
    }
  }
  state.counters["played_s"] = double(frames) * WiredMatch::FrameSeconds;
  state.counters["behind_percent"] = 100.0 * behind / frames;
  state.counters["longest_s"] = longest * WiredMatch::FrameSeconds;
  state.counters["farthest_m"] = farthest;
}
BENCHMARK(FigureBehindReports)
    ->Name("player/FigureBehindReports")
    ->ArgNames({"bad_line", "gang"})
    ->ArgsProduct({{0, 1}, {1, 2, 3, 5}})
    ->Iterations(1)
    ->Repetitions(5)
    ->Unit(benchmark::kSecond);

// A client that tells the server whatever suits it. Its own player stays where it is.
class Cheat {
 public:
  // KeysOnly leaves the position out of the updates, Complete sends none. The values index the
  // roofs in FalseReports, so they must stay 0 to 2.
  enum Silence { None, KeysOnly, Complete };

  // The wire calls this for each of the client's updates before it joins a batch. The way is
  // measured anew from the server's figure, so the keys keep pointing at the claim while the
  // figure moves. The real input is wiped. The handler captures this, so the match mustn't step
  // once the Cheat is gone.
  explicit Cheat(WiredMatch& match) : match(match) {
    match.wire->forge = [this](Packet::PlayerUpdate& update) {
      update.position = {};
      if (!isWithoutPosition) update.position = Packet::Pack(claim);
      const Vec3 way = ProjectOnPlane(claim - WiredMatch::Server().GetOwnerPosition(), Axis::Up);
      Packet::KeyInput& key = update.key.Edit();
      key = {};
      key.worldDirection = Packet::Pack(Normalized(way));
      key.screenDirection = Packet::Pack(Vec2(0, 1));
      key.screenDistance = 1;
      key.actionRotationY = YawOf(way);
      update.rotation = Packet::Pack(Vec2(0, YawOf(way)));
      for (const KeyFlag flag : held) Packet::SetFlag(key.flag, flag);
    };
  }

  void PutAt(const Vec3& place) {
    claim = place;
    held.clear();
    WiredMatch::Server().SetStartPosition(place);
    Run(3.5f);  // until the server expects no jump any more
  }
  // Returns how far the figure has got.
  float Run(float seconds) {
    // The result is the straight line from the first place to the last, whatever the way between.
    // Time rounds up to whole frames, and 0 seconds run none.
    const Vec3 before = WiredMatch::Server().GetOwnerPosition();
    for (; seconds > 0; seconds -= float(WiredMatch::FrameSeconds)) match.Step();
    return glm::distance(before, WiredMatch::Server().GetOwnerPosition());
  }
  // Change the claim after this returns, so that it is the first news after the gap. The wire
  // throws muted batches away, so none of them arrive late.
  void BeSilent(Silence silence, float seconds) {
    isWithoutPosition = silence == KeysOnly;
    match.wire->isMute = silence == Complete;
    Run(seconds);
    isWithoutPosition = match.wire->isMute = false;
  }

  bool CanWalk(const Vec3& from, const Vec3& to) {
    const Task<Path> search = Navigation::FindPath(from, to);
    while (!search.IsDone()) match.Step();
    return !search.Result().corners.empty() && !search.Result().isPartial;
  }

  Vec3 claim;
  std::vector<KeyFlag> held;

 private:
  WiredMatch& match;
  bool isWithoutPosition = false;
};

const std::vector<KeyFlag> DashKeys{KeyFlag::InputWalk, KeyFlag::InputDash};
const std::vector<KeyFlag> ShootingKeys{KeyFlag::InputWalk, KeyFlag::LongTouch, KeyFlag::Aiming, KeyFlag::Touch3D};

// Level ground, 25 m long, without anything in the way.
std::pair<Vec3, Vec3> FindStraight() {
  constexpr float Length = 25;
  for (float x = -80; x < 80; x += 3) {
    for (float z = -80; z < 80; z += 3) {
      for (const Vec3& way : {Vec3(Length, 0, 0), Vec3(0, 0, Length)}) {
        const auto start = Navigation::NearestPoint({x, 0, z}, 1);
        const auto end = start ? Navigation::NearestPoint(*start + way, 0.5f) : std::nullopt;
        if (!end || std::abs(end->y - start->y) > 0.1f) continue;
        // The sphere spans 0.9 - 0.7 = 0.2 to 0.9 + 0.7 = 1.6 metres above the ground, so the
        // level floor itself doesn't stop it.
        const Vec3 center = *start + Axis::Up * 0.9f;
        if (!Physics::SphereCast({center, Normalized(way)}, 0.7f, Length,
                                 {ObstacleLayers, *WiredMatch::Server().object}))
          return {*start, *end};
      }
    }
  }
  throw std::runtime_error("the stage has no straight");
}

// What false reports gain. Honest players dash at 7.7 metres a second, and walk at 3.1 while they shoot.
void FalseReports(benchmark::State& state) {
  WiredMatch match(1, GoodLine);
  PlayerServer& player = WiredMatch::Server();
  while (player.GetState() == PlayerStateId::Invisible) {
    WiredMatch::Local().localTempKey.trgBusTakeOff = true;
    match.Step();
  }
  for (int frame = 0; frame < 600; ++frame) match.Step();
  WiredMatch::TheBattle().battleServer->ChangeAttackable(false);
  player.flag.isCanAttack.SetValue(true);
  Cheat cheat(match);
  const auto [start, end] = FindStraight();

  for (auto _ : state) {
    for (const auto& [name, keys] : {std::pair("dash_pace", DashKeys), std::pair("shooting_pace", ShootingKeys)}) {
      // With the 0.75 seconds before, each run lasts 2.5 seconds. At 7.7 metres a second that is
      // 19.25 metres, so an honest dash doesn't reach the end of the 25, which would lower the
      // average.
      constexpr float Seconds = 1.75f;
      cheat.PutAt(start);
      cheat.held = keys;
      cheat.claim = end;
      cheat.Run(0.75f);  // until it has used up its reserve
      state.counters[name] = cheat.Run(Seconds) / Seconds;
    }
    for (const auto& [name, silence] :
         {std::pair("leap_without_position", Cheat::KeysOnly), std::pair("leap_in_silence", Cheat::Complete)}) {
      cheat.PutAt(start);
      cheat.BeSilent(silence, 2.6f);
      cheat.claim = end;
      // An honest dash covers 0.77 metres in this time, so anything far beyond that is a leap.
      state.counters[name] = cheat.Run(0.1f);
    }

    int places = 0;
    std::array<int, 3> roofs{};
    for (float x = -70; x <= 70; x += 14) {
      for (float z = -70; z <= 70; z += 14) {
        const auto ground = Navigation::NearestPoint({x, 0, z}, 3);
        if (!ground) continue;
        std::optional<Vec3> roof;
        // Up to 12 directions with 3 rays each. The outer loop ends at the first direction with a
        // roof, but the inner one runs on, so the farthest fitting distance in it wins.
        for (float yaw = 0; yaw < 360 && !roof; yaw += 30) {
          for (const float distance : {5.0f, 9.0f, 13.0f}) {
            const Vec3 above = *ground + FromEuler({0, yaw, 0}) * Vec3(0, 0, distance) + Axis::Up * 40.0f;
            const RaycastHit hit = Physics::Raycast({above, -Axis::Up}, 50, {GroundLayers, *player.object});
            // A normal above 0.9 allows a slope of nearly 26 degrees. The height limits leave out
            // the street itself and anything 15 metres up or more.
            if (hit && hit.normal.y > 0.9f && hit.point.y > ground->y + 5 && hit.point.y < ground->y + 15)
              roof = hit.point;
          }
        }
        if (!roof || cheat.CanWalk(*ground, *roof)) continue;
        ++places;
        for (const Cheat::Silence silence : {Cheat::None, Cheat::KeysOnly, Cheat::Complete}) {
          cheat.PutAt(*ground);
          for (int tries = 0; tries < 3; ++tries) {
            cheat.BeSilent(silence, silence == Cheat::None ? 0 : 2.6f);
            cheat.claim = *roof;
            cheat.Run(1);
          }
          // Being high isn't enough: a figure still in the air doesn't count. The 5 metres match
          // the lowest roof accepted above.
          roofs[silence] += player.motion.isLand && player.GetOwnerPosition().y > ground->y + 5;
        }
      }
    }
    state.counters["places"] = places;
    state.counters["roofs"] = roofs[Cheat::None];
    state.counters["roofs_without_position"] = roofs[Cheat::KeysOnly];
    state.counters["roofs_in_silence"] = roofs[Cheat::Complete];
  }
}
BENCHMARK(FalseReports)->Name("player/FalseReports")->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace Qel
