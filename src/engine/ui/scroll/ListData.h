/*
 * Keeps a vector of items in step with a VirtualList by passing on each reset, insertion and
 * removal. The list learns only counts and indices; the items stay here. New items are stored
 * before the list hears of them, because it asks for the kind of each while it takes them in.
 */
#pragma once

#include <iterator>
#include <vector>

#include "engine/ui/scroll/VirtualList.h"

namespace Qel {

// The items of a VirtualList. Changing them here also updates the list.
template <class Item>
class ListData {
 public:
  explicit ListData(Ref<VirtualList> list) : list(list) {}

  int Count() const { return static_cast<int>(items.size()); }
  // Throws on a bad index. Writing through the reference doesn't notify the list; its Refresh
  // marks the visible rows for refilling.
  Item& operator[](int index) { return items.at(index); }
  const Item& operator[](int index) const { return items.at(index); }
  const std::vector<Item>& Items() const { return items; }

  void Reset(std::vector<Item> all, Freeze freeze = Freeze::StartEdge) {
    items = std::move(all);
    list->ResetItems(Count(), freeze);
  }
  void Insert(int index, std::vector<Item> added, Freeze freeze = Freeze::StartEdge) {
    // Checked here because the vector is changed before the list can check the index itself.
    if (index < 0 || index > Count()) throw std::out_of_range("a list has no such place");
    items.insert(items.begin() + index, std::make_move_iterator(added.begin()), std::make_move_iterator(added.end()));
    list->InsertItems(index, static_cast<int>(added.size()), freeze);
  }
  void Append(std::vector<Item> added, Freeze freeze = Freeze::StartEdge) { Insert(Count(), std::move(added), freeze); }
  void Remove(int index, Freeze freeze = Freeze::StartEdge) {
    // The list goes first: it throws on a bad index before erase could get it.
    list->RemoveItems(index, 1, freeze);
    items.erase(items.begin() + index);
  }

 private:
  const Ref<VirtualList> list;
  std::vector<Item> items;
};

}  // namespace Qel
