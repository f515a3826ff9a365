#pragma once

#include <functional>
#include <string>

#include "engine/object/Event.h"
#include "engine/scene/SceneObject.h"
#include "engine/task/Task.h"
#include "ui/framework/manager/BackKeyHandler.h"

namespace Qel {

class Button;

// What the result screens share. Each is set up and filled while it is hidden, comes in, plays its content, and goes
// out on Next, which runs the action that leads on. Next and the back key work after half a second, also while the
// content still plays.
class UIBattleResultBase : public Component, public IBackKeyHandler {
 public:
  // The phases end in their first frame: the template's timeline gives them their look.
  static constexpr float ANIM_IN_TIME_SEC = 0;
  static constexpr float ANIM_OUT_TIME_SEC = 0;
  static constexpr const char* MoneyFormat = "#,0";
  static constexpr const char* DateFormat = "yyyy/MM/dd";

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // Locks Next, and lets it start the out phase.
  void Setup();
  void SetupOnOutAnimationEnd(std::function<void()> action) { onOutAnimationEnd = std::move(action); }
  // The new action has to call StartOutAnimation itself.
  void ReplaceNextButtonAction(std::function<void()> action);
  void AddNextButtonAction(std::function<void()> action);
  void SetNextButtonInteractable(bool interactable) const;
  // Tells that the battle earns nothing.
  void ShowUnpaidHint() const { rootUnpaidHint->SetActive(true); }

  virtual void StartInAnimation();
  virtual void StartOutAnimation();
  // It presses only a usable Next.
  void OnPressBackKey() override;

 protected:
  static std::string Money(int64_t amount);

  virtual void SetupInternal() = 0;
  virtual void UpdateAnimation() = 0;
  void EndInAnimation();
  void EndOutAnimation();
  // One at a time. It ends with the screen at the latest.
  void PlayGaugeSound(std::string_view path);
  void StopGaugeSound();

  float animTimeSec = 0;  // in the present state of the animation

 private:
  void OnDisable() override;

  Ref<Button> buttonNext;
  Ref<SceneObject> rootUnpaidHint;

  std::function<void()> onOutAnimationEnd;
  int seSlotIndex = -1;
};

}  // namespace Qel
