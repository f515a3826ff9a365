#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <deque>
#include <functional>
#include <iterator>
#include <memory>
#include <span>
#include <vector>

#include "engine/object/Service.h"
#include "online/masterdata/ParamBase.h"
#include "proto/tables/Forward.h"

namespace Qel {

template <class Store, class... Other>
concept NoneOf = (!std::same_as<Store, Other> && ...);

template <class Store>
concept TableWithIds =
    NoneOf<Store, ::AccountExp::Store, ::BulletExp::Store, ::BulletLimitBreak::Store, ::GangLicense::Store,
           ::GangPartsSetData::Store, ::NgWord::Store, ::ParamAll::Store, ::ParamClient::Store, ::ParamText::Store>;

// The rows of one table. To read a row's fields, include its "proto/tables/<name>.pb.h".
//
// A row, and every list of rows that a catalogue hands out, stays valid and unchanged until the engine shuts down:
// a reload puts new rows beside the old ones. Each look-up throws ParamException before the first load; for a
// missing row, Find... returns null and Get... throws. Of equal rows the first is found.
template <class Store>
class Catalog : public ParamBase {
 public:
  using Item = TableOf<Store>::Item;
  using Rows = std::span<const Item* const>;
  using RowList = std::vector<const Item*>;

  // In the order of the server.
  Rows List() const {
    RequireRows();
    return rows;
  }
  const Item* FindById(int64_t id) const
    requires TableWithIds<Store>;
  const Item& GetById(int64_t id) const
    requires TableWithIds<Store>
  {
    return Found(FindById(id), id);
  }

 protected:
  Catalog() : Catalog(std::string(TableOf<Store>::name), std::string(TableOf<Store>::name)) {}
  using ParamBase::ParamBase;

  // Throws for a row that would break its readers: the table then goes without that row.
  virtual void Check(const Item&) const {}

  void Reorder(Rows sameRows) { rows = sameRows; }

  Rows SortedBy(auto key) {
    RowList sorted(rows.begin(), rows.end());
    std::ranges::stable_sort(sorted, {}, key);
    return lists.emplace_back(std::move(sorted));
  }
  const Item* FindIf(auto matches) const {
    const auto found = std::ranges::find_if(List(), matches);
    return found == List().end() ? nullptr : *found;
  }
  RowList FindAll(auto matches) const {
    RowList found;
    std::ranges::copy_if(List(), std::back_inserter(found), matches);
    return found;
  }
  // For rows in ascending order of a threshold: returns the row before the first one that is not `reached`.
  static const Item* LastReached(Rows steps, auto reached) {
    const auto beyond = std::ranges::find_if_not(steps, reached);
    return beyond == steps.begin() ? nullptr : *std::prev(beyond);
  }
  const Item& Found(const Item* row, const auto& key) const {
    if (!row) throw ParamException::NotFound(Name(), key);
    return *row;
  }

 private:
  std::optional<std::string> ReplaceRows(ByteView bytes) final;

  std::vector<std::shared_ptr<const Store>> stores;  // every version so far; one is added only by a full answer
  std::deque<RowList> lists;
  Rows rows;
};

// A catalogue that offers its rows in a second order, which its OnResetItems sets.
template <class Store>
class SortedCatalog : public Catalog<Store> {
 public:
  Catalog<Store>::Rows SortedList() const {
    this->RequireRows();
    return sorted;
  }

 protected:
  void SortBy(auto key) { sorted = this->SortedBy(key); }

 private:
  Catalog<Store>::Rows sorted;
};

// The catalogue of a table that has no look-ups of its own.
template <class Store>
class PlainCatalog final : public Service<PlainCatalog<Store>, Catalog<Store>> {};

// For Catalog::Check: throws std::out_of_range unless `value` is an index into `count` things.
void CheckIndex(std::string_view field, int value, int64_t count);

#define QEL_DECLARE_CATALOG(Table) extern template class Catalog<::Table::Store>;
QEL_EACH_TABLE(QEL_DECLARE_CATALOG)
QEL_DECLARE_CATALOG(ParamText)
#undef QEL_DECLARE_CATALOG

}  // namespace Qel
