/*
 * Shows a private room as a plain list with one row for each member, in the order in which the
 * room gives them. Setup enters the room, keeps the format of the count label and connects the
 * buttons, and ShowRoom then rebuilds the label and the rows from Members(). Pulling the list
 * reloads the room, and Invite shares a link that is made once and kept. MessageOf supplies this
 * screen's own words for a start that did not succeed.
 */
#include "home/rooms/CustomRoom.h"

#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/rooms/CustomBattleInvitationDialog.h"
#include "home/team/MatchingPresenter.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/SystemTextMaster.h"
#include "online/user/UserManager.h"
#include "proto/home_push.pb.h"
#include "ui/framework/lists/RowList.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/PlayerCard.h"

namespace Qel {

struct RoomMemberRow {
  RoomMembers::Member member;
  bool isHost = false;
};

class RoomMemberItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override { f("card", card); }
  void Show(const RoomMemberRow& row) {
    ::common::Profile player = ProfileOf(row.member);
    // The marks go onto a local copy of the profile, so the member's own name stays as it is. A
    // host called Ann who only watches gets both and reads Ann[ホスト][観戦].
    if (row.isHost) player.mutable_name()->append("[ホスト]");
    if (row.member.audience()) player.mutable_name()->append("[観戦]");
    card->Show(player);
  }

 private:
  Ref<PlayerCard> card;
};

class RoomMemberList final : public RowList<RoomMemberRow, RoomMemberItem> {};

namespace {

const Registered<RoomMemberItem, RoomMemberList, CustomRoomView, CustomRoomPresenter> registered;

}  // namespace

void CustomRoomView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("list", list);
  f("txtRoomid", txtRoomid);
  f("txtPlayerNum", txtPlayerNum);
  f("btnLeave", btnLeave);
  f("btnBattle", btnBattle);
  f("btnInvite", btnInvite);
  f("imgReConnecting", imgReConnecting);
}

LoadSet CustomRoomPresenter::RequiredMasterData() const {
  return {BattleRuleCatalog::I(),        BattleRankCatalog::I(),
          GangDataCatalog::I(),          ProfileIconCatalog::I(),
          ParamClientCatalog::I(),       Texts(TextType::TextGang),
          Texts(TextType::TextUIBattle), Texts(TextType::TextUICustomRoomIdInput)};
}

void CustomRoomPresenter::Setup() {
  Enter(std::move(input));
  // ShowRoom replaces the label's text with finished numbers, so the format has to be kept apart.
  // Without this copy a second update would have no placeholders left to fill.
  playerNumFormat = view->txtPlayerNum->GetText();
  view->btnBattle->onClick.Add(this, [this] { WhileBusy(*view, StartBattle()); });
  view->btnLeave->onClick.Add(this, &CustomRoomPresenter::OnPressBackKey);
  view->btnInvite->onClick.Add(this, [this] { WhileBusy(*view, Invite()); });
  view->list->AddPullToRefresh(
      [this] { view->list->PullToRefresh([this] { return Reload(); }).EndWith(this).Ignore(); });
  view->OnViewClosed.Add(this, [this] { handler.OnClosed(); });
}

void CustomRoomPresenter::ShowRoom() {
  const ::common::CustomRoom& room = Members().Room();
  const int capacity = int(BattleRuleCatalog::I()->GetRuleValue(room.customrule(), IdBattle::RulePlayerNum));
  view->txtRoomid->SetText(room.roomid());
  // The format gets the players, the capacity and the audience in this order. With 3 players, room
  // for 10 and 2 watching, the values are 3, 10 and 2.
  view->txtPlayerNum->SetText(Format(playerNumFormat, Members().PlayerCount(), capacity, Members().AudienceCount()));
  // Guests do not see the button at all. The number of players plays no part here.
  view->btnBattle->object->SetActive(IsHost());
  view->imgReConnecting->SetActive(IsReconnecting());
  std::vector<RoomMemberRow> rows;
  // The room names its host only by user id, so each member is compared with it to find the row
  // that gets the mark.
  for (const auto& member : room.member()) rows.push_back({member, member.userid() == room.hostid()});
  view->list->SetRows(std::move(rows));
}

void CustomRoomPresenter::GoBattle(const ::CustomRoomMatchingCompleted& match) {
  handler.GoBattle(match.gameliftsession(), match.battleenvironment());
}

// Most of this screen's texts are not in the tables.
std::string CustomRoomPresenter::MessageOf(TextUIBattle reason) const {
  using enum TextUIBattle;
  using SystemTextMaster::Translated;
  if (reason == START_BATTLE_CANCELED) return Translated("バトル開始がキャンセルされました");
  if (reason == START_BATTLE_FAILED) return Translated("バトル開始に失敗しました");
  if (reason == START_BATTLE_TIMEOUTED) return Translated("バトル開始がタイムアウトしました");
  // The one reason whose text comes from the loaded tables. The others are looked up by their
  // Japanese wording.
  if (reason == CONNECTION_LOST) return TextOf(reason);
  // Any other reason ends here, with the waiting time in the braces: 30 seconds would read [30秒].
  // The format is known only after translation, hence fmt::runtime, and a translation with
  // placeholders that do not fit throws when it is used.
  return fmt::format(fmt::runtime(Translated("バトル開始を受け取れませんでした[{}秒]")), TimeForBattleServer());
}

Task<> CustomRoomPresenter::Invite() {
  // A link that was made is used again for later invitations. An empty one means that none could
  // be made, so the next press tries once more.
  if (shortDynamicLinkUrl.empty()) shortDynamicLinkUrl = co_await MakeRoomLink(Members().Room().roomid());
  const std::string& name = UserManager::I()->User().profile().name();
  DeviceUtility::Share(name + SystemTextMaster::Translated("がバトルに招待しています\n\n"), shortDynamicLinkUrl);
}

}  // namespace Qel
