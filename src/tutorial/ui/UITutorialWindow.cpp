/*
 * Shows one message at a time, with a picture or film and a gauge if the message has them. Opening
 * first closes the message before, then loads the media, fills in the content and plays the
 * motion. The state links the two: a close during the opening motion changes it, and the opening
 * then leaves it alone. The shade has a flag of its own, so it can stay while one message gives
 * way to the next. LateStep keeps the text and the gauge up to date for as long as the window
 * runs.
 */
#include "tutorial/ui/UITutorialWindow.h"

#include "audio/SoundManager.h"
#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/frame/Time.h"
#include "engine/input/Input.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/Texts.h"
#include "online/web/WebTextureCache.h"
#include "online/web/WebUtility.h"
#include "tutorial/ui/UIVideoPlayer.h"
#include "ui/framework/manager/BlurHelper.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/Motions.h"

namespace Qel {
namespace {

const Registered<UITutorialWindow> registered;

constexpr float GaugeSpeed = 9;
constexpr double FullGaugeSeconds = 1;

}  // namespace

UITutorialWindow::Message UITutorialWindow::Message::Of(TextType textType, const std::string& key) {
  // For the key "TAP" the second text is looked up as "TAP_KEYS". If it is empty, ShowText uses
  // the first one.
  return {.text = TextOf(textType, KeyHash(key)), .textForKeys = TextOf(textType, KeyHash(key + "_KEYS"))};
}

void UITutorialWindow::Fields(FieldVisitor& f) {
  f("content", content);
  f("places", places);
  f("backGround", backGround);
  f("message", message);
  f("arrow", arrow);
  f("imageFace", imageFace);
  f("faces", faces);
  f("gauge", gauge);
  f("imageGauge", imageGauge);
  f("textGauge", textGauge);
  f("imageMedia", imageMedia);
  f("videoPlayer", videoPlayer);
  f("openSound", openSound);
  f("closeSound", closeSound);
  f("canvas", canvas);
  f("blurHelper", blurHelper);
  f("blurDurationOpen", blurDurationOpen);
}

Task<> UITutorialWindow::Open(Message next) {
  co_await CloseWindow();
  // Waiting for the media comes before the content is filled in, so the window opens with its
  // picture in place.
  co_await LoadMedia(next);
  text = next.text;
  textForKeys = next.textForKeys;
  ShowText();
  arrow->SetActive(next.showArrow);
  // An id outside the list shows face 0, also a negative one, which size_t turns into a huge
  // number. The list needs at least one face.
  imageFace->SetSprite(faces.at(size_t(next.faceId) < faces.size() ? next.faceId : 0));
  gauge->SetActive(next.gaugeFormat.has_value());
  gaugeFormat = next.gaugeFormat.value_or("");
  textGauge->SetText("");  // the numbers are the source's
  imageGauge->SetFillAmount(0);
  // Makes LateStep write the gauge's text in the new format even if the progress is the same as
  // before.
  shown.reset();

  content->SetParent(places.at(size_t(next.style)), Keep::LocalPose);
  content->SetActive(true);
  state = ViewState::OPEN;
  SetModal(true);
  SoundManager::I()->PlaySe(openSound);
  // Not awaited, so that the shade and the window open together.
  ShowBg(next.showBg).EndWith(this).Ignore();
  if (!next.videoPath.empty() && !videoPlayer->IsError()) {
    videoPlayer->PlayVideo(WebUtility::GetWebURL(next.videoPath)).EndWith(this).Ignore();
  }
  co_await Motions::Wait(Motions::PlayState(*content, "Open"));
  if (state == ViewState::OPEN) state = ViewState::OPENED;
}

Task<> UITutorialWindow::LoadMedia(Message next) {
  AssetRef<Texture> picture;
  if (!next.imagePath.empty()) {
    picture = co_await WebTextureCache::I()->LoadTexture(WebUtility::GetWebURL(next.imagePath), /*forceReload=*/false);
  } else if (!next.videoPath.empty()) {
    co_await videoPlayer->PrepareVideo(WebUtility::GetWebURL(next.videoPath));
    // A film has no picture of its own to load: it takes the texture that imageMedia holds once
    // the film is prepared. After an error there is none, and the area is hidden below.
    if (!videoPlayer->IsError()) picture = imageMedia->GetTexture();
  }
  imageMedia->SetTexture(picture);
  imageMedia->object->SetActive(bool(picture));
  if (!picture) co_return;
  RectTransform& area = imageMedia->Rectangle();
  // Keeps the width and fits the height to the picture: 1280 by 720 in an area 600 wide gives a
  // height of 337.5.
  area.SetSize(1, area.Size().x * float(picture->Size().y) / float(picture->Size().x));
}

Task<> UITutorialWindow::Close() {
  ShowBg(false).EndWith(this).Ignore();
  // The returned task covers the window alone; the shade closes beside it.
  return CloseWindow().EndWith(this);
}

Task<> UITutorialWindow::CloseWindow() {
  if (state == ViewState::NONE) co_return;
  if (IsVisible()) {
    state = ViewState::CLOSE;
    // The player gets to see a goal reached: the gauge catches up first, then stays full for a
    // moment. LateStep moves the gauge, so an inactive window must end the wait, or it would last
    // forever.
    if (gauge->IsActiveSelf() && Rate() >= 1) {
      while (IsActiveAndEnabled() && !IsGaugeSettled()) co_await NextFrame();
      co_await Delay(FullGaugeSeconds);
    }
    SoundManager::I()->PlaySe(closeSound);
    co_await Motions::Wait(Motions::PlayState(*content, "Close"));
  }
  // Also after a close that was cancelled half-way.
  if (state == ViewState::CLOSE) SetModal(false);
  videoPlayer->StopVideo();
  content->SetActive(false);
  imageMedia->object->SetActive(false);
  state = ViewState::CLOSED;
}

Task<> UITutorialWindow::ShowBg(bool showBg) {
  // Nothing to do if the shade is already in that state or on its way there.
  if (std::exchange(visibleBg, showBg) == showBg) co_return;
  backGround->SetActive(true);
  co_await Motions::Wait(Motions::PlayState(*backGround, showBg ? "Open" : "Close"));
  // Reads the flag again, since another call may have changed it during the motion: a close that
  // ends after a new opening must not hide the shade.
  backGround->SetActive(visibleBg);
}

void UITutorialWindow::SetModal(bool modal) {
  if (canvas != UI::Canvas::Modal) return;
  if (modal) {
    UIManager::I()->SetExclusiveModal(*object, /*moveToModal=*/false);
    if (blurHelper) blurHelper->BlurOn(blurDurationOpen);
  } else if (UIManager::I()->ResetExclusiveModal(*object) && blurHelper) {
    blurHelper->BlurOff();
  }
}

void UITutorialWindow::ShowText() {
  // LateStep calls this too, so the wording follows when the player changes between keys and
  // touch.
  message->SetText(textForKeys.empty() || Input::I()->IsTouchInUse() ? text : textForKeys);
}

void UITutorialWindow::LateStep() {
  ShowText();
  if (tutorialProgress) {
    const ITutorialProgress::Progress progress = tutorialProgress->GetProgress();
    if (shown != progress) ShowProgress(progress);
  }
  // In a frame of 1/60 second the gauge covers 9/60, or 15 percent, of what is left, and it jumps
  // to the rate once the gap is below 0.01. The clamp keeps a long frame from overshooting.
  const float blend = IsGaugeSettled() ? 1 : Clamp01(Time::UnscaledDelta() * GaugeSpeed);
  imageGauge->SetFillAmount(glm::mix(imageGauge->FillAmount(), Rate(), blend));
}

bool UITutorialWindow::IsGaugeSettled() const { return std::abs(Clamp01(Rate()) - imageGauge->FillAmount()) < 0.01f; }

void UITutorialWindow::ShowProgress(const ITutorialProgress::Progress& progress) {
  shown = progress;
  try {
    // A rate of 0.3 at 3 of 10 passes 30, 3, 10 and -7, and the format picks what it needs. One
    // that doesn't fit these is shown as it stands.
    textGauge->SetText(Format(gaugeFormat, progress.rate * 100, progress.progress, progress.total,
                              progress.progress - progress.total));
  } catch (const FormatError&) {
    textGauge->SetText(gaugeFormat);
  }
}

}  // namespace Qel
