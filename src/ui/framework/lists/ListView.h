#pragma once

#include <functional>

#include "engine/ui/scroll/VirtualList.h"

namespace Qel {

// The base of the home's long lists: a VirtualList that can be paused, and pulled to refresh.
class ListView : public VirtualList {
 public:
  // A paused list stops, and follows no finger.
  void Pause(bool pause);
  void RemoveItem(int index, Freeze freeze = Freeze::StartEdge) { RemoveItems(index, 1, freeze); }
  // Does nothing unless the list's object has a PullToRefresh.
  void AddPullToRefresh(std::function<void()> action);
  // Runs one refresh with the list paused. A failure is passed on, after the list has been resumed.
  Task<> PullToRefresh(std::function<Task<>()> task);
};

}  // namespace Qel
