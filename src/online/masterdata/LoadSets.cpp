/*
 * Lists the catalogues that must be loaded before a phase of the game, and all of them for bulk
 * work. MasterDataHelper takes a set from the front in chunks of three and waits for each chunk,
 * so the order here is the order of the requests. The sets overlap freely: a catalogue that was
 * answered within the last minute returns from ParamBase::Load without a request.
 */
#include "online/masterdata/LoadSets.h"

#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"

namespace Qel::LoadSets {

using enum TextType;

// The smallest set. Home repeats all four, so it doesn't depend on the introduction having run.
LoadSet Introduction() {
  return {
      Texts(TextUICommon),
      ParamAllCatalog::I(),
      ParamClientCatalog::I(),
      BgmCatalog::I(),
  };
}

LoadSet Home() {
  return {
      Texts(TextUICommon),     ParamAllCatalog::I(),      ParamClientCatalog::I(),
      GangDataCatalog::I(),    GangPartsDataCatalog::I(), GangPartsSetDataCatalog::I(),
      Texts(TextGang),         AccountExpCatalog::I(),    BattleRankCatalog::I(),
      ProfileIconCatalog::I(), BgmCatalog::I(),           LocalNotificationCatalog::I(),
      BulletDataCatalog::I(),  BulletExpCatalog::I(),     BulletLimitBreakCatalog::I(),
      BattleChatCatalog::I(),  BattleEmotionCatalog::I(), Texts(TextChat),
  };
}

// 29 catalogues, so ten chunks, the last with two. What is added to a battle for all players
// usually belongs in TutorialBattle too, as that list is kept separately.
LoadSet Battle() {
  return {
      BattleChatCatalog::I(),    BattleEmotionCatalog::I(), BattleRankCatalog::I(),
      BattleRuleCatalog::I(),    BattleRuleSetCatalog::I(), BgmCatalog::I(),
      BulletDataCatalog::I(),    BulletExpCatalog::I(),     BulletLimitBreakCatalog::I(),
      BulletSkillCatalog::I(),   GangDataCatalog::I(),      GangLicenseCatalog::I(),
      GangPartsDataCatalog::I(), ParamAllCatalog::I(),      ParamClientCatalog::I(),
      StageDataCatalog::I(),     TicketCatalog::I(),        VaultDataCatalog::I(),
      Texts(TextAccount),        Texts(TextBattle),         Texts(TextBullet),
      Texts(TextChat),           Texts(TextGang),           Texts(TextNetworkError),
      Texts(TextStage),          Texts(TextTicket),         Texts(TextVault),
      Texts(TextUICommon),       Texts(TextUIBattle),
  };
}

// Battle without the chat and emotion tables and without the account, chat, stage and ticket
// texts, but with the tutorial's: 29 - 6 + 1 = 24 catalogues.
LoadSet TutorialBattle() {
  return {
      BattleRankCatalog::I(),
      BattleRuleCatalog::I(),
      BattleRuleSetCatalog::I(),
      BgmCatalog::I(),
      BulletDataCatalog::I(),
      BulletExpCatalog::I(),
      BulletLimitBreakCatalog::I(),
      BulletSkillCatalog::I(),
      GangDataCatalog::I(),
      GangLicenseCatalog::I(),
      GangPartsDataCatalog::I(),
      ParamAllCatalog::I(),
      ParamClientCatalog::I(),
      StageDataCatalog::I(),
      TicketCatalog::I(),
      VaultDataCatalog::I(),
      Texts(TextBattle),
      Texts(TextBullet),
      Texts(TextGang),
      Texts(TextNetworkError),
      Texts(TextVault),
      Texts(TextUICommon),
      Texts(TextUIBattle),
      Texts(TextTutorial),  // else the lessons load them while the battle starts, and a lost request ends it
  };
}

// Holds no common interface texts, so a screen that needs them must have them from another set.
LoadSet Rewards(TextType own) {
  return {
      GangDataCatalog::I(),   GangPartsDataCatalog::I(),
      BulletDataCatalog::I(), VaultDataCatalog::I(),
      TicketCatalog::I(),     Texts(TextGang),
      Texts(TextBullet),      Texts(TextTicket),
      Texts(TextVault),       Texts(own),
  };
}

LoadSet AllParams() {
// Pastes the name of a table to its class: Ticket becomes TicketCatalog::I(). Each table in the
// list therefore needs a catalogue class of that name, with its header included above.
#define QEL_CATALOG_OF(Table) Table##Catalog::I(),
  LoadSet all = {QEL_EACH_TABLE(QEL_CATALOG_OF)};
  // Counts through the enumeration, so the values of TextType must run from 0 without gaps.
  // DeleteAllMasterData goes by this set too: a type left out would keep its local copy.
  for (int type = 0; type < TextTypeCount; ++type) all.push_back(Texts(static_cast<TextType>(type)));
  return all;
}

}  // namespace Qel::LoadSets
