/*
 * Recycles the instances of a template. Take hands out a spare or adopts a new copy, and Restore
 * switches an instance off and stores it. The PooledObject on each instance links it to its pool
 * and measures its time in use. Its `stored` flag, set by Restore and cleared by TakeSpare, keeps
 * an instance from being among the spares twice.
 */
#include "core/pools/InstancePool.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/Template.h"

namespace Qel {
namespace {

const Registered<PooledObject> registered;

}  // namespace

void PooledObject::Fields(FieldVisitor& f) {
  f("autoRestore", autoRestore);
  f("duration", duration);
  f("timeScale", timeScale);
}

void PooledObject::FrameStep() {
  if (!autoRestore) return;
  // Checked before the time is added: with a duration of 1 and steps of 0.5, the third frame
  // brings it back.
  if (curTime >= duration) RestoreToPool();
  curTime += Time::Delta() * timeScale;
}

void PooledObject::RestoreToPool() {
  // `pool` is empty for a pool that is gone and for an instance that never had one; `fromPool`
  // tells them apart.
  if (pool) {
    pool->Restore(*this);
  } else if (fromPool) {
    Destroy(object);
  }
}

Ref<SceneObject> InstancePool::Take(const SceneObject& original, const Vec3& position, const Quat& rotation,
                                    Ref<SceneObject> parent, Space space) {
  const Ref<SceneObject> spare = TakeSpare();
  if (!spare && space == Space::World) return Adopt(Instantiate(original, position, rotation, parent));
  if (!spare) {
    const Ref<SceneObject> instance = Instantiate(original, parent);
    instance->SetLocalPose(position, rotation);
    return Adopt(instance);
  }
  // The parent comes before the pose, since a local pose is measured from it.
  spare->SetParent(parent, Keep::LocalPose);
  if (space == Space::World) {
    spare->SetPose(position, rotation);
  } else {
    spare->SetLocalPose(position, rotation);
  }
  // Activated last, so that whatever runs on activation finds the new parent and pose.
  spare->SetActive(true);
  return spare;
}

Ref<SceneObject> InstancePool::Take(const SceneObject& original, Ref<SceneObject> parent) {
  return Take(original, {}, {}, parent, Space::Local);
}

void InstancePool::Restore(PooledObject& instance) {
  // The flag is set in the same step as the test, so a repeated call ends here, even one made
  // while the instance is being switched off below.
  if (instance.IsPendingDestroy() || std::exchange(instance.stored, true)) return;
  // Restore the local scale. Otherwise the instance would inherit a scaled parent's scale and grow with every use.
  const Vec3 scale = instance.object->LocalScale();
  instance.object->SetActive(false);
  instance.object->SetParent(nullptr);
  instance.object->SetLocalScale(scale);
  spares.Push(&instance);
}

// Instances in use are left alone; RestoreToPool destroys them once their pool is gone.
void InstancePool::OnDestroy() {
  while (const Ref<SceneObject> spare = TakeSpare()) Destroy(spare);
}

Ref<SceneObject> InstancePool::TakeSpare() {
  while (const Ref<PooledObject> spare = spares.Pop()) {
    // A spare can be destroyed while it is stored, for example with its scene. It is dropped, and
    // the next one is tried.
    if (spare->IsPendingDestroy()) continue;
    spare->stored = false;
    return spare->object;
  }
  return nullptr;
}

Ref<SceneObject> InstancePool::Adopt(Ref<SceneObject> instance) {
  const Ref<PooledObject> pooled = instance->GetOrAdd<PooledObject>();
  pooled->pool = this;
  pooled->fromPool = true;
  // Overrides the template's setting, while its duration and time scale stay. A spare isn't
  // adopted again, so later changes to these fields last through reuse.
  pooled->autoRestore = true;
  return instance;
}

}  // namespace Qel
