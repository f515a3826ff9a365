#pragma once

#include <optional>

#include "audio/SoundDefine.h"
#include "engine/task/Source.h"
#include "home/gacha/GachaNetworkClient.h"
#include "proto/tables/Forward.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Button;
class CostumePartList;
class GachaStage;
class GetItemDialog;
class Text;

// The gang that was drawn, or the player's own with the parts that were drawn for any.
class GangGachaResult final : public Component {
 public:
  // The gang, and what it wears.
  static ::common::Character GangToShow(const ::Home::PlayGangGacha::Res& draw);

  void Fields(FieldVisitor& f) override;
  // Uncovers the screen when the gang is there. Ends when the player has seen everything.
  Task<> Show(GangGachaAnswer draw);
  // What a tap does: it ends the film, and then the screen.
  void Dismiss();

 private:
  void OnCreate() override;
  void OnDestroy() override;
  Task<> PlayFilm(::common::Character gang, SoundDefine::VoiceGroupId line);
  void ShowGang(const ::GangData::Item& gang);
  void ShowClothes(const ::Home::PlayGangGacha::Res::PatternParts& clothes) const;

  Ref<SceneObject> backdrop;  // in place of a stage
  Ref<SceneObject> facts;     // after the film
  Ref<Text> titleText;
  Ref<SceneObject> aboutGang;  // with all that follows, up to the mark of a new one
  Ref<Text> teamText;
  PictureSlot teamLogo;
  Ref<Text> typeText;
  PictureSlot typeImage;
  Ref<Text> musicText;
  PictureSlot artistImage;
  Ref<SceneObject> newMark;
  Ref<CostumePartList> partsList;
  Ref<Button> tapButton;
  Ref<Button> closeButton;
  Ref<GetItemDialog> getItemDialog;

  Ref<GachaStage> stage;
  std::optional<Source<>> dismissal;
};

}  // namespace Qel
