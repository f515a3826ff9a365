#include "ui/framework/manager/ModalLayer.h"

#include "engine/fields/Fields.h"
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

void ModalLayer::OnDisable() {
  if (openAt && UIManager::IsValid()) UIManager::I()->NoteLostModalLayer();
}

}  // namespace Qel
