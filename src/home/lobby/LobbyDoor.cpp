/*
 * Fills the lobby's first view with the player's name, level, rank, money and icon, and shows
 * whether the socket is connected. Prepare draws the current values and then subscribes to
 * changes, so ShowUser and ShowConnection serve both the first display and each update. Everything
 * is read from catalogs and the user's record; the view keeps no copy of its own.
 */
#include "home/lobby/LobbyDoor.h"

#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/net/HomeWebSocket.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserManager.h"
#include "proto/tables/AccountExp.pb.h"
#include "ui/framework/widgets/UISpriteManager.h"

namespace Qel {
namespace {

const Registered<LobbyDoor> registered;

constexpr std::string_view AmountPattern = "#,0";
}  // namespace

void LobbyDoor::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("imgIcon", imgIcon);
  f("txtName", txtName);
  f("txtLevel", txtLevel);
  f("imgExp", imgExp);
  f("txtRank", txtRank);
  f("txtDollar", txtDollar);
  f("txtCredit", txtCredit);
  f("rootOffline", rootOffline);
  f("btnTransfer", btnTransfer);
  f("btnConfig", btnConfig);
}

Task<> LobbyDoor::Prepare() {
  const Ref<UserManager> player = UserManager::I();
  ShowUser(player->User());
  // The change hands over a new record, and the whole view is redrawn from it. The icon is not
  // part of this: it is set once, below.
  player->ReactiveUser.ValueChanged.Add(this, [this](const auto& user) { ShowUser(*user); });
  ShowConnection(HomeWebSocket::I()->IsOpen());
  HomeWebSocket::I()->OnConnect.Add(this, &LobbyDoor::ShowConnection);

  const int32_t iconId = player->User().profile().icon();
  // The icon comes last because it is the only step that waits; the texts stand already. An id
  // without a row, or a sprite that fails to load, leaves the image as it was.
  if (ProfileIconCatalog::I()->FindById(iconId)) {
    const AssetRef<Sprite> icon = co_await UISpriteManager::LoadAccountIconSprite(iconId);
    if (icon) imgIcon->SetSprite(icon);
  }
}

void LobbyDoor::ShowUser(const ::common::User& user) const {
  txtName->SetText(user.profile().name());
  txtDollar->SetText(FormatValue(user.dollar(), AmountPattern));
  txtCredit->SetText(FormatValue(ProtocolEx::Total(user.credit()), AmountPattern));
  ShowLevel(user.exp());
  const auto* rank = BattleRankCatalog::I()->FindById(user.battlerank().rankid());
  txtRank->SetText(rank ? BattleRankExt::Title(*rank) : "");
}

void LobbyDoor::ShowLevel(int32_t exp) const {
  const auto& reached = AccountExpCatalog::I()->GetByExp(exp);
  const auto* next = AccountExpCatalog::I()->FindByLevel(reached.level() + 1);
  txtLevel->SetText(std::to_string(reached.level()));
  // The bar shows the way from this level's threshold to the next one's. With thresholds 100 and
  // 300, an exp of 150 fills (150 - 100) / (300 - 100) = 0.25. The highest level has no next row
  // and shows a full bar.
  imgExp->SetFillAmount(next ? InverseLerp(float(reached.exp()), float(next->exp()), float(exp)) : 1);
}

void LobbyDoor::ShowConnection(bool isOnline) const { rootOffline->SetActive(!isOnline); }

}  // namespace Qel
