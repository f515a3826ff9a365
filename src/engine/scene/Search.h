#pragma once

#include <functional>
#include <vector>

#include "engine/frame/Time.h"
#include "engine/scene/ComponentIndex.h"

// Components of all scenes by class, base class or interface, in the order in which their objects became active.
namespace Qel {

// Searches find the components on active objects, enabled or not, except those marked for destruction.
template <class T>
Ref<T> FindObjectOfType() {
  Ref<T> found;
  ComponentIndex::Of<T>().Walk([&](Component& component, void* converted) {
    if (!component.IsPendingDestroy()) found = {static_cast<T*>(converted), component.Identity()};
    return !found;
  });
  return found;
}

template <class T>
std::vector<Ref<T>> FindObjectsOfType() {
  std::vector<Ref<T>> found;
  ComponentIndex::Of<T>().Walk([&](Component& component, void* converted) {
    if (!component.IsPendingDestroy()) found.emplace_back(static_cast<T*>(converted), component.Identity());
    return true;
  });
  return found;
}

// When a newly enabled component is first included in a pass.
enum class Joining { AtOnce, NextFrame };

// A pass over every T that is active and enabled, without allocating. It tolerates whatever the calls create, disable
// or destroy, and logs what they throw:
//   const FramePass drones(FrameStage::Simulation, "Drones", [] { ForEachEnabled<Drone>(&Drone::Simulate); });
template <class T, class Function>
void ForEachEnabled(Function function, Joining joining = Joining::AtOnce) {
  ComponentIndex::Of<T>().Walk([&](Component& component, void* converted) {
    if (!component.IsActiveAndEnabled()) return true;
    if (joining == Joining::NextFrame && ComponentIndex::EnabledInFrame(component) == Time::FrameCount()) return true;
    try {
      std::invoke(function, *static_cast<T*>(converted));
    } catch (...) {
      ComponentClass::ReportFailure(component);
    }
    return true;
  });
}

}  // namespace Qel
