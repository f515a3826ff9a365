/*
 * Keeps a list of locks, at most one for each holder, and shows a blocking object while the list
 * isn't empty. Changes to the list are followed by UpdateBlock, which brings the object in line
 * with it.
 */
#include "ui/framework/widgets/UIInput.h"

#include "engine/frame/Time.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {

const Registered<UIInput> registered;

Task<> UIInput::Setup() {
  if (ready) co_return;
  if (const Ref<UIManager> manager = UIManager::I()) {
    uiBlock = co_await manager->Register(UI::Canvas::System, "UI/Common/UIBlock", this);
  }
  // Locks may have been taken while the block was loading.
  UpdateBlock();
  ready = true;
}

void UIInput::FrameStep() {
  const auto hasEnded = [](const LockObj& lock) { return !lock.holder || Time::Now() > lock.endTime; };
  if (std::erase_if(locks, hasEnded) > 0) UpdateBlock();
}

void UIInput::Lock(Ref<const Object> holder, float lockTime) {
  if (!holder) return;
  UnLock(holder);
  locks.push_back({holder, Time::Now() + lockTime});
  UpdateBlock();
}

void UIInput::UnLock(Ref<const Object> holder) {
  std::erase_if(locks, [holder](const LockObj& lock) { return lock.holder == holder; });
  UpdateBlock();
}

void UIInput::UpdateBlock() const {
  if (!uiBlock) return;
  // Moved only when it is about to appear, to lie above its siblings.
  if (!locks.empty() && !uiBlock->IsActiveSelf()) uiBlock->SetAsLastSibling();
  uiBlock->SetActive(!locks.empty());
}

}  // namespace Qel
