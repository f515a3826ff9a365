#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/Singleton.h"
#include "core/game/Chat.h"
#include "engine/object/Own.h"
#include "engine/task/Combine.h"
#include "online/net/HomeRequestOption.h"
#include "online/user/CacheableListData.h"

namespace Qel {

enum class PaymentType : int32_t { Invalid = -1, Free, CreditCharged, Credit, Ticket, Dollar };

// What many screens need of the player's data on the server, kept until a reboot; and the rules by which bills and
// rewards change it. Each Load asks the server only if forced or if nothing is kept, and tells whether it succeeded.
// One of the managers; it lives for the whole run.
class UserData : public Singleton<UserData> {
 public:
  using PaymentType = Qel::PaymentType;

  // --- What the player can say in a battle ---

  Task<bool> LoadBattleChat(bool forceReload, HomeRequestOption option = HomeRequestOption::Cancellation());
  Task<bool> SaveBattleChat(std::vector<::common::BattleChat> list);
  Task<bool> LoadOnStartBattle() { return LoadBattleChat(/*forceReload=*/false); }
  // A copy; nothing while it is not loaded.
  std::optional<std::vector<::common::BattleChat>> GetBattleChatList() const;
  // In the player's order. A preset without a row is left out.
  std::vector<Game::Chat::Data> GetGreetingChat() const;
  std::vector<Game::Chat::Data> GetEmotion() const;

  // --- Whole answers; null while there is none ---

  Task<bool> LoadCurrentMatch(bool forceReload);
  std::shared_ptr<const ::Home::GetCurrentMatch_Res_RankMatch> GetCurrentRankMatch() const;
  std::shared_ptr<const ::Home::GetCurrentMatch_Res_FreeMatch> GetCurrentFreeMatch() const;
  int64_t GetAvailableDollar() const;

  // A reload that fails keeps the old news.
  Task<bool> LoadInformation(bool forceReload);
  std::shared_ptr<const ::Home::GetInformation_Res> GetInformation() const { return information; }

  Task<bool> LoadLocalNotification(bool forceReload);
  std::shared_ptr<const ::Home::GetLocalNotification_Res> GetLocalNotification() const { return localNotification; }
  void UpdateBulletGachaPlayTime(int32_t gachaId, int64_t now);

  // --- Paying and receiving ---

  // What the player can pay with. There is no limit to what is free.
  int64_t BalanceFor(PaymentType paymentType, int32_t paymentId = 0) const;
  // `paymentId` is the ticket's. Throws std::out_of_range for one that is not in the cache, and for a price that the
  // bill can't hold.
  ::common::Bill CreateBillData(PaymentType paymentType, int64_t price, int32_t paymentId) const;
  // After the server has taken the bill. The caller publishes the user.
  void ConsumeAssets(::common::User& user, const ::common::Bill& bill);
  // Its numbers are the new totals. Publishes the user.
  void UpdateAssetByReward(const ::common::RewardOverwrite& reward);

  // Lets a change run to its end even if the screen that awaits it closes meanwhile: what the server has granted must
  // be applied. Only a reboot ends it, since all data is then fetched anew.
  template <class T>
  Task<T> Keep(Task<T> change) {
    std::erase_if(changes, [](const Task<>& kept) { return kept.IsDone(); });
    changes.push_back([](Task<T> kept) -> Task<> { co_await Try(std::move(kept)); }(change).EndWith(this));
    return change;
  }

  // All but the match and the news. A reboot calls it.
  void ClearAll();

  const Own<TicketDataCache> Ticket = MakeOwn<TicketDataCache>();
  const Own<GangDataCache> Gang = MakeOwn<GangDataCache>();
  const Own<BulletDataCache> Bullet = MakeOwn<BulletDataCache>();
  const Own<MagazineDataCache> Magazine = MakeOwn<MagazineDataCache>();
  const Own<VaultDataCache> Vault = MakeOwn<VaultDataCache>();
  const Own<ConfigDataCache> Config = MakeOwn<ConfigDataCache>();

 private:
  void OnCreate() override;
  ::common::Ticket& HeldTicket(int32_t ticketId) const;

  std::vector<Task<>> changes;
  std::shared_ptr<::Home::GetBattleChat_Res> battleChatList;
  std::shared_ptr<::Home::GetCurrentMatch_Res> currentMatch;
  std::shared_ptr<::Home::GetInformation_Res> information;
  std::shared_ptr<::Home::GetLocalNotification_Res> localNotification;
};

}  // namespace Qel
