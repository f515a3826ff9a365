#include "proto/account.pb.h"
#include "proto/tables/MissionData.pb.h"
#include "tests/tools/homeserver/PlayersTest.h"
#include "tools/homeserver/Missions.h"
#include "tools/homeserver/Rewards.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

using ::common::Mission;

class MissionsTest : public PlayersTest {
 protected:
  auto MissionsOf(Device& device) { return device.Send("getMission {}").getmission().mission(); }
  Mission Find(int missionId) {
    for (const Mission& mission : MissionsOf(mika)) {
      if (mission.missionid() == missionId) return mission;
    }
    return {};
  }
  static std::string Claim(const Mission& mission) {
    return fmt::format("getMissionReward {{ missionSeqNum: {} missionId: {} }}", mission.sequencenum(),
                       mission.missionid());
  }
  static std::string Swap(const Mission& mission) {
    return fmt::format("changeRandomMission {{ missionSeqNum: {} missionId: {} }}", mission.sequencenum(),
                       mission.missionid());
  }
  void Count(MissionTarget target, int64_t amount) {
    Outbox outbox;
    Context context{service->Storage(), service->Place(), outbox};
    CountMission(context, mikasId, target, amount);
  }
  int Presents() {
    return int(service->Storage().Tables().Run("SELECT 1 FROM presents WHERE account = ?", {mikasId}).size());
  }
};

TEST_F(MissionsTest, EachHasATargetThatIsCounted) {
  for (const auto& row : Rows<::MissionData::Store>(service->Place()))
    EXPECT_FALSE(NameOf(static_cast<MissionTarget>(row.target())).empty()) << row.id() << " has " << row.target();
}

TEST_F(MissionsTest, ACompletedMissionPaysOnceAndItsSuccessorBegins) {
  const auto missions = MissionsOf(mika);
  EXPECT_EQ(missions.size(), 11);
  for (const Mission& mission : missions) {
    EXPECT_TRUE(mission.isnew() && !mission.title().empty() && !mission.caption().empty()) << mission.missionid();
    EXPECT_NE(mission.reward().content_case(), 0);
  }
  Mission follow = Find(4);
  EXPECT_FALSE(follow.isnew());
  EXPECT_EQ(mika.ResultOf(Claim(follow)), ::enm::ERROR_DATA_MISMATCH);
  EXPECT_EQ(mika.ResultOf(fmt::format("addFollow {{ userId: {} }}", rensId)), ::enm::SUCCESS);
  EXPECT_EQ(Find(4).state(), Mission::COMPLETE);

  const auto answer = mika.Send(Claim(follow)).getmissionreward();
  EXPECT_EQ(answer.reward().cregit().free(), 130);
  ASSERT_EQ(answer.mission_size(), 1);
  EXPECT_EQ(answer.mission(0).missionid(), 5);
  Restart();
  EXPECT_EQ(Resend(mika, Claim(follow)).getmissionreward().DebugString(), answer.DebugString());
  EXPECT_EQ(mika.ResultOf(Claim(follow)), ::enm::ERROR_DATA_MISMATCH);
  EXPECT_EQ(User(mikasId).credit().free(), 130);
}

TEST_F(MissionsTest, AFriendCodeLetsBothFollow) {
  const std::string code = mika.Send("getFriendCode {}").getfriendcode().friendcode();
  EXPECT_EQ(ren.ResultOf(fmt::format("followExchange {{ friendCode: '{}' }}", code)), ::enm::SUCCESS);
  EXPECT_EQ(Find(4).state(), Mission::COMPLETE);
}

TEST_F(MissionsTest, ADayBringsNewOnesAndOneChange) {
  std::vector<Mission> random;
  for (const Mission& mission : MissionsOf(mika)) {
    if (mission.datatype() == Mission::DATA_RANDOM) random.push_back(mission);
  }
  ASSERT_EQ(random.size(), 2);
  EXPECT_EQ(mika.ResultOf(Swap(Find(101))), ::enm::ERROR_DATA_MISMATCH);
  const Mission other = mika.Send(Swap(random[0])).changerandommission().mission();
  EXPECT_NE(other.missionid(), random[0].missionid());
  EXPECT_NE(other.missionid(), random[1].missionid());
  EXPECT_EQ(mika.ResultOf(Swap(random[1])), ::enm::ERROR_DATA_MISMATCH);
  EXPECT_EQ(mika.Send("getMission {}").getmission().randominfo().changecount(), 1);

  Count(MissionTarget::Match, 2);
  EXPECT_EQ(Find(101).currentvalue(), 2);
  service->Advance(std::chrono::days(1));
  EXPECT_EQ(mika.ResultOf(Swap(random[1])), ::enm::ERROR_PASSED_DATE);
  EXPECT_EQ(Find(101).currentvalue(), 0);
  EXPECT_EQ(MissionsOf(mika).size(), 11);
  EXPECT_EQ(mika.Send("getMission {}").getmission().randominfo().changecount(), 0);
  EXPECT_EQ(Find(1).state(), Mission::COMPLETE);  // first steps don't end

  Count(MissionTarget::Match, 3);
  const Mission earned = Find(101);
  service->Advance(std::chrono::days(1));
  EXPECT_EQ(MissionsOf(mika).size(), 12);
  EXPECT_EQ(mika.ResultOf(Claim(earned)), ::enm::SUCCESS);
  EXPECT_EQ(Find(101).currentvalue(), 0);
}

TEST_F(MissionsTest, AnIconsMissionReturnsUntilThePlayerHasIt) {
  MissionsOf(mika);
  service->Advance(std::chrono::days(7));
  MissionsOf(mika);
  Count(MissionTarget::HeadShot, 10);
  const auto answer = mika.Send(Claim(Find(211))).getmissionreward();
  EXPECT_THAT(answer.reward().icon(), testing::ElementsAre(14));
  EXPECT_EQ(answer.mission(0).missionid(), 212);
  EXPECT_EQ(mika.ResultOf("changeProfile { iconId: 14 }"), ::enm::SUCCESS);
  EXPECT_THAT(mika.Send("getGangProfile {}").getgangprofile().iconid(), testing::ElementsAre(14));
  Count(MissionTarget::Match, 1);
  service->Advance(std::chrono::days(7));
  EXPECT_EQ(Find(201).currentvalue(), 0);
  EXPECT_EQ(Find(211).missionid(), 0);
  EXPECT_EQ(Find(212).missionid(), 212);
  EXPECT_EQ(Find(213).missionid(), 0);
}

TEST_F(MissionsTest, AMatchCountsAllThatThePlayerDid) {
  MissionsOf(mika);
  ::Battle::PlayerScore score;
  score.set_userid(mikasId);
  score.mutable_battlescore()->set_killcount(12);
  Outbox outbox;
  Context context{service->Storage(), service->Place(), outbox};
  CountMatch(context, score);
  EXPECT_EQ(Find(202).state(), Mission::COMPLETE);
  EXPECT_EQ(Find(202).currentvalue(), 10);
  EXPECT_EQ(Find(201).currentvalue(), 1);
}

TEST_F(MissionsTest, AMembersRewardWaitsOnlyForMembers) {
  const auto waiting = [this] { return mika.Send("getBadge {}").getbadge().missionrewardcount(); };
  MissionsOf(mika);
  Count(MissionTarget::Machine, 10);
  const int others = waiting();  // a random mission may count the same
  EXPECT_EQ(mika.ResultOf(Claim(Find(203))), ::enm::ERROR_PERMISSION);
  ::common::Reward membership;
  membership.mutable_vip()->set_days(30);
  Change(mikasId, [&membership](Assets& assets) { assets.Give(membership); });
  EXPECT_EQ(waiting(), others + 1);
  EXPECT_EQ(mika.ResultOf(Claim(Find(203))), ::enm::SUCCESS);
}

TEST_F(MissionsTest, AClientCountsOnlyWhatHappensOnIt) {
  for (const int target : {-1, 0, 11, 40, 45, 999}) {
    EXPECT_EQ(mika.ResultOf(fmt::format("doMissionAction {{ missionTargetType: {} }}", target)),
              ::enm::ERROR_BAD_PARAMERTER);
  }
  for (int count = 0; count < 2; ++count)
    EXPECT_EQ(mika.ResultOf("doMissionAction { missionTargetType: 41 }"), ::enm::SUCCESS);
  EXPECT_THAT(service->Storage().Load<::Account::Missions>(mikasId).action(), testing::ElementsAre(41));
}

TEST_F(MissionsTest, ADayHasOneLoginBonusAndTheFirstDaysHaveAnother) {
  const auto first = mika.Send("getPopup {}").getpopup();
  EXPECT_EQ(first.dailyloginbonus().reward().cregit().free(), 30);
  EXPECT_EQ(first.dailyloginbonus().nextdayreward_size(), 3);
  ASSERT_EQ(first.sevendaysloginbonus_size(), 1);
  EXPECT_EQ(first.sevendaysloginbonus(0).reward_size(), 7);
  EXPECT_EQ(Presents(), 2);
  Restart();
  EXPECT_FALSE(mika.Send("getPopup {}").getpopup().has_dailyloginbonus());
  EXPECT_EQ(Presents(), 2);

  const int today = first.dailyloginbonus().dailyloginbonusid();
  const auto choose = [&](int id, int index) {
    return mika.ResultOf(fmt::format("setNextDayLoginBonus {{ dailyLoginBonusId: {} rewardIdx: {} }}", id, index));
  };
  EXPECT_EQ(choose(today, 2), ::enm::ERROR_PERMISSION);
  EXPECT_EQ(choose(today, 3), ::enm::ERROR_BAD_PARAMERTER);
  EXPECT_EQ(choose(today, -1), ::enm::ERROR_BAD_PARAMERTER);
  EXPECT_EQ(choose(today - 1, 1), ::enm::ERROR_PASSED_DATE);
  EXPECT_EQ(choose(today, 1), ::enm::SUCCESS);
  EXPECT_EQ(mika.Send("getPresent {}").getpresent().dailyloginbonus().nextdayrewardidx(), 1);
  service->Advance(std::chrono::days(1));
  EXPECT_EQ(choose(today, 0), ::enm::ERROR_PASSED_DATE);
  EXPECT_FALSE(mika.Send("getPresent {}").getpresent().has_dailyloginbonus());

  for (int day = 1; day < 9; ++day) {
    const auto popup = mika.Send("getPopup {}").getpopup();
    EXPECT_EQ(popup.dailyloginbonus().reward().dollar(), 10'000);
    EXPECT_EQ(popup.sevendaysloginbonus_size(), day < 6 ? 1 : 0) << day;  // the seventh is for members
    service->Advance(std::chrono::days(1));
  }
  Restart();  // which leads the clock back to the first day
  EXPECT_FALSE(mika.Send("getPopup {}").getpopup().has_dailyloginbonus());
  EXPECT_EQ(Presents(), 15);
}

}  // namespace
}  // namespace Qel::Serving
