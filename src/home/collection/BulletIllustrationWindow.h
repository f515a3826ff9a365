#pragma once

#include "ui/framework/widgets/PictureSlot.h"

namespace BulletData {
class Item;
}

namespace Qel {

class Button;

// Over the card's window: its full picture, which comes from the web pages. A tap closes it.
class BulletIllustrationWindow final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(const ::BulletData::Item& bullet);
  void Close() { object->SetActive(false); }

 private:
  void OnCreate() override;
  void OnDisable() override { picture.Clear(); }

  PictureSlot picture;
  Ref<Button> closeButton;
};

}  // namespace Qel
