#pragma once

#include "core/StepOrder.h"
#include "core/pools/SimpleObjectPool.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class InstancePool;

// Returns an instance to its pool, after `duration` or on request. The pool adds this component if the template has
// none.
class PooledObject : public Component {
 public:
  static constexpr int StepOrder = StepPlace::Pools;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // If the pool no longer exists, the instance is destroyed instead. An instance that never had a pool is left as it
  // is.
  void RestoreToPool();

  bool autoRestore = true;
  float duration = 0;  // game seconds from its activation; 0 brings it back in its first frame
  float timeScale = 1;

 private:
  friend class InstancePool;
  void OnEnable() override { curTime = 0; }

  Ref<InstancePool> pool;
  bool fromPool = false;
  bool stored = false;
  float curTime = 0;
};

// A pool of instances of one template. The spawner holds it in an Own. Spare instances are inactive root objects, and
// are destroyed with their scene or with the pool.
class InstancePool : public Object {
 public:
  // Where a pose is measured: in the world, or from the parent.
  enum class Space { World, Local };

  // `original` is copied only if there is no spare instance.
  Ref<SceneObject> Take(const SceneObject& original, const Vec3& position, const Quat& rotation,
                        Ref<SceneObject> parent = nullptr, Space space = Space::World);
  // Places the instance at the position of `parent`.
  Ref<SceneObject> Take(const SceneObject& original, Ref<SceneObject> parent);
  // Does nothing for one that is stored already.
  void Restore(PooledObject& instance);

 private:
  static constexpr size_t InitialCapacity = 4;

  void OnDestroy() override;
  Ref<SceneObject> TakeSpare();
  Ref<SceneObject> Adopt(Ref<SceneObject> instance);

  SimpleObjectPool<Ref<PooledObject>> spares{InitialCapacity};
};

}  // namespace Qel
