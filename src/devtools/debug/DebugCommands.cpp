#include "devtools/debug/DebugCommands.h"

#include "actor/Actor.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/protocol/records/Notices.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/server/BattleServer.h"
#include "battle/server/Viewer.h"
#include "battle/session/StateBattle.h"
#include "battle/status/Card.h"
#include "battle/weapons/Weapon.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "proto/tables/BulletData.pb.h"

namespace Qel {
namespace {

constexpr bool Held = true;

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

constexpr DebugCommand Commands[] = {
    {"Add Damage", 200, [](PlayerServer& player, float power) { player.ApplyAttacked(Blow(player, power)); }},
    {"Add Card Energy", 0, AddCardEnergy},
    {"Add Skill Power", 1e6f, [](PlayerServer& player, float power) { player.ChargeGangSkill(power); }},
    {"Add Stamina", 1e6f, [](PlayerServer& player, float amount) { player.status.AddStamina(amount); }},
    {"Add Gold", 1000, [](PlayerServer& player, float gold) { player.status.AddGold(int32_t(gold)); }},
    {"Add Exp", 100, [](PlayerServer& player, float exp) { player.AddExp(exp); }},
    {"Muteki", 1, MakeInvincible, Held},
    {"Infinite Stamina", 1e6f, [](PlayerServer& player, float amount) { player.status.AddStamina(amount); }, Held},
    {"Infinite Ammo", 1, FillMagazines, Held},
    {"Add Bad Status/Speed Down", 5, AddBadStatus<Game::Skill::Id::DownMoveSpeed>},
    {"Add Bad Status/Poison", 5, AddBadStatus<Game::Skill::Id::Poison>},
    {"Add Bad Status/Burn", 5, AddBadStatus<Game::Skill::Id::Burn>},
    {"Add Bad Status/Stun", 5, AddBadStatus<Game::Skill::Id::Stun>},
    {"Add Bad Status/Paint", 5, AddBadStatus<Game::Skill::Id::Paint>},
    {"Stop BOT", 1, StopBots, Held},
    {"Time/Stop", 1, SetTime<[](const RangedFloat& time, float isOn) { return time.value + isOn * Time::Delta(); }>,
     Held},
    {"Time/Set Zero", 0, SetTime<[](const RangedFloat&, float) { return 0.0f; }>},
    {"Time/Set Max", 0, SetTime<[](const RangedFloat& time, float) { return time.max; }>},
    {"Time/Add", 30, SetTime<[](const RangedFloat& time, float seconds) { return time.value + seconds; }>},
};

}  // namespace

std::span<const DebugCommand> DebugCommands() { return Commands; }

Ref<PlayerServer> CommandedPlayer() {
  const Ref<StateBattle> battle = GameManager::I()->currentGameState.As<StateBattle>();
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
