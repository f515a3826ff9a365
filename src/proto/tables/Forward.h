#pragma once

#include <string_view>

// Calls `X` with the name of each table but the texts. The name is also its package, its file and its name on the wire.
#define QEL_EACH_TABLE(X) \
  X(AccountExp)           \
  X(BattleChat)           \
  X(BattleEmotion)        \
  X(BattleRank)           \
  X(BattleRule)           \
  X(BattleRuleSet)        \
  X(Bgm)                  \
  X(BulletData)           \
  X(BulletExp)            \
  X(BulletLimitBreak)     \
  X(BulletSkill)          \
  X(GangData)             \
  X(GangLicense)          \
  X(GangPartsData)        \
  X(GangPartsSetData)     \
  X(GangTeam)             \
  X(GreetingChat)         \
  X(Hashtag)              \
  X(LocalNotification)    \
  X(LockedService)        \
  X(NgWord)               \
  X(ParamAll)             \
  X(ParamClient)          \
  X(ProfileBackground)    \
  X(ProfileFrame)         \
  X(ProfileIcon)          \
  X(ProfilePose)          \
  X(ProfileStamp)         \
  X(StageData)            \
  X(StaticLink)           \
  X(SystemChat)           \
  X(Ticket)               \
  X(Tips)                 \
  X(VaultData)

namespace Qel {

// What headers know of a table without its generated header: `Item`, the type of its rows, and its `name`.
template <class Store>
struct TableOf;

}  // namespace Qel

#define QEL_DECLARE_TABLE(Table)                     \
  namespace Table {                                  \
  class Item;                                        \
  class Store;                                       \
  }                                                  \
  template <>                                        \
  struct Qel::TableOf<Table::Store> {                \
    using Item = ::Table::Item;                      \
    static constexpr std::string_view name = #Table; \
  };
QEL_EACH_TABLE(QEL_DECLARE_TABLE)
QEL_DECLARE_TABLE(ParamText)
#undef QEL_DECLARE_TABLE
