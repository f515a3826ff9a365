/*
 * Shows the guide's pages in order and answers true after the last. Prepare loads the pictures
 * first, then the view's Setup makes one dot per page and shows page 0. From there the button runs
 * Next, which advances the view and closes the screen when no page is left. The pictures are
 * looked up by the address that GetWebURL gives, so loading and showing must both use it.
 */
#include "app/introduction/WelcomeGuide.h"

#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/web/WebUtility.h"
#include "proto/tables/KeyHash.h"
#include "ui/framework/screens/Motions.h"
#include "ui/framework/screens/WhileBusy.h"

namespace Qel {
namespace {

const Registered<WelcomeGuideView, WelcomeGuidePresenter> registered;

}  // namespace

void WelcomeGuideView::ContentPage::Fields(FieldVisitor& f) {
  f("ImageUrl", ImageUrl);
  f("TitleTextId", TitleTextId);
  f("BodyTextId", BodyTextId);
}

void WelcomeGuideView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("ContentList", ContentList);
  f("WelcomeImage", WelcomeImage);
  f("PageIndicatorTemplateImage", PageIndicatorTemplateImage);
  f("PageOnColor", PageOnColor);
  f("PageOffColor", PageOffColor);
  f("TitleText", TitleText);
  f("ContentText", ContentText);
  f("WindowAnimator", WindowAnimator);
  f("NextButton", NextButton);
}

std::vector<std::string> WelcomeGuideView::GetImageResourceUrls() const {
  std::vector<std::string> urls;
  for (const ContentPage& page : ContentList) urls.push_back(WebUtility::GetWebURL(page.ImageUrl));
  return urls;
}

void WelcomeGuideView::Setup(Pictures loaded) {
  spriteDict = std::move(loaded);
  const Ref<SceneObject> original = PageIndicatorTemplateImage->object;
  // Counts the dots already made, so a second Setup adds only the missing ones. The template is
  // not in the list: 3 pages get 3 copies.
  while (pageIndicatorList.size() < ContentList.size()) {
    const Ref<SceneObject> dot = Instantiate(*original, original->Parent());
    dot->SetActive(true);
    pageIndicatorList.push_back(dot->Get<Graphic>());
  }
  // SetCurrentPage reads ContentList[page] unchecked, so an empty list must not get there.
  if (!ContentList.empty()) SetCurrentPage(0);
}

void WelcomeGuideView::SetCurrentPage(size_t page) {
  currentPage = page;
  for (size_t i = 0; i < pageIndicatorList.size(); ++i) {
    pageIndicatorList[i]->SetColor(i == page ? PageOnColor : PageOffColor);
  }
  const ContentPage& content = ContentList[page];
  // For an unknown address, operator[] adds an empty entry; the image is then disabled and does
  // not keep the previous page's picture.
  const AssetRef<Sprite> picture = spriteDict[WebUtility::GetWebURL(content.ImageUrl)];
  WelcomeImage->SetSprite(picture);
  WelcomeImage->SetEnabled(bool(picture));
  TitleText->SetText(TextOf(TextType::TextAccount, KeyHash(content.TitleTextId)));
  ContentText->SetText(TextOf(TextType::TextAccount, KeyHash(content.BodyTextId)));
}

Task<bool> WelcomeGuideView::ChangeToNextPage() {
  // With 3 pages, page 2 gives 3 >= 3 and ends the guide. Adding to the page also covers an empty
  // list, where size() - 1 would wrap around.
  if (currentPage + 1 >= ContentList.size()) co_return true;
  SetCurrentPage(currentPage + 1);
  // The new content is already in place when the animation starts, and the button's task lasts
  // until it has played.
  co_await Motions::Wait(Motions::PlayState(*WindowAnimator, "UITutorialSignUp Next"));
  co_return false;
}

void WelcomeGuidePresenter::Setup() {
  view->NextButton->onClick.Add(this, [this] { WhileBusy(*view, Next()); });
}

LoadSet WelcomeGuidePresenter::RequiredMasterData() const { return {Texts(TextType::TextAccount)}; }

Task<> WelcomeGuidePresenter::Prepare() {
  WelcomeGuideView::Pictures pictures = co_await WebUtility::LoadSprites(view->GetImageResourceUrls());
  view->Setup(std::move(pictures));
}

void WelcomeGuidePresenter::OnPressBackKey() { view->NextButton->Click(); }

Task<> WelcomeGuidePresenter::Next() {
  const bool wasLast = co_await view->ChangeToNextPage();
  if (wasLast) CloseWith(true);
}

}  // namespace Qel
