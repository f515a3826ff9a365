/*
 * Fetches the player's lists from the home server and keeps editable copies in memory. A Kind
 * specialisation ties a record type to its call, its failure option, its list in the answer and
 * its id, so one template serves six types. Load fills dataList and then calls OnLoaded; look-ups
 * and edits by id go through Get, which finds nothing while there is no list. The derived caches
 * add what must happen besides: the main deck follows a changed card, a part lands in its gang,
 * and vault listeners are told.
 */
#include "online/user/CacheableListData.h"

#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/net/HomeRequest.h"
#include "online/net/ProtocolEx.h"
#include "online/platform/PlatformServiceManager.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/tables/GangPartsData.pb.h"

namespace Qel {
namespace {

// For each kind of record: the call that fetches it, how that may fail, its list in the answer, and its id.
template <class Call, auto MakeOption>
struct FetchedBy {
  using Rpc = Call;
  static HomeRequestOption Option() { return MakeOption(); }
};
// Declared but not defined, so a record type without a specialisation fails to compile.
template <class T>
struct Kind;
template <>
struct Kind<::common::Ticket> : FetchedBy<::Home::GetTicket, &HomeRequestOption::Default> {
  static const auto& In(const Rpc::Res& answer) { return answer.ticket(); }
  static int32_t GetId(const ::common::Ticket& ticket) { return ticket.id(); }
};
template <>
struct Kind<::common::Gangster> : FetchedBy<::Home::GetGang, &HomeRequestOption::Cancellation> {
  static const auto& In(const Rpc::Res& answer) { return answer.gangster(); }
  static int32_t GetId(const ::common::Gangster& gang) { return gang.gangid(); }
};
template <>
struct Kind<::common::Bullet> : FetchedBy<::Home::GetBullet, &HomeRequestOption::Cancellation> {
  static const auto& In(const Rpc::Res& answer) { return answer.bullet(); }
  static int32_t GetId(const ::common::Bullet& bullet) { return bullet.bulletid(); }
};
template <>
struct Kind<::common::Magazine> : FetchedBy<::Home::GetMagazine, &HomeRequestOption::Cancellation> {
  static const auto& In(const Rpc::Res& answer) { return answer.magazine(); }
  // The idx is the id, so Get(2) means the magazine whose idx is 2, wherever it stands in the
  // list.
  static int32_t GetId(const ::common::Magazine& magazine) { return magazine.idx(); }
};
template <>
struct Kind<::common::Vault> : FetchedBy<::Home::GetVault, &HomeRequestOption::Cancellation> {
  static const auto& In(const Rpc::Res& answer) { return answer.vault(); }
  static int32_t GetId(const ::common::Vault& vault) { return vault.index(); }
};
template <>
struct Kind<::common::AppConfig> : FetchedBy<::Home::GetConfig, &HomeRequestOption::Pass> {
  static const auto& In(const Rpc::Res& answer) { return answer.appconfig(); }
  // With the type as the id, overwriting a setting replaces the one of the same type.
  static int32_t GetId(const ::common::AppConfig& config) { return config.type(); }
};

// A linear search that gives the first match or end(). The lambda deduces T from the pointer and
// so picks the right Kind; it dereferences each item, so the list must hold no null.
auto FindById(auto& list, int32_t id) {
  return std::ranges::find(list, id, []<class T>(const std::shared_ptr<T>& item) { return Kind<T>::GetId(*item); });
}

}  // namespace

template <class T>
Task<bool> CacheableListData<T>::Load(bool forceReload) {
  if (IsLoaded() && !forceReload) co_return true;
  const auto response = co_await HomeRequest::I()->Send<typename Kind<T>::Rpc>(Kind<T>::Option(), {});
  // The old list stays readable while the request runs. It goes before the failure check, which is
  // why a failed reload leaves nothing loaded.
  Clear();
  if (response.Failed()) co_return false;
  const auto& records = Kind<T>::In(response.Body());
  // Done even for an answer without records: an empty list counts as loaded, and the next unforced
  // Load sends nothing.
  dataList.emplace();
  // Each record gets its own allocation, so its address holds when the vector grows or moves its
  // items.
  for (const T& record : records) dataList->push_back(std::make_shared<T>(record));
  OnLoaded();
  co_return true;
}

template <class T>
auto CacheableListData<T>::List() -> std::vector<Item>& {
  if (!dataList) throw std::logic_error("data not loaded.");
  return *dataList;
}

template <class T>
auto CacheableListData<T>::Get(int32_t id) const -> Item {
  if (!dataList) return nullptr;
  const auto found = FindById(*dataList, id);
  return found == dataList->end() ? nullptr : *found;
}

template <class T>
auto CacheableListData<T>::Add() -> Item {
  // The new record still has its default id, so Get can't find it by the intended one until the
  // caller has set it.
  return dataList ? dataList->emplace_back(std::make_shared<T>()) : nullptr;
}

template <class T>
auto CacheableListData<T>::GetOrCreate(int32_t id) -> Item {
  const Item present = Get(id);
  return present ? present : Add();
}

template <class T>
void CacheableListData<T>::Overwrite(const T& data) {
  // Assigns into the existing object instead of swapping the pointer, so whoever holds the record
  // sees the new values. A new record gets its id by the same copy.
  if (const Item place = GetOrCreate(Kind<T>::GetId(data))) *place = data;
}

template <class T>
bool CacheableListData<T>::Remove(int32_t id) {
  // Covers both a missing list and a missing id; erasing end() would be undefined.
  if (!Get(id)) return false;
  dataList->erase(FindById(*dataList, id));
  return true;
}

// The template bodies and Kind are visible only in this file, so each type must be instantiated
// here, matching the extern declarations in the header.
template class CacheableListData<::common::AppConfig>;
template class CacheableListData<::common::Bullet>;
template class CacheableListData<::common::Gangster>;
template class CacheableListData<::common::Magazine>;
template class CacheableListData<::common::Ticket>;
template class CacheableListData<::common::Vault>;

void BulletDataCache::Overwrite(const ::common::Bullet& data) {
  CacheableListData::Overwrite(data);
  // The main deck holds its own battle form of each card, which would otherwise keep the old
  // values. User() throws while nobody is logged in.
  for (::common::BattleBullet& bullet : *UserManager::I()->User().mutable_mainbullet()) {
    if (bullet.bulletid() == data.bulletid()) bullet = ProtocolEx::ToBattle(data);
  }
}

void GangDataCache::Overwrite(const ::common::GangParts& parts) {
  // Returns before the catalogue is asked, so an unknown part throws only when the list is loaded.
  // GetOrCreate below then can't give null.
  if (!IsLoaded()) return;
  const int32_t gangId = GangPartsDataCatalog::I()->GetById(parts.partid()).gangid();
  const Item gang = GetOrCreate(gangId);
  // Needed for a gang that was just added; for one already present it changes nothing.
  gang->set_gangid(gangId);
  auto& owned = *gang->mutable_parts();
  // Searches by part id, so receiving the same part twice leaves one entry with the latest values.
  const auto same = std::ranges::find(owned, parts.partid(), &::common::GangParts::partid);
  *(same == owned.end() ? owned.Add() : &*same) = parts;
}

void VaultDataCache::Overwrite(const ::common::Vault& data) {
  CacheableListData::Overwrite(data);
  // Raised after the edit, so a listener that reads the list finds the new vault.
  OnOverwrite();
}

bool VaultDataCache::Remove(int32_t id) {
  const bool removed = CacheableListData::Remove(id);
  OnRemove();
  return removed;
}

// Takes the settings by value, because they are read again after the await.
Task<bool> ConfigDataCache::Save(std::vector<::common::AppConfig> configs) {
  ::Home::SetConfig::Req request;
  request.mutable_appconfig()->Assign(configs.begin(), configs.end());
  const auto response =
      co_await HomeRequest::I()->Send<::Home::SetConfig>(HomeRequestOption::Cancellation(), std::move(request));
  if (response.Failed()) co_return false;
  // Overwrite ignores a missing list, so an empty one is made first to receive the saved settings.
  if (!dataList) dataList.emplace();
  for (const ::common::AppConfig& config : configs) Overwrite(config);
  co_return true;
}

void ConfigDataCache::OnLoaded() {
  // Relies on the order of the enum: a type counts as a notification if it lies between these two,
  // both included.
  const auto asksForNotifications = [](const auto& config) {
    return config->boolvalue() && config->type() >= ::common::AppConfig::CONFIG_NOTIFICATION_TWEET_NEW &&
           config->type() <= ::common::AppConfig::CONFIG_NOTIFICATION_TWEET_TEAM_INVITATION;
  };
  if (std::ranges::any_of(*dataList, asksForNotifications) && PlatformServiceManager::I()) {
    PlatformServiceManager::I()->RequestFirebaseMessagingPermission();
  }
}

}  // namespace Qel
