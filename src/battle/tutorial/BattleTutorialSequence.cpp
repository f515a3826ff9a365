/*
 * Runs one stage of the tutorial battle and gives the stages their shared tools. OnStart finds the
 * running battle and starts RunAndLeave, which awaits the subclass's Run and then removes the
 * stage's object. Helpers that reach the client, cockpit or server go through battle, so they work
 * only once OnStart has set it.
 */
#include "battle/tutorial/BattleTutorialSequence.h"

#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/rules/StateBattleTutorial.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "engine/base/Finally.h"
#include "engine/navigation/Navigation.h"

namespace Qel {
namespace {

// From a pile to the nearest place where a player can stand.
constexpr float PickUpReach = 1.5f;

}  // namespace

ActionAvailable AllowOnly(const std::vector<TutorialAction>& actions) {
  const auto has = [&](TutorialAction action) { return std::ranges::count(actions, action) > 0; };
  using enum TutorialAction;
  return {has(Walk), has(Dash), has(Sprint), has(Dodge), has(Aim), has(GangAction), has(GangSkill), has(Bullet)};
}

void BattleTutorialSequence::OnStart() {
  battle = StateBattle::Running();
  RunAndLeave().EndWith(this).Ignore();
}

Task<> BattleTutorialSequence::RunAndLeave() {
  const Finally leave([stage = Ref<SceneObject>(object)] { Destroy(stage); });
  co_await Run();
  // Comes before the guard removes the object, so a stage that returns normally ends on a full
  // gauge, whatever Run reported.
  progress.rate = 1;
}

void BattleTutorialSequence::Report(float done, float total) {
  // The rate stays 0 unless total is positive: starting 2 m from an object with a goal of 3 m
  // gives a total of -1.
  progress = {done, total, total > 0 ? Clamp01(done / total) : 0};
}

StateBattleTutorial& BattleTutorialSequence::Rule() const { return *battle->RuleAs<StateBattleTutorial>(); }

LocalPlayer& BattleTutorialSequence::Player() const { return *battle->battleClient->localPlayer; }

PlayerServer& BattleTutorialSequence::PlayerOnServer() const {
  return *battle->battleServer->GetPlayer(Player().GetObjectId());
}

void BattleTutorialSequence::ShowPad(bool shown) const {
  if (const auto pad = battle->cockpit->uiBattleVirtualPad) pad->SetEnableActionPad(shown, UI::DisableFlag::Tutorial);
}

Ref<PlayerServer> BattleTutorialSequence::Elite() const {
  for (const Ref<PlayerServer>& player : battle->battleServer->players) {
    if (player->IsEnemy()) return player;
  }
  return nullptr;
}

Ref<TreasureChestServer> BattleTutorialSequence::LockedChest() const {
  for (const Ref<TreasureChestServer>& chest : battle->battleServer->treasureChests) {
    if (!chest->IsUnlocked()) return chest;
  }
  return nullptr;
}

void BattleTutorialSequence::SetEliteAwake(bool awake) const {
  if (const Ref<PlayerServer> elite = Elite()) {
    elite->available = awake ? AllowOnly({TutorialAction::Walk, TutorialAction::Aim}) : AllowOnly({});
  }
}

void BattleTutorialSequence::KeepLifeAbove(Ref<PlayerServer> player, float share) {
  // A knocked-out player keeps the life he has. With maxHp 600 and share 0.5, a life of 200
  // becomes 300.
  if (!player || player->IsKnockOut() || player->GetOwnerHPRate() >= share) return;
  player->status.hp.SetValue(share * float(player->status.maxHp.Value()));
}

std::vector<Ref<ItemServer>> BattleTutorialSequence::GoldLeft() const {
  std::vector<Ref<ItemServer>> left;
  std::ranges::copy_if(battle->battleServer->items, std::back_inserter(left), [](const Ref<ItemServer>& item) {
    if (!item->IsActive() || item->GetState() == ItemState::GetMoving) return false;
    // A pile in Init counts wherever it is. Others need a navigable point within reach, or a pile
    // nobody can get to would keep the goal from ending.
    return item->GetState() == ItemState::Init || Navigation::NearestPoint(item->object->Position(), PickUpReach);
  });
  return left;
}

bool BattleTutorialSequence::IsChestOpening() const {
  return std::ranges::any_of(battle->battleServer->treasureChests, [](const Ref<TreasureChestServer>& chest) {
    return chest->GetState() == TreasureChestState::Unlock;
  });
}

ITutorialProgress::Progress BattleTutorialSequence::GoldTaken() {
  const size_t left = GoldLeft().size();
  // Keeps the peak, as piles vanish when taken: 20 seen and 15 left give 5 of 20, a rate of 0.25.
  // Before the first pile the result is 0 of 0, which looks complete, so callers also check
  // IsChestOpening.
  pilesSeen = std::max(pilesSeen, left);
  const float taken = float(pilesSeen - left);
  return {taken, float(pilesSeen), pilesSeen > 0 ? taken / float(pilesSeen) : 0};
}

}  // namespace Qel
