// How the home leaves for a battle.

#include "audio/SoundManager.h"
#include "battle/rules/StateBattleTutorial.h"
#include "battle/rules/team/BotRoster.h"
#include "battle/server/BattleHost.h"
#include "battle/session/ProtocolExBattle.h"
#include "battle/session/StateBattle.h"
#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "home/lobby/CustomRoomCreate.h"
#include "home/lobby/StageList.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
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
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

// The stage of the door's own match.
int32_t DefaultOfflineStageId() { return int32_t(ParamClientCatalog::I()->GetByKey("OFFLINE_BATTLE").param01()); }

Battle::Regulation CreateGotoBattleRegulationGamelift(const ::common::BattleEnvironment& environment) {
  if (!environment.has_battlerankinfo()) throw std::invalid_argument("it has no battleRankInfo");
  const auto& ranks = environment.battlerankinfo();
  const auto& popular = ranks.popularplayer();
  Battle::Regulation battle{.rule = Battle::Rule::TeamSurvival,
                            .stageId = environment.stageid(),
                            .bgmId = environment.bgmid1(),
                            .bgmId2 = environment.bgmid2(),
                            .isOnline = true,
                            .isUseGameLift = true,
                            .popularPlayerName = popular.profile().name(),
                            .popularPlayerGangId = popular.has_profile() ? popular.profile().gangid() : -1,
                            .popularPlayerBattleRankId = popular.has_profile() ? popular.profile().battlerankid() : -1};
  for (const auto& points : ranks.calculatedbattlepoint()) {
    if (!battle.calculatedBattlePoints.emplace(points.order(), points.value()).second)
      throw std::invalid_argument("it has two points for one place");
  }
  return battle;
}

void ApplyToUser(const ::Home::GetBattleResult::Res& result) {
  ::common::User& user = UserManager::I()->User();
  if (result.has_rewarddollar()) {
    user.set_dollar(result.rewarddollar().dollaroverrite());
    *user.mutable_battledollar() = result.rewarddollar().battledollar();
  }
  if (result.rankbattleresult().has_battlerankoverrite()) {
    *user.mutable_battlerank() = result.rankbattleresult().battlerankoverrite();
    user.mutable_profile()->set_battlerankid(user.battlerank().rankid());
  }
  UserManager::I()->PublishUser();
}

}  // namespace

Battle::UserData StateHomeOnline::CreateGotoBattleUserData() {
  const ::common::User& user = UserManager::I()->User();
  Battle::UserData data = ProtocolEx::ToBattleUser(user);
  data.iconId = user.profile().icon();
  for (const auto& bullet : user.mainbullet())
    data.bulletList.push_back(std::make_shared<::common::BattleBullet>(bullet));
  data.greetingChat = UserData::I()->GetGreetingChat();
  data.emotion = UserData::I()->GetEmotion();
  data.teamInfo = Battle::TeamInfo{};
  return data;
}

void StateHomeOnline::GoTrialBattle() {
  GoOfflineBattle(
      {.rule = Battle::Rule::Trial, .stageId = int32_t(ParamClientCatalog::I()->GetByKey("TRIAL_BATTLE").param01())});
}

void StateHomeOnline::GoTutorialBattle() {
  if (!std::exchange(isDeparting, true)) Begin(Depart(StateBattleTutorial::Regulation()));
}

void StateHomeOnline::GoOfflineMatch() {
  GoOfflineBattle(OfflineMatchOn(DefaultOfflineStageId(), ParticipantType::Player), Battle::DrawBotRoster());
}

Task<> StateHomeOnline::ChooseOfflineBattle() {
  const auto screen = co_await UIManagerExtension::Register<CustomRoomCreatePresenter>(
      UI::Canvas::Modal, HomeUI::CUSTOM_ROOM_CREATE, this);
  CustomRoomCreateHandler handler;
  handler.OnOffline = [this](Battle::Regulation battle) { GoOfflineBattle(std::move(battle)); };
  // The door's own stage is chosen at first, so that a battle is one tap away.
  screen->View()->OnViewOpen.Add(this, [screen] { screen->View()->stageList->SelectStage(DefaultOfflineStageId()); });
  co_await screen->SetParameter(CustomRoomCreateForm::Offline).SetHandler(std::move(handler)).Run();
}

void StateHomeOnline::GoOfflineBattle(Battle::Regulation battle, Roster roster) {
  const ::GangData::Item& gang = GangDataCatalog::I()->GetById(UserManager::I()->GetMainCharacter().id());
  battle.bgmId = gang.battlebgmid1();
  battle.bgmId2 = gang.battlebgmid2();
  battle.calculatedBattlePoints.clear();
  if (!std::exchange(isDeparting, true)) Begin(Depart(std::move(battle), {}, {}, std::move(roster)));
}

void StateHomeOnline::GoToBattle(::enm::BattleMode mode, const ::MatchingCompleted& match) try {
  Battle::Regulation battle = CreateGotoBattleRegulationGamelift(match.battleenvironment());
  battle.isBattleModeRank = mode == ::enm::BATTLE_MODE_RANK;
  GoOnlineBattle(match.gameliftsession(), std::move(battle));
} catch (const std::invalid_argument& error) {
  Log::Warning("the match can't be entered: {}", error.what());
  GoBoot();
}

void StateHomeOnline::GoCustomBattle(const ::common::GameliftSession& session,
                                     const ::common::BattleEnvironment& environment, ParticipantType participantType) {
  Battle::Regulation battle = CreateGotoBattleRegulationGamelift(environment);
  battle.participantType = participantType;
  GoOnlineBattle(session, std::move(battle));
}

void StateHomeOnline::GoOnlineBattle(const ::common::GameliftSession& session, Battle::Regulation battle) {
  if (std::exchange(isDeparting, true)) return;
  GameManager& game = *GameManager::I();
  game.serverHost = session.dnsname();
  game.serverIPAddress = session.ipaddress();
  game.serverPort = session.port();
  Begin(Depart(std::move(battle), session.gamesession(), session.playersessionid()));
}

Task<> StateHomeOnline::Depart(Battle::Regulation battle, std::string gameSessionId, std::string playerSessionId,
                               Roster roster) {
  co_await All(UIManager::I()->uiTransitionFade->BeginAsync({}), UserData::I()->LoadOnStartBattle());
  FadeOutMusic();
  if (battle.rule == Battle::Rule::Tutorial) TutorialManager::I()->SetReplay(true);
  Battle::UserData user = CreateGotoBattleUserData();
  user.gameSessionId = std::move(gameSessionId);
  user.playerSessionId = std::move(playerSessionId);
  const Ref<StateBattle> next = SwitchTo<StateBattle>(std::move(battle));
  next->battleUserData = std::move(user);
  if (roster) next->host = MakeOwn<BattleHost>(*roster, ::Battle::MatchSecrets());
}

void StateHomeOnline::OnAfterBattle(Battle::Rule rule, std::shared_ptr<const ::Home::GetBattleResult_Res> response) {
  if (response) ApplyToUser(*response);
  regulation = {rule == Battle::Rule::Tutorial ? HomeBootMode::Tutorial : HomeBootMode::AfterBattle,
                std::move(response)};
}

}  // namespace Qel
