/*
 * Starts offline battles in the running game and gives the test control over the local player.
 * StartBattle brings the game from the lobby into a battle that takes input. From then on Keys
 * puts a TestDriver in the place of the player's own intelligence, and HoldWalk and Place write to
 * the key that this driver hands on at each update. AddDummy goes through the server and waits for
 * the client to catch up. Apart from the two that start a battle, these helpers need one that is
 * running.
 */
#include "tests/game/BattleTest.h"

#include "battle/ai/PlayerIntelligence.h"
#include "battle/cockpit/Cockpit.h"
#include "engine/physics/Rigidbody.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

// Passes on the key that the test writes, whatever the pad does.
class TestDriver final : public PlayerIntelligence {
 public:
  using PlayerIntelligence::PlayerIntelligence;
  void Update(float deltaTime) override {
    // The key goes to the player, is worked on there, and comes back. What the two calls change in
    // it is thus kept, and everything else stays held until the test writes something new.
    owner->localTempKey = key;
    CreateKey();
    owner->UpdateStateIntel(deltaTime);
    key = owner->localTempKey;
  }

  KeyInput key;
};

}  // namespace

void BattleTest::TearDown() {
  // Both alternatives are texts from the game's log. If one is reworded there, this check goes on
  // passing without noticing anything.
  EXPECT_THAT(LogText(),
              testing::Not(testing::ContainsRegex("The effect [^ ]+ is not loaded|is missing and stays silent")));
}

void BattleTest::StartTrial(Game::CharacterId gang) {
  StartBattle({.rule = Battle::Rule::Trial, .stageId = TrialStageId}, gang);
}

void BattleTest::StartBattle(Battle::Regulation regulation, Game::CharacterId gang,
                             std::shared_ptr<const ::common::BattleInitInfo> participants) {
  if (!GameManager::I()) LaunchAs("Tester");
  if (UserManager::I()->GetMainCharacter().id() != static_cast<int32_t>(gang)) {
    ::common::Character character;
    character.set_id(static_cast<int32_t>(gang));
    // A new Character has no costume parts, so it gets the defaults of its gang.
    for (const int64_t partId : GangDataExt::DefaultPartsIds(GangDataCatalog::I()->GetById(character.id()))) {
      character.mutable_costume()->add_partsid(partId);
    }
    UserManager::I()->SetMainCharacter(character);
  }
  // The game has to be in the lobby here. After an earlier battle, call LeaveBattle first.
  GameManager::I()->currentGameState.As<StateHomeOnline>()->GoOfflineBattle(std::move(regulation),
                                                                            std::move(participants));
  // The order guards the calls: TheBattle dereferences the running battle, which is there only
  // once the state has changed.
  PlayUntil([] { return IsIn<StateBattle>() && TheBattle().IsReady() && !UIManager::I()->uiTransitionFade->IsOpen(); });
}

void BattleTest::LeaveBattle() {
  TheBattle().Exit();
  AwaitDoor();
}

StateBattle& BattleTest::TheBattle() { return *StateBattle::Running(); }

KeyInput& BattleTest::Keys() {
  Own<PlayerIntelligence>& driver = Local().intelligencePadControl;
  // Each battle brings its own local player, so the swap happens once per battle. The reference
  // that is returned points into the driver, so it mustn't be kept for the next battle.
  if (!dynamic_cast<TestDriver*>(driver.Get())) driver = MakeOwn<TestDriver>(Local());
  return static_cast<TestDriver&>(*driver).key;
}

void BattleTest::HoldWalk(const Vec3& direction) {
  KeyInput& key = Keys();
  key.isInputWalk = direction != Vec3();
  key.worldDirection = direction;
  // The flag becomes 1 or 0: the stick is pushed fully forward or let go, and the real way is in
  // `worldDirection`.
  key.screenDirection = {0, key.isInputWalk};
  key.screenDistance = key.isInputWalk;
}

void BattleTest::Place(const Vec3& position, float yaw) {
  Local().SetStartPosition(position);
  Local().SetStartRotation(FromEuler({0, yaw, 0}));
  // Without this the player would carry the speed of its last movement along to the new place.
  Local().motion.moveVelocity = Local().rigidbody->velocity = {};
  // The driver writes its key to the player at each update, so an old yaw left in it would turn
  // the player back.
  Keys().actionRotationY = yaw;
  TheBattle().cockpit->Warp(position, FromEuler({0, yaw, 0}));
  RunFor(0.3f);
}

Ref<PlayerServer> BattleTest::AddDummy(const Vec3& position, Game::CharacterId gang) {
  constexpr int32_t OtherTeamId = 9;
  Battle::UserData user{.name = "Dummy", .characterCustomData = Game::Character()};
  user.characterCustomData->characterId = gang;
  // No frame may pass between adding a player and setting it up.
  const auto setUp = [](Task<Ref<PlayerServer>> loading) -> Task<Ref<PlayerServer>> {
    // Setup runs as soon as the loading resumes this coroutine. A caller that waited with
    // PlayUntil would see the result only after a frame had passed.
    const Ref<PlayerServer> player = co_await loading;
    player->Setup();
    co_return player;
  };
  const auto adding =
      setUp(TheBattle().battleServer->LoadAndAddPlayer(OtherTeamId, user, {position, FromEuler({0, 180, 0})}));
  PlayUntil([&] { return adding.IsDone(); });
  const Ref<PlayerServer> dummy = adding.Result();
  // The server has the player first. Tests may also look at the client's copy, so wait until that
  // is there.
  PlayUntil([&] { return bool(TheBattle().battleClient->GetPlayer(dummy->GetObjectId())); });
  return dummy;
}

void BattleTest::RunFor(float seconds, int framesPerSecond) {
  // Rounded, because the product can come out just below a whole number. 0.3 seconds at 60 frames
  // per second are 18 frames.
  RunFrames(int(std::lround(seconds * float(framesPerSecond))), 1.0 / framesPerSecond);
}

bool BattleTest::RunUntil(const std::function<bool()>& condition, float seconds, int framesPerSecond) {
  // The condition is asked before each frame and once more at the end, even if it has just been
  // true, so it shouldn't change anything. With the defaults there are at most 600 frames.
  for (int left = int(seconds * float(framesPerSecond)); left > 0 && !condition(); --left)
    RunFrames(1, 1.0 / framesPerSecond);
  return condition();
}

}  // namespace Qel
