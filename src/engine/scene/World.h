#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace Qel {

// The scene library's own part of the frame: starts, steps and destruction. Nothing outside this folder needs it.
class World {
 public:
  static World& I();

  // Puts a new tree under `parent`, or among the roots of the active scene, and wakes it.
  void Place(SceneObject& object, SceneObject* parent);

  void StartLater(Component& component) { starting.emplace_back(&component); }
  void RunStep(Step step);

  void MarkForDestroy(SceneObject& object);
  void MarkForDestroy(Component& component);
  void DestroyPending();
  void End(SceneObject& object);
  void End(Component& component);

 private:
  void NotifyDestroy(SceneObject& object);
  void Retire(SceneObject& object);

  std::vector<Ref<Component>> starting;
  std::vector<Ref<Object>> pendingDestroy;
};

}  // namespace Qel
