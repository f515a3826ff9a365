#pragma once

#include "engine/scene/Component.h"
#include "proto/Forward.h"

namespace Qel {

class RewardIcon;
class Text;

// One reward in a list: its icon, its name, and how many.
class DialogItemListItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  Task<> Setup(::common::Reward reward);

 private:
  Ref<RewardIcon> iconImage;
  Ref<Text> nameText;
  Ref<Text> countText;  // its parent is its plate, which is hidden for what is not counted
};

}  // namespace Qel
