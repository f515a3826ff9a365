#pragma once

#include "engine/scene/Component.h"

namespace Qel {

class CanvasGroup;
class Text;

// The cover behind which states and stages change. UIManager owns it.
//   co_await UIManager::I()->uiTransitionFade->BeginAsync({});  ...  UIManager::I()->uiTransitionFade->End();
// One fade runs at a time: a newer one goes on from where the older has got to, and whoever awaited that goes on.
class UITransitionFade final : public Component {
 public:
  enum class ColorType { BlackWithPattern, Black, White };
  static constexpr float DefaultTime = -1;  // the template's

  struct Covering {
    float time = DefaultTime;
    ColorType colorType = ColorType::BlackWithPattern;
    bool blocksRaycasts = true;
    float loadingUIDelayTime = 0;
    std::string textMessage;
    bool withLoading = true;  // opens the loading screen once it has covered
  };

  void Fields(FieldVisitor& f) override;

  // With a time of 0, all of these are done when they return.
  void Begin(Covering covering) { BeginAsync(std::move(covering)).Ignore(); }
  Task<> BeginAsync(Covering covering);
  // Closes the loading screen first. `onComplete` is not called if another fade takes over.
  void End(float time = DefaultTime, std::function<void()> onComplete = {}) {
    Uncover(time, std::move(onComplete)).Ignore();
  }
  Task<> EndAsync(float time = DefaultTime) { return Uncover(time, {}); }

  // From a Begin until an End has finished.
  bool IsOpen() const { return isOpen; }
  bool IsPlay() const { return !fading.IsDone(); }
  float Alpha() const;

 private:
  void OnCreate() override;
  Task<> Uncover(float time, std::function<void()> onComplete);
  Task<> Fade(float to, float time, std::function<void()> onComplete);
  Task<> RunFade(int number, float to, float time, std::function<void()> onComplete);

  float duration = 0.3f;
  Ref<CanvasGroup> canvasGroup;
  std::array<Ref<SceneObject>, 3> backgrounds;  // by ColorType
  Ref<Text> textMessage;

  bool isOpen = false;
  int fadeCount = 0;
  Task<> fading;
};

}  // namespace Qel
