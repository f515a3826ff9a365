/*
 * Loads the rows of a table from its serialized bytes and finds them by id. ReplaceRows parses a
 * whole store, passes each row through Check and makes the accepted ones the current list, which
 * FindById then scans. Stores and lists are only ever added, because rows are handed out as bare
 * pointers into them.
 */
#include "online/masterdata/Catalog.h"

#include <fmt/format.h>

#include "engine/base/Log.h"
#include "proto/tables/AccountExp.pb.h"
#include "proto/tables/BattleChat.pb.h"
#include "proto/tables/BattleEmotion.pb.h"
#include "proto/tables/BattleRank.pb.h"
#include "proto/tables/BattleRule.pb.h"
#include "proto/tables/BattleRuleSet.pb.h"
#include "proto/tables/Bgm.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletExp.pb.h"
#include "proto/tables/BulletLimitBreak.pb.h"
#include "proto/tables/BulletSkill.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/GangLicense.pb.h"
#include "proto/tables/GangPartsData.pb.h"
#include "proto/tables/GangPartsSetData.pb.h"
#include "proto/tables/GangTeam.pb.h"
#include "proto/tables/GreetingChat.pb.h"
#include "proto/tables/Hashtag.pb.h"
#include "proto/tables/LocalNotification.pb.h"
#include "proto/tables/LockedService.pb.h"
#include "proto/tables/NgWord.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/ParamClient.pb.h"
#include "proto/tables/ParamText.pb.h"
#include "proto/tables/ProfileBackground.pb.h"
#include "proto/tables/ProfileFrame.pb.h"
#include "proto/tables/ProfileIcon.pb.h"
#include "proto/tables/ProfilePose.pb.h"
#include "proto/tables/ProfileStamp.pb.h"
#include "proto/tables/StageData.pb.h"
#include "proto/tables/StaticLink.pb.h"
#include "proto/tables/SystemChat.pb.h"
#include "proto/tables/Ticket.pb.h"
#include "proto/tables/Tips.pb.h"
#include "proto/tables/VaultData.pb.h"

namespace Qel {
namespace {

template <class Item>
int64_t IdOf(const Item& row) {
  return row.id();
}

// This table is keyed by its type. Being no template, this overload wins over the general one for
// its rows.
int64_t IdOf(const ::BattleEmotion::Item& row) { return row.type(); }

}  // namespace

template <class Store>
auto Catalog<Store>::FindById(int64_t id) const -> const Item*
  requires TableWithIds<Store>
{
  return FindIf([id](const Item* row) { return IdOf(*row) == id; });
}

template <class Store>
std::optional<std::string> Catalog<Store>::ReplaceRows(ByteView bytes) {
  const auto store = std::make_shared<Store>();
  // Thrown before any member changes, so after a bad answer the former rows stay in use.
  if (!store->ParseFromArray(bytes.data(), static_cast<int>(bytes.size()))) throw std::runtime_error("it is no Store");
  RowList sound;
  for (int i = 0; i < store->items_size(); ++i) {
    try {
      Check(store->items(i));
      sound.push_back(&store->items(i));
    } catch (const std::exception& error) {
      Log::Warning("Row {} of {} is left out: {}", i + 1, Name(), error.what());
    }
  }

  stores.push_back(store);
  // The span points into the list just added. Growing a deque at its end does not move its
  // elements, so spans handed out earlier stay valid too.
  rows = lists.emplace_back(std::move(sound));
  return store->has_meta() ? std::optional(store->meta().digest()) : std::nullopt;
}

// With a count of 5, 4 passes and 5 throws; with a count of 0 nothing passes.
void CheckIndex(std::string_view field, int value, int64_t count) {
  if (value < 0 || value >= count)
    throw std::out_of_range(fmt::format("{} is {}, not 0 to {}", field, value, count - 1));
}

// The header declares these instantiations extern, so the templates defined above are compiled
// here alone; a table left out of the list would fail to link. Where a table has no ids, the
// constraint makes the instantiation pass over FindById.
#define QEL_DEFINE_CATALOG(Table) template class Catalog<::Table::Store>;
QEL_EACH_TABLE(QEL_DEFINE_CATALOG)
QEL_DEFINE_CATALOG(ParamText)

}  // namespace Qel
