/*
 * Finds account levels and locked services by their values, and turns rows of vaults, tickets and
 * notifications into texts and resource paths. The level look-up by experience relies on the
 * sorting done whenever ParamBase::Accept has replaced the rows. The other helpers keep no state:
 * names in a row are keys for TextOf, and file names are put behind a fixed folder.
 */
#include "online/masterdata/catalogs/AccountCatalogs.h"

#include "online/masterdata/texts/Texts.h"
#include "proto/tables/AccountExp.pb.h"
#include "proto/tables/LocalNotification.pb.h"
#include "proto/tables/LockedService.pb.h"
#include "proto/tables/Ticket.pb.h"
#include "proto/tables/VaultData.pb.h"

namespace Qel {
namespace {

// File names are appended as they are, so both folders need their closing slash.
constexpr char IconFolder[] = "UI/Icon/";
constexpr char VaultEffectFolder[] = "Fx/fx_battle_result/";

}  // namespace

void AccountExpCatalog::OnResetItems() { SortBy(&Item::level); }

// Takes the last level whose threshold is reached: with rows at 0, 100 and 250, an exp of 120
// gives the row of 100. This needs thresholds that rise with the level, as the rows are sorted by
// level.
auto AccountExpCatalog::FindByExp(int exp) const -> const Item* {
  return LastReached(SortedList(), [exp](const Item* row) { return row->exp() <= exp; });
}

// Needs an exact match, unlike FindByExp: a level beyond the table doesn't fall back to the
// highest row.
auto AccountExpCatalog::FindByLevel(int level) const -> const Item* {
  return FindIf([level](const Item* row) { return row->level() == level; });
}

// Rank 3 doesn't bring what rank 2 unlocked.
auto LockedServiceCatalog::GetByBattleRankId(int battleRankId) const -> RowList {
  return FindAll([battleRankId](const Item* row) { return row->battlerank() == battleRankId; });
}

namespace VaultDataExt {

const std::string& Name(const ::VaultData::Item& vault) { return TextOf(TextType::TextVault, vault.name()); }
std::string ImageFilePath(const ::VaultData::Item& vault) { return IconFolder + vault.imagefile(); }
std::string UnlockModelPath(const ::VaultData::Item& vault) { return VaultEffectFolder + vault.unlockfxfile(); }
std::string DropFxFilePath(const ::VaultData::Item& vault) { return VaultEffectFolder + vault.dropfxfile(); }

}  // namespace VaultDataExt

const std::string& TicketExt::Name(const ::Ticket::Item& ticket) { return TextOf(TextType::TextTicket, ticket.name()); }

std::string TicketExt::ImagePath(const ::Ticket::Item& ticket, bool isSmall) {
  // An image file "a" gives "UI/Icon/a_S" when small and "UI/Icon/a_L" otherwise, so both pictures
  // must exist under these names.
  return IconFolder + ticket.imagefile() + (isSmall ? "_S" : "_L");
}

const std::string& LocalNotificationExt::Title(const ::LocalNotification::Item& notification) {
  return TextOf(TextType::TextNotification, notification.title());
}

const std::string& LocalNotificationExt::Body(const ::LocalNotification::Item& notification) {
  return TextOf(TextType::TextNotification, notification.body());
}

}  // namespace Qel
