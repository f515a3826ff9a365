#pragma once

#include "engine/scene/Component.h"

namespace Qel {

// Makes a screen one of the exclusive modal layers, of which only the highest lie on the Modal canvas. It is enabled
// while that screen is open. UIManager::SetExclusiveModal adds one where the template has none.
class ModalLayer final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Destroys a window that was moved out of a screen when that screen is destroyed.
  void FrameStep() override;

  int layerNo = -1;  // negative: above all that are open when it opens
  int orderNo = 0;   // among those of one number, a higher is drawn later
  bool blurEnable = true;

 private:
  friend class UIManager;

  void OnEnable() override;
  void OnDisable() override;

  std::optional<int> openAt;  // its number while it is open
  Ref<SceneObject> originallyParent;
};

}  // namespace Qel
