#pragma once

#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Sprite.h"

namespace Qel {

// Shows a sprite, times its colour; without one, a plain rectangle. A sprite with a border is sliced: its corners
// keep their size.
class SpriteImage : public FillableGraphic, public ILayoutContent {
 public:
  void Fields(FieldVisitor& f) override;

  const AssetRef<Sprite>& GetSprite() const { return sprite; }
  void SetSprite(AssetRef<Sprite> newSprite);
  // Is shown in the sprite's place until it is set empty again.
  void SetOverrideSprite(AssetRef<Sprite> other) { Restyle(overrideSprite, other); }
  void SetNativeSize();
  // That of the sprite which is shown at this point of its own space, or 0: for an IRaycastFilter.
  float SpriteAlphaAt(Vec2 point) const;

  LayoutSizes Measure(int axis) override { return {0, sprite ? sprite->Size()[axis] : 0}; }

 private:
  Texture* BuildWhole(UiMesh& mesh, float pixelsPerUnit) override;
  const Sprite* ShownSprite() const { return (overrideSprite ? overrideSprite : sprite).Get(); }
  Rect AreaOf(const Sprite& shown) const;

  AssetRef<Sprite> sprite;
  bool preserveAspect = false;
  std::optional<DropShadow> shadow;
  AssetRef<Sprite> overrideSprite;
};

// Shows any texture, such as a camera's target or a downloaded picture.
class RawImage final : public Graphic {
 public:
  void Fields(FieldVisitor& f) override;

  const AssetRef<Texture>& GetTexture() const { return texture; }
  void SetTexture(AssetRef<Texture> newTexture) { Restyle(texture, newTexture); }
  void SetUvRect(const Rect& rect) { Restyle(uvRect, rect); }

 private:
  Texture* BuildMesh(UiMesh& mesh, float pixelsPerUnit) override;

  AssetRef<Texture> texture;
  Rect uvRect{0, 0, 1, 1};
};

// Shows nothing and takes pointers: a pad, a shield over a screen, a larger target around a small button.
class HitArea final : public Graphic {
  Texture* BuildMesh(UiMesh&, float) override { return nullptr; }
};

}  // namespace Qel
