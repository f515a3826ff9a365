/*
 * Shows a private room as a list of rows with counts and buttons, and redraws them all from
 * Members() whenever ShowRoom runs. Setup hands the room to Enter before it connects the buttons,
 * and from then on the room is read through Members(). Invite and ShowRules open dialogs over the
 * room, while a found match and the closing of the view are passed on to the handler. The list
 * holds rows of several kinds, told apart by KindOf, and PlayerListItem is the kind that shows a
 * player.
 */
#include "home/rooms/CustomBattleRoom.h"

#include <charconv>

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/rooms/CustomBattleInvitationDialog.h"
#include "home/rooms/RegulationConfirmationDialog.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/team/TeamManager.h"
#include "online/user/UserManager.h"
#include "proto/home_push.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "ui/framework/lists/RowList.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/PlayerCard.h"

namespace Qel {

// A row that never changes: a heading, a border or a gap.
class PlayerListRow : public Component {
 public:
  // Does nothing by default, so the list can call Show on a row of any kind without asking what it
  // holds.
  virtual void Show(const RoomRow&) {}
};

class PlayerListItem final : public PlayerListRow {
 public:
  void Fields(FieldVisitor& f) override {
    f("card", card);
    f("myselfImage", myselfImage);
  }
  void Show(const RoomRow& row) override {
    const auto& member = row.member;
    card->Show(ProfileOf(member));
    const Ref<TeamManager> team = TeamManager::I();
    // Both parts must hold. Outside a team the ids are not compared at all, so members without a
    // team cannot be taken for teammates.
    const bool isTeammate = team->IsTeaming() && member.teamid() == team->TeamId();
    // The mark covers the player's whole team, not just the player. The second test is still
    // needed for a player who is in no team.
    myselfImage->SetActive(isTeammate || UserManager::I()->IsMySelf(member.userid()));
  }

 private:
  Ref<PlayerCard> card;
  Ref<SceneObject> myselfImage;
};

class PlayerListView final : public RowList<RoomRow, PlayerListRow> {
  int KindOf(const RoomRow& row) const override { return row.kind; }
};

namespace {

const Registered<PlayerListRow, PlayerListItem, PlayerListView> registeredRows;
const Registered<CustomBattleRoomView, CustomBattleRoomPresenter> registered;

}  // namespace

void CustomBattleRoomView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("listView", listView);
  f("roomIdText", roomIdText);
  f("playerNumText", playerNumText);
  f("playerNumMaxText", playerNumMaxText);
  f("audienceNumText", audienceNumText);
  f("audienceNumMaxText", audienceNumMaxText);
  f("inviteButton", inviteButton);
  f("ruleButton", ruleButton);
  f("startBattleButton", startBattleButton);
  f("leaveButton", leaveButton);
  f("lockStartBattleImage", lockStartBattleImage);
  f("needPlayerNumText", needPlayerNumText);
  f("hostBalloonRoot", hostBalloonRoot);
  f("guestBalloonRoot", guestBalloonRoot);
}

LoadSet CustomBattleRoomPresenter::RequiredMasterData() const {
  return {BattleRuleCatalog::I(),    BattleRankCatalog::I(),        GangDataCatalog::I(),
          ProfileIconCatalog::I(),   ParamAllCatalog::I(),          ParamClientCatalog::I(),
          Texts(TextType::TextGang), Texts(TextType::TextUIBattle), Texts(TextType::TextUICustomRoomIdInput)};
}

void CustomBattleRoomPresenter::Setup() {
  // The input is given up here, so later code must ask Members() for the room and not read the
  // input again.
  Enter(std::move(input));
  view->startBattleButton->onClick.Add(this, [this] { WhileBusy(*view, StartBattle()); });
  // The two dialogs do not run under WhileBusy as the start does. Their tasks are tied to this
  // presenter instead, and their results are not looked at.
  view->inviteButton->onClick.Add(this, [this] { Invite().EndWith(this).Ignore(); });
  view->ruleButton->onClick.Add(this, [this] { ShowRules().EndWith(this).Ignore(); });
  view->leaveButton->onClick.Add(this, &CustomBattleRoomPresenter::OnPressBackKey);
  view->OnViewClosed.Add(this, [this] { handler.OnClosed(); });
}

void CustomBattleRoomPresenter::ShowRoom() {
  const ::common::CustomRoom& room = Members().Room();
  const Ref<BattleRuleCatalog> rules = BattleRuleCatalog::I();
  // Reads one limit from the room's own rules. The cast keeps decimals out of the label, since
  // std::to_string prints a floating-point 10 as 10.000000.
  const auto limit = [&](IdBattle rule) { return std::to_string(int(rules->GetRuleValue(room.customrule(), rule))); };
  view->roomIdText->SetText(room.roomid());
  view->listView->SetRows(Members().Rows());
  view->playerNumText->SetText(std::to_string(Members().PlayerCount()));
  view->playerNumMaxText->SetText(limit(IdBattle::RulePlayerNum));
  view->audienceNumText->SetText(std::to_string(Members().AudienceCount()));
  view->audienceNumMaxText->SetText(limit(IdBattle::RuleAudienceNum));

  // How many players the host still lacks. If 4 are needed and 3 are there, it is 1, and the host
  // sees the lock, the balloon and a start button that cannot be pressed. With 4 or more it is
  // zero or negative, which counts as enough.
  const int missing = int(ParamAllCatalog::I()->GetByKey("CUSTOM_ROOM").param04()) - Members().PlayerCount();
  // False for a guest whatever the number is, so the lock and the host's balloon stay hidden
  // there. The start button therefore needs its own test of IsHost, or a guest could press it.
  const bool isWaiting = IsHost() && missing > 0;
  view->needPlayerNumText->SetText(std::to_string(missing));
  view->startBattleButton->SetInteractable(IsHost() && !isWaiting);
  view->lockStartBattleImage->SetActive(isWaiting);
  view->hostBalloonRoot->SetActive(isWaiting);
  view->guestBalloonRoot->SetActive(!IsHost());
}

Task<> CustomBattleRoomPresenter::Invite() {
  const std::string& roomId = Members().Room().roomid();
  int32_t number = 0;
  // The room keeps its id as text, but the dialog takes a number. The text "12345" gives 12345.
  // Text that does not begin with a number, or one too large for int32_t, sets the error, and then
  // no dialog opens.
  const auto [end, error] = std::from_chars(roomId.data(), roomId.data() + roomId.size(), number);
  if (error != std::errc()) co_return;
  co_await UIManagerExtension::Show<CustomBattleInvitationDialogPresenter>(
      UI::Canvas::Modal, HomeUI::RULE_CONFIRMATION_TIMELINE_DIALOG, view->owner, number);
}

Task<> CustomBattleRoomPresenter::ShowRules() {
  const ::common::CustomRoom& room = Members().Room();
  // The rules are copied out of the room, so the dialog has its own list and does not depend on
  // the room staying unchanged while it is open.
  RegulationToRead regulation{room.battlesettings().stageid(), {room.customrule().begin(), room.customrule().end()}};
  co_await UIManagerExtension::Show<RegulationConfirmationDialogPresenter>(
      UI::Canvas::Modal, HomeUI::RULE_CONFIRMATION_DIALOG2, view->owner, std::move(regulation));
}

void CustomBattleRoomPresenter::GoBattle(const ::CustomRoomMatchingCompleted& match) {
  handler.GoBattle(match.gameliftsession(), match.battleenvironment());
}

}  // namespace Qel
