#include "assets/ResourceManager.h"
#include "home/poster/GangProfileEdit.h"
#include "home/poster/GangProfileStamp.h"
#include "home/stage/ModelView.h"
#include "tests/home/HomeScreenTest.h"
#include "ui/framework/widgets/ButtonToggle.h"

namespace Qel {
namespace {

using namespace testing;

struct GangProfileEditTest : HomeScreenTest {
  GangProfileEditTest() { Await(ResourceManager::I()->LoadCommonAssetsForHome()); }

  void Open() {
    editing = UIManagerExtension::Show<GangProfileEditPresenter>(Modal, HomeUI::USER_PROFILE_CUSTOM, nullptr);
    Play(R"(await "StampToggle"; wait 0.3)");
    view = FindObjectOfType<GangProfileEditView>();
  }
  void Close() {
    Play(R"(tap "Close")");
    Await(editing);
  }
  // Of the first gang.
  ::common::GangProfile Saved() {
    const auto answer = HomeRequest::I()->Send<::Home::GetGangProfile>({});
    Await(answer);
    return answer.Result().Body().gangprofile(0);
  }

  Ref<GangProfileEditView> view;
  Task<GangProfileEditPresenter::Answer> editing;
};

TEST_F(GangProfileEditTest, ThePosterIsTheSameAtTheNextOpening) {
  Open();
  Play(R"(tap "PosePalette/03"; tap "Move"; drag "Stickers" ~0.1,0.05 0.2; tap "StampToggle"; wait 0.1)");
  const auto items = view->object->FindDeepChild("StampPalette")->GetAllInChildren<Button>();
  EXPECT_EQ(items.size(), 8u) << "those that are free for all";
  items[1]->Click();
  Play(R"(drag "Stickers" ~0.1,0.1 0.2)");
  items[0]->Click();
  Close();

  const ::common::GangProfile saved = Saved();
  EXPECT_EQ(saved.poseinfo().poseid(), 3);
  EXPECT_GT(saved.poseinfo().position().x(), 0);
  ASSERT_EQ(saved.stampinfo_size(), 2);
  EXPECT_EQ(saved.stampinfo(0).stampid(), 2);
  EXPECT_GT(saved.stampinfo(0).position().x(), 50);
  EXPECT_FLOAT_EQ(saved.stampinfo(1).position().x(), 0);

  Open();
  EXPECT_EQ(view->Poster().SerializeAsString(), saved.SerializeAsString());
  Play(R"(drag "Stickers" ~0.6,0.4 0.2; key Escape)");
  Await(editing);
  EXPECT_EQ(Saved().stampinfo_size(), 1) << "a sticker that is dropped beside the poster is gone";
}

TEST_F(GangProfileEditTest, TwoFingersResizeAStickerWithinItsLimits) {
  Open();
  Play(R"(tap "IconToggle"; wait 0.1)");
  view->object->FindDeepChild("IconPalette")->GetInChildren<Button>()->Click();
  const Ref<GangProfileStamp> sticker = view->object->FindDeepChild("Stickers")->GetInChildren<GangProfileStamp>();
  Play(R"(pinch "Stickers" 0.1 0.2)");
  EXPECT_NEAR(sticker->Scale(), 2, 0.2);
  Play(R"(pinch "Stickers" 0.1 0.9)");
  EXPECT_FLOAT_EQ(sticker->Scale(), 5);
  EXPECT_FALSE(sticker->IsStamp());
}

TEST_F(GangProfileEditTest, LookOrAPressBesideANewStickerTakesItsFrameOff) {
  Open();
  Play(R"(tap "StampToggle"; wait 0.1)");
  view->object->FindDeepChild("StampPalette")->GetInChildren<Button>()->Click();
  Play(R"(await "Stickers/Frame"; tap 0.2,0.7; gone "Stickers/Frame")");
  view->object->FindDeepChild("StampPalette")->GetInChildren<Button>()->Click();
  Play(R"(await "Stickers/Frame"; tap "PoseToggle"; tap "PosePane/Look"; gone "Stickers/Frame")");
}

}  // namespace
}  // namespace Qel
