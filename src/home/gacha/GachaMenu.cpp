/*
 * Fills the gacha menu's tabs and takes a draw from the click to its own screen. Setup wires the
 * buttons, and Prepare loads the tickets and the lists. A click leads to Play, which asks
 * ConfirmDraw and then sends the request in one of the two Draw methods; on success the home state
 * is suspended for the state that gets the answer. An expired gacha leads to TellThatItIsOver and
 * a reload instead. Draws, tab changes and dialogs run through WhileBusy, while closing doesn't.
 */
#include "home/gacha/GachaMenu.h"

#include "core/OpenViewCancelledException.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "home/gacha/StateGachaBullet.h"
#include "home/gacha/StateGachaGang.h"
#include "home/lobby/HomeBadgeManager.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/enumeration.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/ButtonToggle.h"
#include "ui/framework/widgets/TabPanels.h"

namespace Qel {
namespace {

const Registered<GachaMenuView, GachaMenuPresenter> registered;

TextUIGacha QuestionFor(PaymentType payment) {
  switch (payment) {
    case PaymentType::CreditCharged: return TextUIGacha::GACHA_CONFIRM_PLAY_GACHA_PAID_GC;
    case PaymentType::Ticket: return TextUIGacha::GACHA_CONFIRM_PLAY_GACHA_TICKET;
    case PaymentType::Dollar: return TextUIGacha::GACHA_CONFIRM_PLAY_GACHA_DOLLAR;
    default: return TextUIGacha::GACHA_CONFIRM_PLAY_GACHA_GC;
  }
}

// Covers the same kinds as QuestionFor, so a new means of payment needs a case in both, or it is
// worded as credit.
TextUIGacha ShortageOf(PaymentType payment) {
  switch (payment) {
    case PaymentType::CreditCharged: return TextUIGacha::GACHA_ERROR_INCORRECT_PAID_GANG_CREDIT;
    case PaymentType::Ticket: return TextUIGacha::GACHA_ERROR_INCORRECT_GACHA_TICKET;
    case PaymentType::Dollar: return TextUIGacha::GACHA_ERROR_INCORRECT_DOLLAR;
    default: return TextUIGacha::GACHA_ERROR_INCORRECT_GANG_CREDIT;
  }
}

// The shop sells all but tickets.
Task<> TellWhatIsMissing(PaymentType payment) {
  const std::string message = TextOf(ShortageOf(payment));
  if (payment == PaymentType::Ticket) {
    co_await DialogHelper::ShowInformationDialog(message, UI::Canvas::Modal);
  } else {
    co_await DialogHelper::ShowShortOfMoneyDialog(message, UI::Canvas::Modal);
  }
}

// The rules and the odds of all draws.
Task<> OpenSalesPolicy() { co_await StaticLinkCatalog::I()->Open(IdStaticLink::UrlLootBoxSalesPolicy, /*load=*/true); }

}  // namespace

// True means that the draw may be requested. A free one needs no question. If CanPay refuses, the
// player is told what is missing and the result is false, whatever happens in that dialog; the
// draw has to be pressed again.
Task<bool> ConfirmDraw(PlayGachaParam param) {
  if (param.paymentType == PaymentType::Free) co_return true;
  if (!CanPay(param)) {
    co_await TellWhatIsMissing(param.paymentType);
    co_return false;
  }
  co_return co_await DialogHelper::ShowConfirmDialog(TextOf(QuestionFor(param.paymentType), param.price, param.playNum),
                                                     TextOf(TextUICommon::TX_HOME_COMMON_YES),
                                                     TextOf(TextUICommon::TX_HOME_COMMON_NO), UI::Canvas::Modal);
}

void GachaMenuView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("tabs", tabs);
  f("costumeTab", costumeTab);
  f("bulletList", bulletList);
  f("gangList", gangList);
  f("costumeList", costumeList);
  f("ticketButton", ticketButton);
  f("policyButton", policyButton);
  f("closeButton", closeButton);
}

// Includes what the draws need, so that they start at once.
LoadSet GachaMenuPresenter::RequiredMasterData() const {
  return {TicketCatalog::I(),           BulletDataCatalog::I(),
          BulletExpCatalog::I(),        BulletLimitBreakCatalog::I(),
          GangDataCatalog::I(),         GangPartsDataCatalog::I(),
          GangTeamCatalog::I(),         BgmCatalog::I(),
          Texts(TextType::TextUIGacha), Texts(TextType::TextTicket),
          Texts(TextType::TextBullet),  Texts(TextType::TextGang),
          Texts(TextType::TextUIBullet)};
}

void GachaMenuPresenter::Setup() {
  for (const Ref<GachaItemList>& list : {view->bulletList, view->gangList, view->costumeList}) {
    // A row is wired when it is made. The handler asks the button for its param at the click, not
    // now, so it draws what the last Setup put there.
    list->onRowMade.Add(this, [this](GachaItem& item) {
      for (const Ref<GachaPlayButton>& play : {item.leftButton, item.rightButton}) {
        play->button->onClick.Add(&item, [this, play] {
          // The param holds one of the two kinds, so one of these pointers is null and a click
          // starts a single draw.
          if (const auto* bullet = play->BulletParam()) WhileBusy(*view, Play(*bullet));
          if (const auto* gang = play->GangParam()) WhileBusy(*view, Play(*gang));
        });
      }
    });
  }
  view->tabs->onSelected.Add(this, [this](int tab) {
    // Stores the new tab and stops if it was shown already, so selecting the same tab again asks
    // the server for nothing.
    if (std::exchange(shownTab, tab) == tab) return;
    WhileBusy(*view, tab == int(GachaType::BulletGacha) ? ShowBulletGachas() : ShowGangGachas());
  });
  view->ticketButton->onClick.Add(this, [this] {
    WhileBusy(*view, UIManagerExtension::ShowUntilClosed(UI::Canvas::Modal, HomeUI::GACHA_TICKET_DIALOG, this));
  });
  view->policyButton->onClick.Add(this, [this] { WhileBusy(*view, OpenSalesPolicy()); });
  view->closeButton->onClick.Add(this, &GachaMenuPresenter::OnPressBackKey);
}

Task<> GachaMenuPresenter::Prepare() {
  // Without the tickets the view doesn't open; Prepare gives up before it asks for the lists.
  if (!co_await UserData::I()->Ticket->Load(/*forceReload=*/false)) throw OpenViewCancelledException();
  co_await ShowGachas();
}

Task<> GachaMenuPresenter::ShowGachas() {
  co_await ShowBulletGachas();
  co_await ShowGangGachas();
}

Task<> GachaMenuPresenter::ShowBulletGachas() const {
  const auto bullets = co_await GachaNetworkClient::LoadBulletGachaList();
  view->bulletList->SetRows(ToModels(bullets));
}

Task<> GachaMenuPresenter::ShowGangGachas() const {
  const auto gangs = co_await GachaNetworkClient::LoadGangGachaList();
  view->gangList->SetRows(ToModels(gangs.gacha()));
  view->costumeList->SetRows(ToModels(gangs.partsgacha()));
  const bool hasCostumes = !gangs.partsgacha().empty();
  view->costumeTab->object->SetActive(hasCostumes);
  // The costume tab can vanish on a reload while it is selected; the menu then moves to the cards,
  // or it would stay on a tab whose button is hidden.
  if (!hasCostumes && view->tabs->Selected() == int(GachaType::CostumeGacha))
    view->tabs->Select(int(GachaType::BulletGacha));
}

// If the server doesn't answer, the menu stays as it was.
Task<> GachaMenuPresenter::ReloadWhenResume() {
  if (co_await Try(ShowGachas())) HomeBadgeManager::I()->GetAndPublish().Ignore();
}

Task<> GachaMenuPresenter::Play(GachaParam param) {
  // Copies the part that both kinds share, which is enough for ConfirmDraw; param itself keeps the
  // full request for Draw.
  const PlayGachaParam play = std::visit([](const auto& each) -> PlayGachaParam { return each; }, param);
  if (!co_await ConfirmDraw(play)) co_return;
  if (const auto* bullet = std::get_if<PlayBulletGachaParam>(&param)) co_await Draw(*bullet);
  if (const auto* gang = std::get_if<PlayGangGachaParam>(&param)) co_await Draw(*gang);
}

Task<> GachaMenuPresenter::Draw(PlayBulletGachaParam param) {
  const BulletGachaAnswer answer = co_await UserData::I()->Keep(GachaNetworkClient::PlayBulletGacha(param));
  // A passed date is the one failure that gets its own message here. The draw screen needs both a
  // successful answer and a running home state to suspend.
  if (answer.Result() == ::enm::ERROR_PASSED_DATE) co_return co_await TellThatItIsOver();
  const auto home = StateHomeOnline::Running();
  if (answer.Succeeded() && home) co_await home->SuspendForAsync<StateGachaBullet>({answer, param});
}

Task<> GachaMenuPresenter::Draw(PlayGangGachaParam param) {
  const GangGachaAnswer answer = co_await UserData::I()->Keep(GachaNetworkClient::PlayGangGacha(param));
  if (answer.Result() == ::enm::ERROR_PASSED_DATE) co_return co_await TellThatItIsOver();
  const auto home = StateHomeOnline::Running();
  if (answer.Succeeded() && home) co_await home->SuspendForAsync<StateGachaGang>({answer});
}

Task<> GachaMenuPresenter::TellThatItIsOver() {
  // Indexed by the selected tab, so the order has to be that of the tab numbers: cards, gangs,
  // costumes. A further tab without a text would make at() throw std::out_of_range.
  constexpr std::array texts = {TextUIGacha::BULLET_GACHA_ERROR_GACHA_EXPIRED,
                                TextUIGacha::GANG_GACHA_ERROR_GACHA_EXPIRED,
                                TextUIGacha::COSTUME_GACHA_ERROR_GACHA_EXPIRED};
  co_await DialogHelper::ShowInformationDialog(TextOf(texts.at(size_t(view->tabs->Selected()))), UI::Canvas::Modal);
  co_await ShowGachas();
}

// The close button comes here too, so both ways reset the footer's toggle before the view closes.
void GachaMenuPresenter::OnPressBackKey() {
  FooterView::ResetToggleByBackKey();
  FinishClosing().Ignore();
}

void GachaMenuPresenter::OnFooterButtonOff(FooterButtonType type) {
  // The toggle has gone off by itself here, so it isn't reset; other footer buttons don't close
  // the menu.
  if (type == FooterButtonType::Gacha) FinishClosing().Ignore();
}

}  // namespace Qel
