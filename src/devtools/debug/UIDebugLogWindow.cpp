/*
 * Shows the debug log in a window that can be moved and resized. FrameStep updates the log; Show
 * picks the lines whose kind is switched on, collects pointers to them in filterLogs and gives the
 * list as many items; the list then calls ShowLine for the rows it needs. The pointers lead into
 * the log itself, so Show has to run after an update or a clearing before rows or text are made
 * from them. While the window is closed that is put off, and SetWindowVisible makes up for it.
 */
#include "devtools/debug/UIDebugLogWindow.h"

#include "engine/base/EnumName.h"
#include "engine/fields/Fields.h"
#include "engine/input/Clipboard.h"
#include "engine/ui/events/EventTrigger.h"
#include "engine/ui/graphics/Shape.h"
#include "engine/ui/scroll/VirtualList.h"
#include "ui/framework/dialogs/BugReport.h"

namespace Qel {
namespace {

constexpr Vec2 SmallestSize{700, 420};
// The line's type is the index here, in ReportTags, in filters and in Show's counts, so a new kind
// needs an entry in each of them.
constexpr Color LineColors[] = {{1, 1, 1, 1}, {1, 1, 0, 1}, {1, 0.35f, 0.35f, 1}};  // by DebugLogFilter
constexpr Color LineGrounds[] = {{0, 0, 0, 0.25f}, {0.5f, 0.5f, 0.5f, 0.25f}};
constexpr std::string_view ReportTags[] = {"[I]", "[W]", "[E]"};  // likewise

const Registered<UIDebugLogWindow> registered;

}  // namespace

void UIDebugLogWindow::Fields(FieldVisitor& f) {
  f("rootObject", rootObject);
  f("controls", controls);
  f("logCountText", logCountText);
  f("list", list);
  f("dragAreaEventTrigger", dragAreaEventTrigger);
  f("dragScaleTriggers", dragScaleTriggers);
}

void UIDebugLogWindow::OnCreate() {
  // Taken before a drag can change it, since SetWindowVisible goes back to this size.
  defaultSize = RectTransform::Of(*rootObject).Size();
  const ToolPanel filterRow = ToolPanel(controls).Row();
  for (size_t i = 0; i < filters.size(); ++i) {
    filters[i] = filterRow.AddToggle(std::string(NameOf(static_cast<DebugLogFilter>(i))), [this] { Show(); });
    // Without notice, because Show reads the other filters and the "Follow" switch, which don't
    // exist yet.
    filters[i]->SetIsOnWithoutNotify(true);
  }
  filterRow.AddButton("Close", [this] { SetWindowVisible(false); });

  const ToolPanel actionRow = ToolPanel(controls).Row();
  stackTraceToggle = actionRow.AddToggle("Stack", [this] { Show(); });
  autoScrollToggle = actionRow.AddToggle("Follow", [this] { Show(); });
  autoScrollToggle->SetIsOnWithoutNotify(true);
  autoErrorPopToggle = actionRow.AddToggle("Error pop", [] {});
  actionRow.AddButton("Copy", [this] { Clipboard::Set(ShownText(/*withKinds=*/false)); });
  actionRow.AddButton("Report", [this] { Report().EndWith(this).Ignore(); });
  actionRow.AddButton("Clear", [this] {
    log.Clear();
    // Show follows at once, because filterLogs still points to the lines that were just cleared.
    Show();
  });

  list->onUpdateRow.Add(this, [this](const RowHolder& row) { ShowLine(row); });
  dragAreaEventTrigger->onDrag.Add(this, [this](const PointerEvent& event) { Drag(event, {0, 0}); });
  // The signs tell on which side of the centre a corner lies. The triggers assigned to this
  // component must stand in the same order, and there may be no more than four.
  constexpr Vec2 Corners[] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
  for (size_t i = 0; i < dragScaleTriggers.size(); ++i) {
    dragScaleTriggers[i]->onDrag.Add(this,
                                     [this, corner = Corners[i]](const PointerEvent& event) { Drag(event, corner); });
  }
}

void UIDebugLogWindow::FrameStep() {
  const DebugLog::News news = log.Update();
  // Errors open the window only if it is closed. SetWindowVisible already calls Show, so nothing
  // is left to do in this frame.
  if (news == DebugLog::News::Errors && autoErrorPopToggle->IsOn() && !IsWindowVisible()) return SetWindowVisible(true);
  if (!IsWindowVisible()) return;
  if (news != DebugLog::News::None) Show();
  // Scrolling changes the position too, so it is written even without news.
  ShowPosition();
}

void UIDebugLogWindow::SetWindowVisible(bool visible) {
  if (visible) {
    RectTransform::Of(*rootObject).SetSize(defaultSize);
    RectTransform::Of(*rootObject).SetAnchoredPosition({0, 0});
    // The pointers may be out of date after the time in which the window was closed, so they are
    // renewed before the list becomes active.
    Show();
  }
  rootObject->SetActive(visible);
}

void UIDebugLogWindow::Show() {
  std::array<int, 3> counts{};
  filterLogs.clear();
  for (const DebugLogData& line : log.Logs()) {
    const auto kind = static_cast<size_t>(line.type);
    // Counted before the filter is asked, so that a switch also tells how many lines it hides.
    ++counts[kind];
    if (filters[kind]->IsOn()) filterLogs.push_back(&line);
  }
  for (size_t i = 0; i < filters.size(); ++i) {
    // The window may still be inactive here, as it is while it opens, so the search for the label
    // includes inactive objects.
    filters[i]
        ->object->GetInChildren<Text>(Inactive::Include)
        ->SetText(fmt::format("{} {}", NameOf(static_cast<DebugLogFilter>(i)), counts[i]));
  }
  // The lines that stay keep their measured lengths, and with them the place of the text that is being read.
  const int count = static_cast<int>(filterLogs.size());
  const int before = list->ItemCount();
  // Items are taken from or added to the end alone. From 120 lines to 80, items 80 to 119 go; from
  // 80 to 95, 15 are inserted at 80. The refresh then covers rows that now stand for another line.
  if (count < before) list->RemoveItems(count, before - count);
  if (count > before) list->InsertItems(before, count - before);
  list->Refresh();
  // An empty list is left out, since its last index would be -1.
  if (autoScrollToggle->IsOn() && !filterLogs.empty()) list->ScrollTo(list->ItemCount() - 1, 1, 1);
}

void UIDebugLogWindow::ShowLine(const RowHolder& row) const {
  // The item's index is also the index into filterLogs, because Show keeps both at the same
  // length.
  const DebugLogData& line = *filterLogs.at(static_cast<size_t>(row.itemIndex));
  row.root->object->Get<Shape>()->SetColor(LineGrounds[row.itemIndex % 2]);
  const Ref<Text> text = row.root->object->GetInChildren<Text>();
  text->SetText(TextOf(line));
  text->SetColor(LineColors[static_cast<size_t>(line.type)]);
}

void UIDebugLogWindow::ShowPosition() const {
  // Counted from one: with item 41 at the top of 200, the text is "42/200". With no visible row it
  // begins with 0.
  const int top = list->VisibleCount() > 0 ? list->VisibleRow(0).itemIndex + 1 : 0;
  logCountText->SetText(fmt::format("{}/{}", top, list->ItemCount()));
}

std::string UIDebugLogWindow::TextOf(const DebugLogData& line) const {
  return stackTraceToggle->IsOn() && !line.stackTrace.empty() ? line.message + "\n" + line.stackTrace : line.message;
}

std::string UIDebugLogWindow::ShownText(bool withKinds) const {
  std::string text;
  for (const DebugLogData* line : filterLogs) {
    // The break goes in front of a line, so the text doesn't end with one. With kinds, a warning
    // "a" and an error "b" give "[W]a" and "[E]b" on two lines.
    if (!text.empty()) text += '\n';
    if (withKinds) text += ReportTags[static_cast<size_t>(line->type)];
    text += TextOf(*line);
  }
  return text;
}

Task<> UIDebugLogWindow::Report() { co_await SendBugReport(ShownText(/*withKinds=*/true), UI::Canvas::Debug); }

void UIDebugLogWindow::Drag(const PointerEvent& event, Vec2 corner) {
  // Both points are converted in the space of this component's object and not in that of the
  // window, which itself moves during the drag.
  const std::optional<Vec2> from = RectTransform::Of(*object).ScreenToLocal(event.position - event.delta);
  const std::optional<Vec2> to = RectTransform::Of(*object).ScreenToLocal(event.position);
  if (!from || !to) return;
  RectTransform& window = RectTransform::Of(*rootObject);
  // The sign turns a pull away from the centre into growth: the left corner, -1, moved by -30 adds
  // 30 to the width.
  const Vec2 size = glm::max(window.Size() + (*to - *from) * corner, SmallestSize);
  // The centre follows by half the growth, which keeps the opposite corner in place. It uses the
  // limited size: a window 800 wide whose right corner is pulled in by 150 stops at 700 and moves
  // by -50, so its left edge stays.
  const Vec2 moved = corner == Vec2(0) ? *to - *from : (size - window.Size()) * corner * 0.5f;
  window.SetSize(size);
  window.SetAnchoredPosition(window.AnchoredPosition() + moved);
}

}  // namespace Qel
