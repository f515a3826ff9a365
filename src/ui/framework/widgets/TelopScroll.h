#pragma once

#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class Text;

// A line of text that runs through its window if it is too long for it. The window is this object, with a Mask, and the
// text a child that is anchored to its left edge.
class TelopScroll final : public UiComponent {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  void SetText(const std::string& words);
  // Begins anew.
  void Reset();

  bool enableScroll = true;

 private:
  void OnEnable() override { Reset(); }

  Ref<Text> telopText;
  float speed = 120;  // in units a second
  float rest = 1.5f;  // seconds, in which the start of the text can be read
  float time = 0;
};

}  // namespace Qel
