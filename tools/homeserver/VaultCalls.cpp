#include <algorithm>
#include <cmath>

#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/VaultContent.pb.h"
#include "proto/tables/VaultData.pb.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/CardDraw.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Lessons.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

// Rounds as the client does. Its clock is a little behind, so it never shows a lower price.
int PriceToOpen(const Site& site, const ::common::Vault& vault) {
  const int64_t secondsLeft = vault.dateopen() - site.clock.UnixTime();
  if (secondsLeft <= 0) return 0;
  const auto cost = Tuning(site, "VAULT_DATA_OPEN_COST");
  const auto minutes = static_cast<float>(std::ceil(static_cast<double>(secondsLeft) / 60));
  const float firstMinutes = std::min(minutes, cost.param02());
  return int(std::ceil(firstMinutes * cost.param01()) + std::ceil((minutes - firstMinutes) * cost.param03()));
}

// If the clock has gone back, no vault waits longer than its kind does.
void GetVault(Call& call, const ::Home::GetVault::Req&, ::Home::GetVault::Res& answer) {
  Assets assets(call.store, call.site, call.session.userId);
  for (::common::Vault& vault : *assets.Vaults().mutable_vault()) {
    const auto row = FindRow<::VaultData::Store>(call.site, vault.vaultid());
    const int64_t latest = call.site.clock.UnixTime() + (row ? row->cost() * int64_t{60} : 0);
    vault.set_dateopen(std::min(vault.dateopen(), latest));
  }
  assets.Save();
  answer = assets.Vaults();
  KeepKnown<::VaultData::Store>(call.site, *answer.mutable_vault(), &::common::Vault::vaultid);
}

void OpenVault(Call& call, const ::Home::OpenVault::Req& request, ::Home::OpenVault::Res& answer) {
  Assets assets(call.store, call.site, call.session.userId);
  const ::common::Vault vault = assets.TakeVault(request.vaultindex());
  int price = PriceToOpen(call.site, vault);
  // The lesson runs only the clock on the screen down, so an account opens one vault early for nothing. If the client
  // is killed before it has saved the lesson, the lesson must not come again: the next vault has its price.
  if (price > 0 && request.bill().has_billfree() && assets.Once("first vault")) {
    price = 0;
    ClearLesson(call, ::enm::TUTORIAL_ID_SEQ_HOME_PHONEMENUVAULT);
  }
  assets.Pay({::Home::GetBulletGacha::PAYMENT_CREDIT, price}, request.bill());

  const auto content = RowOf<::VaultContent::Store>(call.site, vault.vaultid());
  const int cardId = CardDraw(call.site, content.pool(), assets.User().battlerank().bestrankid()).Draw();
  const ::common::Bullet& card = assets.GiveCard(cardId, content.copies());
  *answer.add_bulletoverwrite() = card;
  auto& effect = *answer.add_bulleteffect();
  effect.set_bulletid(cardId);
  effect.set_count(content.copies());
  effect.set_first(card.count() == content.copies());
  effect.set_limitdollar(PayForSurplus(call.site, assets, card, content.copies()));
  assets.Save();
}

const Domain vaults([](Handlers& handlers) {
  handlers.Add(Access::Player, GetVault);
  handlers.Add(Access::Player, OpenVault);
});

}  // namespace
}  // namespace Qel::Serving
