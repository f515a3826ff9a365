/*
 * Checks which unlocks the dialog lists for a new rank: a function, bullets or nothing at all.
 * Open shows the dialog and hands out its view, and a key closes it again.
 */
#include "battle/hud/deck/BulletIcon.h"
#include "engine/ui/graphics/Text.h"
#include "home/lobby/BattleRankUpDialog.h"
#include "tests/home/HomeScreenTest.h"

namespace Qel {
namespace {

using namespace testing;

struct BattleRankUpDialogTest : HomeScreenTest {
  Ref<BattleRankUpDialogView> Open(int rankId) {
    // Overwrites the task of the dialog before, so that one should be closed and awaited first.
    dialog = UIManagerExtension::Show<BattleRankUpDialogPresenter>(Modal, HomeUI::BATTLE_RANK_UP_DIALOG, nullptr,
                                                                   {.BeforeRankId = 101, .AfterRankId = rankId});
    Play(R"(await "Column/Ranks"; wait 0.5)");
    return FindObjectOfType<BattleRankUpDialogView>();
  }

  Task<BattleRankUpDialogPresenter::Answer> dialog;
};

TEST_F(BattleRankUpDialogTest, ARankShowsWhatItUnlocks) {
  Ref<BattleRankUpDialogView> view = Open(102);
  EXPECT_TRUE(view->UnlockBlock->IsActive());
  EXPECT_FALSE(view->UnlockBulletIconBlock->IsActive());
  EXPECT_FALSE(view->UnlockFunctionText->GetText().empty());
  Play(R"(key Escape)");
  Await(dialog);

  view = Open(501);
  EXPECT_FALSE(view->UnlockFunctionText->object->IsActive());
  // Rank 501 unlocks two bullets: the text names the number, and of the icons index 1 is on while
  // index 2 is off.
  EXPECT_THAT(view->UnlockBulletText->GetText(), HasSubstr("2"));
  EXPECT_TRUE(view->UnlockBulletIcons[1]->object->IsActive());
  EXPECT_FALSE(view->UnlockBulletIcons[2]->object->IsActive());
  Play(R"(key Enter)");
  Await(dialog);

  EXPECT_FALSE(Open(202)->UnlockBlock->IsActive());
}

}  // namespace
}  // namespace Qel
