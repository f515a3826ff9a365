/*
 * Keeps up an invented battle that changes from frame to frame. The constructor fills the lists,
 * Move shifts a tenth of the three main ones, and Step adds a Stir on every seventh frame. The
 * random values come from one generator and the ids from one counter, so two worlds stay equal
 * only if they start with the same number of players and go through the same calls. Adding or
 * reordering a draw changes all that follows it.
 */
#include "tools/wiretrial/TestWorld.h"

#include <fmt/format.h>

namespace Qel {
namespace {

using Packet::Half;

constexpr float StageRadius = 200;
constexpr int FramesBetweenStirs = 7;

// Present, then absent, in turns.
template <class Nested, class Record>
void Toggle(Nested& nested, const Record& record) {
  nested = nested ? Nested() : Nested(record);
}

}  // namespace

TestWorld::TestWorld(int playerCount) {
  Packet::WorldSnapshot& world = snapshot.Edit();
  // Frames count from 1, which leaves 0 free to mean "none yet" in a TrialReport.
  world.frame = 1;
  world.battleSync = Packet::BattleSync{.timeOfRobberyPhase = 600, .totalPlayerCount = playerCount};
  for (int count = 0; count < playerCount; ++count) world.playerSyncs.push_back(NewPlayer());
  // Multiplies before it divides, as the integer division 2 / 3 in the next line would give 0. For
  // 60 players this makes 200 objects, and 40 chests below.
  for (int count = 0; count < playerCount * 10 / 3; ++count) world.bulletSyncs.push_back(NewObject());
  for (int count = 0; count < playerCount * 2 / 3; ++count) world.treasureChestSyncs.push_back(NewChest());
}

template <class Record, class Change>
void TestWorld::ChangeATenth(Packet::List<Packet::Shared<Record>>& records, Change change) {
  constexpr size_t Ten = 10;
  // Picks one record out of each full ten: 200 objects give 20 changes. Of a list of 45, the last
  // five are never picked.
  for (size_t first = 0; first + Ten <= records.size(); first += Ten)
    change(records[first + random.Next() % Ten].Edit());
}

void TestWorld::Move() {
  Packet::WorldSnapshot& world = snapshot.Edit();
  ++world.frame;
  ChangeATenth(world.playerSyncs, [&](Packet::PlayerSync& player) {
    player.localTimeCount = world.frame;
    Nudge(player.position.Edit().x);
    Nudge(player.position.Edit().z);
    player.rotationY = RandomAngle();
    player.lookPointEulerAngles = Packet::Vec2{RandomAngle(), RandomAngle()};
    // Cycles through 1 to 100: 100 becomes 1, and 1 becomes 2. The value therefore differs after
    // every change and never reaches 0. The hp of a chest does the same up to 1000.
    player.stamina = player.stamina % 100 + 1;
  });
  ChangeATenth(world.bulletSyncs, [&](Packet::BulletSync& object) {
    auto& [x, y, z] = object.position.Edit();
    for (Half* component : {&x, &y, &z}) Nudge(*component);
    object.rotation.Edit().y = RandomAngle();
  });
  ChangeATenth(world.treasureChestSyncs, [&](Packet::TreasureChestSync& chest) {
    Nudge(chest.position.Edit().x);
    Nudge(chest.position.Edit().z);
    chest.rotation.Edit().y = RandomAngle();
    chest.hp = chest.hp % 1000 + 1;
  });
}

void TestWorld::Step() {
  Move();
  // Move has already counted up, so in a new world, which starts at frame 1, the sixth step is the
  // first to stir, at frame 7.
  if (Frame() % FramesBetweenStirs == 0) Stir(snapshot.Edit());
}

Packet::Shared<Packet::WorldSnapshot> TestWorld::SeenBy(ParticipantType viewer) const {
  Packet::Shared<Packet::WorldSnapshot> seen = snapshot;
  if (viewer != ParticipantType::Player) {
    // Ids are handed out in sequence, so the even ones are about half. With 60 players the first
    // objects have the ids 61 to 260, of which 100 are even.
    std::erase_if(seen.Edit().bulletSyncs, [](const auto& object) { return object->objectId % 2 == 0; });
  }
  return seen;
}

void TestWorld::Stir(Packet::WorldSnapshot& world) {
  // Needs at least one player and one object, because the remainders are taken by the sizes of the
  // lists. One player already brings three objects, and Stir replaces the object it erases, so the
  // number of objects holds.
  Upset(world.playerSyncs[random.Next() % world.playerSyncs.size()].Edit());
  world.bulletSyncs.erase(world.bulletSyncs.begin() + random.Next() % world.bulletSyncs.size());
  world.bulletSyncs.push_back(NewObject());
  // Growing appends copies of one record, which share its id. Shrinking cuts the tail and leaves
  // the record unused, but an id and a place are taken for it all the same.
  world.itemSyncs.resize(random.Range(0, 6), Packet::ItemSync{.objectId = ++lastObjectId, .position = RandomPlace()});
  world.droneSyncs.resize(random.Range(0, 3), Packet::DroneSync{.objectId = ++lastObjectId, .onCombat = true});

  Packet::BattleSync& battle = world.battleSync.Edit();
  // 7 / 20 is 0.35 seconds a stir; without the cast the integer division would give 0.
  battle.timeOfRobberyPhase -= static_cast<float>(FramesBetweenStirs) / FramesPerSecond;
  Toggle(battle.busSync, Packet::BusSync{{0, 2, random.Range(0, 9)}});
}

void TestWorld::Upset(Packet::PlayerSync& player) {
  const Packet::StatusEffect effect{.createId = Frame(), .enable = true, .duration = -1, .param = {0, random.Value()}};
  player.statusEffects.resize(random.Range(0, 4), effect);
  player.weaponParams.resize(random.Range(0, 4), random.Range(-1, 2));
  // NewPlayer gives four seals, which is what bounds the index.
  player.cardSeals[random.Range(0, 4)].flip();
  Toggle(player.causeOfDying, Packet::AttackParam{.from = RandomPlace(), .power = 30, .statusEffects = {effect}});
  Toggle(player.key, Packet::KeyInput{});
  // Absent, empty and multi-byte text are separate cases; a client that gets one of them back as
  // another ends up with a wrong snapshot.
  const Packet::Text names[] = {std::nullopt, "", "オリヴァー・ベンジャミン"};
  player.userData.Edit().name = names[random.Next() % std::size(names)];
}

Packet::PlayerSync TestWorld::NewPlayer() {
  const int32_t id = ++lastObjectId;
  // Lies beyond 32 bits, so an id that is cut short on the way doesn't compare equal.
  const Packet::UserData user{.userId = 10'000'000'000 + id,
                              .name = fmt::format("Player {}", id),
                              .characterData = Packet::CharacterData{.partsIds = {1, 1, 1, 1, 1, 1, 1, 0},
                                                                     .colorIds = {1, 1, 1, 1, 1, 1, 1, 1}},
                              .revolverData = Packet::RevolverData{{101, 102, 103, 0}, {5, 3, 1, 0}, {1, 0, 0, 0}},
                              .teamInfo = Packet::TeamInfo{}};
  return {.userData = user,
          .teamId = id / 3,
          .objectId = id,
          .position = RandomPlace(),
          .rotationY = RandomAngle(),
          .lookPointEulerAngles = Packet::Vec2{},
          .attackTargetId = -1,
          .key = Packet::KeyInput{.worldDirection = Packet::Vec3{}, .localHitObjectId = -1},
          .enemyType = -1,
          .state = PlayerStateId::Walk,
          .hp = 1000,
          .maxHp = 1000,
          .stamina = 100,
          .ammo = 30,
          .level = 1,
          .cardStates = Packet::List<CardState>(4),
          .cardEnergies = {100, 100, 40, 0},
          .cardSeals = Packet::List<bool>(4),
          .realtimeRank = id,
          .teamRemainCnt = 3,
          .teamMemberCnt = 3};
}

Packet::BulletSync TestWorld::NewObject() {
  return {.type = BulletType::Bazooka,
          .objectId = ++lastObjectId,
          .ownerId = random.Range(1, 60),
          .state = 1,
          .position = RandomPlace(),
          .rotation = Packet::Vec3{.y = RandomAngle()}};
}

Packet::TreasureChestSync TestWorld::NewChest() {
  return {.objectId = ++lastObjectId,
          .tier = TreasureChestType::CashTransportCar,
          .position = RandomPlace(),
          .rotation = Packet::Vec2{},
          .state = TreasureChestState::Locked,
          .hp = 500};
}

Packet::Vec3 TestWorld::RandomPlace() { return Packet::Pack(random.InsideUnitSphere() * StageRadius); }

Half TestWorld::RandomAngle() { return Half::From(random.Range(0.0f, 360.0f)); }

// By a metre or so, which a half float notices everywhere on the stage.
void TestWorld::Nudge(Half& value) {
  // Half floats between 128 and 256 lie 0.125 apart, so even the smallest step of 0.5 changes the
  // stored value. Beyond the edge it starts again at the other side: 199.5 plus 1 gives 200.5,
  // which becomes -200.
  const float moved = value.ToFloat() + random.Range(0.5f, 1.5f);
  value = Half::From(moved > StageRadius ? -StageRadius : moved);
}

}  // namespace Qel
