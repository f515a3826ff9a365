// How the home leaves for a battle.

#include "assets/ResourceManager.h"
#include "audio/SoundManager.h"
#include "battle/rules/StateBattleTutorial.h"
#include "battle/server/BattleHost.h"
#include "battle/session/ProtocolExBattle.h"
#include "battle/session/StateBattle.h"
#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/net/ProtocolEx.h"
#include "online/team/TeamManager.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/battle_host.pb.h"
#include "proto/common.pb.h"
#include "proto/home.pb.h"
#include "proto/home_push.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/ParamClient.pb.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"
#include "ui/settings/UIConfig.h"

namespace Qel {

// Carries one departure from the method that chose it, through Go and the fade, to Enter. Offline,
// session stays a default message: its strings are empty and its port is 0.
struct StateHomeOnline::Departure {
  Battle::Regulation battle;
  ::common::GameliftSession session;                            // of an online battle
  // Shared, so that whoever started the battle may drop its own pointer while the fade still runs.
  // Without it Enter creates no BattleHost.
  std::shared_ptr<const ::common::BattleInitInfo> roster = {};  // names an offline battle's bots; may be null
};

namespace {

// Turns the server's answer into the rules of an online battle. It throws std::invalid_argument
// for an answer that can't be played, and GoToBattle and GoCustomBattle turn that into
// RefuseMatch.
Battle::Regulation CreateGotoBattleRegulationGamelift(const ::common::GameliftSession& session,
                                                      const ::common::BattleEnvironment& environment) {
  if (session.ipaddress().empty()) throw std::invalid_argument("it has no battle server");
  if (!environment.has_battlerankinfo()) throw std::invalid_argument("it has no battleRankInfo");
  const auto& ranks = environment.battlerankinfo();
  const auto& popular = ranks.popularplayer();
  // Unset protobuf messages read as defaults, so a missing popular player gets an empty name. The
  // two ids need -1 instead, as 0 would not stand apart from an id that was sent as 0.
  Battle::Regulation battle{.rule = Battle::Rule::TeamSurvival,
                            .stageId = environment.stageid(),
                            .bgmId = environment.bgmid1(),
                            .bgmId2 = environment.bgmid2(),
                            .isOnline = true,
                            .isUseGameLift = true,
                            .popularPlayerName = popular.profile().name(),
                            .popularPlayerGangId = popular.has_profile() ? popular.profile().gangid() : -1,
                            .popularPlayerBattleRankId = popular.has_profile() ? popular.profile().battlerankid() : -1};
  // Without a costume popularPlayerLook keeps its default.
  if (popular.gang().gang().has_costume()) battle.popularPlayerLook = ProtocolEx::ToBattle(popular.gang().gang());
  for (const auto& points : ranks.calculatedbattlepoint()) {
    // emplace doesn't overwrite. With the points (1, 10) and then (1, 8), the second insertion
    // fails and the whole match is refused, rather than one of the values being picked silently.
    if (!battle.calculatedBattlePoints.emplace(points.order(), points.value()).second)
      throw std::invalid_argument("it has two points for one place");
  }
  return battle;
}

// With the music of the player's main gang.
Battle::Regulation WithOwnMusic(Battle::Regulation battle) {
  // If the catalog doesn't know the main character, the music that the regulation came with stays.
  if (const auto* gang = GangDataCatalog::I()->FindById(UserManager::I()->GetMainCharacter().id())) {
    battle.bgmId = gang->battlebgmid1();
    battle.bgmId2 = gang->battlebgmid2();
  }
  // Points per place are sent by the server for an online battle, so an offline one starts with an
  // empty map.
  battle.calculatedBattlePoints.clear();
  return battle;
}

// Brings the local user up to date with a battle's result. Only the parts that the result holds
// are overwritten, and listeners are told once, at the end, when all of it is in place.
void ApplyToUser(const ::Home::GetBattleResult::Res& result) {
  ::common::User& user = UserManager::I()->User();
  if (result.has_rewarddollar()) {
    user.set_dollar(result.rewarddollar().dollaroverrite());
    *user.mutable_battledollar() = result.rewarddollar().battledollar();
  }
  if (result.rankbattleresult().has_battlerankoverrite()) {
    *user.mutable_battlerank() = result.rankbattleresult().battlerankoverrite();
    // The rank id is held twice, in battlerank and in the profile. This must follow the copy
    // above, or the profile would get the old rank.
    user.mutable_profile()->set_battlerankid(user.battlerank().rankid());
  }
  // Experience never goes down here: with 500 held, a result of 0 or 450 leaves 500, and one of
  // 520 sets 520.
  user.set_exp(std::max(user.exp(), result.accountexp()));
  UserManager::I()->PublishUser();
}

}  // namespace

// Checks and converts a match without starting to leave. Throws std::invalid_argument like the
// conversion that it calls.
StateHomeOnline::Departure StateHomeOnline::DepartureTo(::enm::BattleMode mode, const ::MatchingCompleted& match) {
  Battle::Regulation battle = CreateGotoBattleRegulationGamelift(match.gameliftsession(), match.battleenvironment());
  // The environment isn't asked for the mode; it comes from the caller.
  battle.isBattleModeRank = mode == ::enm::BATTLE_MODE_RANK;
  return {std::move(battle), match.gameliftsession()};
}

// Collects what the player brings into battle. The two session ids are not set here; Enter adds
// them from the departure.
Battle::UserData StateHomeOnline::CreateGotoBattleUserData() {
  const ::common::User& user = UserManager::I()->User();
  Battle::UserData data = ProtocolEx::ToBattleUser(user);
  data.iconId = user.profile().icon();
  data.cardLevels = UserManager::I()->GetMainBulletLevelList();
  data.cardLimitBreakCounts = UserManager::I()->GetMainBulletLimitBreakCountList();
  // Each bullet is copied, so a later change of the user doesn't reach the battle's list.
  for (const auto& bullet : user.mainbullet())
    data.bulletList.push_back(std::make_shared<::common::BattleBullet>(bullet));
  data.greetingChat = UserData::I()->GetGreetingChat();
  data.emotion = UserData::I()->GetEmotion();
  // A team of one counts as none.
  const Ref<TeamManager> team = TeamManager::I();
  data.teamInfo = Battle::TeamInfo{team->TeamMemberCount() > 1 ? team->TeamId() : 0};
  return data;
}

void StateHomeOnline::GoTrialBattle() {
  GoOfflineBattle(
      {.rule = Battle::Rule::Trial, .stageId = int32_t(ParamClientCatalog::I()->GetByKey("TRIAL_BATTLE").param01())});
}

// Passes its regulation straight to Go, so the tutorial keeps its own music where other offline
// battles get the player's. If the master data doesn't load, the player stays in the home and can
// still leave by another way.
Task<> StateHomeOnline::GoTutorialBattle() {
  if (!co_await MasterDataHelper::I()->LoadOnStartTutorialBattle({.showUi = true})) co_return;
  UIConfig::CloseFor(this);
  Go({StateBattleTutorial::Regulation()});
}

// The way for battles without a server: the session stays empty, and the roster travels along for
// the host that Enter creates.
void StateHomeOnline::GoOfflineBattle(Battle::Regulation battle,
                                      std::shared_ptr<const ::common::BattleInitInfo> roster) {
  Go({WithOwnMusic(std::move(battle)), {}, std::move(roster)});
}

void StateHomeOnline::GoToBattle(::enm::BattleMode mode, const ::MatchingCompleted& match) try {
  // DepartureTo runs before Go, so a match that it refuses never sets isLeaving or starts the
  // fade.
  Go(DepartureTo(mode, match));
} catch (const std::invalid_argument& error) {
  RefuseMatch(error);
}

void StateHomeOnline::GoCustomBattle(const ::common::GameliftSession& session,
                                     const ::common::BattleEnvironment& environment,
                                     ParticipantType participantType) try {
  Battle::Regulation battle = CreateGotoBattleRegulationGamelift(session, environment);
  // Must be set before the regulation is moved into the departure.
  battle.participantType = participantType;
  Go({std::move(battle), session});
} catch (const std::invalid_argument& error) {
  RefuseMatch(error);
}

void StateHomeOnline::RefuseMatch(const std::exception& reason) {
  Log::Warning("the match can't be entered: {}", reason.what());
  GoBoot();
}

// The first departure wins. A second one, such as a match that completes while the fade already
// runs, is dropped without a word, as isLeaving is set before the task begins.
void StateHomeOnline::Go(Departure departure) {
  if (!std::exchange(isLeaving, true)) Begin(Depart(std::move(departure)));
}

// Takes the departure by value, so the coroutine owns it for as long as the fade and the loading
// last.
Task<> StateHomeOnline::Depart(Departure departure) {
  co_await PrepareToLeave();
  Enter(std::move(departure));
}

Task<> StateHomeOnline::PrepareToLeave() {
  // Both run side by side, and Enter has to wait for both: the screen must be covered before the
  // scene goes, and UserData is read for the battle's user.
  co_await All(UIManager::I()->uiTransitionFade->BeginAsync({}), UserData::I()->LoadOnStartBattle());
  FadeOutMusic();
}

// The switch itself, done without a wait in between. The order matters: user data is gathered
// while the home still stands, then the scene is emptied, assets are released and the next state
// is made.
void StateHomeOnline::Enter(Departure departure) {
  GameManager& game = *GameManager::I();
  // Written for offline battles too. Their empty session clears the address that an earlier online
  // battle left behind.
  game.serverHost = departure.session.dnsname();
  game.serverIPAddress = departure.session.ipaddress();
  game.serverPort = departure.session.port();
  // Has to be read before the regulation is moved into the new state below.
  if (departure.battle.rule == Battle::Rule::Tutorial) TutorialManager::I()->SetReplay(true);
  Battle::UserData user = CreateGotoBattleUserData();
  user.gameSessionId = departure.session.gamesession();
  user.playerSessionId = departure.session.playersessionid();
  // The battle's common pack takes the place of the home's.
  LoadEmptyScene();
  ResourceManager::I()->ReleaseCachedAssets();
  const Ref<StateBattle> next = SwitchTo<StateBattle>(std::move(departure.battle));
  // Set after SwitchTo has returned, so the constructor of StateBattle can't count on
  // battleUserData or host.
  next->battleUserData = std::move(user);
  if (departure.roster) next->host = MakeOwn<BattleHost>(*departure.roster, ::Battle::MatchSecrets());
}

void StateHomeOnline::OnAfterBattle(Battle::Rule rule, std::shared_ptr<const ::Home::GetBattleResult_Res> response) {
  // A null response means that there is nothing to apply; the boot mode is chosen all the same.
  // The response is read here before it is moved into the regulation.
  if (response) ApplyToUser(*response);
  regulation = {rule == Battle::Rule::Tutorial ? HomeBootMode::Tutorial : HomeBootMode::AfterBattle,
                std::move(response)};
}

}  // namespace Qel
