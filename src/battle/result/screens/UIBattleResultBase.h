#pragma once

#include <string>

#include "engine/scene/SceneObject.h"
#include "engine/task/Task.h"
#include "ui/framework/manager/BackKeyHandler.h"

namespace Qel {

class Button;

// What the result screens share: each is filled while it is hidden, comes in, plays its content, and waits for Next.
// Next and the back key work from the first frame on, so nobody has to sit through a gauge.
class UIBattleResultBase : public Component, public IBackKeyHandler {
 public:
  void Fields(FieldVisitor& f) override;

  void StartInAnimation();
  // Next can be pressed only while somebody waits for it.
  Task<> WaitForNext();
  // Stops the content where it is, and hides the screen.
  void StartOutAnimation();
  void OnPressBackKey() override;

 protected:
  // With thousands separators.
  static std::string Money(int64_t amount);
  // Plays the timeline of an effect again, which starts whenever its object becomes active.
  static void Restart(SceneObject& effect);

  virtual Task<> PlayContent() { return {}; }
  // One at a time. It ends with the screen at the latest.
  void PlayGaugeSound(std::string_view path);
  void StopGaugeSound();

 private:
  void OnCreate() override;
  void OnDisable() override;

  Ref<Button> buttonNext;

  Task<> content;
  int seSlotIndex = -1;
  bool isNextPressed = false;
};

}  // namespace Qel
