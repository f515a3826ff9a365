/*
 * Shows the card of one player in a modal view. ShowProfile hands over the user id, which Prepare
 * reads as `input` to fetch the profile and the main bullets. The profile goes through
 * RelationshipService before it is shown, so the card and the lists share one record.
 */
#include "home/community/GangProfile.h"

#include "battle/hud/deck/BulletIcon.h"
#include "core/OpenViewCancelledException.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "home/community/FollowerListItem.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/net/HomeRequest.h"
#include "online/net/ProtocolEx.h"
#include "proto/home.pb.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {
namespace {

const Registered<GangProfileView, GangProfilePresenter> registered;

}  // namespace

void GangProfileView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("player", player);
  f("bulletIcons", bulletIcons);
  f("closeButton", closeButton);
}

Task<> GangProfilePresenter::ShowProfile(int64_t userId, UIOwner owner) {
  co_await UIManagerExtension::Show<GangProfilePresenter>(UI::Canvas::Modal, HomeUI::USER_PROFILE, owner, userId);
}

LoadSet GangProfilePresenter::RequiredMasterData() const {
  return {BulletDataCatalog::I(), BulletExpCatalog::I(),   BulletLimitBreakCatalog::I(), BattleRankCatalog::I(),
          GangDataCatalog::I(),   ProfileIconCatalog::I(), Texts(TextType::TextBullet),  Texts(TextType::TextUIFollow)};
}

// The button and the back key close the card in the same way.
void GangProfilePresenter::Setup() { view->closeButton->onClick.Add(this, &GangProfilePresenter::OnPressBackKey); }

Task<> GangProfilePresenter::Prepare() {
  ::Home::GetPlayerProfile::Req request;
  request.set_userid(input);
  const auto answer =
      co_await HomeRequest::I()->Send<::Home::GetPlayerProfile>(HomeRequestOption::Cancellation(), std::move(request));
  // Without an answer there is nothing to show, so the exception ends the opening.
  if (answer.Failed()) throw OpenViewCancelledException();
  const ::common::Player& player = answer.Body().player();
  view->player->Show(RelationshipService::I()->RegisterByProfile(player.profile()));
  // Stops at the shorter of the two: with 3 icons and 5 bullets it fills slots 0 to 2, and with 3
  // icons and 2 bullets the last icon isn't set up.
  for (int slot = 0; slot < std::min(int(view->bulletIcons.size()), player.mainbullet_size()); ++slot) {
    const ::common::BattleBullet& bullet = player.mainbullet(slot);
    if (!BulletDataCatalog::I()->FindById(bullet.bulletid())) continue;  // it is newer than the tables
    const ProtocolEx::BulletLevel reached = ProtocolEx::GetBulletLevel(bullet);
    // The slot is the bullet's own position, so a skipped bullet leaves its icon alone and the
    // later ones don't move up.
    view->bulletIcons[slot]->Setup(bullet.bulletid(), reached.level, reached.limitBreakCount);
  }
}

}  // namespace Qel
