#pragma once

#include <optional>

#include "proto/home.pb.h"
#include "proto/tables/GangLicense.pb.h"
#include "tools/homeserver/Handlers.h"

namespace Qel::Serving {

inline constexpr int PartKinds = 8;  // the slots of a costume

// What something costs, as the tables have it.
struct Price {
  int payment = ::Home::GetBulletGacha::PAYMENT_FREE;  // all kinds of gacha share these numbers
  int64_t amount = 0;
  int ticketId = 0;
};

// What an account owns. Each record is loaded when it is first needed, and Save stores those that were. Until then
// nobody else may write them.
class Assets {
 public:
  Assets(Store& store, const Site& site, int64_t userId) : store(store), site(site), userId(userId) {}

  ::common::User& User() { return Held(user); }
  ::Home::GetGang::Res& Gangs() { return Held(gangs); }
  ::Home::GetBullet::Res& Cards() { return Held(cards); }
  ::Home::GetMagazine::Res& Magazines() { return Held(magazines); }
  ::Home::GetTicket::Res& Tickets() { return Held(tickets); }
  ::Home::GetVault::Res& Vaults() { return Held(vaults); }
  ::Home::GetProfile::Res& Profile() { return Held(profile); }
  void Save();

  bool IsVip();
  ::GangLicense::Item License();
  // True only once for each cause, which is a text such as "level 12". It is stored with the rest of the call.
  bool Once(std::string_view cause);

  // Takes what the bill says, since the client takes the same from what it shows. Refuses a bill that is below the
  // price, or that the account can't pay.
  void Pay(const Price& price, const ::common::Bill& bill);

  // Each returns what the account then holds of it.
  const ::common::Bullet& GiveCard(int cardId, int copies);
  const ::common::Gangster& GiveGang(int gangId);
  const ::common::GangParts& GivePart(int64_t partId);
  const ::common::Ticket& GiveTickets(int ticketId, int count);
  const ::common::Vault& GiveVault(int vaultId);  // needs a slot
  void GiveDollars(int64_t count);
  void GiveIcon(int iconId);

  int FreeVaultSlots();
  // Refuses the call if that slot holds none.
  ::common::Vault TakeVault(int index);

  // Gives all of the reward, or nothing if it holds more vaults than there are free slots: then it returns false.
  bool Give(const ::common::Reward& reward);
  // What the client has to replace after each Give: credits, dollars and membership always, else what has changed.
  ::common::RewardOverwrite Totals();

  bool OwnsCard(int cardId);
  bool OwnsPart(int64_t partId);
  // Null if the account has none of it, or only parts.
  ::common::Gangster* FindGang(int gangId);
  void SetMainGang(int gangId);  // needs an owned one
  // The cards of the main magazine, as a battle takes them.
  google::protobuf::RepeatedPtrField<::common::BattleBullet> MainCards();

 private:
  template <class Record>
  Record& Held(std::optional<Record>& record) {
    if (!record) record = store.Load<Record>(userId);
    return *record;
  }

  Store& store;
  const Site& site;
  const int64_t userId;
  std::optional<::common::User> user;
  std::optional<::Home::GetGang::Res> gangs;
  std::optional<::Home::GetBullet::Res> cards;
  std::optional<::Home::GetMagazine::Res> magazines;
  std::optional<::Home::GetTicket::Res> tickets;
  std::optional<::Home::GetVault::Res> vaults;
  std::optional<::Home::GetProfile::Res> profile;
  ::common::RewardOverwrite changed;
};

}  // namespace Qel::Serving
