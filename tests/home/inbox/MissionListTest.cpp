/*
 * Checks the mission list's screen: claiming, exchanging, the change of day and missions reserved
 * for members. Open scripts three missions, lets the test edit them and shows the modal; the test
 * then scripts the next answer or fault before it taps. Titles reads the result back from the
 * screen by position, so the tests compare what the player sees and not the data behind it.
 */
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "tests/home/HomeScreenTest.h"

namespace Qel {
namespace {

using namespace testing;

// The answers to the screen's calls are the test's.
class MissionListTest : public HomeScreenTest {
 protected:
  // Named by its place in its category.
  static void Fill(::common::Mission& mission, int display) {
    // One number sets the id, the place and the title, so a title found on the screen tells which
    // mission it is and where it belongs.
    mission.set_missionid(display);
    mission.set_sequencenum(100 + display);
    mission.set_display(display);
    mission.set_listtype(::common::Mission::LIST_DAILY);
    mission.set_title(fmt::format("Mission {}", display));
    mission.mutable_reward()->set_dollar(100);
  }
  void Open(const std::function<void(::Home::GetMission::Res&)>& edit) {
    Answer("getMission", [&](::Home::Response& answer) {
      // Deliberately out of order, so that the screen has to sort. An edit works on the order of
      // the answer: mission(0) is Mission 30 and mission(1) is Mission 10.
      for (const int display : {30, 10, 20}) Fill(*answer.mutable_getmission()->add_mission(), display);
      edit(*answer.mutable_getmission());
    });
    showing = UIManagerExtension::ShowUntilClosed(Modal, HomeUI::MISSION, nullptr);
    Play(R"(await "Mission 10"; wait 0.5)");
  }
  // From the top.
  std::vector<std::string> Titles() const {
    std::vector<Ref<Text>> titles = FindObjectsOfType<Text>();
    std::erase_if(titles, [](const Ref<Text>& text) { return !text->GetText().starts_with("Mission "); });
    // Screen y grows upwards, so the greatest y comes first and the names read from top to bottom.
    std::ranges::sort(titles, std::greater(),
                      [](const Ref<Text>& text) { return text->object->Get<RectTransform>()->ScreenBounds().y; });
    std::vector<std::string> names;
    for (const Ref<Text>& title : titles) names.push_back(title->GetText());
    return names;
  }

  Task<> showing;
};

TEST_F(MissionListTest, AClaimedMissionGivesWayToTheNextInItsPlace) {
  Open([](::Home::GetMission::Res& missions) { missions.mutable_mission(1)->set_state(::common::Mission::COMPLETE); });
  EXPECT_THAT(Titles(), ElementsAre("Mission 10", "Mission 20", "Mission 30"));
  // The first claim is refused because the vault is full. The mission must stay claimable, as the
  // second tap on the same button depends on it.
  server->Inject({.on = "getMissionReward", .action = Fault::Result{::enm::ERROR_VAULT_SLOT_FULL}});
  Play(
      R"(tap "受け取る"; await "金庫のスロットがいっぱいのため、受け取れません。"; tap "Window/OK"; gone "Window/OK")");
  Answer("getMissionReward", [](::Home::Response& answer) {
    answer.mutable_getmissionreward()->mutable_reward()->set_dollar(5000);
    // Place 25 lies between 20 and 30, so the new mission must be sorted in and not put where the
    // claimed Mission 10 stood.
    Fill(*answer.mutable_getmissionreward()->add_mission(), 25);
  });
  Play(R"(tap "受け取る"; await "報酬を受け取りました。"; tap "Window/OK"; await "Mission 25")");
  EXPECT_THAT(Titles(), ElementsAre("Mission 20", "Mission 25", "Mission 30"));
  EXPECT_EQ(account->User().dollar(), 5000);
}

TEST_F(MissionListTest, ARandomMissionIsExchangedAsOftenAsAllowed) {
  Open([](::Home::GetMission::Res& missions) {
    missions.mutable_mission(0)->set_datatype(::common::Mission::DATA_RANDOM);
    missions.mutable_mission(0)->set_buttonchangerandom(true);
  });
  Answer("changeRandomMission", [](::Home::Response& answer) {
    auto& mission = *answer.mutable_changerandommission()->mutable_mission();
    Fill(mission, 31);
    mission.set_datatype(::common::Mission::DATA_RANDOM);
    // The answer would permit another exchange, yet the loop at the end expects every button named
    // Change to be locked.
    mission.set_buttonchangerandom(true);
  });
  Play(R"(tap "入れ替える"; await "Mission 31"; wait 0.2)");
  // Mission 30, the first of the answer, was the random one. Its successor has place 31 and so
  // stays last.
  EXPECT_THAT(Titles(), ElementsAre("Mission 10", "Mission 20", "Mission 31"));
  for (const Ref<Button>& button : FindObjectsOfType<Button>()) {
    if (button->object->name == "Change") EXPECT_FALSE(button->IsInteractable());
  }
}

TEST_F(MissionListTest, AMissionOfYesterdayGivesWayToThoseOfToday) {
  Open([](::Home::GetMission::Res& missions) {
    missions.mutable_mission(0)->set_datatype(::common::Mission::DATA_RANDOM);
    missions.mutable_mission(0)->set_buttonchangerandom(true);
  });
  server->Inject({.on = "changeRandomMission", .action = Fault::Result{::enm::ERROR_PASSED_DATE}});
  // Scripted after Open, which needs an answer of its own to the same call. The refusal for a
  // passed date makes the screen load the list again, and this list of one replaces all three old
  // missions.
  Answer("getMission", [](::Home::Response& answer) { Fill(*answer.mutable_getmission()->add_mission(), 40); });
  Play(R"(tap "入れ替える"; await "期限が過ぎています。"; tap "Window/OK"; await "Mission 40")");
  EXPECT_THAT(Titles(), ElementsAre("Mission 40"));
}

TEST_F(MissionListTest, AMembersMissionIsOnlyForMembers) {
  Open([](::Home::GetMission::Res& missions) {
    missions.mutable_mission(0)->set_state(::common::Mission::COMPLETE);
    missions.mutable_mission(0)->set_onlyvip(true);
  });
  // The mission is complete, but claiming it brings up an offer that is declined here. The count
  // below shows that the server was not even asked for the reward.
  Play(R"(tap "受け取る"; tap "やめる"; gone "やめる"; key Escape)");
  Await(showing);
  EXPECT_EQ(TimesSeen("getMissionReward"), 0);
}

}  // namespace
}  // namespace Qel
