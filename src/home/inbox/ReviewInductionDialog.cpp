/*
 * Leads the player through two pages that share one view, and tells the server how far they came.
 * isFirstPage decides what the buttons do: on the first page yes goes to NextPage and no to
 * Inquire, on the second yes goes to Review and no just closes. Apart from NextPage, each of these
 * ways ends in CloseWith.
 */
#include "home/inbox/ReviewInductionDialog.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "home/inbox/InquiryDialog.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/net/HomeRequest.h"
#include "proto/home.pb.h"
#include "ui/framework/dialogs/UpdateDialog.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"

namespace Qel {
namespace {

const Registered<ReviewInductionDialogView, ReviewInductionDialogPresenter> registered;

}  // namespace

void ReviewInductionDialogView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("bannerImage", bannerImage);
  f("firstPageBannerSprite", firstPageBannerSprite);
  f("secondPageBannerSprite", secondPageBannerSprite);
  f("askHaveFunText", askHaveFunText);
  f("requireReviewText", requireReviewText);
  f("reviewDescribeBlock", reviewDescribeBlock);
  f("yesButton", yesButton);
  f("noButton", noButton);
}

void ReviewInductionDialogView::ShowPage(bool isFirst) const {
  bannerImage->SetSprite(isFirst ? firstPageBannerSprite : secondPageBannerSprite);
  askHaveFunText->SetActive(isFirst);
  requireReviewText->SetActive(!isFirst);
  reviewDescribeBlock->SetActive(!isFirst);
}

LoadSet ReviewInductionDialogPresenter::RequiredMasterData() const { return {Texts(TextType::TextUIPresent)}; }

void ReviewInductionDialogPresenter::Setup() {
  view->yesButton->onClick.Add(this, [this] { WhileBusy(*view, isFirstPage ? NextPage() : Review()); });
  view->noButton->onClick.Add(this, [this] {
    if (isFirstPage) {
      WhileBusy(*view, Inquire());
    } else {
      CloseWith();
    }
  });
}

Task<> ReviewInductionDialogPresenter::Prepare() {
  view->ShowPage(isFirstPage);
  return {};
}

Task<> ReviewInductionDialogPresenter::NextPage() {
  // The view is closed while its content changes and opened again with the second page. The result
  // of the request is not looked at, so a failed answer does not hold up that page.
  co_await view->Close();
  isFirstPage = false;
  view->ShowPage(isFirstPage);
  ::Home::ReadReviewLeading::Req request;
  request.set_read(true);
  co_await HomeRequest::I()->Send<::Home::ReadReviewLeading>(HomeRequestOption::Cancellation(), request);
  co_await view->Open();
}

Task<> ReviewInductionDialogPresenter::Review() {
  // The report follows once OpenStore is done. It does not depend on whether a review was written.
  co_await OpenStore();
  ::Home::DoneReview::Req request;
  request.set_done(true);
  co_await HomeRequest::I()->Send<::Home::DoneReview>(HomeRequestOption::Cancellation(), request);
  CloseWith();
}

Task<> ReviewInductionDialogPresenter::Inquire() {
  // Makes room for the inquiry screen. The presenter itself ends only after that screen has been
  // shown.
  co_await view->Close();
  co_await UIManagerExtension::Show<InquiryDialogPresenter>(UI::Canvas::Modal, HomeUI::INQUIRY_SCREEN, this);
  CloseWith();
}

}  // namespace Qel
