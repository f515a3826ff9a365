/*
 * Turns the server's lists of gachas into GachaModel rows and shows such a row with its buttons.
 * ToModels drops what is used up and packs the data of a button into a GachaOffer, whose param
 * names the gacha, the button, the means of payment and the price. GachaItem::Show passes the
 * offers to GachaPlayButton::Setup, which keeps the param, so that a click handler can later ask
 * BulletParam or GangParam what to draw. The two kinds of gacha differ in where payment, caption
 * and comment come from; after ToModels their rows have one form.
 */
#include "home/gacha/GachaItem.h"

#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/tables/Ticket.pb.h"
#include "ui/framework/widgets/UISpriteManager.h"

namespace Qel {
namespace {

const Registered<GachaPlayButton, GachaItem, GachaItemList> registered;

// Stored as buttonNo in the param, so that a request tells which button of the gacha was pressed.
constexpr int LeftButton = 0, RightButton = 1;

// All kinds of gacha share the numbers. A later version may have more of them.
PaymentType ToPaymentType(int payment) {
  using Payment = ::Home::GetBulletGacha;
  switch (payment) {
    case Payment::PAYMENT_FREE: return PaymentType::Free;
    case Payment::PAYMENT_CREDIT_CHARGED: return PaymentType::CreditCharged;
    case Payment::PAYMENT_CREDIT: return PaymentType::Credit;
    case Payment::PAYMENT_TICKET: return PaymentType::Ticket;
    case Payment::PAYMENT_DOLLAR: return PaymentType::Dollar;
    default: return PaymentType::Invalid;
  }
}

UISpriteManager::Loading LoadPriceIcon(const PlayGachaParam& play) {
  // Whatever is neither ticket nor dollar gets the credit icon, even Free and Invalid; Setup
  // doesn't call this for those two.
  if (play.paymentType == PaymentType::Ticket)
    return UISpriteManager::LoadTicketIconSprite(play.paymentId, /*isSmall=*/true);
  return play.paymentType == PaymentType::Dollar ? UISpriteManager::LoadDollarIconSprite(/*isSmall=*/true)
                                                 : UISpriteManager::LoadCreditIconSprite(/*isSmall=*/true);
}

// Replaces the first mark and leaves a caption without one as it is: with a playNum of 10, "Draw
// {play1Num}" becomes "Draw 10".
std::string WithPlayNum(std::string caption, int playNum) {
  constexpr std::string_view Mark = "{play1Num}";
  const size_t place = caption.find(Mark);
  return place == std::string::npos ? caption : caption.replace(place, Mark.size(), std::to_string(playNum));
}

template <class Gacha>
bool IsUsedUp(const Gacha& gacha) {
  // Without a limit a gacha is never used up. With a limit of 3 it stays at 2 purchases and goes
  // at 3.
  return gacha.has_limitedcount() && gacha.purchaseinfo().count() >= gacha.limitedcount().count();
}

GachaOffer ToOffer(const ::Home::GetBulletGacha::Gacha& gacha, const ::Home::GetBulletGacha::GachaButton& button,
                   int buttonNo) {
  PlayBulletGachaParam param;
  param.gachaId = gacha.gachaid();
  param.buttonNo = buttonNo;
  param.playNum = button.playnum();
  // Payment belongs to the gacha here, so its two buttons share it; for gangs it is the button
  // that names it.
  param.paymentType = ToPaymentType(gacha.payment());
  param.paymentId = gacha.paymentid();
  param.price = button.price();
  param.pattern = gacha.pattern();
  return {param, WithPlayNum(button.caption(), button.playnum()), gacha.gachastatus() == ::Home::GetBulletGacha::VALID};
}

GachaOffer ToOffer(const ::Home::GetGangGacha::Gacha& gacha, const ::Home::GetGangGacha::ButtonInfo& button,
                   int buttonNo, const std::string& caption) {
  // playNum keeps its default and isAvailable stays true, since neither is taken from the answer
  // here.
  PlayGangGachaParam param;
  param.gachaId = gacha.gachaid();
  param.buttonNo = buttonNo;
  param.paymentType = ToPaymentType(button.payment());
  param.paymentId = button.paymentid();
  param.price = button.price();
  return {param, caption};
}

}  // namespace

std::vector<GachaModel> ToModels(const ::Home::GetBulletGacha::Res& answer) {
  std::vector<GachaModel> models;
  for (const auto& category : answer.gachalist()) {
    for (const auto& gacha : category.gacha()) {
      if (IsUsedUp(gacha)) continue;
      GachaModel& model = models.emplace_back();
      constexpr int Sizes = 3;
      // The size picks the row's template through KindOf, so a number outside 0 to 2 falls back to
      // 0.
      model.displaySize = gacha.displaysize() >= 0 && gacha.displaysize() < Sizes ? gacha.displaysize() : 0;
      model.bannerUrl = gacha.bannerurl();
      model.infoUrl = gacha.infourl();
      model.endDate = gacha.enddate();
      model.comment = gacha.buttoninfo().info();
      model.right = ToOffer(gacha, gacha.rightbutton(), RightButton);
      if (gacha.has_button()) model.left = ToOffer(gacha, gacha.button(), LeftButton);
      for (const auto& reward : gacha.ticketreward())
        model.ticketRewards.push_back({reward.ticketid(), reward.requiredplaycount()});
    }
  }
  return models;
}

std::vector<GachaModel> ToModels(const google::protobuf::RepeatedPtrField<::Home::GetGangGacha::Gacha>& gachas) {
  std::vector<GachaModel> models;
  for (const auto& gacha : gachas) {
    if (IsUsedUp(gacha)) continue;
    GachaModel& model = models.emplace_back();
    model.bannerUrl = gacha.bannerurl();
    model.infoUrl = gacha.infourl();
    model.endDate = gacha.enddate();
    model.right = ToOffer(gacha, gacha.rightbutton(), RightButton, gacha.title());
    // The comment has two uses: it is the caption of the left button or, without one, the text
    // shown in that button's place.
    if (gacha.has_leftbutton()) {
      model.left = ToOffer(gacha, gacha.leftbutton(), LeftButton, gacha.comment());
    } else {
      model.comment = gacha.comment();
    }
  }
  return models;
}

void GachaPlayButton::Fields(FieldVisitor& f) {
  f("button", button);
  f("captionText", captionText);
  f("priceText", priceText);
  f("priceIcon", priceIcon.image);
  f("lockMark", lockMark);
  f("glow", glow);
}

// An offer has three states. Invalid payment disables the button and shows the error text with
// neither lock nor icon; a valid but unavailable offer is disabled with a lock; an available one
// can be pressed even if the player can't pay, and merely lacks the glow. ConfirmDraw then tells
// what is missing.
void GachaPlayButton::Setup(const GachaOffer& offer) {
  param = offer.param;
  const PlayGachaParam& play = std::visit([](const auto& each) -> const PlayGachaParam& { return each; }, param);
  const bool isValid = play.paymentType != PaymentType::Invalid;
  captionText->SetText(offer.caption);
  button->SetInteractable(offer.isAvailable && isValid);
  lockMark->SetActive(!offer.isAvailable && isValid);
  glow->SetActive(offer.isAvailable && isValid && CanPay(play));
  // Invalid counts as free here to hide the icon; the text below asks for isValid first and so
  // still shows the error.
  const bool isFree = !isValid || play.paymentType == PaymentType::Free;
  priceIcon.image->object->SetActive(!isFree);
  if (!isFree) priceIcon.Show(LoadPriceIcon(play));
  priceText->SetText(!isValid ? TextOf(TextUIGacha::BULLET_GACHA_PLAY_BUTTON_ERROR)
                     : isFree ? TextOf(TextUIGacha::BULLET_GACHA_PLAY_BUTTON_FREE)
                              : FormatValue(play.price, "#,0"));
}

void GachaItem::Fields(FieldVisitor& f) {
  f("leftButton", leftButton);
  f("rightButton", rightButton);
  f("banner", banner.image);
  f("bannerButton", bannerButton);
  f("endDateText", endDateText);
  f("commentText", commentText);
  f("ticketText", ticketText);
  f("ticketIcon", ticketIcon.image);
}

void GachaItem::OnCreate() {
  bannerButton->onClick.Add(this, [this] {
    // A tap does nothing without an opener, without a link or while the banner's image is off.
    const auto opener = StaticLinkCatalog::I()->opener;
    if (opener && !infoUrl.empty() && banner.image->IsEnabled()) opener->ShowSimpleWebView(infoUrl).Ignore();
  });
}

void GachaItem::Show(const GachaModel& gacha) {
  infoUrl = gacha.infoUrl;
  banner.LoadFromWeb(gacha.bannerUrl);
  endDateText->SetText(gacha.endDate);
  endDateText->object->Parent()->SetActive(!gacha.endDate.empty());
  commentText->SetText(gacha.left ? "" : gacha.comment);
  commentText->object->SetActive(!gacha.left && !gacha.comment.empty());
  leftButton->object->SetActive(gacha.left.has_value());
  if (gacha.left) leftButton->Setup(*gacha.left);
  rightButton->Setup(gacha.right);

  // There is room for one reward.
  ticketText->object->Parent()->SetActive(!gacha.ticketRewards.empty());
  if (gacha.ticketRewards.empty()) return;
  const GachaModel::TicketReward& reward = gacha.ticketRewards.front();
  // A ticket missing from the catalog leaves the name blank; the count and the icon are still set.
  const auto* ticket = TicketCatalog::I()->FindById(reward.ticketId);
  ticketText->SetText(fmt::format("{}  {}", ticket ? TicketExt::Name(*ticket) : "",
                                  TextOf(TextUIGacha::BULLET_GACHA_GET_TICKET_LEFT_MSG, reward.requiredPlayCount)));
  ticketIcon.Show(UISpriteManager::LoadTicketIconSprite(reward.ticketId, /*isSmall=*/true));
}

}  // namespace Qel
