#pragma once

#include "ui/framework/lists/FetchList.h"

namespace Qel {

template <class Model>
struct RowModel : SimpleItemModel {
  Model value;
};

template <class Row>
struct RowHolderOf : SimpleItemViewsHolder {
  void CollectViews() override {
    SimpleItemViewsHolder::CollectViews();
    row = root->object->Get<Row>();
  }

  Ref<Row> row;
};

// A list whose rows show themselves: `Row` is a component on each row's template, with a `Show(const Model&)`.
//
//   class PresentList final : public RowList<::Home::GetPresent_Present, PresentRow> {};
//
// For several kinds of row, list their templates in `rows` and override KindOf; `Row` is then their base class.
template <class Model, class Row>
class RowList : public FetchList<RowModel<Model>, RowHolderOf<Row>> {
  using Base = FetchList<RowModel<Model>, RowHolderOf<Row>>;

 public:
  void Fields(FieldVisitor& f) override {
    Base::Fields(f);
    f("empty", empty);
  }

  void SetRows(std::vector<Model> values) { this->ResetItems(ToModels(std::move(values))); }

  // Returns at most `wanted` rows that follow those `held`. That list is its caller's, so a task must not keep it.
  using Source = std::function<Task<std::vector<Model>>(const std::vector<RowModel<Model>>& held, int wanted)>;

  // Shows the first page of a new source; the others follow as the player scrolls. If it fails, so does this, and the
  // old rows stay, with their source.
  Task<> LoadFrom(Source source) {
    std::vector<Model> page = co_await source({}, this->preFetchedItemsCount);
    const bool isLast = std::ssize(page) < this->preFetchedItemsCount;
    SetRows(std::move(page));
    this->ScrollTo(0);
    this->noMoreData = isLast;
    this->fetchModelFunc = [this, source = std::move(source)](int, int wanted) {
      return OnSuccess(source(this->Data().Items(), wanted), &RowList::ToModels);
    };
  }

  Event<Row&> onRowMade;  // once for each row object, which shows many models in its life: listen to its buttons here

 protected:
  // The place of its template among `rows`.
  virtual int KindOf(const Model&) const { return 0; }

 private:
  static std::vector<RowModel<Model>> ToModels(std::vector<Model> values) {
    std::vector<RowModel<Model>> models;
    for (Model& value : values) models.push_back({.value = std::move(value)});
    return models;
  }

  void OnItemsChanged() final {
    if (empty) empty->SetActive(this->ItemCount() == 0);
  }
  int KindOf(int index) const final { return KindOf(this->Data()[index].value); }
  void OnCreateViewsHolder(RowHolderOf<Row>& holder) final { onRowMade(*holder.row); }
  void UpdateViewsHolder(RowHolderOf<Row>& holder, const RowModel<Model>& model) final {
    holder.row->Show(model.value);
  }

  Ref<SceneObject> empty;  // shown instead of the rows when there are none; a wait for the first answer shows neither
};

}  // namespace Qel
