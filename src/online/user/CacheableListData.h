#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/object/Event.h"
#include "engine/task/Task.h"
#include "proto/Forward.h"

namespace Qel {

// The client's copy of one of the player's lists on the server: fetched on first need, and then edited by the screens
// after their own requests. While it is not loaded, look-ups find nothing and edits do nothing. UserData owns it.
//
// A record keeps its address while the list is edited, and lives on for whoever holds it when it leaves the list.
template <class T>
class CacheableListData : public Object {
 public:
  using Item = std::shared_ptr<T>;

  // Whether it is loaded afterwards: a reload that fails also loses what was there.
  Task<bool> Load(bool forceReload);
  bool IsLoaded() const { return dataList.has_value(); }
  void Clear() { dataList.reset(); }

  // Throws std::logic_error while it is not loaded.
  std::vector<Item>& List();
  Item Get(int32_t id) const;
  // The caller gives a new record its id.
  Item Add();
  Item GetOrCreate(int32_t id);
  // In the place of the record with its id, or at the end.
  virtual void Overwrite(const T& data);
  virtual bool Remove(int32_t id);

 protected:
  virtual void OnLoaded() {}

  std::optional<std::vector<Item>> dataList;
};

extern template class CacheableListData<::common::AppConfig>;
extern template class CacheableListData<::common::Bullet>;
extern template class CacheableListData<::common::Gangster>;
extern template class CacheableListData<::common::Magazine>;
extern template class CacheableListData<::common::Ticket>;
extern template class CacheableListData<::common::Vault>;

using TicketDataCache = CacheableListData<::common::Ticket>;
using MagazineDataCache = CacheableListData<::common::Magazine>;

// The cards that the player owns.
class BulletDataCache final : public CacheableListData<::common::Bullet> {
 public:
  // Also updates the user's main deck, even while the list is not loaded.
  void Overwrite(const ::common::Bullet& data) override;
};

// The gangs that the player owns, with their costume parts.
class GangDataCache final : public CacheableListData<::common::Gangster> {
 public:
  using CacheableListData::Overwrite;
  // Gives the part to its gang, which is added if need be. Throws ParamException for a part without a row.
  void Overwrite(const ::common::GangParts& parts);
};

// The vaults that are being unlocked. Both events are raised even if nothing has changed.
class VaultDataCache final : public CacheableListData<::common::Vault> {
 public:
  void Overwrite(const ::common::Vault& data) override;
  bool Remove(int32_t id) override;

  Event<> OnOverwrite;
  Event<> OnRemove;
};

// The settings that the server keeps, by their type.
class ConfigDataCache final : public CacheableListData<::common::AppConfig> {
 public:
  // Changes the copy only if the server has taken them.
  Task<bool> Save(std::vector<::common::AppConfig> configs);

 private:
  void OnLoaded() override;
};

}  // namespace Qel
