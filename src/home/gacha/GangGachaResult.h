#pragma once

#include <optional>

#include "engine/task/Source.h"
#include "home/gacha/GachaNetworkClient.h"

namespace Qel {

class Button;
class CostumePartList;
class GetItemDialog;
class ModelView;
class Text;

// The gang that was drawn, or the player's own with the parts that were drawn for any.
class GangGachaResult final : public Component {
 public:
  // The gang, and what it wears.
  static ::common::Character GangToShow(const ::Home::PlayGangGacha::Res& draw);

  void Fields(FieldVisitor& f) override;
  // Uncovers the screen when the model is there. Ends when the player has seen everything.
  Task<> Show(GangGachaAnswer draw);
  void Dismiss();

 private:
  void OnCreate() override;

  Ref<ModelView> model;
  Ref<Text> nameText;
  Ref<Text> teamText;
  Ref<SceneObject> newMark;
  Ref<CostumePartList> partsList;
  Ref<Button> closeButton;
  Ref<GetItemDialog> getItemDialog;

  std::optional<Source<>> dismissal;
};

}  // namespace Qel
