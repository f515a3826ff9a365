#include "battle/cockpit/CockpitAudience.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/result/BattleResult.h"
#include "battle/result/Ranking.h"
#include "battle/result/TearDown.h"
#include "battle/result/VictoryScene.h"
#include "battle/result/screens/ParticipantView.h"
#include "battle/result/screens/UIBattleResultGetItem.h"
#include "battle/result/screens/UIBattleResultRank.h"
#include "battle/result/screens/UIBattleResultTeamRanking.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/scene/Search.h"
#include "engine/ui/scroll/ScrollView.h"
#include "online/user/UserManager.h"
#include "render/scene/SeeThrough.h"
#include "tests/game/BattleTest.h"
#include "tools/homeserver/Matches.h"
#include "tools/homeserver/Transport.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

constexpr int32_t FirstRankId = 101;  // asks for $10,000
constexpr int32_t NoPlace = Ranking::ResultRankOutOfRange;

class ResultTest : public BattleTest {
 protected:
  static Battle::UserContext Finisher(Packet::PlayerResult result, int64_t userId = 0) {
    return {{.userId = userId, .name = "Rival", .battleRankId = FirstRankId}, std::move(result)};
  }

  static void KnockOut(PlayerServer& victim, const PlayerServer& killer) {
    victim.causeOfDying.emplace().ownerObjectId = killer.GetObjectId();
    victim.SetState(PlayerStateId::Dead);
  }

  static int32_t WatchedId() { return TheBattle().cockpit->targetPlayer->GetObjectId(); }

  template <class Screen>
  Ref<Screen> Open(const std::string& path) {
    const auto opening = UIManager::I()->Register<Screen>(UI::Canvas::Common, path, &TheBattle());
    PlayUntil([&] { return opening.IsDone(); });
    return opening.Result();
  }
};

TEST_F(ResultTest, SurvivorsComeBeforeTheDeadAndThePoorGetNoPlace) {
  StartTrial();
  std::vector contexts = {
      Finisher({.objectId = 1, .gold = 100, .highestGold = 100}),
      Finisher({.objectId = 2, .highestGold = 90000, .isDead = true}),
      Finisher({.objectId = 3, .gold = 500, .highestGold = 10000}),
      Finisher({.objectId = 4, .gold = 500, .highestGold = 10000, .killNum = 1}),
      Finisher({.objectId = 5, .gold = 400, .highestGold = 70000}),
      Finisher({.objectId = 6, .gold = 50, .highestGold = 9999}),
  };
  Ranking::CalculateResultRanks(contexts);
  std::vector<std::pair<int32_t, int32_t>> places;
  for (const auto& context : contexts) places.emplace_back(context.result.objectId, context.result.rank);
  using P = std::pair<int32_t, int32_t>;
  EXPECT_THAT(places, ElementsAre(P(4, 1), P(3, 2), P(5, 3), P(2, 4), P(6, NoPlace), P(1, NoPlace)));
  EXPECT_EQ(std::ranges::count_if(contexts, [](const auto& context) { return context.result.isMvp; }), 1);

  const std::vector dead = {Finisher({.objectId = 1, .highestGold = 30000, .deadTime = 9}),
                            Finisher({.objectId = 2, .highestGold = 30000, .deadTime = 5}),
                            Finisher({.objectId = 3, .highestGold = 10000})};
  EXPECT_EQ(Ranking::RankAmongTheDead(dead, 1), 49);
  EXPECT_EQ(Ranking::RankAmongTheDead(dead, 2), 50);
  EXPECT_EQ(Ranking::RankAmongTheDead(dead, 3), NoPlace);
  EXPECT_EQ(Ranking::RankAmongTheDead(dead, 4), Ranking::ResultRankInvalid);
}

TEST_F(ResultTest, ABattleEndsWithItsRankingAndTheBackKeyLeadsHome) {
  StartTrial();
  AddDummy({3, 0, -30})->status.AddGold(77000);
  TheBattle().battleResult->StartOverallResult();
  TheBattle().battleResult->StartOverallResult();
  AwaitText("RESULT");
  ASSERT_EQ(TheBattle().userContexts.size(), 2u);
  EXPECT_EQ(TheBattle().userContexts.front().userData.name, "Dummy");
  EXPECT_THAT(ShownText(), ::testing::AllOf(HasSubstr("77,000"), HasSubstr("オフライン戦では")));
  PlayUntil([] { return bool(FindObjectOfType<UIBattleResultTeamRanking>()); });
  Play("wait 1; key Escape");
  AwaitDoor();
}

TEST_F(ResultTest, OnlyAHostedBattleAsksTheHomeServerAndEarnsDollars) {
  StartTrial();
  const int64_t dollars = UserManager::I()->User().dollar();
  TheBattle().battleResult->StartOverallResult();
  Play(R"(await "Next"; wait 1; key Enter)");
  AwaitDoor();
  EXPECT_EQ(TimesSeen("getBattleResult") + TimesSeen("judgeBattlePlayer"), 0);

  StartTrial();
  const Serving::Match match = server->SeatListeners(103);
  ::Battle::ScoreReport report;
  report.set_gamesessionid(TheBattle().battleUserData.gameSessionId = match.initInfo.battleid());
  report.set_secret(match.secrets.secret());
  auto& score = *report.add_score();
  score.set_userid(UserManager::I()->UserId());
  score.set_dollar(5000);
  ASSERT_EQ(Serving::Put(server->Port(), Serving::ScoresPath, report.SerializeAsString()).status, Serving::Answer::Ok);
  TheBattle().battleResult->StartOverallResult();
  Play(R"(tap "Next"; wait 6; key Space; wait 6; tap "Next")");
  AwaitDoor();
  EXPECT_EQ(TimesSeen("judgeBattlePlayer"), 1);
  EXPECT_EQ(UserManager::I()->User().dollar(), dollars + 5000);

  // Who leaves early sees the rank and the reward at once, behind a cover that must lift again.
  StartTrial();
  TheBattle().battleUserData.gameSessionId = match.initInfo.battleid();
  TheBattle().battleResult->StartExitResult();
  PlayUntil([] { return UIManager::I()->uiTransitionFade->IsOpen(); });
  PlayUntil([] { return !UIManager::I()->uiTransitionFade->IsOpen(); });
  EXPECT_THAT(ShownText(), HasSubstr("BATTLE RANK"));
  Play(R"(wait 4; tap "Next"; wait 6; tap "Next")");
  AwaitDoor();

  // Who loses the connection after a knock-out goes home with the reward.
  StartTrial();
  TheBattle().battleUserData.gameSessionId = match.initInfo.battleid();
  UserManager::I()->User().set_dollar(dollars);
  KnockOut(Server(), *AddDummy({3, 0, -30}));
  PlayUntil([] { return Local().IsKnockOut(); });
  TheBattle().battleClient->RunExit("The connection is lost");
  Play(R"(tap "OK")");
  AwaitDoor();
  EXPECT_EQ(UserManager::I()->User().dollar(), dollars + 5000);
}

TEST_F(ResultTest, OnlyASuccessAndATimeUpAreCalledOutAndTeamMatesStandBesideTheMvp) {
  StartTrial();
  using enum BattleResult::ResultType;
  EXPECT_TRUE(TheBattle().battleResult->Routine_BattleEndWait(GameOver).IsDone());
  const Task<> call = TheBattle().battleResult->Routine_BattleEndWait(Timeup);
  AwaitText("TIME UP!");
  PlayUntil([&] { return call.IsDone(); });

  const auto self = Battle::UserContext::FromPlayer(Server());
  TheBattle().userContexts = {self};
  const Vec3 chest = Server().GetOwnerPosition() + Vec3(0, 1, 0);
  Instantiate(ParseTemplate(R"({"components": {"BoxCollider": {"size": [8, 9, 0.4]}}})")->Root(),
              chest + Server().GetOwnerRotation() * Vec3(0, 0, 0.9f), Server().GetOwnerRotation());
  TheBattle().cockpit->Retire();
  TearDown::StopEverySyncAllPlayers(*TheBattle().battleClient);
  const auto scene = MakeOwn<VictoryScene>(TheBattle());
  const Task<> preparing = scene->Prepare({self, self, self});
  PlayUntil([&] { return preparing.IsDone(); });
  preparing.Result();
  EXPECT_TRUE(TheBattle().battleServer->treasureChests.empty());
  scene->Play(0, 0).Result();
  const auto shown = FindObjectsOfType<PlayerClient>();
  ASSERT_EQ(shown.size(), 3u);  // the camera work has two places
  EXPECT_GT(glm::distance(shown[1]->GetOwnerPosition(), shown[2]->GetOwnerPosition()), 1);
  RunFrames(2);
  const Vec3 eye = GameManager::I()->mainCamera->object->Position();
  EXPECT_FALSE(Physics::Linecast(chest, eye, {LayerMask::Of(0), Side::Client})) << "the film turns away from a wall";
}

TEST_F(ResultTest, ObjectsAreDestroyedThirtyInAFrame) {
  EXPECT_TRUE(TearDown::DestroyNetworkObjectsInternal({}).IsDone());
  std::vector<Ref<SceneObject>> objects;
  while (objects.size() < 31) objects.push_back(SceneObject::Create("Gold"));
  const Task<> destroying = TearDown::DestroyNetworkObjectsInternal(objects);
  EXPECT_TRUE(objects[29]->IsPendingDestroy());
  EXPECT_FALSE(objects[30]->IsPendingDestroy());
  RunFrames(3);
  EXPECT_TRUE(destroying.IsDone() && !objects[30]);
}

TEST_F(ResultTest, AKnockedOutPlayerWatchesTheKillerThenWhoeverStandsAndCanLeave) {
  StartTrial();
  const Ref<PlayerServer> killer = AddDummy({3, 0, -30});
  const Ref<PlayerServer> other = AddDummy({-3, 0, -30});
  KnockOut(Server(), *killer);
  AwaitText("Dummy に倒された");
  PlayUntil([] { return TheBattle().cockpit->IsAudience(); });
  EXPECT_EQ(WatchedId(), killer->GetObjectId());

  Play(R"(tap "Following"; wait 1)");
  EXPECT_EQ(WatchedId(), other->GetObjectId());
  KnockOut(*other, *killer);
  EXPECT_TRUE(RunUntil([&] { return WatchedId() == killer->GetObjectId(); }));

  Play(R"(tap "Leave"; tap "CANCEL"; tap "Leave"; tap "OK")");
  AwaitDoor();
}

TEST_F(ResultTest, TheResultMayBeginAtAnyMomentOfAKnockOut) {
  for (const float seconds : {0.5f, 2.95f, 4.0f}) {
    StartTrial();
    KnockOut(Server(), *AddDummy({3, 0, -30}));
    RunFor(seconds);
    TheBattle().battleResult->StartOverallResult();
    Play(R"(tap "Next")");
    AwaitDoor();
  }
}

TEST_F(ResultTest, SceneryComesBackBeforeAWatchedPlayerOnlyOnceThePictureIsWhite) {
  StartTrial();
  KnockOut(Server(), *AddDummy({3, 0, -30}));
  PlayUntil([] { return TheBattle().cockpit->IsAudience(); });
  const Ref<SeeThrough> seeThrough = TheBattle().cockpit->seeThrough;
  const Ref<SceneObject> watched = TheBattle().cockpit->targetPlayer->object;
  TheBattle().battleResult->StartOverallResult();
  PlayUntil([] { return !TheBattle().cockpit->IsEnabled(); });
  EXPECT_EQ(seeThrough->subject, watched);
  PlayUntil([] { return TheBattle().battleResult->IsBattleResultFadeOutCompleted(); });
  EXPECT_FALSE(seeThrough->subject);
}

TEST_F(ResultTest, TheGaugesEndOnWhatTheHomeServerHasTold) {
  StartTrial();
  const auto rank = Open<UIBattleResultRank>("UI/Battle/UIBattleResultRank");
  rank->Setup();
  rank->CreateReports({.deadTime = 125.7f, .isDead = true});
  ::common::BattleRank before, after;
  EXPECT_THROW(rank->SetupBattleRankInfos(before, after), std::out_of_range);
  rank->SetupBattleRankInfosOffline();
  EXPECT_THAT(ShownText(), HasSubstr("+50"));
  // A fall to the rank's own border changes nothing.
  before.set_rankid(102);
  before.set_point(205);
  after.set_rankid(102);
  after.set_point(200);
  rank->SetupBattleRankInfos(before, after);
  rank->StartInAnimation();
  AwaitText("0/200");
  EXPECT_THAT(ShownText(), ::testing::Not(HasSubstr("RANK DOWN")));
  rank->Setup();
  before.set_rankid(101);
  before.set_point(170);
  after.set_rankid(102);
  after.set_point(320);
  rank->SetupBattleRankInfos(before, after);
  rank->StartInAnimation();
  AwaitText("120/200");
  EXPECT_THAT(ShownText(), ::testing::AllOf(HasSubstr("RANK UP!"), HasSubstr("+150"), HasSubstr("2:05")));
  int exits = 0;
  rank->SetupOnOutAnimationEnd([&] { ++exits; });
  Play("key Escape; key Escape; wait 0.5");
  EXPECT_EQ(exits, 1);
  EXPECT_FALSE(rank->object->IsActive());

  const auto reward = Open<UIBattleResultGetItem>("UI/Battle/UIBattleResultGetItem");
  reward->Setup();
  const Task<> filling = reward->SetupSafetyBox(54000, 138000, {2});
  PlayUntil([&] { return filling.IsDone(); });
  reward->SetReceipt({.isOutOfTargetOrder = true});
  reward->StartInAnimation();
  PlayUntil([&] { return reward->IsEnableNext(); });
  EXPECT_THAT(ShownText(), ::testing::AllOf(HasSubstr("あと$42,000で獲得"), HasSubstr("ランク外  $ 0")));
}

TEST_F(ResultTest, NextLeadsOnAlsoWhileAGaugeRunsButADoubleTapHidesNoScreen) {
  StartTrial();
  const auto rank = Open<UIBattleResultRank>("UI/Battle/UIBattleResultRank");
  const auto reward = Open<UIBattleResultGetItem>("UI/Battle/UIBattleResultGetItem");
  rank->Setup();
  rank->SetupBattleRankInfosOffline();
  rank->SetupOnOutAnimationEnd([&] { reward->StartInAnimation(); });
  reward->Setup();
  const Task<> filling = reward->SetupSafetyBox(54000, 198000, {1, 1, 1});
  PlayUntil([&] { return filling.IsDone(); });

  rank->StartInAnimation();
  Play("wait 0.6; key Escape; wait 0.3; key Escape; wait 0.1");
  EXPECT_FALSE(rank->object->IsActive());
  EXPECT_TRUE(reward->object->IsActive());
  Play("wait 0.3; key Space; wait 0.1");
  EXPECT_FALSE(reward->object->IsActive());

  reward->SetKeptVaults({});
  reward->object->SetActive(true);
  EXPECT_THAT(ShownText(), HasSubstr("スロットがいっぱい"));
}

TEST_F(ResultTest, TheRankingOpensAtTheOwnPlaceAndMarksTheTeam) {
  StartTrial();
  const auto ranking = Open<UIBattleResultTeamRanking>("UI/Battle/UIBattleResultTeamRanking");
  ranking->Setup();
  std::vector<Battle::UserContext> contexts;
  for (int32_t i = 0; i < 12; ++i) contexts.push_back(Finisher({.objectId = i + 1, .teamId = i % 4}));
  ranking->SetTeamRankingDatas(contexts);
  const Task<> filling = ranking->InstantiateTeamRankingDatas(12);
  PlayUntil([&] { return filling.IsDone(); });
  ranking->SetCursor(10);
  ranking->StartInAnimation();
  RunFrames(2);

  std::vector<int> marked;
  const auto rows = ranking->object->GetAllInChildren<UIBattleResultTeamRankingItem>();
  for (size_t i = 0; i < rows.size(); ++i) {
    if (rows[i]->object->Get<ParticipantView>()->matePlate->IsActive()) marked.push_back(int(i));
  }
  EXPECT_THAT(marked, ElementsAre(2, 6, 10));
  const ScrollView& list = *ranking->object->GetInChildren<ScrollView>();
  const RectTransform& own = RectTransform::Of(*rows[10]->object);
  const double top = -own.object->LocalPosition().y - own.Size().y / 2;
  EXPECT_GE(top, list.Offset(1));
  EXPECT_LE(top + own.Size().y, list.Offset(1) + list.ViewportLength(1));
}

TEST_F(ResultTest, OnlyUsersAreJudgedAndNobodyIsFollowedBeyondTheLimit) {
  StartTrial();
  const auto ranking = Open<UIBattleResultTeamRanking>("UI/Battle/UIBattleResultTeamRanking");
  std::vector<int64_t> followed;
  while (followed.size() < 99) followed.push_back(5000 + std::ssize(followed));
  ranking->SetFollowedIdList(followed);
  ranking->offersJudgements = true;
  ranking->SetTeamRankingDatas(
      {Finisher({.objectId = 1}, 901), Finisher({.objectId = 2}), Finisher({.objectId = 3}, 903)});
  const Task<> filling = ranking->InstantiateTeamRankingDatas(2);
  PlayUntil([&] { return filling.IsDone(); });
  Play(R"(tap "TopGood"; tap "TopFollow")");
  AwaitText("フォロー数が上限を超えます。");
  EXPECT_THAT(ranking->goodIdList, ElementsAre(901, 903));
  EXPECT_THAT(ranking->followIdList, ElementsAre(901));
}

}  // namespace
}  // namespace Qel
