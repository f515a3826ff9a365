#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/graphics/Sprite.h"
#include "proto/Forward.h"

namespace Qel {

class SpriteImage;
class Text;

// One reward in a list: its icon, its name, and how many.
class DialogItemListItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  Task<> Setup(::common::Reward reward);

 private:
  AssetRef<Sprite> SpriteOfKind(const ::common::Reward& reward) const;

  // A reward without a picture of its own shows that of its kind, or else keeps the template's.
  Ref<SpriteImage> iconImage;
  AssetRef<Sprite> gangSprite;
  AssetRef<Sprite> partsSprite;
  AssetRef<Sprite> bulletSprite;
  Ref<Text> nameText;
  Ref<Text> countText;  // its parent is its plate, which is hidden for what is not counted
};

}  // namespace Qel
