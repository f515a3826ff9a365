#pragma once

#include <array>
#include <optional>

#include "engine/task/Task.h"
#include "engine/ui/layout/UiComponent.h"
#include "tutorial/ITutorialProgress.h"
#include "tutorial/TutorialContent.h"

namespace Qel {

class FillableGraphic;
class RawImage;
class Sprite;
class SpriteImage;
class Text;
class VideoPlayer;

// The tutorial's message window: the guide's face and words, and perhaps a gauge, a picture or a video.
class UITutorialWindow final : public UiComponent {
 public:
  struct Message {
    std::string text;
    int32_t faceId = 0;
    WindowStyle style = WindowStyle::Top;
    bool showArrow = false;
    bool showBg = false;
    // It gets the per cent, the progress, the total, and the progress less the total.
    std::optional<std::string> gaugeFormat;
    // Web addresses. What can't be had is left out.
    std::string imagePath;
    std::string videoPath;
  };

  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  // Closes the message before it first.
  Task<> Open(Message next);
  // A full gauge stays for a moment.
  Task<> Close();
  // Without a source, the gauge keeps its last value.
  void SetProgressTarget(Ref<ITutorialProgress> source) { tutorialProgress = source; }

 private:
  Task<> CloseWindow();
  Task<> LoadMedia(Message next);
  void ShowProgress(const ITutorialProgress::Progress& progress);

  Ref<SceneObject> content;                // has the animator
  std::array<Ref<SceneObject>, 3> places;  // its parent, by style
  Ref<SceneObject> backGround;
  Ref<Text> message;
  Ref<SceneObject> arrow;
  Ref<SpriteImage> imageFace;
  std::vector<AssetRef<Sprite>> faces;
  Ref<SceneObject> gauge;
  Ref<FillableGraphic> imageGauge;
  Ref<Text> textGauge;
  Ref<RawImage> imageMedia;
  Ref<VideoPlayer> videoPlayer;
  std::string openSound;
  std::string closeSound;
  std::string clearSound;

  bool isOpen = false;
  Ref<ITutorialProgress> tutorialProgress;
  std::string gaugeFormat;
  ITutorialProgress::Progress shown;
};

}  // namespace Qel
