#pragma once

#include <optional>

#include "engine/ui/layout/Fitters.h"
#include "engine/ui/scroll/ListData.h"
#include "ui/framework/lists/ListView.h"

namespace Qel {

// The base of a SimpleList's models.
struct SimpleItemModel {
  bool hasPendingSizeChange = true;  // the row's length has to be measured from its content
};

// The base of a SimpleList's rows. A row whose length follows its content has a ContentSizeFitter, which is on only
// while the row is measured.
class SimpleItemViewsHolder : public RowHolder {
 public:
  void CollectViews() override {
    csf = root->object->Get<ContentSizeFitter>();
    if (csf) csf->SetEnabled(false);
  }
  void MarkForRebuild() override {
    RowHolder::MarkForRebuild();
    if (csf) csf->SetEnabled(true);
  }
  bool IsCSF() const { return bool(csf); }

  Ref<ContentSizeFitter> csf;
};

// A list that keeps its models. A screen's list derives from it, and fills the rows in UpdateViewsHolder.
template <std::derived_from<SimpleItemModel> TModel, std::derived_from<SimpleItemViewsHolder> TItemViewsHolder>
class SimpleList : public ListView {
 public:
  ListData<TModel>& Data() { return data ? *data : data.emplace(this); }
  const ListData<TModel>& Data() const { return data.value(); }
  // The first models. It may be called before the list is shown.
  void Setup(std::vector<TModel> itemList) { ResetItems(std::move(itemList)); }
  virtual void ResetItems(std::vector<TModel> models) { Data().Reset(std::move(models)); }
  void RemoveItem(int index, Freeze freeze = Freeze::StartEdge) { Data().Remove(index, freeze); }

 protected:
  // Once for each row, when its views have been collected: the place to listen to its controls.
  virtual void OnCreateViewsHolder(TItemViewsHolder&) {}
  virtual void UpdateViewsHolder(TItemViewsHolder& row, const TModel& model) = 0;

 private:
  struct Row final : TItemViewsHolder {
    explicit Row(SimpleList& list) : list(list) {}
    void CollectViews() override {
      TItemViewsHolder::CollectViews();
      list.OnCreateViewsHolder(*this);
    }

    SimpleList& list;
  };

  Own<RowHolder> CreateHolder(int /*kind*/) final { return MakeOwn<Row>(*this); }
  // The list keeps each item's length, so a row is measured only once.
  void UpdateRow(RowHolder& holder) final {
    Row& row = static_cast<Row&>(holder);
    const TModel& model = Data()[row.itemIndex];
    UpdateViewsHolder(row, model);
    if (row.IsCSF() && model.hasPendingSizeChange) row.MarkForRebuild();
  }
  void OnItemMeasured(RowHolder& holder) final {
    const Row& row = static_cast<Row&>(holder);
    if (!row.IsCSF()) return;
    Data()[row.itemIndex].hasPendingSizeChange = false;
    row.csf->SetEnabled(false);
  }
  void OnViewportResized() final {
    for (int index = 0; index < Data().Count(); ++index) Data()[index].hasPendingSizeChange = true;
  }

  std::optional<ListData<TModel>> data;
};

// Removes the first model that matches, and returns it.
template <class TModel, class Predicate>
std::optional<TModel> RemoveOne(ListData<TModel>& data, Predicate predicate, Freeze freeze = Freeze::StartEdge) {
  const auto found = std::ranges::find_if(data.Items(), predicate);
  if (found == data.Items().end()) return std::nullopt;
  TModel model = *found;
  data.Remove(int(found - data.Items().begin()), freeze);
  return model;
}

}  // namespace Qel
