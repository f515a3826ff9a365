/*
 * Plays a movie once its view has opened, then closes the screen. The back key closes nothing here
 * and just shows a message.
 */
#include "home/account/Introduction.h"

#include "engine/fields/Fields.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/platform/DeviceUtility.h"
#include "online/platform/UIOPMovie.h"

namespace Qel {
namespace {

const Registered<IntroductionView, IntroductionPresenter> registered;

}  // namespace

void IntroductionView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("movie", movie);
}

LoadSet IntroductionPresenter::RequiredMasterData() const { return {Texts(TextType::TextTutorial)}; }

void IntroductionPresenter::Setup() {
  view->OnViewOpened.Add(this, [this] { Play().EndWith(this).Ignore(); });
}

Task<> IntroductionPresenter::Play() {
  const bool isReady = co_await view->movie->Setup();
  // A failed setup skips the playing but still reaches CloseWith, so whoever awaits this screen
  // gets an answer and isn't left waiting.
  if (isReady) co_await view->movie->Play();
  CloseWith();
}

void IntroductionPresenter::OnPressBackKey() {
  ToastUtility::ShowToastMessage(TextOf(TextUICommon::BACK_KEY_IS_INVALID));
}

}  // namespace Qel
