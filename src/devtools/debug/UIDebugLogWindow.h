#pragma once

#include <array>
#include <vector>

#include "devtools/ToolPanel.h"
#include "devtools/debug/DebugLog.h"
#include "engine/task/Task.h"

namespace Qel {

class EventTrigger;
class RowHolder;
class VirtualList;
struct PointerEvent;

// Shows the newest lines of the log by kind, follows it, and copies or reports what it shows. It gathers the lines
// also while its window is closed.
class UIDebugLogWindow : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  bool IsWindowVisible() const { return rootObject->IsActiveSelf(); }
  // It opens at its first place, and in its first size.
  void SetWindowVisible(bool visible);

 private:
  void OnCreate() override;
  void Show();
  void ShowLine(const RowHolder& row) const;
  void ShowPosition() const;
  // The message, followed by the stack trace while the "Stack" switch is on.
  std::string TextOf(const DebugLogData& line) const;
  std::string ShownText(bool withKinds) const;
  Task<> Report();
  // Moves the window, or the corner that lies in this direction from its centre.
  void Drag(const PointerEvent& event, Vec2 corner);

  DebugLog log;
  std::vector<const DebugLogData*> filterLogs;  // those that are shown; good until the log's next update

  Ref<SceneObject> rootObject;
  Ref<SceneObject> controls;
  Ref<Text> logCountText;
  Ref<VirtualList> list;
  Ref<EventTrigger> dragAreaEventTrigger;
  std::vector<Ref<EventTrigger>> dragScaleTriggers;
  std::array<Ref<Toggle>, 3> filters;  // by DebugLogFilter
  Ref<Toggle> stackTraceToggle;
  Ref<Toggle> autoScrollToggle;
  Ref<Toggle> autoErrorPopToggle;
  Vec2 defaultSize;
};

}  // namespace Qel
