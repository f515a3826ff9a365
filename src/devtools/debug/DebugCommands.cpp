#include "devtools/debug/DebugCommands.h"

#include "actor/Actor.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/protocol/records/Notices.h"
#include "battle/rules/team/BusrunController.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/server/BattleServer.h"
#include "battle/server/Viewer.h"
#include "battle/session/StateBattle.h"
#include "battle/status/Card.h"
#include "battle/weapons/Weapon.h"
#include "engine/base/Log.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/StageData.pb.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

AttackParam Blow(const PlayerServer& player, float power) {
  AttackParam blow{.ownerObjectId = player.GetObjectId(),
                   .senderObjectId = player.GetObjectId(),
                   .power = power,
                   .hitSpot = HitSpot::DoNotCheck};
  blow.Add(AttackAttr::Suicide, AttackAttr::PenetrateButNotDraw);
  return blow;
}

void AddCardEnergy(PlayerServer& player, float) {
  for (const Own<Battle::Card>& card : player.cards) {
    if (card->data && card->state.Value() == CardState::CoolTime) card->energy = float(card->data->durationtime());
  }
}

// The local player counts its own shots.
void FillMagazines(PlayerServer& player, float) {
  for (PlayerShared* role : {static_cast<PlayerShared*>(&player),
                             static_cast<PlayerShared*>(player.battle->battleClient->localPlayer.Get())}) {
    if (const Ref<Weapon> weapon = role->status.CurrentWeapon()) weapon->ammo = weapon->AmmoMax();
  }
}

template <Game::Skill::Id Type>
void AddBadStatus(PlayerServer& player, float seconds) {
  // A half of the speed; or, of the whole life, so much each second.
  const bool slows = Type == Game::Skill::Id::DownMoveSpeed;
  AttackParam blow = Blow(player, 0);
  blow.statusEffects.push_back(Battle::MakeStatusEffect(player, Type, seconds, {slows ? 0.5f : 0, 0.05f, 1}));
  player.ApplyAttacked(blow);
}

// A match ends the invincibility some time after the take-off, so that time has to begin anew.
void MakeInvincible(PlayerServer& player, float isOn) {
  if (player.takeOffTime >= 0 && player.CanAttack()) player.takeOffTime = player.battle->Time();
  player.flag.isInvincible.SetValue(isOn != 0);
}

void StopBots(PlayerServer& player, float isOn) {
  for (const Ref<PlayerServer>& other : player.battleServer->players) {
    if (!other->intelligenceBotControl) continue;
    const bool can = isOn == 0;
    other->available = {can, can, can, can, can, can, can, can};
  }
}

template <auto NewTime>
void SetTime(PlayerServer& player, float seconds) {
  if (const auto match = player.battle->RuleAs<StateBattleTeamSurvival>()) {
    SetClock(match->timeOfRobberyPhase, NewTime(match->timeOfRobberyPhase.Value(), seconds));
  }
}

void DiscardAlliance(PlayerServer& player, float) {
  using Pose = PlayerStateGameEvent::Type;
  player.battle->battleClient->localPlayer->States().gameEvent.Begin(Pose::BattleWin_AllianceDiscard);
}

void AddGoldToAll(PlayerServer& player, float gold) {
  for (const Ref<PlayerServer>& other : player.battleServer->players) {
    if (!other->IsEnemy()) other->status.AddGold(int32_t(gold));
  }
}

// Who is on a bus already changes over to the other.
void SetBusRoute(PlayerServer& player, float index) {
  const auto match = player.battle->RuleAs<StateBattleTeamSurvival>();
  if (!match || !match->busrunController || index >= float(match->busrunController->RouteCount())) {
    return Log::Warning("there is no bus route {}", index);
  }
  BattleClient& client = *player.battle->battleClient;
  player.busRouteIndex = client.localPlayer->busRouteIndex = int32_t(index);
  if (const Ref<PlayerClient> twin = client.GetPlayer(player.GetObjectId())) twin->busRouteIndex = int32_t(index);
  match->busrunController->FollowViewedPlayer();
}

// The way leads through the lobby.
Task<> PlayOnStage(Ref<StateBattle> battle, int32_t stageId) {
  Battle::Regulation next = battle->regulation;
  next.stageId = stageId;
  battle->Exit();
  while (battle) co_await NextFrame();
  const Ref<StateHomeOnline> home = StateHomeOnline::Running();
  while (home && UIManager::I()->uiTransitionFade->IsOpen()) co_await NextFrame();
  if (home && home == StateHomeOnline::Running()) home->GoOfflineBattle(std::move(next));
}

void SetStage(PlayerServer& player, float id) {
  const Ref<StateBattle> battle = player.battle;
  if (battle->regulation.rule == Battle::Rule::Tutorial || !StageDataCatalog::I()->FindById(int32_t(id))) {
    return Log::Warning("this battle can't move to the stage {}", id);
  }
  PlayOnStage(battle, int32_t(id)).EndWith(GameManager::I().Get()).Ignore();
}

constexpr auto Pressed = DebugCommand::Pressed;
constexpr auto Held = DebugCommand::Held;
constexpr auto Typed = DebugCommand::Typed;

constexpr DebugCommand Commands[] = {
    {"Add Damage", 200, [](PlayerServer& player, float power) { player.ApplyAttacked(Blow(player, power)); }, Pressed,
     Key::F1},
    {"Alliance Discard", 0, DiscardAlliance},
    {"Add Card Energy", 0, AddCardEnergy, Pressed, Key::F2},
    {"Add Skill Power", 1e6f, [](PlayerServer& player, float power) { player.ChargeGangSkill(power); }, Pressed,
     Key::F3},
    {"Add Stamina", 1e6f, [](PlayerServer& player, float amount) { player.status.AddStamina(amount); }},
    {"Add Gold", 1000, [](PlayerServer& player, float gold) { player.status.AddGold(int32_t(gold)); }, Pressed,
     Key::F4},
    {"Add Exp", 100, [](PlayerServer& player, float exp) { player.AddExp(exp); }, Pressed, Key::F5},
    {"Muteki", 1, MakeInvincible, Held, Key::F6},
    {"Infinite Stamina", 1e6f, [](PlayerServer& player, float amount) { player.status.AddStamina(amount); }, Held,
     Key::F7},
    {"Infinite Ammo", 1, FillMagazines, Held, Key::F8},
    {"Add Bad Status/Speed Down", 5, AddBadStatus<Game::Skill::Id::DownMoveSpeed>},
    {"Add Bad Status/Poison", 5, AddBadStatus<Game::Skill::Id::Poison>},
    {"Add Bad Status/Burn", 5, AddBadStatus<Game::Skill::Id::Burn>},
    {"Add Bad Status/Stun", 5, AddBadStatus<Game::Skill::Id::Stun>},
    {"Add Bad Status/Paint", 5, AddBadStatus<Game::Skill::Id::Paint>},
    {"Stop BOT", 1, StopBots, Held, Key::F9},
    {"Time/Stop", 1, SetTime<[](const RangedFloat& time, float isOn) { return time.value + isOn * Time::Delta(); }>,
     Held, Key::F10},
    {"Time/Set Zero", 0, SetTime<[](const RangedFloat&, float) { return 0.0f; }>},
    {"Time/Set Max", 0, SetTime<[](const RangedFloat& time, float) { return time.max; }>, Pressed, Key::F11},
    {"Time/Add", 30, SetTime<[](const RangedFloat& time, float seconds) { return time.value + seconds; }>, Pressed,
     Key::F12},
    {"Time/Add Gold", 1000, AddGoldToAll},
    {"Stage/Id", 0, SetStage, Typed},
    {"Stage/BusRoute", 0, SetBusRoute, Typed},
};

}  // namespace

std::span<const DebugCommand> DebugCommands() { return Commands; }

Ref<PlayerServer> CommandedPlayer() {
  const Ref<StateBattle> battle = StateBattle::Running();
  if (!battle || !battle->battleServer || !battle->battleClient || !battle->battleClient->localPlayer) return nullptr;
  return battle->battleServer->GetPlayer(battle->battleClient->localPlayer->GetObjectId());
}

Task<> Resurrect(Ref<PlayerServer> player) {
  const Ref<StateBattle> battle = player->battle;
  if (!player->IsKnockOut() || !battle->cockpit->IsAudience() || battle->IsChangingCockpit()) co_return;
  const Ref<LocalPlayer> local = battle->battleClient->localPlayer;
  const Ref<PlayerClient> twin = battle->battleClient->GetPlayer(player->GetObjectId());
  const Ref<CockpitBattle> cockpit = (co_await battle->ChangeCockpit<CockpitBattle>()).As<CockpitBattle>();
  cockpit->localPlayer = local;
  local->object->SetActive(true);
  twin->SetLocalPlayerMode(true);
  cockpit->ChangePlayer(local, twin, /*isResetCamera=*/true);
  cockpit->ChangeBattleRule();
  cockpit->uiBattleVirtualPad->SetEnableActionPad(true, UI::DisableFlag::Cockpit);  // the spectator's was the same pad

  // A knock-out takes the figure away, and the server shows a spectator the world late.
  co_await local->actor->CombineParts(Actor::CombineQuality::Full());
  const std::vector<Viewer>& viewers = player->battleServer->Viewers();
  const auto viewer = [&] { return std::ranges::find(viewers, player, &Viewer::player); };
  while (viewer() != viewers.end() && viewer()->IsDelayed()) {
    battle->battleClient->Link().Send(Packet::AudienceUpdate{.frame = viewer()->referenceFrame + 1, .objectId = 0});
    co_await NextFrame();
  }
  if (battle->IsResultStarted()) co_return;
  player->SetState(PlayerStateId::Respawn);
  player->battleServer->UpdateTeamCounts();
}

}  // namespace Qel
