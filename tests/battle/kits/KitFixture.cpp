/*
 * Plays a gang's moves twice and records what each playing brings about. StartKit has to come
 * first: it creates the dummy and the second player and notes the effects and sounds that are
 * there already. PlayLocally works the keys and fills the reports frame by frame; ReplayRemotely
 * only feeds those reports to the server, so it must follow the local run of the same move. In
 * both, BeginMove attaches the listeners, Observe gathers into one outcome after each frame, and
 * EndMove hands that outcome over. AwaitLeftovers then tells what has not faded.
 */
#include "tests/battle/kits/KitFixture.h"

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/objects/Bullet.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/weapons/Weapon.h"
#include "core/pools/Recyclable.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/Renderer.h"
#include "engine/sound/AudioSource.h"

namespace Qel {
namespace {

// Out of every move's reach.
constexpr Vec3 Bench{-25, 0, -30};

template <class Visit>
void ForEachEffect(Visit visit) {
  // The cast below is to a reference, so it would throw for a recyclable that is not a component.
  ForEachEnabled<IRecyclable>([&](IRecyclable& part) {
    const std::string& name = dynamic_cast<Component&>(part).object->name;
    // Gold lies around by right.
    if (part.IsActive() && name.starts_with("fx_") && !name.starts_with("fx_gold")) visit(name);
  });
}

template <class Visit>
void ForEachSound(Visit visit) {
  ForEachEnabled<AudioSource>([&](AudioSource& source) {
    if (source.IsPlaying() && source.clip->Name().starts_with("se_") && !source.clip->Name().starts_with("se_ambient"))
      visit(source);
  });
}

bool AreSoundsOver() {
  bool areOver = true;
  // Loops are passed over, because waiting for one to end could take forever. A single one-shot
  // sound that still plays makes the result false.
  ForEachSound([&](const AudioSource& source) { areOver &= source.loop; });
  return areOver;
}

void Restore(PlayerServer& player) {
  player.Heal(float(player.status.maxHp.Value()));
  player.status.AddStamina(float(player.status.maxStamina.Value()));
  // The skill gauge is emptied, not filled, so a skill is ready only after UseSkill or a report
  // has filled it.
  player.status.gangSkillPower.SetValue(0);
}

}  // namespace

std::span<const KitCase> KitCases() {
  using enum KitMove::Kind;
  using enum Proof;
  constexpr KitMove Strike{Melee, 1.5f};
  // The table is static because callers keep a span of it and StartKit keeps a pointer to one row.
  // The number in each move is the dummy's distance ahead of Start in metres.
  static const KitCase cases[] = {
      {"Electra", 1, "gl", {{Weapon, 8}, Strike, {Action, 6}, {Skill, 12}}},
      {"Diesel", 2, "ds", {{Weapon, 8}, Strike, {Action, 12}, {Skill, 5}}},
      {"Anti", 3, "an", {{Weapon, 14}, {Action, 20, MovesPlayer}, {Skill, 10, HurtsWithNextShot}}, 1},
      {"Mikado", 4, "cb", {{Weapon, 8}, {Action, 20, HurtsAfterShot}, {Skill, 20, SpawnsObject}}},
      {"Arisa", 5, "sg", {{Weapon, 3.5f}, Strike, {Action, 10}, {Skill, 6}}},
      {"Radivi", 6, "fh", {{Weapon, 8}, Strike, {Action, 8, MarksDummy}, {Skill, 7}}, 1},
      {"MajesticRose", 7, "mr", {{Weapon, 8}, Strike, {Action, 15}, {Skill, 16}}},
      {"Judgement", 8, "pm", {{Weapon, 8}, Strike, {Action, 9}, {Skill, 2.5f}}},
      {"MarvelousHot", 9, "nt", {{Weapon, 7}, Strike, {Action, 2.5f}, {Skill, 14}}},
      {"Nemo", 10, "nm", {{Weapon, 8}, Strike, {Action, 9}, {Skill, 9}}, 1},
      {"Emma", 11, "em", {{Weapon, 12}, {Action, 8, SpawnsObject}, {Skill, 3}}},
      {"Rozaz", 12, "vl", {{Weapon, 5}, {Action, 6}, {Skill, 5}}},
      {"Voriv", 501, "dn", {{Weapon, 8}, Strike, {Action, 7}, {Skill, 5}}},
  };
  return cases;
}

std::string_view NameOf(KitMove::Kind kind) {
  // The order must follow KitMove::Kind, whose value is the index. A new kind without a name here
  // would read past the end.
  constexpr std::string_view Names[] = {"weapon", "melee", "action", "skill"};
  return Names[static_cast<size_t>(kind)];
}

void KitFixture::StartKit(const KitCase& played) {
  kit = &played;
  StartTrial(Game::CharacterId{kit->gang});
  Place(Start);
  dummy = AddDummy(Start + Vec3(0, 0, 8));
  remote = AddDummy(Start + Vec3(3, 0, 8), Game::CharacterId{kit->gang});
  remote->teamId = Server().teamId;
  // A client builds a player's model when it first sees the player.
  for (const Ref<PlayerServer>& player : {dummy, remote}) {
    // The qualified name is needed: the fixture's own PlayUntil hides this one, and it would
    // record reports and observe a move that has not begun.
    BattleTest::PlayUntil(
        [&] { return TheBattle().battleClient->GetPlayer(player->GetObjectId())->actor->isPartsCombined; });
  }
  // The second player goes to the bench only now, since its model had to be built while it stood
  // in view.
  remote->SetStartPosition(Bench);
  RunFor(1, 10);
  // Names are kept, not instances. A later effect with the same name as one of these is therefore
  // ignored too.
  ForEachEffect([this](const std::string& name) { scenery.insert(name); });
  ForEachSound([this](const AudioSource& source) { scenery.emplace(source.clip->Name()); });
}

void KitFixture::PlaceDummy(const Vec3& position) {
  Restore(*dummy);
  dummy->statusEffects.Clear();
  // The dummy must come to rest before it is moved, or the rest of a knock-back would play on at
  // the new place. For the same reason its speeds are cleared below.
  RunUntil([this] { return dummy->GetState() == PlayerStateId::Idle; }, 10, 10);
  dummy->SetStartPosition(position);
  dummy->rigidbody->velocity = dummy->motion.forceVelocity = {};
  // The client's view is set as well, so that it does not lag behind the server's dummy.
  TheBattle().battleClient->GetPlayer(dummy->GetObjectId())->SetStartPosition(position);
}

void KitFixture::AimAt(const AimTarget& target) {
  CockpitBattle& cockpit = *TheBattle().cockpit.As<CockpitBattle>();
  const Ray reticle = cockpit.GetCameraRay();
  const Vec3 wanted = ToEuler(LookRotation(target.GetAimTargetPosition() - reticle.origin));
  const Vec3 present = ToEuler(LookRotation(reticle.direction));
  // Each call covers 30% of the angle that is left, the short way round. An error of 10 degrees
  // becomes 7, then 4.9, and after the 18 frames of Strike less than 0.02.
  cockpit.lookPointEulerAngles += 0.3f * Vec2(DeltaAngle(present.x, wanted.x), DeltaAngle(present.y, wanted.y));
}

bool KitFixture::IsIdle() {
  // Client and server must agree, for either may leave a state some frames before the other.
  return Local().motion.isLand && Local().GetState() == PlayerStateId::Idle &&
         Server().GetState() == PlayerStateId::Idle;
}

// --- One move ---

void KitFixture::BeginMove(const KitMove& begun, PlayerServer& server, PlayerShared& shown) {
  // Only the address is kept, so the move has to outlive the playing.
  move = &begun;
  attacker = &server;
  outcome = {};
  hitsTaken = 0;
  // The count includes companions and other objects that exist already, so only a further one can
  // prove a spawning move.
  objectsBefore = TheBattle().battleClient->bullets.size();
  // All three handlers are registered under this one object, and EndMove drops it instead of
  // removing them one by one.
  moveListener = MakeOwn<Object>();
  server.onAttack.Add(moveListener.Get(), [this] { ++outcome.serverAttacks; });
  shown.onAttack.Add(moveListener.Get(), [this] { ++outcome.shownAttacks; });
  // A hit counts when the client hears of it.
  TheBattle()
      .battleClient->GetPlayer(dummy->GetObjectId())
      ->onDamage.Add(moveListener.Get(), [this](PlayerShared&, const AttackParam& attack) {
        // A blow in passing must not prove a shot, nor a shot a blow, so the attack's kind has to
        // match the move's.
        const bool isMelee = attack.Has(AttackAttr::MeleeAttack);
        if (attack.ownerObjectId == attacker->GetObjectId() && isMelee == (move->kind == KitMove::Kind::Melee))
          ++hitsTaken;
      });
}

KitFixture::Outcome KitFixture::EndMove() {
  moveListener.Reset();
  return outcome;
}

bool KitFixture::IsProven() const {
  const BattleClient& client = *TheBattle().battleClient;
  switch (move->proof) {
    case Proof::HurtsDummy:
    case Proof::HurtsAfterShot: return hitsTaken > 0;
    // Needs at least three hits, since one or two could come from a plain shot.
    case Proof::HurtsWithNextShot: return hitsTaken > 2;
    case Proof::SpawnsObject: return client.bullets.size() > objectsBefore;
    case Proof::MarksDummy:
      return client.GetPlayer(dummy->GetObjectId())->statusEffects.HasDiscoveredBy(attacker->GetObjectId());
    // Falls out of the switch to the check below: the attacker must have come more than 5 m
    // forward from Start.
    case Proof::MovesPlayer: break;
  }
  return client.GetPlayer(attacker->GetObjectId())->GetOwnerPosition().z > Start.z + 5;
}

void KitFixture::Observe() {
  // Once proven, a move stays proven, even if the mark or the object that showed it is gone a
  // frame later.
  outcome.isProven |= IsProven();
  // Healing in each frame keeps the dummy alive through a long move. Hits are counted apart from
  // its life, so none are lost.
  dummy->Heal(float(dummy->status.maxHp.Value()));
  ForEachEffect([this](const std::string& name) {
    if (!scenery.contains(name)) outcome.effects.insert(name);
  });
  // Spawned objects seldom carry an effect's name, so those of the attacker that draw something
  // are listed by their type number.
  for (const Ref<Bullet>& replica : TheBattle().battleClient->bullets) {
    if (replica && replica->ownerId == attacker->GetObjectId() && replica->object->GetInChildren<Renderer>())
      outcome.effects.insert(fmt::format("replica {}", int(replica->type)));
  }
  ForEachSound([this](const AudioSource& source) {
    // Each play draws one of the sound's takes.
    const std::string clip = source.clip->Name();
    // A name such as "se_x_take2" is cut to "se_x". Without "_take" the search finds nothing and
    // the whole name stays.
    outcome.sounds.emplace(clip.substr(0, clip.find("_take")));
  });
  OnMoveFrame(outcome);
}

bool KitFixture::PlayUntil(const std::function<bool()>& condition, float seconds) {
  // The condition is tested before each frame and once more at the end, so it can hold at once and
  // cost no frame. A time of 1.6 s gives 48 frames.
  for (int left = int(seconds * FramesPerSecond); left > 0; --left) {
    if (condition()) return true;
    RunFrames(1, 1.0 / FramesPerSecond);
    // The report is written after the frame, so it holds the state that the frame led to.
    // MissAShot relies on the last report being that of the frame just played.
    reports.push_back({.update = {.position = Packet::Pack(Local().GetOwnerPosition()),
                                  .rotation = Packet::Pack(Vec2(0, ToEuler(Local().GetOwnerRotation()).y)),
                                  .attackTargetId = ObjectIdOf(Local().attackTarget),
                                  .key = Local().localCurrentKey.ToPacket()}});
    Observe();
  }
  return condition();
}

void KitFixture::PlayFor(float seconds, const std::function<void()>& eachFrame) {
  PlayUntil(
      [&] {
        // This is run as the condition, so it is called once more after the last frame: 49 times
        // for 48 frames.
        if (eachFrame) eachFrame();
        return false;
      },
      seconds);
}

void KitFixture::Shoot() {
  HoldFire();
  PlayFor(1.6f, [this] { AimAtDummy(); });
  ReleaseFire();
}

void KitFixture::Strike() {
  Keys().boolAiming = true;
  PlayFor(0.6f, [this] { AimAtDummy(); });
  Keys().boolAiming = false;
}

// Shoots at the ground, and puts the dummy beside what stays there.
void KitFixture::MissAShot() {
  Keys().boolAiming = true;
  const auto lookDown = [] { TheBattle().cockpit->lookPointEulerAngles = {26, 0}; };
  PlayFor(1.2f, lookDown);
  Keys().boolAiming = false;
  // The camera must stay down after the release too, or the throw would leave at another angle
  // than the one aimed.
  PlayFor(0.4f, lookDown);  // the throw
  PlayFor(0.8f);
  // The rest needs exactly one object on the server. A failure here returns from this function
  // only, and the move goes on.
  ASSERT_EQ(TheBattle().battleServer->bullets.size(), 1u);
  const Vec3 ball = TheBattle().battleServer->bullets.front()->object->Position();
  // The place is noted in the last report, so that the replay moves its dummy after the same
  // frame.
  reports.back().dummyPlace = Vec3(ball.x - 1.8f, Start.y, ball.z);
  PlaceDummy(*reports.back().dummyPlace);
  TheBattle().cockpit->lookPointEulerAngles = {};
}

void KitFixture::UseGangAction() {
  Keys().isInputGangAction = true;
  Keys().GangActionInput();
  EXPECT_TRUE(PlayUntil([] { return Local().GetState() == PlayerStateId::GangActionCharging; }, 1));
  // A release before the first charge level would not show the charged action, so the key is held
  // until the client has reached one.
  EXPECT_TRUE(PlayUntil([] { return Local().status.gangAction->chargeLevel.value > 0; }, 3));
  PlayFor(0.3f);
  Keys().GangAction(Local());
  EXPECT_TRUE(PlayUntil([] { return Local().GetState() == PlayerStateId::GangAction; }, 1));
  Keys().isInputGangAction = false;
}

void KitFixture::UseSkill() {
  // The gauge belongs to the server, and the frames below give the client time to learn that it is
  // full. They also make sure that a first report exists to carry the mark.
  Server().status.gangSkillPower.SetValue(Server().status.gangSkillPowerMax);
  PlayFor(0.3f);
  reports.front().fillsSkillGauge = true;
  Keys().GangSkill(Local());
  EXPECT_TRUE(PlayUntil([] { return Server().GetState() == PlayerStateId::GangSkill; }, 2));
  Keys().reserveGangSkillTimeCount = 0;
}

KitFixture::Outcome KitFixture::PlayLocally(const KitMove& played) {
  remote->SetStartPosition(Bench);
  // The resets come before BeginMove, so nothing that they cause is counted for the new move.
  Restore(Server());
  PlaceDummy(Start + Vec3(0, 0, played.dummyDistance));
  Place(Start);
  RunUntil(AreSoundsOver, 3, 10);  // those of the move before
  reports.clear();
  BeginMove(played, Server(), Local());

  // The missed shot belongs to the move: it comes after BeginMove, so its frames are reported and
  // replayed.
  if (played.proof == Proof::HurtsAfterShot) MissAShot();
  switch (played.kind) {
    case KitMove::Kind::Weapon: Shoot(); break;
    case KitMove::Kind::Melee: Strike(); break;
    case KitMove::Kind::Action: UseGangAction(); break;
    case KitMove::Kind::Skill: UseSkill(); break;
  }
  if (played.proof == Proof::HurtsWithNextShot) {
    // The skill has to end before the player can shoot again.
    PlayUntil(IsIdle, 10);
    Shoot();
  }
  // Some moves take effect long after their last key. Running out of time is no failure here; the
  // outcome simply stays unproven.
  PlayUntil([this] { return outcome.isProven; }, 8);
  // A hovering player is idle for a moment before the fall.
  for (int i = 0; i < 2; ++i) {
    PlayUntil(IsIdle, 20);
    PlayFor(0.2f);
  }
  return EndMove();
}

KitFixture::Outcome KitFixture::ReplayRemotely(const KitMove& played) {
  // The local player watches from behind the attacker's shoulder, where no area reaches.
  const Vec3 middle = Start + Vec3(0, 0, std::min(played.dummyDistance, 12.0f) / 2);
  // For a dummy 20 m away the distance is capped at 12, so the seat looks at a point 6 m ahead of
  // Start.
  const Vec3 seat = Start + Vec3(7, 0, -1);
  Place(seat, ToEuler(LookRotation(middle - seat)).y);
  // The watcher must neither be hurt nor draw attention. Both flags are taken back at the end, as
  // the next local move needs a normal player.
  Server().flag.isInvincible.SetValue(true);
  Server().flag.isInvisible.SetValue(true);
  PlaceDummy(Start + Vec3(0, 0, played.dummyDistance));
  const Ref<PlayerClient> shown = TheBattle().battleClient->GetPlayer(remote->GetObjectId());
  Restore(*remote);
  remote->SetStartPosition(Start);
  remote->SetStartRotation({});
  // The client's view is moved along with the server's player, so the move is not shown on the way
  // from the bench.
  shown->SetStartPosition(Start);
  RunFor(0.4f, FramesPerSecond);

  BeginMove(played, *remote, *shown);
  for (const Report& report : reports) {
    // The gauge must be full before the update that asks for the skill arrives.
    if (report.fillsSkillGauge) remote->status.gangSkillPower.SetValue(remote->status.gangSkillPowerMax);
    Packet::Shared<Packet::PlayerUpdate> update;
    update.Edit() = report.update;
    // A report leaves the time count unset, so the second player's own is put in.
    update.Edit().localTimeCount = remote->localTimeCount;
    remote->OnEvent(update);
    // One frame for each report, at the rate of the recording, keeps charges and holds as long as
    // they were.
    RunFrames(1, 1.0 / FramesPerSecond);
    Observe();
    if (report.dummyPlace) PlaceDummy(*report.dummyPlace);
  }
  Server().flag.isInvincible.SetValue(false);
  Server().flag.isInvisible.SetValue(false);
  return EndMove();
}

// --- What is left ---

std::set<std::string> KitFixture::Leftovers() const {
  std::set<std::string> left;
  // The local and the second player each have their own companions: with 1 in the table, 2 objects
  // may stay.
  const size_t companions = 2 * kit->companions;
  if (TheBattle().battleServer->bullets.size() > companions) left.insert("a server object");
  if (TheBattle().battleClient->bullets.size() > companions) left.insert("a replica");
  ForEachEnabled<AttackServer>([&](AttackServer& volume) {
    // Only volumes whose owner is a player count; the trial's other attackers may go on.
    if (TheBattle().battleServer->GetPlayer(volume.attackParam.ownerObjectId)) left.insert("an attack volume");
  });
  ForEachEffect([&](const std::string& name) { left.insert(name); });
  ForEachSound([&](const AudioSource& source) {
    if (source.loop) left.emplace(source.clip->Name());
  });
  std::erase_if(left, [this](const std::string& name) { return scenery.contains(name); });
  return left;
}

std::set<std::string> KitFixture::AwaitLeftovers() {
  // Passes as soon as nothing is left and gives up after 30 s. The list is then read afresh, so it
  // names what is there at the end.
  RunUntil(
      [this] {
        // The trial fills the gauges, and a full one has an aura.
        for (PlayerServer* player : {&Server(), dummy.Get(), remote.Get()}) Restore(*player);
        return Leftovers().empty();
      },
      30, 10);
  return Leftovers();
}

}  // namespace Qel
