#include "ui/framework/manager/ModalLayer.h"

#include "engine/fields/Fields.h"
#include "ui/framework/manager/BlurHelper.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {

const Registered<ModalLayer> registered;

void ModalLayer::Fields(FieldVisitor& f) {
  f("layerNo", layerNo);
  f("orderNo", orderNo);
  f("blurEnable", blurEnable);
}

void ModalLayer::FrameStep() {
  if (openAt && originallyParent.Identity() != ObjectId() && !originallyParent) Destroy(object);
}

// A screen that was switched off while it was open comes back as it was.
void ModalLayer::OnEnable() {
  if (!openAt) return;
  UIManager::I()->NoteChangedModalLayers();
  const Ref<BlurHelper> blur = object->GetInChildren<BlurHelper>();
  if (blur && blur->IsBlurOn()) blur->BlurOn();
}

void ModalLayer::OnDisable() {
  if (openAt && UIManager::IsValid()) UIManager::I()->NoteChangedModalLayers();
}

}  // namespace Qel
