// The program as a battle server, in this process and with its clock in the test's hand, against clients over UDP.

#include <csignal>
#include <list>
#include <thread>

#include "app/FirstScene.h"
#include "battle/attack/ShotRay.h"
#include "battle/player/roles/ReportedWay.h"
#include "battle/protocol/values/KeyFlag.h"
#include "battle/settings/BattleParamSettings.h"
#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "home/team/MatchingPresenter.h"
#include "home/team/TeamPresenter.h"
#include "online/net/NetworkConfig.h"
#include "online/user/UserManager.h"
#include "tests/game/BattleTest.h"
#include "tests/game/OpenScreen.h"
#include "tools/crowd/Guests.h"
#include "tools/crowd/HostileClient.h"
#include "tools/homeserver/Matches.h"
#include "tools/lossyrelay/LossyRelay.h"

namespace Qel {
namespace {

using namespace std::chrono_literals;
using Progress = TeamSurvivalProgress;
using ::testing::HasSubstr;
using ::testing::Not;

constexpr int32_t FourTeamsOfThree = 102;
// Thirty-six places, enough for the fifteen guests of the test with hostile clients.
constexpr int32_t TwelveTeamsOfThree = 101;
// Twenty steps make a second of the match.
constexpr float StepSeconds = 0.05f;

// Serve() restarts the engine as a battle server, and Connect() or Join() adds clients that talk
// to it over a real port. One thread drives both sides through Step(). A usual test serves, joins,
// calls BeginTheRobbery(), changes something on the server through PlayerOf() or in what a client
// sends, steps on, and compares the two sides.
class BattleServerTest : public BattleTest {
 protected:
  // The options belong to the whole process, so they are cleared before the next test starts its
  // engine.
  ~BattleServerTest() override { Option::Parse({}); }

  void Serve(Guests invited, int32_t stageId = FourTeamsOfThree) {
    guests = std::move(invited);
    std::vector<std::string> options = guests.ServerOptions(folder.path);
    // With port 0 the system picks a free one, which Port() reads back, so tests don't collide
    // over a fixed number.
    options.insert(options.end(), {"--port=0", fmt::format("--stage={}", stageId)});
    Option::Parse(options);
    // The options must be parsed before this, for the new start to find them. The calls that
    // follow set up objects of the new engine, so they can't come earlier.
    Restart();
    Application::I()->isServer = true;
    LoadFirstScene();
    NetworkConfig::I()->OverrideStagingHost(server->Address(), {});
    AwaitBattle();
  }

  void AwaitBattle() {
    PlayUntil([] { return IsIn<StateBattle>() && TheBattle().IsReady(); });
  }
  static BattleServer& Authority() { return *TheBattle().battleServer; }
  static uint16_t Port() { return Authority().Link().Network().Port(); }
  // Searches anew at each call and throws if nobody has that id, which a test can use to show that
  // a user didn't get in.
  static PlayerServer& PlayerOf(int64_t userId) {
    for (const Ref<PlayerServer>& player : Authority().players) {
      if (player->userData.userId == userId) return *player;
    }
    throw std::out_of_range("that user has no player");
  }

  template <class Client = WirePlayer, class... More>
  Client& Connect(uint16_t port, Packet::JoinRequest request, More... more) {
    // The vector holds pointers, so the reference stays good when more clients are added. It ends
    // when `clients` is cleared, as DollarsGained() does.
    return static_cast<Client&>(*clients.emplace_back(std::make_unique<Client>(port, std::move(request), more...)));
  }
  WirePlayer& Join(int64_t userId) { return Connect(Port(), guests.RequestOf(userId)); }

  // Faster than real time, unless there is a relay, whose delay is real.
  void Step() {
    // The server runs first, then each client, and then some real time passes for the datagrams to
    // get through the system. With a relay that is 50 ms, as long as the step itself, so that a
    // relay's delay of 150 ms comes to three steps on the match's clock too.
    RunFrames(1, StepSeconds);
    for (const auto& client : clients) client->Step(StepSeconds);
    const auto end = std::chrono::steady_clock::now() + (relays.empty() ? 0ms : 50ms);
    do {
      std::this_thread::sleep_for(200us);
      for (LossyRelay& relay : relays) relay.Update();
    } while (std::chrono::steady_clock::now() < end);
  }
  void StepFor(float seconds) {
    for (; seconds > 0; seconds -= StepSeconds) Step();
  }
  void StepUntil(const std::function<bool()>& condition, std::source_location where = std::source_location::current()) {
    // The limit is in real time, unlike that of RunUntil: the steps run faster than the clock they
    // show, while datagrams and relays take real time.
    for (const auto limit = std::chrono::steady_clock::now() + 120s; !condition(); Step()) {
      if (std::chrono::steady_clock::now() > limit)
        throw std::runtime_error(fmt::format("line {} waited in vain", where.line()));
    }
  }

  // Cuts the greeting and the flights short.
  void BeginTheRobbery(std::initializer_list<const WireClient*> awaited) {
    // The clocks are cut when each awaited client has seen its own player, so none of them is
    // still joining as the robbery begins.
    StepUntil([&] { return std::ranges::all_of(awaited, &WireClient::OwnPlayer); });
    SetClock(Rule().timeOfGreeting, 0);
    SetClock(Rule().timeOfStartCountDown, 0);
    StepUntil([] { return Rule().IsPlaying(); });
  }
  void AwaitLanding(int64_t userId) {
    StepUntil([&] { return PlayerOf(userId).GetState() == PlayerStateId::Walk && PlayerOf(userId).CanAttack(); });
  }
  void Finish(std::initializer_list<const WireClient*> awaited) {
    // Ends the phase at once, then waits until each awaited client holds a result. After this a
    // test may read `result` without asking whether it is there.
    SetClock(Rule().timeOfRobberyPhase, 0);
    StepUntil([&] { return std::ranges::all_of(awaited, [](auto* client) { return client->result.has_value(); }); });
  }

  // Two users play, and what either sends or gets is often late or lost. Returns how many snapshots one has got.
  int PlayThroughABadNetwork(float seconds);

  // Registers a player with the home server, and serves a match for that account alone. Returns its user id.
  int64_t ServeAnAccount() {
    // In a file, the accounts outlast server.reset(), with which a test takes the home server away
    // in the middle of a match.
    serverOptions.database = folder.path / "accounts.sqlite";
    server.reset();
    StartServer();
    LaunchAs("Robin");
    const int64_t userId = UserManager::I()->UserId();
    // Read before Serve(), which restarts the program as a battle server.
    dollarsBefore = UserManager::I()->User().dollar();
    const Serving::Match match = server->SeatListeners(FourTeamsOfThree);
    Serve({match.initInfo, match.secrets});
    return userId;
  }
  // What the account has gained, as a new start of the game finds it.
  int64_t DollarsGained() {
    // The clients belong to the match that Launch() ends. References to them are invalid from here
    // on.
    clients.clear();
    Launch();
    AwaitDoor();
    return UserManager::I()->User().dollar() - dollarsBefore;
  }

  Guests guests;
  // A list, so that a relay stays where it is when another is added.
  std::list<LossyRelay> relays;
  std::vector<std::unique_ptr<WireClient>> clients;
  int64_t dollarsBefore = 0;
};

TEST_F(BattleServerTest, OnlyASeatAdmitsOnceAndAsItsOwnUserAndNobodyElseSeesTheWorld) {
  Serve(Guests::Numbered(3));
  Packet::JoinRequest pretence = guests.RequestOf(1);
  // The request names seat 1 but brings another name and team. The server must take both from its
  // own invitation, as the checks below show.
  pretence.userData.Edit().name = "Somebody else";
  pretence.userData.Edit().teamInfo = Packet::TeamInfo{7};
  WirePlayer& first = Connect(Port(), pretence);
  const WirePlayer& second = Join(2);
  StepUntil([&] { return first.OwnPlayer() && second.OwnPlayer(); });
  EXPECT_EQ(PlayerOf(1).userData.name, "Guest 1");
  EXPECT_GE(PlayerOf(1).teamId, StateBattleTeamSurvival::FirstTeamId);
  EXPECT_EQ(PlayerOf(1).teamId, PlayerOf(2).teamId);

  first.isAdmitted = false;
  first.Link().Send(guests.RequestOf(1));  // as if it had missed the answer
  // The second answer must come although the user has joined already: a repeated request of the
  // same connection is neither refused nor given another player.
  StepUntil([&] { return first.isAdmitted; });

  const auto withSeatOf = [&](int64_t userId, int64_t owner) {
    Packet::JoinRequest request = guests.RequestOf(userId);
    // Says it is `userId` but shows the session of `owner`.
    request.playerSessionId = guests.RequestOf(owner).playerSessionId;
    return request;
  };
  Packet::JoinRequest watcher = guests.RequestOf(9);
  watcher.participantType = ParticipantType::Audience;
  Packet::JoinRequest lost = guests.RequestOf(3);
  lost.gameSessionId = "another";
  first.Link().Send(guests.RequestOf(3));  // a second player for one connection
  // In turn: an invited user with another's seat, two ids that aren't among the three guests with
  // that same seat, a seat that is in use, an uninvited watcher, and a good seat for another game
  // session.
  for (const auto& request :
       {withSeatOf(3, 2), withSeatOf(9, 2), withSeatOf(0, 2), guests.RequestOf(1), watcher, lost}) {
    const WireClient& stranger = Connect<WireClient>(Port(), request);
    StepUntil([&] { return stranger.isRefused || stranger.isAdmitted; });
    // Six more steps, in which a snapshot sent by mistake would arrive.
    StepFor(0.3f);
    EXPECT_FALSE(stranger.isAdmitted) << request.userData->userId;
    EXPECT_EQ(stranger.snapshotCount, 0);
  }
  EXPECT_EQ(Authority().Viewers().size(), 2u);
  // User 3 asked over the connection of user 1, and then with wrong data, so they must have no
  // player.
  EXPECT_THROW(PlayerOf(3), std::out_of_range);
  EXPECT_THAT(LogText(), ::testing::AllOf(HasSubstr("user 2 has joined"), Not(HasSubstr("secret of"))));
}

TEST_F(BattleServerTest, ABotTakesOverWithTheGoldTheKnockedOutSeeTheWorldLateAndTheNextMatchFollows) {
  Serve(Guests::Numbered(3));
  const WirePlayer &stayer = Join(1), &leaver = Join(2), &loser = Join(3);
  BeginTheRobbery({&stayer, &leaver, &loser});
  Authority().ChangeAttackable(false);
  AwaitLanding(2);

  // Whoever still plays can't watch another.
  const Packet::AudienceUpdate watched{1, PlayerOf(2).GetObjectId()};
  // The same message is sent twice: now, while its sender still plays and it must have no effect,
  // and again below once they are knocked out.
  loser.Link().Send(watched);
  StepFor(0.2f);
  EXPECT_TRUE(std::ranges::none_of(Authority().Viewers(), &Viewer::IsDelayed));

  PlayerOf(3).SetState(PlayerStateId::Dead);
  loser.Link().Send(watched);
  StepFor(0.5f);
  PlayerOf(2).status.AddGold(50000);
  const int32_t gold = PlayerOf(2).status.gold.Value();
  leaver.Link().Disconnect();
  StepUntil([] { return PlayerOf(2).IsBot(); });
  // Not less, rather than equal, because the bot may have picked up more by now.
  EXPECT_GE(PlayerOf(2).status.gold.Value(), gold);
  const Vec3 left = PlayerOf(2).GetOwnerPosition();
  EXPECT_THAT(LogText(), HasSubstr("user 2 has left"));

  // The knocked-out player goes on watching the one who has left.
  const float delay = BattleParams().environment.audienceDelayTime;
  // The watcher's view lags by `delay`, so that much time must pass before there is anything to
  // compare; the 2 s more also let the bot walk off.
  StepFor(delay + 2);
  // The clock counts down, so the older view shows more time left. With a delay of 5, the loser
  // would read 105 when the stayer reads 100.
  EXPECT_NEAR(loser.World().battleSync->timeOfRobberyPhase - stayer.World().battleSync->timeOfRobberyPhase, delay, 0.3);
  EXPECT_TRUE(loser.PlayerOf(2));
  EXPECT_GT(glm::distance(PlayerOf(2).GetOwnerPosition(), left), 1);

  Finish({&stayer, &loser});
  EXPECT_EQ(stayer.result, loser.result);
  const Ref<StateBattle> ended = &TheBattle();
  // The Ref turns empty when the ended state is destroyed. Without this wait, AwaitBattle() could
  // take the old match for the next.
  PlayUntil([&] { return !ended; });
  AwaitBattle();
  const WirePlayer& next = Join(1);
  // The same guests hold the seats again, so user 1 gets into the new match with an unchanged
  // request.
  StepUntil([&] { return next.OwnPlayer(); });
}

TEST_F(BattleServerTest, AHangUpEndsTheServerOnlyWhenNobodyIsThere) {
  Serve(Guests::Numbered(2));
  const WirePlayer& client = Join(1);
  StepUntil([&] { return client.OwnPlayer(); });
  std::raise(SIGHUP);
  StepFor(0.5f);
  // Ten steps after the signal the server still runs, since a client is connected. It has to
  // remember the signal, which isn't sent again, and quit when that client goes.
  EXPECT_FALSE(Application::I()->IsQuitting());
  client.Link().Disconnect();
  StepUntil([] { return Application::I()->IsQuitting(); });
}

// Says that its player is at `claim`.
class Cheat final : public WireClient {
 public:
  using WireClient::WireClient;
  // While empty, the position in NextUpdate() goes out as it is.
  std::optional<Vec3> claim;
  bool isStalled = false;
  std::vector<bool> reservations{false};  // of its special skill, an update for each

 private:
  void Act(float) override {
    // Sends nothing at all, as a client does whose connection hangs.
    if (isStalled) return;
    Packet::PlayerUpdates batch;
    // One batch goes out in each step, with as many updates as there are entries. {false, true}
    // lets the key go and presses it again within one batch, while {true} holds it from step to
    // step.
    for (const bool reserves : reservations) {
      Packet::PlayerUpdate& update = batch.playerUpdates.emplace_back(NextUpdate()).Edit();
      if (claim) update.position = Packet::Pack(*claim);
      Packet::SetFlag(update.key.Edit().flag, KeyFlag::ReserveGangSkill, reserves);
    }
    Link().Send(batch);
  }
};

TEST_F(BattleServerTest, AReservedSkillProtectsOnlyWhoDoesNothingElseAndNotForLong) {
  Serve(Guests::Numbered(1));
  Cheat& cheat = Connect<Cheat>(Port(), guests.RequestOf(1));
  BeginTheRobbery({&cheat});
  // The player must have lost the protection they start with, or the checks would see that one.
  StepUntil([&] { return PlayerOf(1).GetState() == PlayerStateId::Idle && !PlayerOf(1).flag.isInvincible.Value(); });
  PlayerOf(1).ChargeGangSkill(1e6f);
  cheat.reservations = {false, true};
  StepFor(1);
  EXPECT_FALSE(PlayerOf(1).IsInvincible());
  cheat.reservations = {true};
  StepFor(1);
  EXPECT_TRUE(PlayerOf(1).IsInvincible());
  // The reservation is still held here, so the protection must have run out by itself.
  StepFor(10);
  EXPECT_FALSE(PlayerOf(1).IsInvincible());
}

TEST_F(BattleServerTest, APlayerIsOnlyWhereTheyCanHaveGot) {
  Serve(Guests::Numbered(2));
  Cheat& cheat = Connect<Cheat>(Port(), guests.RequestOf(1));
  BeginTheRobbery({&cheat});
  Authority().ChangeAttackable(false);
  const auto position = [] { return PlayerOf(1).GetOwnerPosition(); };
  StepUntil([&] { return PlayerOf(1).GetState() == PlayerStateId::Idle; });
  const Vec3 start = position();

  // Two units in half a second, which is within what a player can walk. The server has to follow
  // such a claim.
  cheat.claim = start + Vec3(2, 0, 0);
  StepFor(0.5f);
  EXPECT_NEAR(glm::distance(position(), *cheat.claim), 0, 0.5) << "it follows an honest client";
  // Both are far more than three seconds allow: the first is some 424 units away, the second 1500
  // up. The bound of 60 leaves room for honest movement towards them.
  for (const Vec3& far : {Vec3(300, 0, 300), Vec3(0, 1500, 0)}) {
    cheat.claim = start + far;
    StepFor(3);
    EXPECT_LT(glm::distance(position(), start), 60);
  }
  // The claim is still the one 1500 units up. After a silence the server lets a player catch up,
  // and four silences in a row must not add up to a climb.
  for (int stall = 0; stall < 4; ++stall) {
    cheat.isStalled = true;
    StepFor(1);
    cheat.isStalled = false;
    StepFor(0.2f);
  }
  EXPECT_LT(position().y, start.y + 10) << "nobody waits above the others' reach";

  // The height is taken when the player stands on the ground, since they may still be falling from
  // the claims above.
  StepUntil([&] { return PlayerOf(1).motion.isLand; });
  const float ground = position().y;
  cheat.claim = position() - Axis::Up * 2.0f;
  StepFor(3);
  EXPECT_GT(position().y, ground - 1) << "nobody hides in the ground";
}

TEST_F(BattleServerTest, AWarpTakesThePlayerOutOfADodgeAndNobodyLeapsWithoutOne) {
  Serve(Guests::Numbered(1));
  Cheat& player = Connect<Cheat>(Port(), guests.RequestOf(1));
  BeginTheRobbery({&player});
  Authority().ChangeAttackable(false);
  const auto position = [] { return PlayerOf(1).GetOwnerPosition(); };
  StepUntil([&] { return PlayerOf(1).GetState() == PlayerStateId::Idle; });
  player.claim = position();
  StepFor(4);

  const Vec3 start = position();
  player.claim.reset();  // it sends keys, and so isn't silent
  // The updates go on without a claim, so this time must not count as a silence that would let the
  // player catch up. The claim that follows asks for 10 units in two steps.
  StepFor(2.6f);
  player.claim = start + Vec3(10, 0, 0);
  StepFor(0.1f);
  EXPECT_LT(glm::distance(position(), start), 5);

  player.claim = position();
  StepFor(1);
  const Vec3 before = position();
  // Allows a jump of up to 25, so the claim 15 away fits. Within four steps the player must be
  // more than 10 away, which the claim before could not achieve without such a leave.
  PlayerOf(1).reportedWay->AllowJump(25);
  PlayerOf(1).SetState(PlayerStateId::Dodge);
  player.claim = before + Vec3(0, 0, 15);
  StepFor(0.2f);
  EXPECT_GT(glm::distance(position(), before), 10);
}

TEST_F(BattleServerTest, AFigureGoesAroundTheWallThatAStallHasPutBeforeIt) {
  constexpr float LongestWay = 12;
  Serve(Guests::Numbered(1));
  Cheat& player = Connect<Cheat>(Port(), guests.RequestOf(1));
  BeginTheRobbery({&player});
  Authority().ChangeAttackable(false);
  StepUntil([&] { return PlayerOf(1).GetState() == PlayerStateId::Idle; });
  const auto sees = [](const Vec3& from, const Vec3& to) {
    constexpr Vec3 Head = Axis::Up * 1.5f;  // a player may get over what is lower
    // True if no part of the stage lies between the two points at that height. The player's own
    // body is left out.
    return !Physics::Linecast(from + Head, to + Head, {GroundLayers, *PlayerOf(1).object});
  };

  // Near some corner of the stage.
  const auto findCorner = [&]() -> std::optional<std::pair<Vec3, Vec3>> {
    // Tries a grid with points 4 apart for two places about 7 units from each other, with a wall
    // between them and a complete way around it shorter than LongestWay. An empty path has length
    // 0 and doesn't count.
    for (float x = -60; x < 60; x += 4) {
      for (float z = -60; z < 60; z += 4) {
        const auto here = Navigation::NearestPoint({x, 0, z}, 1),
                   there = Navigation::NearestPoint({x + 5, 0, z + 5}, 1);
        if (!here || !there || sees(*here, *there)) continue;
        const Task<Path> search = Navigation::FindPath(*here, *there);
        // The search ends in a later frame, so the match has to run on meanwhile.
        StepUntil([&] { return search.IsDone(); });
        const Path& path = search.Result();
        float length = 0;
        for (size_t i = 1; i < path.corners.size(); ++i) length += glm::distance(path.corners[i - 1], path.corners[i]);
        if (!path.isPartial && length > 0 && length < LongestWay) return std::pair(*here, *there);
      }
    }
    return std::nullopt;
  };
  const auto corner = findCorner();
  ASSERT_TRUE(corner);
  PlayerOf(1).SetStartPosition(corner->first);
  player.claim = corner->first;
  // Lets the player settle at the near end, so that the stall is the only reason for the jump in
  // the claims.
  StepFor(1);
  player.isStalled = true;
  StepFor(2);
  player.isStalled = false;
  player.claim = corner->second;
  Vec3 previous = PlayerOf(1).GetOwnerPosition();
  for (float seconds = 0; seconds < 2; seconds += StepSeconds) {
    Step();
    const Vec3 present = PlayerOf(1).GetOwnerPosition();
    // Compares neighbouring steps: a straight line to the claim would pass through the wall in one
    // of them, while a way around the corner keeps each place in sight of the last.
    ASSERT_TRUE(sees(previous, present)) << "it went through the stage";
    previous = present;
  }
  EXPECT_LT(glm::distance(previous, corner->second), 1);
}

TEST_F(BattleServerTest, NothingButAJoinIsReadOfAStrangerWhoThenHasToGo) {
  Serve(Guests::Numbered(1));
  const WirePlayer& honest = Join(1);
  const WireClient& stranger = Connect<Cheat>(Port(), guests.RequestOf(9));
  // User 9 has no seat and is refused, but the client goes on sending its updates in each step.
  StepUntil([&] { return honest.OwnPlayer() && stranger.isRefused; });
  const Packet::DropCounts before = Authority().Link().Dropped();
  StepFor(1);
  // Twenty steps bring about twenty messages; ten leave room for some that are late. Being
  // refused, they aren't applied, and the server closes the connection in the end.
  EXPECT_GT(Authority().Link().Dropped().refused, before.refused + 10);
  StepUntil([&] { return !stranger.Link().IsConnected(); });
  EXPECT_TRUE(honest.Link().IsConnected());
}

// Never asks to join, and comes back as soon as it is closed.
struct Idler : Object {
  explicit Idler(uint16_t port) {
    network.Initialize(/*isServer=*/false);
    // Asks again from within the handler, so a place that the server frees is wanted again at
    // once.
    network.disconnected.Add(this, [this, port](ConnectionId) { network.Connect("127.0.0.1", port); });
    network.Connect("127.0.0.1", port);
  }

  DatagramNetworkProvider network;
};

TEST_F(BattleServerTest, PlayersGetInAmongIdleConnectionsThatComeBack) {
  // The test's connections come from one address, which gets 64 places. Twice as many idlers
  // therefore keep them full and go on trying.
  constexpr size_t Idlers = 128, PlacesOfAnAddress = 64;
  Serve(Guests::Numbered(2));
  std::vector<Own<Idler>> idlers;
  while (idlers.size() < Idlers) idlers.push_back(MakeOwn<Idler>(Port()));
  // Step() doesn't know the idlers, so their networks are updated here, before each look at the
  // condition. StepFor() would leave them standing still.
  const auto stepUntil = [&](const std::function<bool()>& condition) {
    StepUntil([&] {
      for (const Own<Idler>& idler : idlers) idler->network.Update();
      return condition();
    });
  };
  stepUntil([] { return Authority().Link().Connections().size() == PlacesOfAnAddress; });

  relays.emplace_back(Port(), LossyRelay::Faults{.lost = 1.0f / 3, .delay = 150ms});
  const WirePlayer &near = Join(1), &far = Connect(relays.back().Port(), guests.RequestOf(2));
  stepUntil([&] { return near.OwnPlayer() && far.OwnPlayer(); });
  // Counts its own calls, so it ends at the 200th look, after some ten seconds of the match in
  // which the idlers keep coming back.
  stepUntil([left = 200]() mutable { return --left == 0; });
  EXPECT_TRUE(near.Link().IsConnected() && far.Link().IsConnected());
}

int BattleServerTest::PlayThroughABadNetwork(float seconds) {
  Serve(Guests::Numbered(2));
  const auto joinFromAfar = [&](int64_t userId) -> WirePlayer& {
    const LossyRelay::Faults faults{.lost = 1.0f / 3, .delay = 150ms};
    // The client gets the relay's port in place of the server's, so both directions pass through
    // the relay. Each user has a relay of their own.
    return Connect(relays.emplace_back(Port(), faults).Port(), guests.RequestOf(userId));
  };
  const WirePlayer &first = joinFromAfar(1), &second = joinFromAfar(2);
  BeginTheRobbery({&first, &second});
  const int before = first.snapshotCount;
  StepFor(seconds);
  const int snapshots = first.snapshotCount - before;
  Finish({&first, &second});
  EXPECT_EQ(first.result, second.result);
  // Four teams of three: the bots that fill the other places are in the result too.
  EXPECT_EQ(first.result->playerResults.size(), 12u);
  return snapshots;
}

TEST_F(BattleServerTest, AllAgreeOnTheResultThroughABadNetwork) {
  // Four seconds are 80 steps. With a third lost, about 53 snapshots would be left, and 35 allows
  // for bad luck.
  EXPECT_GT(PlayThroughABadNetwork(4), 35);  // of 80
}

// scripts/soak plays this one, in real time.
TEST_F(BattleServerTest, DISABLED_AllAgreeAfterAWholeMatchThroughABadNetwork) { PlayThroughABadNetwork(170); }

TEST_F(BattleServerTest, EachMatchBeginsWithALookForNewContent) {
  Serve(Guests::Numbered(1));
  const Ref<StateBattle> idle = &TheBattle();
  PlayUntil([&] { return !idle; });
  // Just the part of the log after this point is searched, since the first start may have logged
  // the same line.
  const size_t before = LogText().size();
  AwaitBattle();
  EXPECT_THAT(LogText().substr(before), HasSubstr("Catalog hash is downloaded"));
}

TEST_F(BattleServerTest, TheRewardIsBookedOnceThoughTheHomeServerIsGoneAtTheResult) {
  const int64_t userId = ServeAnAccount();
  const WirePlayer& client = Join(userId);
  BeginTheRobbery({&client});
  StepFor(2);
  // Adds the difference, so the player has exactly 4000 whatever they picked up before.
  PlayerOf(userId).status.AddGold(4000 - PlayerOf(userId).status.gold.Value());
  // Gone before the result exists, so the first attempt to report it must fail.
  server.reset();
  Finish({&client});
  // The server has to hold on to the scores for these 600 steps and stay in the battle. Its state
  // ends once the home server is back and has taken them.
  StepFor(30);
  ASSERT_TRUE(IsIn<StateBattle>()) << "the server has given the scores up";
  StartServer();
  const Ref<StateBattle> ended = &TheBattle();
  PlayUntil([&] { return !ended; });
  // Must be equal: a reward booked twice would give 8000.
  EXPECT_EQ(DollarsGained(), 4000);
}

TEST_F(BattleServerTest, AKnockedOutPlayerWhoseProgramEndsKeepsTheirPlace) {
  const int64_t userId = ServeAnAccount();
  const WirePlayer& client = Join(userId);
  BeginTheRobbery({&client});
  PlayerOf(userId).status.AddGold(4000 - PlayerOf(userId).status.gold.Value());
  // Knocked out before the connection goes, which is what sets this apart from leaving while still
  // in play: the rank is settled at that moment and must survive the bot that takes over.
  PlayerOf(userId).SetState(PlayerStateId::Dead);
  client.Link().Disconnect();
  StepUntil([&] { return PlayerOf(userId).IsBot(); });
  EXPECT_TRUE(PlayerOf(userId).isDeadLeaveRoom);
  EXPECT_NE(PlayerOf(userId).status.resultRank, 0);
  StepUntil([&] { return LogText().find("scores are reported") != std::string::npos; });
}

TEST_F(BattleServerTest, TheGameTellsOfARefusalOrALostServerAndGetsHome) {
  LaunchAs("Robin");
  for (const bool refuses : {true, false}) {
    // Stands in for a battle server and answers the request to join: with a refusal in the first
    // round, with an admission in the second.
    auto link = MakeOwn<Packet::ServerLink>(1);
    link->Listen(0, "127.0.0.1");
    bool hasAsked = false;
    link->On<Packet::JoinRequest>([&](ConnectionId from, const Packet::JoinRequest&) {
      hasAsked = true;
      refuses ? link->Send(from, Packet::ToError(Packet::JoinRefusal::BattleRunning))
              : link->Send(from, Packet::JoinResponse{});
    });
    const auto invitations = server->SeatListeners(FourTeamsOfThree).invitations;
    auto [userId, invitation] = *invitations.begin();
    // Sends the game to the link above rather than to a real server.
    invitation.mutable_matchingcompleted()->mutable_gameliftsession()->set_port(link->Network().Port());
    ::Push search;
    search.mutable_teammatchingstarted()->set_matchingticket("1");
    PlayUntil(IsOpen<TeamPresenter>);
    // The order is needed: the search opens the matching screen, and the invitation is pushed when
    // that screen is there.
    server->Push(userId, search);
    PlayUntil(IsOpen<MatchingPresenter>);
    server->Push(userId, invitation);
    // The link handles messages when it is polled, so each look at the condition polls it first.
    PlayUntil([&] { return link->Poll(), hasAsked; });
    // Admitted and then cut off: the game must take this for a lost connection, not for a refusal.
    if (!refuses) link.Reset();
    AwaitText(refuses ? "只今バトル中です\nホーム画面に戻ります"
                      : "サーバーとの通信が切断されました\nホーム画面に戻ります");
    Play(R"(tap "OK")");
    // Back at home, where the second round begins.
    AwaitDoor();
  }
}

// Each --gtest_repeat draws other messages.
TEST_F(BattleServerTest, AnHonestMatchGoesOnAmongHostileClients) {
  constexpr int Gangs = 13, Honest = 2, Strangers = 2;
  constexpr float WorldRadius = 3000;
  // Static, so it goes on counting when the test is repeated in one process: 1 to 15 in the first
  // run, 16 to 30 in the second.
  static uint64_t seed = 0;

  Serve(Guests::Numbered(Gangs + Honest), TwelveTeamsOfThree);
  const WirePlayer &first = Join(Gangs + 1), &second = Join(Gangs + 2);
  for (int id = 1; id <= Gangs; ++id) Connect<HostileClient>(Port(), guests.RequestOf(id), ++seed);
  for (int id = 1; id <= Strangers; ++id) Connect<HostileClient>(Port(), guests.RequestOf(100 + id), ++seed);
  // Fifteen: the two strangers have no seat and must not be among the viewers.
  StepUntil([] { return Authority().Viewers().size() == Gangs + Honest; });
  BeginTheRobbery({&first, &second});

  const int before = first.snapshotCount;
  constexpr int Steps = 600;
  for (int step = 0; step < Steps; ++step) {
    // The hostile ones stay able to use all that they have.
    for (int id = 1; id <= Gangs && step % 40 == 0; ++id) {
      PlayerOf(id).Heal(1e6f);
      PlayerOf(id).ChargeGangSkill(1e6f);
    }
    Step();
    for (const Ref<PlayerServer>& player : Authority().players) {
      // A comparison with NaN is false, so this catches a position that isn't a number as well as
      // one that is too far out.
      ASSERT_LT(glm::length(player->GetOwnerPosition()), WorldRadius) << player->userData.name << " in step " << step;
      ASSERT_NEAR(glm::length(player->GetOwnerRotation()), 1, 0.01) << player->userData.name << " in step " << step;
      ASSERT_TRUE(player->status.hp.Value() >= 0 && player->status.gold.Value() >= 0) << player->userData.name;
    }
    for (const Ref<Bullet>& bullet : Authority().bullets) {
      // Entries may be empty when a bullet has been destroyed.
      if (bullet) ASSERT_LT(glm::length(bullet->object->Position()), WorldRadius) << bullet->object->name;
    }
    // What the server passes on must be of use to an honest client.
    for (const auto& player : first.World().playerSyncs) {
      const Packet::KeyInput& key = player->key.OrDefault();
      ASSERT_LE(std::abs(key.actionRotationY), 720);
      // Looks at the product, which can overflow even if both factors are finite.
      ASSERT_TRUE(std::isfinite(glm::length(Unpack(key.screenDirection) * key.screenDistance)));
    }
  }
  // More than 540 snapshots in 600 steps: the flood must not crowd out the honest clients.
  EXPECT_GT(first.snapshotCount - before, Steps * 9 / 10);
  Finish({&first, &second});
  EXPECT_EQ(first.result, second.result);
  EXPECT_EQ(first.Link().Dropped().malformed, 0u);
  // Messages may be refused, but handling one must not have failed.
  EXPECT_EQ(Authority().Link().Dropped().failed, 0u);
  EXPECT_TRUE(PlayerOf(Gangs + 1).connectionId && PlayerOf(Gangs + 2).connectionId);
  int32_t skills = 0;
  for (int id = 1; id <= Gangs; ++id)
    skills += PlayerOf(id).result.gangSkillUsedCount + PlayerOf(id).result.gangActionUsedCount;
  // Shows that the hostile messages took effect; if they were dropped unread, the checks above
  // would hold for nothing.
  EXPECT_GT(skills, Gangs) << "the messages don't reach the kits";
}

}  // namespace
}  // namespace Qel
