#pragma once

#include "engine/scene/Component.h"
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
  Ref<SpriteImage> iconImage;  // keeps the template's picture if the reward has none
  Ref<Text> nameText;
  Ref<Text> countText;
};

}  // namespace Qel
