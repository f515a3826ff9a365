/*
 * Drives the form that creates a custom room, once by itself and once through the battle menu. The
 * first test registers the presenter, gives it a handler and collects what it reports; the second
 * plays the way from the menu to the running battle. Waiting is done by PlayUntil, which plays on
 * until its condition holds.
 */
#include "battle/session/StateBattle.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/rooms/CustomRoomCreate.h"
#include "proto/home.pb.h"
#include "tests/game/GameTest.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {
namespace {

class CreateScreenTest : public GameTest {
 protected:
  CreateScreenTest() { LaunchAs("Tester"); }
};

TEST_F(CreateScreenTest, TheOnlineFormReportsTheChosenStageAndNothingBeforeAChoice) {
  const auto making = UIManagerExtension::Register<CustomRoomCreatePresenter>(
      UI::Canvas::Modal, HomeUI::CUSTOM_ROOM_CREATE, listener.Get());
  PlayUntil([&] { return making.IsDone(); });
  const Ref<CustomRoomCreatePresenter> screen = making.Result();
  std::string reported;
  CustomRoomCreateHandler handler;
  // Both callbacks write to the same string, so the final comparison also proves their order.
  handler.OnSubmit = [&](const auto& request) {
    reported += fmt::format("{} {};", request.stageid(), request.audience());
  };
  handler.OnClosed = [&] { reported += "closed"; };
  const Task<> opening = screen->SetParameter(CustomRoomCreateForm::Online).SetHandler(handler).Run();
  PlayUntil([&] { return opening.IsDone(); });
  // Nothing is chosen yet, so there is no stage to create a room for.
  EXPECT_FALSE(screen->View()->btnCreate->IsInteractable());
  EXPECT_FALSE(screen->View()->btnOfflineBattle->object->IsActive());
  EXPECT_THAT(ShownText(), ::testing::HasSubstr("   [36]"));

  // A submit leaves the form open, so two can follow each other. Create reports audience false,
  // CreateAndWatch true.
  Play(R"(tap "Stage101"; tap "Create"; tap "Stage103"; tap "CreateAndWatch")");
  EXPECT_EQ(screen->View()->txtStageId->GetText(), "103");
  Play("key Escape; wait 1");
  EXPECT_EQ(reported, "101 false;103 true;closed");
  EXPECT_FALSE(screen);
}

TEST_F(CreateScreenTest, TheBattleMenuOpensItAgainAfterACancelAndLeavesForTheChosenBattle) {
  // Waits for the form to disappear, so the second opening starts from a closed one.
  Play(R"(tap "Toggles/Battle"; tap "OfflineMatch"; tap "Cancel"; gone "Cancel")");
  Play(R"(tap "Toggles/Battle"; tap "OfflineMatch"; await "Stage102"; wait 1)");
  EXPECT_FALSE(FindObjectOfType<CustomRoomCreateView>()->btnOfflineBattle->IsInteractable());
  Play(R"(tap "Stage102"; tap "Watch")");
  // Watch leads to a battle of stage 102 with the player as Audience, not as a participant.
  PlayUntil([] { return IsIn<StateBattle>(); });
  const Battle::Regulation& battle = StateBattle::Running()->regulation;
  EXPECT_EQ(battle.stageId, 102);
  EXPECT_EQ(battle.participantType, ParticipantType::Audience);
  EXPECT_EQ(battle.popularPlayerName, "Tester");
}

}  // namespace
}  // namespace Qel
