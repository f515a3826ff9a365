/*
 * Follows both branches of the question whether the player has fun. Agreement leads on to the
 * review's dialog, refusal to the support's with the inquiry code to copy.
 */
#include "engine/input/Clipboard.h"
#include "home/inbox/ReviewInductionDialog.h"
#include "tests/home/HomeScreenTest.h"

namespace Qel {
namespace {

using ReviewInductionDialogTest = HomeScreenTest;

TEST_F(ReviewInductionDialogTest, OnlyWhoHasFunIsAskedForAReviewAndOthersReachTheSupport) {
  const auto ask = [] {
    return UIManagerExtension::Show<ReviewInductionDialogPresenter>(Modal, HomeUI::REVIEW_INDUCTION_DIALOG, nullptr);
  };
  auto asking = ask();
  Play(R"(tap "Window/OK"; await "Describe"; wait 0.5; tap "Window/Cancel")");
  EXPECT_TRUE(Await(asking).succeeded);
  EXPECT_EQ(TimesSeen("readReviewLeading"), 1);

  account->SetInquiryCode("a1b2");
  asking = ask();
  Play(R"(tap "Window/Cancel"; tap "Copy"; await "お問い合わせコードをコピーしました。"; wait 0.5; key Escape)");
  Play(R"(gone "お問い合わせコードをコピーしました。"; wait 0.3; key Escape)");
  EXPECT_TRUE(Await(asking).succeeded);
  EXPECT_EQ(Clipboard::Get(), "a1b2");
  // Still 1 from the first round: the way to the support doesn't report the review's page as read.
  EXPECT_EQ(TimesSeen("readReviewLeading"), 1);
  EXPECT_EQ(TimesSeen("doneReview"), 0);
}

}  // namespace
}  // namespace Qel
