#pragma once

#include "engine/scene/Component.h"
#include "proto/Forward.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Text;

// Who a player is: in a row of a list, on a card, above a figure. Its template names only the parts that it has.
class PlayerCard final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Needs the catalogues of what its template names: icons, gangs, battle ranks. The picture of an id that they lack is
  // left out.
  void Show(const ::common::Profile& player);

 private:
  PictureSlot icon;
  PictureSlot gang;
  PictureSlot rank;
  Ref<Text> name;
  bool isRankLarge = false;
};

}  // namespace Qel
