/*
 * Tests the alpha of the sprite under a touch; any value above 0 is a hit.
 */
#include "ui/framework/widgets/RaycastMask.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/SpriteImage.h"

namespace Qel {
namespace {

const Registered<RaycastMask> registered;

}  // namespace

bool RaycastMask::IsValid() const {
  const Ref<SpriteImage> image = object->Get<SpriteImage>();
  return image && image->GetSprite();
}

bool RaycastMask::IsRaycastLocationValid(Vec2 screenPoint) const {
  const std::optional<Vec2> point = Rectangle().ScreenToLocal(screenPoint);
  // IsValid comes first because the image is used right after it. A point that can't be made local
  // is a miss.
  return point && IsValid() && object->Get<SpriteImage>()->SpriteAlphaAt(*point) > 0;
}

}  // namespace Qel
