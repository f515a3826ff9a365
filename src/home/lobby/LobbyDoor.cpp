#include "home/lobby/LobbyDoor.h"

#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/input/Clipboard.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeWebSocket.h"
#include "online/net/ProtocolEx.h"
#include "online/platform/ParsedData.h"
#include "online/platform/PlatformServiceManager.h"
#include "online/user/UserManager.h"
#include "proto/enumeration.pb.h"
#include "proto/home.pb.h"
#include "proto/tables/AccountExp.pb.h"
#include "proto/tables/GangData.pb.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/UISpriteManager.h"
#include "ui/settings/UIConfig.h"

namespace Qel {
namespace {

const Registered<LobbyDoor> registered;

constexpr std::string_view AmountPattern = "#,0";
constexpr size_t MostInvitations = 4;  // the oldest is removed beyond this

// The key under which a link of this type names what it invites to; empty for any other type.
std::string_view CodeKeyOf(std::string_view type) {
  if (type == "InviteGame") return "FriendCode";
  if (type == "InviteTeam") return "TeamId";
  if (type == "InviteCustomBattle") return "MatchingId";
  return {};
}

bool IsCode(std::string_view text) {
  constexpr size_t Longest = 16;
  return !text.empty() && text.size() <= Longest &&
         std::ranges::all_of(text, [](unsigned char letter) { return std::isalnum(letter); });
}

// Never takes the link away from another account of the same person.
Task<bool> LinkAccount() {
  const Ref<IAccountLinkLogic> link = PlatformServiceManager::I()->AccountLink();
  if (co_await link->Authenticate()) {
    const std::optional<AccountInfo> other = co_await link->GetLinkedAccountInfo();
    if (!other && co_await link->LinkAccount()) co_return true;
  }
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::LINK_SAVE_DATA_FAILED_CONTENT1), UI::Canvas::Modal);
  co_return false;
}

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
  f("txtGang", txtGang);
  f("txtGangTeam", txtGangTeam);
  f("txtGangDescription", txtGangDescription);
  f("rootOffline", rootOffline);
  f("rootFirstBattle", rootFirstBattle);
  f("btnBattle", btnBattle);
  f("btnStages", btnStages);
  f("btnTrial", btnTrial);
  f("btnTransfer", btnTransfer);
  f("btnConfig", btnConfig);
  f("templateInvitation", templateInvitation);
  f("invitationCaptions", invitationCaptions);
}

Task<> LobbyDoor::Prepare() {
  const Ref<UserManager> player = UserManager::I();
  ShowUser(player->User());
  player->ReactiveUser.ValueChanged.Add(this, [this](const auto& user) { ShowUser(*user); });
  ShowConnection(HomeWebSocket::I()->IsOpen());
  HomeWebSocket::I()->OnConnect.Add(this, &LobbyDoor::ShowConnection);
  InviteToFirstBattle();
  btnTransfer->onClick.Add(this, [this] { WhileBusy(*this, IssueTransferCode()); });
  btnConfig->onClick.Add(this, [this] { WhileBusy(*this, OpenSettings()); });

  const int32_t iconId = player->User().profile().icon();
  if (ProfileIconCatalog::I()->FindById(iconId)) {
    const AssetRef<Sprite> icon = co_await UISpriteManager::LoadAccountIconSprite(iconId);
    if (icon) imgIcon->SetSprite(icon);
  }
}

void LobbyDoor::InviteToFirstBattle() {
  const Ref<TutorialManager> tutorial = TutorialManager::I();
  const bool isNewcomer = tutorial && !tutorial->IsClearedTutorial(::enm::TUTORIAL_ID_HOME_BATTLEMENU);
  rootFirstBattle->SetActive(isNewcomer);
  if (!isNewcomer) return;
  btnBattle->onClick.Add(this,
                         [tutorial] { tutorial->SaveTutorialProgress({::enm::TUTORIAL_ID_HOME_BATTLEMENU}).Ignore(); });
}

void LobbyDoor::ShowUser(const ::common::User& user) const {
  txtName->SetText(user.profile().name());
  txtDollar->SetText(FormatValue(user.dollar(), AmountPattern));
  txtCredit->SetText(FormatValue(ProtocolEx::Total(user.credit()), AmountPattern));
  ShowLevel(user.exp());
  const auto* rank = BattleRankCatalog::I()->FindById(user.battlerank().rankid());
  txtRank->SetText(rank ? BattleRankExt::Title(*rank) : "");

  const auto& gang = GangDataCatalog::I()->GetById(user.maincaractor().id());
  txtGang->SetText(GangDataExt::Name(gang));
  txtGangTeam->SetText(GangTeamExt::Name(GangTeamCatalog::I()->GetById(gang.teamid())));
  txtGangDescription->SetText(GangDataExt::Description(gang));
}

void LobbyDoor::ShowLevel(int32_t exp) const {
  const auto& reached = AccountExpCatalog::I()->GetByExp(exp);
  const auto* next = AccountExpCatalog::I()->FindByLevel(reached.level() + 1);
  txtLevel->SetText(std::to_string(reached.level()));
  imgExp->SetFillAmount(next ? InverseLerp(float(reached.exp()), float(next->exp()), float(exp)) : 1);
}

void LobbyDoor::ShowConnection(bool isOnline) const { rootOffline->SetActive(!isOnline); }

void LobbyDoor::ShowInvitation(const ParsedData& link) const {
  const std::string type = link.Get("Type");
  const std::string code = link.Get(CodeKeyOf(type));
  if (CodeKeyOf(type).empty() || !IsCode(code)) return;

  const Ref<SceneObject> list = templateInvitation->Parent();
  const Ref<SceneObject> row = Instantiate(*templateInvitation, list);
  const std::string& caption = TextOf(TextType::TextUICommon, KeyHash(invitationCaptions.at(type)));
  row->GetInChildren<Text>(Inactive::Include)->SetText(fmt::format("{} {}", caption, code));
  row->SetActive(true);
  // The first child is the template.
  if (list->ChildCount() > 1 + MostInvitations) Destroy(list->Child(1));
}

Task<> LobbyDoor::OpenSettings() {
  ConfigScreenContext context{.transfer = [this] { return IssueTransferCode(); }, .linkAccount = &LinkAccount};
  if (TutorialManager::I()) {
    context.battleTutorial = [this] {
      UIConfig::CloseFor(this);
      onReplayTutorial();
      return Task<>();
    };
  }
  return UIConfig::Show(UI::Canvas::Modal, this, std::move(context));
}

Task<> LobbyDoor::IssueTransferCode() {
  ::Home::IssueTransferCode::Req request;
  request.set_disablelocationcheck(true);  // a desktop has no location
  const auto response =
      co_await HomeRequest::I()->Send<::Home::IssueTransferCode>(HomeRequestOption::Cancellation(), std::move(request));
  if (response.Failed()) co_return;
  const std::string& code = response.Body().transfercode();
  const bool copies = co_await DialogHelper::ShowConfirmDialog(
      TextOf(TextUICommon::TRANSFER_CODE_ISSUED, code), TextOf(TextUICommon::TRANSFER_CODE_COPY),
      TextOf(TextUICommon::TX_HOME_COMMON_CLOSE), UI::Canvas::Modal);
  if (copies) Clipboard::Set(code);
}

}  // namespace Qel
