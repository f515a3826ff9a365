#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/graphics/Sprite.h"

namespace Qel {

// Shows one of a list of sprites in the image on its object.
class SpriteHolder final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // -1 until one is chosen.
  int SpriteIndex() const { return spriteIndex; }
  // One that is not in the list changes nothing.
  void SetSpriteIndex(int index);

 private:
  std::vector<AssetRef<Sprite>> sprites;
  int spriteIndex = -1;
};

// A list of sprites as an asset of its own.
struct SpriteContainer : Asset {
  void Fields(FieldVisitor& f);

  std::vector<AssetRef<Sprite>> spriteList;
};

}  // namespace Qel
