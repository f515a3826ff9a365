#pragma once

#include <array>
#include <optional>

#include "engine/task/Task.h"
#include "engine/ui/layout/UiComponent.h"
#include "tutorial/ITutorialProgress.h"
#include "tutorial/TutorialContent.h"
#include "ui/framework/manager/UI.h"

namespace Qel {

class BlurHelper;
class FillableGraphic;
class RawImage;
class Sprite;
class SpriteImage;
class Text;
class UIVideoPlayer;

// The tutorial's message window: the guide's face and words, and perhaps a gauge, a picture or a video.
class UITutorialWindow final : public UiComponent {
 public:
  enum class ViewState { NONE, OPEN, OPENED, CLOSE, CLOSED };  // OPEN and CLOSE: while it moves

  struct Message {
    // With the text of this key. The same key with "_KEYS" behind it may hold another one for keys and the mouse.
    static Message Of(TextType textType, const std::string& key);

    std::string text;
    std::string textForKeys;  // in its place while the player uses those; may be empty
    int32_t faceId = 0;
    WindowStyle style = WindowStyle::Top;
    bool showArrow = false;
    bool showBg = false;
    // Its arguments are the percentage, the progress, the total, and the progress minus the total.
    std::optional<std::string> gaugeFormat;
    // URLs. A file that can't be loaded is not shown.
    std::string imagePath;
    std::string videoPath;
  };

  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  // Closes the previous message first.
  Task<> Open(Message next);
  // A full gauge stays for a moment first.
  Task<> Close();
  // Closes the message, and leaves the background.
  Task<> CloseWindow();
  Task<> ShowBg(bool showBg);
  ViewState State() const { return state; }
  bool IsVisible() const { return state == ViewState::OPEN || state == ViewState::OPENED; }
  // Without a source, the gauge keeps its last value.
  void SetProgressTarget(Ref<ITutorialProgress> source) { tutorialProgress = source; }

 private:
  void ShowText();
  void SetModal(bool modal);
  bool IsGaugeSettled() const;
  Task<> LoadMedia(Message next);
  void ShowProgress(const ITutorialProgress::Progress& progress);
  float Rate() const { return shown ? shown->rate : 0; }

  Ref<SceneObject> content;                // has the animator
  std::array<Ref<SceneObject>, 3> places;  // its parent, by style
  Ref<SceneObject> backGround;             // has an animator too
  Ref<Text> message;
  Ref<SceneObject> arrow;
  Ref<SpriteImage> imageFace;
  std::vector<AssetRef<Sprite>> faces;
  Ref<SceneObject> gauge;
  Ref<FillableGraphic> imageGauge;
  Ref<Text> textGauge;
  Ref<RawImage> imageMedia;
  Ref<UIVideoPlayer> videoPlayer;
  std::string openSound;
  std::string closeSound;
  UI::Canvas canvas = UI::Canvas::Common;  // on Modal, an open window is the exclusive modal layer
  Ref<BlurHelper> blurHelper;              // optional, for that case
  float blurDurationOpen = 0.2f;

  std::string text;
  std::string textForKeys;

  ViewState state = ViewState::NONE;
  bool visibleBg = false;
  Ref<ITutorialProgress> tutorialProgress;
  std::string gaugeFormat;
  std::optional<ITutorialProgress::Progress> shown;  // by the gauge; empty until the message has a source
};

}  // namespace Qel
