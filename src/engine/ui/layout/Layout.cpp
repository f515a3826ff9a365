/*
 * Collects the layouts that need work and carries them out from their topmost object down. A mark
 * climbs through the arranging groups, clears their cached sizes and queues the root; Flush then
 * rebuilds the queued roots in rounds, since a rebuild may mark further ones. In a rebuild, groups
 * place their members and the descent continues into those. Groups and fitters get their sizes
 * from the measuring functions at the end, which combine content, requested size and
 * LayoutElement.
 */
#include "engine/ui/layout/Layout.h"

#include <unordered_set>

#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/frame/Frame.h"
#include "engine/object/Service.h"
#include "engine/ui/layout/Fitters.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LayoutGroup.h"

namespace Qel {
namespace {

// One layout may resize what another depends on. More rounds than this mean that they form a cycle.
constexpr int MostRounds = 12;

// Null if the object is null or the component is missing or disabled. Whether the object is active
// is not checked here.
template <class T>
T* Working(const SceneObject* object) {
  T* component = object ? object->Get<T>().Get() : nullptr;
  return component && component->IsEnabled() ? component : nullptr;
}

bool IsArrangedByParent(const SceneObject& object) {
  return Working<LayoutGroup>(object.Parent().Get()) && LayoutElement::TakesPart(object);
}

}  // namespace

// The layouts that wait for the frame's layout stage, each identified by its topmost object.
class LayoutQueue : public Service<LayoutQueue> {
 public:
  // Ancestors forget their sizes too, because those were computed from this object's. The climb
  // ends at the first object that no group arranges, as nothing above it takes part in this
  // layout.
  void Mark(SceneObject& object) {
    SceneObject* root = &object;
    while (true) {
      if (LayoutGroup* group = Working<LayoutGroup>(root)) group->Forget();
      if (!IsArrangedByParent(*root)) break;
      root = root->Parent().Get();
    }
    // Changes that the running layout makes below its own root must not queue that root again, or
    // it would repeat itself. Without a working group or fitter at the root there is nothing to
    // do.
    if (root == rebuilding || !(Working<LayoutGroup>(root) || Working<Fitter>(root))) return;
    if (known.insert(root).second) marked.push_back(root);
  }

  // Does nothing during a rebuild; marks made then wait for the next round. If marks are left
  // after 12 rounds, they are dropped with a warning, so a cycle can't hang the frame.
  void Flush() {
    for (int round = 0; !marked.empty() && !rebuilding; ++round) {
      known.clear();
      const std::vector<Ref<SceneObject>> roots = std::exchange(marked, {});
      if (round == MostRounds) return ReportError(roots.front(), "it doesn't come to rest");
      for (const Ref<SceneObject>& root : roots) {
        if (root && root->IsActive()) Rebuild(*root);
      }
    }
  }

  void Rebuild(SceneObject& root) {
    // Rebuilds can nest through RebuildNow, so the outer root is put back at the end, also after
    // an exception.
    const Finally restore([this, outer = std::exchange(rebuilding, &root)] { rebuilding = outer; });
    for (const int axis : {0, 1}) {
      Fitter* fitter = Working<Fitter>(&root);
      // The fitter comes before the members, since they are arranged in the room that it leaves.
      // Inside a group the parent decides the size, so the fitter is not applied.
      if (fitter && !IsArrangedByParent(root)) fitter->Fit(axis);
      ArrangeBelow(root, axis);
    }
  }

 private:
  void ArrangeBelow(SceneObject& object, int axis) {
    LayoutGroup* group = Working<LayoutGroup>(&object);
    // A group that hasn't been forgotten since its last pass on this axis keeps its places, and
    // the branch below it is skipped. The flag doesn't count for an inactive group, which may have
    // missed changes.
    if (!group || (group->isArranged[axis] && group->IsActiveAndEnabled())) return;
    const std::vector<RectTransform*> members = group->Members();
    group->Arrange(axis, members);
    for (RectTransform* member : members) {
      if (Fitter* fitter = Working<Fitter>(member->object.Get()); fitter && !fitter->IsSatisfied(axis)) {
        ReportError(member->object, "its fitter wants another size than its group gives it, and the group wins");
      }
      ArrangeBelow(*member->object, axis);
    }
    group->isArranged[axis] = true;
  }

  void ReportError(Ref<SceneObject> object, std::string_view reason) {
    // One warning per object path, whatever the reason, so a lasting conflict doesn't fill the
    // log.
    if (object && blamed.insert(object->Path()).second) {
      Log::Warning("the layout of {} contradicts itself: {}", object->Path(), reason);
    }
  }

  std::vector<Ref<SceneObject>> marked;
  std::unordered_set<Ref<SceneObject>> known;
  std::unordered_set<std::string> blamed;
  const SceneObject* rebuilding = nullptr;
};

namespace {

const FramePass layingOut(FrameStage::Layout, "Layout", PassOf(&LayoutQueue::Flush));

LayoutSizes LargestContent(const SceneObject& object, int axis) {
  // A group's own background image doesn't affect its size.
  if (LayoutGroup* group = Working<LayoutGroup>(&object)) return group->Measure(axis);
  LayoutSizes sizes;
  for (const Ref<ILayoutContent>& content : object.GetAll<ILayoutContent>()) {
    if (!content.As<Component>()->IsEnabled()) continue;
    const LayoutSizes own = content->Measure(axis);
    // The three values are taken together from the content with the largest preferred size, not
    // mixed from several. On a tie the later one wins.
    if (own.preferred >= sizes.preferred) sizes = own;
  }
  return sizes;
}

LayoutSizes WithElement(const SceneObject& object, int axis, LayoutSizes sizes) {
  const LayoutElement* element = Working<LayoutElement>(&object);
  return element ? element->Override(axis, sizes) : sizes;
}

}  // namespace

LayoutSizes Layout::Measure(const SceneObject& object, int axis) {
  const Ref<RectTransform> rectangle = object.Get<RectTransform>();
  const ContentSizeFitter* fitter = Working<ContentSizeFitter>(&object);
  // Where a ContentSizeFitter sets this axis, the size must come from the content, so the
  // requested one is ignored. A requested size of zero also falls back to the content.
  const float wished = rectangle && !(fitter && fitter->Fits(axis)) ? rectangle->RequestedSize(axis) : 0;
  return wished > 0 ? WithElement(object, axis, {wished, wished}) : MeasureContent(object, axis);
}

LayoutSizes Layout::MeasureContent(const SceneObject& object, int axis) {
  return WithElement(object, axis, LargestContent(object, axis));
}

void Layout::MarkForRebuild(SceneObject& object) {
  if (object.IsActive()) LayoutQueue::I()->Mark(object);
}

void Layout::RebuildNow(SceneObject& object) {
  LayoutQueue::I()->Rebuild(object);
  Flush();
}

void Layout::Flush() { LayoutQueue::I()->Flush(); }

}  // namespace Qel
