#pragma once

#include <string>

#include "online/masterdata/Catalog.h"

// What an account reaches and holds: levels, services, vaults and tickets, and the notifications about them.
namespace Qel {

// The account levels, sorted by level.
class AccountExpCatalog final : public Service<AccountExpCatalog, SortedCatalog<::AccountExp::Store>> {
 public:
  const Item* FindByExp(int exp) const;
  const Item& GetByExp(int exp) const { return Found(FindByExp(exp), exp); }
  const Item* FindByLevel(int level) const;
  const Item& GetByLevel(int level) const { return Found(FindByLevel(level), level); }

 private:
  void OnResetItems() override;
};

// What stays locked until a battle rank is reached.
class LockedServiceCatalog final : public Service<LockedServiceCatalog, Catalog<::LockedService::Store>> {
 public:
  // What exactly this rank unlocks.
  RowList GetByBattleRankId(int battleRankId) const;
};

using VaultDataCatalog = PlainCatalog<::VaultData::Store>;
using TicketCatalog = PlainCatalog<::Ticket::Store>;
using LocalNotificationCatalog = PlainCatalog<::LocalNotification::Store>;

// The ids in the LocalNotificationCatalog.
enum class IdNotification : int { LocalNone, LocalReminder, LocalVault, LocalBulletGacha };

namespace VaultDataExt {

const std::string& Name(const ::VaultData::Item& vault);
std::string ImageFilePath(const ::VaultData::Item& vault);
std::string UnlockModelPath(const ::VaultData::Item& vault);
std::string DropFxFilePath(const ::VaultData::Item& vault);

}  // namespace VaultDataExt

namespace TicketExt {

const std::string& Name(const ::Ticket::Item& ticket);
std::string ImagePath(const ::Ticket::Item& ticket, bool isSmall);

}  // namespace TicketExt

namespace LocalNotificationExt {

const std::string& Title(const ::LocalNotification::Item& notification);
const std::string& Body(const ::LocalNotification::Item& notification);

}  // namespace LocalNotificationExt
}  // namespace Qel
