/*
 * Fills one row from a reward: the icon is requested first and awaited last, with the name looked
 * up in between, so Setup ends when both are there.
 */
#include "ui/framework/dialogs/DialogItemListItem.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/Text.h"
#include "online/net/ProtocolEx.h"
#include "proto/common.pb.h"
#include "ui/framework/widgets/RewardIcon.h"

namespace Qel {

const Registered<DialogItemListItem> registered;

void DialogItemListItem::Fields(FieldVisitor& f) {
  f("iconImage", iconImage);
  f("nameText", nameText);
  f("countText", countText);
}

Task<> DialogItemListItem::Setup(::common::Reward reward) {
  iconImage->Show(reward, /*isSmall=*/true);
  const std::string name = co_await ProtocolEx::Name(reward);
  nameText->SetText(name);
  countText->SetText(ProtocolEx::CountString(reward));
  // Set both ways, so a row that is filled again gets its plate back.
  countText->object->Parent()->SetActive(!countText->GetText().empty());
  co_await iconImage->Loading();
}

}  // namespace Qel
