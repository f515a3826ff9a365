/*
 * Turns rewards into display texts, and bought products into rewards. Name and CountString both
 * choose by the kind of content that is set. Name is a task, because some kinds take their name
 * from a catalogue row, which LoadRow fetches after loading what it needs; CountString uses only
 * the reward itself and the common texts, and returns at once.
 */
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/ProtocolEx.h"
#include "proto/home.pb.h"

namespace Qel::ProtocolEx {
namespace {

using Reward = ::common::Reward;
using Product = ::Home::GetProduct::Product;

// Returns the row, once its catalogue and its texts are loaded.
template <class Catalogue>
Task<const typename Catalogue::Item*> LoadRow(TextType texts, int64_t id) {
  // Both loads must end before the row is used: GetById needs the catalogue, and the callers build
  // the name from the texts as soon as they have the row. The result points to the catalogue's row
  // and isn't a copy.
  co_await Catalogue::I()->Load(/*useCache=*/true);
  co_await ParamTextCatalog::I()->Load(texts, /*useCache=*/true);
  co_return &Catalogue::I()->GetById(id);
}

}  // namespace

// The reward is taken by value, because the task can be suspended during a load and a reference
// might then outlive the caller's object.
Task<std::string> Name(Reward reward) {
  switch (reward.content_case()) {
    case Reward::kCregit:
      // A single charged unit decides the name: 1 charged and 500 free are named as charged, 0 and
      // 500 as free.
      co_return TextOf(reward.cregit().charged() < 1 ? TextUICommon::ITEM_GC_FREE_NAME
                                                     : TextUICommon::ITEM_GC_CHARGED_NAME);
    case Reward::kDollar: co_return TextOf(TextUICommon::ITEM_DOLLAR_NAME);
    case Reward::kIcon: co_return TextOf(TextUICommon::ITEM_PROFILE_ICON_NAME);
    case Reward::kVip: co_return TextOf(TextUICommon::ITEM_VIP_NAME);
    case Reward::kGang:
      co_return GangDataExt::Name(*co_await LoadRow<GangDataCatalog>(TextType::TextGang, reward.gang().id()));
    case Reward::kParts:
      co_return GangPartsDataExt::Name(co_await LoadRow<GangPartsDataCatalog>(TextType::TextGang, reward.parts().id()));
    case Reward::kBullet:
      co_return BulletDataExt::Name(*co_await LoadRow<BulletDataCatalog>(TextType::TextBullet, reward.bullet().id()));
    case Reward::kVault:
      co_return VaultDataExt::Name(*co_await LoadRow<VaultDataCatalog>(TextType::TextVault, reward.vault().id()));
    case Reward::kTicket:
      co_return TicketExt::Name(*co_await LoadRow<TicketCatalog>(TextType::TextTicket, reward.ticket().id()));
    case Reward::CONTENT_NOT_SET: break;
  }
  // A reward without content ends here, with the text for nothing.
  co_return TextOf(TextUICommon::ITEM_NONE_NAME);
}

std::string CountString(const Reward& reward) {
  switch (reward.content_case()) {
    case Reward::kCregit: return TextOf(TextUICommon::ITEM_GC_COUNT, Total(reward.cregit()));
    case Reward::kDollar: return TextOf(TextUICommon::ITEM_DOLLAR_COUNT, reward.dollar());
    case Reward::kTicket: return TextOf(TextUICommon::ITEM_TICKET_COUNT, reward.ticket().count());
    case Reward::kVip: return TextOf(TextUICommon::ITEM_VIP_COUNT, reward.vip().days());
    case Reward::CONTENT_NOT_SET: return TextOf(TextUICommon::ITEM_NONE_COUNT);
    // Icons, gang members, parts, bullets and vaults have no count text here and show the caption
    // that came with the reward.
    default: return reward.caption();
  }
}

// Gives the main reward by the product's type, then the bonus as an entry of its own. A dollar
// product with a param1 of 1000 and a bonus of 100 gives two rewards, 1000 and 100. Another type
// without a bonus gives an empty list.
std::vector<Reward> ToReward(const Product& product) {
  std::vector<Reward> rewards;
  if (product.type() == Product::TYPE_DOLLAR) {
    rewards.emplace_back().set_dollar(product.param1());
  } else if (product.type() == Product::TYPE_VIP) {
    rewards.emplace_back().mutable_vip()->set_days(product.param1());
  } else if (product.type() == Product::TYPE_CREDIT_CHARGED) {
    ::common::Credit& credit = *rewards.emplace_back().mutable_cregit();
    // The reference into the list is used up before the bonus is appended, which can move the
    // elements.
    credit.set_charged(product.param1());
    // A negative param2 counts as no free part: 500 and -1 give 500 charged and 0 free.
    credit.set_free(std::max(product.param2(), 0));
  }
  if (product.bonusdollar() > 0) rewards.emplace_back().set_dollar(product.bonusdollar());
  return rewards;
}

}  // namespace Qel::ProtocolEx
