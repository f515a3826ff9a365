/*
 * Plays a movie into a texture and lets the player skip it. Setup resets the button, creates the
 * texture and waits until the video is prepared; Play then runs until the video ends or isSkip
 * stops it. Meanwhile FrameStep turns the taps noted by OnTapScreen into showing the button, and
 * hides it again after a time without taps.
 */
#include "online/platform/UIOPMovie.h"

#include <algorithm>

#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/tween/Tweener.h"
#include "engine/video/VideoPlayer.h"
#include "online/masterdata/texts/Texts.h"
#include "online/web/WebUtility.h"
#include "shell/settings/AccountManager.h"

namespace Qel {
namespace {

constexpr Vec2Int Aspect{9, 16};

const Registered<UIOPMovie> registered;

}  // namespace

Vec2Int UIOPMovie::PictureSize(Vec2Int screenSize) {
  // A screen of 1080 by 2400 gives a height of 1920, which fits. One of 1920 by 1080 would need
  // 3413, so the height decides and the picture is 607 by 1080.
  const int height = screenSize.x * Aspect.y / Aspect.x;
  if (height <= screenSize.y) return {screenSize.x, height};
  return {std::max(screenSize.y * Aspect.x / Aspect.y, 1), screenSize.y};
}

void UIOPMovie::Fields(FieldVisitor& f) {
  f("player", player);
  f("image", image);
  f("skipButtonRoot", skipButtonRoot);
  f("skipButton", skipButton);
  f("showSkipButtonTime", showSkipButtonTime);
  f.Function("OnTapScreen", &UIOPMovie::OnTapScreen);
}

void UIOPMovie::OnCreate() {
  skipButtonTweener = skipButtonRoot->GetAllInChildren<Tweener>();
  // Only group 0 is kept: these tweens show and hide the button, and FrameStep waits for them.
  std::erase_if(skipButtonTweener, [](const Ref<Tweener>& tweener) { return tweener->tweenGroup != 0; });
  skipButton->onClick.Add(this, [this] { isSkip = true; });
  AccountManager::AddConfigEventListener(this);
  // Asks for the current settings now, so that the volume doesn't have to wait for the next
  // change.
  if (const Ref<AccountManager> account = AccountManager::I()) account->CallConfigChanged(this);
}

void UIOPMovie::OnConfigChanged(const Config& config) {
  if (player && player->audioSource) player->audioSource->volume = config.sound.volumeBgm;
}

void UIOPMovie::OnDestroy() {
  if (player) player->Stop();
}

Task<bool> UIOPMovie::Setup() {
  co_await NextFrame();
  const std::string address = TextOf(TextTutorial::TX_TUTORIAL_TITLE_MOVIE);
  if (address.empty() || !player) co_return false;

  for (const Ref<Tweener>& tweener : skipButtonTweener) tweener->Sample(0);
  ShowSkipButton(false);
  isSkip = false;

  // Sized for the screen as it is now; a later change of the screen doesn't alter the texture.
  player->targetTexture = MakeAsset<Texture>(TextureDescription{.size = PictureSize(Screen::I()->Size())});
  image->SetTexture(player->targetTexture);
  player->url = WebUtility::GetWebURL(address);
  player->Prepare();
  while (player && player->IsPreparing()) co_await NextFrame();
  // The player may have gone during the wait, and preparing may have ended in failure; both give
  // false.
  co_return player && player->IsPrepared();
}

Task<> UIOPMovie::Play() {
  if (!player || !player->IsPrepared()) co_return;
  player->Play();
  while (player && player->IsPlaying()) {
    co_await NextFrame();
    // Stopping ends the loop through IsPlaying, so a skip and the movie's own end leave by the
    // same way.
    if (isSkip && player) player->Stop();
  }
}

void UIOPMovie::FrameStep() {
  // Cleared even if the next line returns, so a tap during the button's tween is dropped, not
  // saved for later.
  const bool isTapped = std::exchange(isTouchScreen, false);
  if (std::ranges::any_of(skipButtonTweener, [](const Ref<Tweener>& tweener) { return tweener->IsEnabled(); })) return;

  // The timer stands still while a tween runs. With 3 seconds set, a tap 2 seconds after the
  // button has appeared starts the count anew, and it hides 3 seconds after that tap.
  timer = isTapped ? 0 : timer + Time::Delta();
  if (isShowSkipButton ? timer >= showSkipButtonTime : isTapped) ShowSkipButton(!isShowSkipButton);
}

void UIOPMovie::ShowSkipButton(bool shown) {
  isShowSkipButton = shown;
  // Takes effect at once, so the button can't be pressed while it is still on its way out.
  skipButton->SetInteractable(shown);
  for (const Ref<Tweener>& tweener : skipButtonTweener) tweener->Play(shown);
}

}  // namespace Qel
