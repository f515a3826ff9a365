#pragma once

#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"
#include "engine/task/Task.h"
#include "shell/settings/IConfigEventHandler.h"

namespace Qel {

class Button;
class RawImage;
class Tweener;
class VideoPlayer;

// The screen that plays the opening movie in portrait, from the address in the tutorial's texts. A tap shows a skip
// button for a while. The caller puts it on a canvas, awaits Setup and then Play, once each, and removes it. The movie
// is as loud as the player wants music to be.
class UIOPMovie : public Component, public IConfigEventHandler {
 public:
  static constexpr const char* Path = "UI/System/UIOPMovie";

  // The largest size of 9 to 16 within the screen.
  static Vec2Int PictureSize(Vec2Int screenSize);

  // False if there is no movie, or it can't be loaded.
  Task<bool> Setup();
  // Ends with the movie, or when it is skipped; at once unless Setup has succeeded.
  Task<> Play();

  void OnTapScreen() { isTouchScreen = true; }

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void OnConfigChanged(const Config& config) override;

 private:
  void OnCreate() override;
  void OnDestroy() override;
  void ShowSkipButton(bool shown);

  Ref<VideoPlayer> player;
  Ref<RawImage> image;
  Ref<SceneObject> skipButtonRoot;
  Ref<Button> skipButton;
  float showSkipButtonTime = 3;

  std::vector<Ref<Tweener>> skipButtonTweener;
  bool isShowSkipButton = false;
  bool isSkip = false;
  bool isTouchScreen = false;  // in this frame
  float timer = 0;             // since the last tap
};

}  // namespace Qel
