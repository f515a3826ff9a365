#include "tutorial/ui/UITutorialWindow.h"

#include "audio/SoundManager.h"
#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "engine/video/VideoPlayer.h"
#include "online/web/WebTextureCache.h"
#include "online/web/WebUtility.h"
#include "ui/framework/screens/Motions.h"

namespace Qel {
namespace {

const Registered<UITutorialWindow> registered;

constexpr float GaugeSpeed = 9;
constexpr double FullGaugeSeconds = 1;
constexpr Vec2Int VideoSize{640, 960};

}  // namespace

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
  f("clearSound", clearSound);
}

Task<> UITutorialWindow::Open(Message next) {
  co_await CloseWindow();
  co_await LoadMedia(next);
  message->SetText(next.text);
  arrow->SetActive(next.showArrow);
  backGround->SetActive(next.showBg);
  imageFace->SetSprite(faces.at(size_t(next.faceId) < faces.size() ? next.faceId : 0));
  gauge->SetActive(next.gaugeFormat.has_value());
  gaugeFormat = next.gaugeFormat.value_or("");
  ShowProgress({});
  imageGauge->SetFillAmount(0);

  content->SetParent(places.at(size_t(next.style)), Keep::LocalPose);
  content->SetActive(true);
  isOpen = true;
  SoundManager::I()->PlaySe(openSound);
  co_await Motions::Wait(Motions::PlayState(*content, "Open"));
}

Task<> UITutorialWindow::LoadMedia(Message next) {
  AssetRef<Texture> picture;
  imageMedia->object->SetActive(!next.videoPath.empty());
  if (!next.imagePath.empty()) {
    picture = co_await WebTextureCache::I()->LoadTexture(WebUtility::GetWebURL(next.imagePath), false);
  } else if (!next.videoPath.empty()) {
    videoPlayer->targetTexture = MakeAsset<Texture>(TextureDescription{.size = VideoSize});
    videoPlayer->url = WebUtility::GetWebURL(next.videoPath);
    videoPlayer->Prepare();
    while (videoPlayer->IsPreparing()) co_await NextFrame();
    if (videoPlayer->IsPrepared()) {
      picture = videoPlayer->targetTexture;
      videoPlayer->Play();
    }
  }
  imageMedia->SetTexture(picture);
  imageMedia->object->SetActive(bool(picture));
  if (!picture) co_return;
  RectTransform& area = imageMedia->Rectangle();
  area.SetSize(1, area.Size().x * float(picture->Size().y) / float(picture->Size().x));
}

Task<> UITutorialWindow::Close() {
  backGround->SetActive(false);
  return CloseWindow().EndWith(this);
}

Task<> UITutorialWindow::CloseWindow() {
  if (std::exchange(isOpen, false)) {
    if (gauge->IsActiveSelf() && shown.rate >= 1) {
      SoundManager::I()->PlaySe(clearSound);
      co_await Delay(FullGaugeSeconds);
    }
    SoundManager::I()->PlaySe(closeSound);
    co_await Motions::Wait(Motions::PlayState(*content, "Close"));
  }
  content->SetActive(false);
  imageMedia->object->SetActive(false);
}

void UITutorialWindow::LateStep() {
  if (tutorialProgress) {
    const ITutorialProgress::Progress progress = tutorialProgress->GetProgress();
    if (progress != shown) ShowProgress(progress);
  }
  const float fill = imageGauge->FillAmount();
  const bool isNear = std::abs(shown.rate - fill) < 0.01f;
  imageGauge->SetFillAmount(isNear ? shown.rate
                                   : glm::mix(fill, shown.rate, Clamp01(Time::UnscaledDelta() * GaugeSpeed)));
}

void UITutorialWindow::ShowProgress(const ITutorialProgress::Progress& progress) {
  shown = progress;
  try {
    textGauge->SetText(
        Format(gaugeFormat, shown.rate * 100, shown.progress, shown.total, shown.progress - shown.total));
  } catch (const FormatError&) {
    textGauge->SetText(gaugeFormat);
  }
}

}  // namespace Qel
