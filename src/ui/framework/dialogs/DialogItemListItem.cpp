#include "ui/framework/dialogs/DialogItemListItem.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "home/net/ProtocolEx.h"
#include "proto/common.pb.h"
#include "ui/framework/widgets/UISpriteManager.h"

namespace Qel {

const Registered<DialogItemListItem> registered;

void DialogItemListItem::Fields(FieldVisitor& f) {
  f("iconImage", iconImage);
  f("nameText", nameText);
  f("countText", countText);
}

Task<> DialogItemListItem::Setup(::common::Reward reward) {
  const AssetRef<Sprite> icon = co_await UISpriteManager::LoadSprite(reward, true);
  const std::string name = co_await ProtocolEx::Name(reward);
  if (icon) iconImage->SetSprite(icon);
  nameText->SetText(name);
  countText->SetText(ProtocolEx::CountString(reward));
}

}  // namespace Qel
