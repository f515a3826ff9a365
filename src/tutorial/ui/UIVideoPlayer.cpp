/*
 * Loads a video into a texture of its own and lets an image show it. PlayVideo goes through
 * PrepareVideo, which skips the load when the same name is already in place without an error, then
 * waits frame by frame while the player runs. Overlapping calls share playingVideoName: it names
 * the current video, and stopping clears it, which also ends the wait of PlayVideo.
 */
#include "tutorial/ui/UIVideoPlayer.h"

#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/video/VideoPlayer.h"

namespace Qel {

namespace {
const Registered<UIVideoPlayer> registeredVideoPlayer;
}

void UIVideoPlayer::Fields(FieldVisitor& f) {
  f("videoPlayer", videoPlayer);
  f("rawImage", rawImage);
  f("skipButton", skipButton);
  f("videoWidth", videoWidth);
  f("videoHeight", videoHeight);
}

void UIVideoPlayer::OnCreate() {
  if (skipButton) skipButton->onClick.Add(this, &UIVideoPlayer::StopVideo);
}

Task<> UIVideoPlayer::PrepareVideo(std::string videoName) {
  if (videoName != playingVideoName || isError) {
    playingVideoName = videoName;
    videoPlayer->Stop();
    const Vec2Int screen = Screen::I()->Size();
    // Each side falls back by itself: a width of 0 and a height of 960 on a screen 1080 wide give
    // 1080 by 960.
    const Vec2Int size{videoWidth > 0 ? videoWidth : screen.x, videoHeight > 0 ? videoHeight : screen.y};
    videoPlayer->targetTexture = MakeAsset<Texture>(TextureDescription{.size = size});
    rawImage->SetTexture(videoPlayer->targetTexture);
    videoPlayer->url = videoName;
    if (videoName.starts_with("http")) videoPlayer->Prepare();
  }
  while (videoPlayer && videoPlayer->IsPreparing()) co_await NextFrame();
  isError = !videoPlayer || !videoPlayer->IsPrepared();
}

Task<> UIVideoPlayer::PlayVideo(std::string videoName) {
  isPlayingVideo = true;
  co_await PrepareVideo(videoName);
  if (!isError) videoPlayer->Play();
  while (videoPlayer && videoPlayer->IsPlaying() && videoName == playingVideoName) co_await NextFrame();
  // If another name has taken over, stopping here would cut off that video.
  if (videoName == playingVideoName) StopVideo();
}

void UIVideoPlayer::StopVideo() {
  if (videoPlayer) {
    videoPlayer->Stop();
    videoPlayer->targetTexture = nullptr;
  }
  if (rawImage) rawImage->SetTexture(nullptr);
  isPlayingVideo = false;
  playingVideoName.clear();
}

bool UIVideoPlayer::IsPrepare() const { return isPlayingVideo && videoPlayer->IsPrepared(); }

}  // namespace Qel
