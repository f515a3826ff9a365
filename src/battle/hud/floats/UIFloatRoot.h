#pragma once

#include <map>

#include "battle/cockpit/IUIBattle.h"
#include "battle/hud/floats/FollowTransform3DTo2D.h"
#include "core/pools/SimpleObjectPool.h"
#include "ui/framework/manager/UI.h"

namespace Qel {

// The base of the elements that show for a moment. At the end of its life the root puts it away, and later hands it
// out again.
class UIFloatPooled : public UiComponent {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void OnPopFromPool();
  void OnPushToPool() { object->SetActive(false); }

  Event<> onLifespanEnd;

 private:
  float duration = 2;
  float lifeTime = 0;
};

// Holds all elements that follow things in the world, and draws the nearer over the farther. The templates that it
// makes them from must be preloaded.
class UIFloatRoot final : public UiComponent, public IUIBattle {
 public:
  static constexpr float UpdateInterval = 2;  // seconds between two sortings

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void Dispose() override;
  void SetEnable(bool enable, UI::DisableFlag reason);

  // The element goes with its owner. Throws if there is no such template.
  template <class T>
  Ref<T> Add(std::string_view path, UIOwner owner) {
    return AddObject(path, owner)->Get<T>();
  }
  // Reuses an element of that path whose life has ended, or else adds one. `path` must be a constant.
  template <class T>
  Ref<T> AddFromPool(std::string_view path) {
    return TakeFromPool(path).As<T>();
  }
  // How many elements of that path's pool are shown.
  size_t CountLive(std::string_view path) const;
  // Destroys the elements of this owner.
  void Remove(UIOwner owner);

 private:
  struct Pool {
    SimpleObjectPool<Ref<UIFloatPooled>> spares{1};
    size_t liveCount = 0;
  };

  Ref<SceneObject> AddObject(std::string_view path, UIOwner owner);
  Ref<UIFloatPooled> TakeFromPool(std::string_view path);
  void SortByDepth();

  Ref<SceneObject> rootDefault;
  UI::DisableFlag disableFlag = UI::DisableFlag::None;
  std::vector<Ref<FollowTransform3DTo2D>> uiOthers;
  std::map<std::string_view, Pool> objectPool;
  float elapsedTime = UpdateInterval;
};

}  // namespace Qel
