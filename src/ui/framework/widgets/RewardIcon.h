#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/graphics/Sprite.h"
#include "proto/Forward.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

// The picture of a reward, in the image on its object. A reward without a picture of its own shows that of its kind.
class RewardIcon final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(::common::Reward reward, bool isSmall = false);
  Task<> Loading() const { return picture.Loading(); }

 private:
  Task<AssetRef<Sprite>> Find(::common::Reward reward, bool isSmall) const;

  AssetRef<Sprite> gangSprite;
  AssetRef<Sprite> partsSprite;
  AssetRef<Sprite> bulletSprite;
  AssetRef<Sprite> otherSprite;

  PictureSlot picture;
};

}  // namespace Qel
