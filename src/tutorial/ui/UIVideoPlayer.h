#pragma once

#include <string>

#include "engine/task/Task.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class Button;
class RawImage;
class VideoPlayer;

// Plays one video from a web address in an image of the interface. Disabling it stops the video.
class UIVideoPlayer final : public UiComponent {
 public:
  void Fields(FieldVisitor& f) override;

  // Fetches the video and shows its first picture, unless that is done. See IsError afterwards.
  Task<> PrepareVideo(std::string videoName);
  // Prepares the video if necessary. Finishes when it has ended or was stopped, or at once if it can't be loaded.
  Task<> PlayVideo(std::string videoName);
  // Frees the video, and leaves the image empty.
  void StopVideo();

  // Whether the last preparation has failed.
  bool IsError() const { return isError; }
  bool IsPlayingVideo() const { return isPlayingVideo; }
  // Whether PlayVideo has got past the preparation.
  bool IsPrepare() const;

 private:
  void OnCreate() override;
  void OnDisable() override { StopVideo(); }

  Ref<VideoPlayer> videoPlayer;
  Ref<RawImage> rawImage;
  Ref<Button> skipButton;  // optional
  int videoWidth = 640;    // of the texture; 0 is the screen's
  int videoHeight = 960;

  std::string playingVideoName;
  bool isError = false;
  bool isPlayingVideo = false;
};

}  // namespace Qel
