#include "ui/framework/dialogs/DialogItemListItem.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/net/ProtocolEx.h"
#include "proto/common.pb.h"
#include "ui/framework/widgets/UISpriteManager.h"

namespace Qel {

const Registered<DialogItemListItem> registered;

void DialogItemListItem::Fields(FieldVisitor& f) {
  f("iconImage", iconImage);
  f("gangSprite", gangSprite);
  f("partsSprite", partsSprite);
  f("bulletSprite", bulletSprite);
  f("nameText", nameText);
  f("countText", countText);
}

Task<> DialogItemListItem::Setup(::common::Reward reward) {
  const AssetRef<Sprite> icon = co_await UISpriteManager::LoadSprite(reward, /*isSmall=*/true);
  const std::string name = co_await ProtocolEx::Name(reward);
  if (const AssetRef<Sprite> shown = icon ? icon : SpriteOfKind(reward)) iconImage->SetSprite(shown);
  nameText->SetText(name);
  countText->SetText(ProtocolEx::CountString(reward));
  countText->object->Parent()->SetActive(!countText->GetText().empty());
}

AssetRef<Sprite> DialogItemListItem::SpriteOfKind(const ::common::Reward& reward) const {
  switch (reward.content_case()) {
    case ::common::Reward::kGang: return gangSprite;
    case ::common::Reward::kParts: return partsSprite;
    case ::common::Reward::kBullet: return bulletSprite;
    default: return nullptr;
  }
}

}  // namespace Qel
