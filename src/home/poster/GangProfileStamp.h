#pragma once

#include "engine/ui/layout/UiComponent.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

// A sticker on a wanted poster: a stamp or a profile icon. Places are those of the poster, from its middle.
class GangProfileStamp final : public UiComponent {
 public:
  void Fields(FieldVisitor& f) override;

  // An id of a later version has no picture here, but stays on the poster.
  void SetupAsStamp(int stampId);
  void SetupAsIcon(int iconId);
  int Id() const { return id; }
  bool IsStamp() const { return isStamp; }

  Vec2 Position() const { return Rectangle().AnchoredPosition(); }
  void SetPosition(Vec2 position) { Rectangle().SetAnchoredPosition(position); }
  float Rotation() const { return rotation; }
  void SetRotation(float degrees);
  float Scale() const { return scale; }
  // Kept between 1 and 5.
  void SetScale(float newScale);
  void SetSelected(bool isSelected) const { SelectFrameImage->SetActive(isSelected); }
  bool Covers(Vec2 screenPoint) const;

 private:
  RectTransform& Picture() const;

  PictureSlot StampImage;
  Ref<SceneObject> SelectFrameImage;
  int id = 0;
  bool isStamp = false;
  float rotation = 0;
  float scale = 1;
};

}  // namespace Qel
