#pragma once

#include "engine/fields/Fields.h"
#include "engine/task/Combine.h"
#include "ui/framework/lists/SimpleList.h"

namespace Qel {

// A list that asks its owner for the next page when less than a screenful of rows is left below those in sight. The
// owner supplies the first page. After a failed page it asks again only when it has been scrolled or reset.
template <class TModel, class TItemViewsHolder>
class FetchList : public SimpleList<TModel, TItemViewsHolder> {
  using Base = SimpleList<TModel, TItemViewsHolder>;

 public:
  void Fields(FieldVisitor& f) override {
    Base::Fields(f);
    f("preFetchedItemsCount", preFetchedItemsCount);
    f("totalCapacity", totalCapacity);
  }

  void FrameStep() override {
    if (!this->IsInitialized() || noMoreData || IsFetching() || failedAtOffset == ScrollOffset()) return;
    const int held = this->Data().Count();
    const int inSight = this->VisibleCount();
    const int last = inSight > 0 ? this->VisibleRow(inSight - 1).itemIndex + 1 : 0;
    if (held - last >= inSight) return;
    const int wanted = totalCapacity < 0 ? preFetchedItemsCount : std::min(preFetchedItemsCount, totalCapacity - held);
    if (wanted > 0) StartPreFetching(wanted);
  }

  // A page that is still under way belongs to the old models, and is dropped.
  void ResetItems(std::vector<TModel> models) override {
    fetching.Cancel();
    failedAtOffset.reset();
    noMoreData = false;
    Base::ResetItems(std::move(models));
  }

  void StartPreFetching(int additionalItems) {
    if (!fetchModelFunc) noMoreData = true;
    if (fetchModelFunc && !IsFetching()) fetching = Fetch(additionalItems).EndWith(this);
  }
  bool IsFetching() const { return !fetching.IsDone(); }

  std::function<Task<std::vector<TModel>>(int held, int wanted)> fetchModelFunc;
  int preFetchedItemsCount = 20;  // the size of a page
  bool noMoreData = false;        // an empty page sets it, and so may the owner
  Event<> StartedFetching;
  Event<> EndedFetching;  // a page has been appended

 private:
  double ScrollOffset() const { return this->Offset(this->ListAxis()); }
  Task<std::vector<TModel>> RequestPage(int wanted) { co_return co_await fetchModelFunc(this->Data().Count(), wanted); }

  Task<> Fetch(int additionalItems) {
    StartedFetching();
    Outcome<std::vector<TModel>> page = co_await Try(RequestPage(additionalItems));
    failedAtOffset = page ? std::nullopt : std::optional(ScrollOffset());
    if (!page) co_return;
    noMoreData = page.value->empty();
    this->Data().Append(std::move(*page.value));
    EndedFetching();
  }

  int totalCapacity = -1;  // the most models that it fetches; negative for no limit

  Task<> fetching;
  std::optional<double> failedAtOffset;
};

}  // namespace Qel
