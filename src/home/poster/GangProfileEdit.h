#pragma once

#include "home/poster/PosterGestures.h"
#include "proto/Forward.h"
#include "proto/common.pb.h"
#include "ui/framework/screens/AwaitPresenter.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Button;
class ButtonToggle;
class Dropdown;
class GangProfilePalette;
class ScrollView;
class TabPanels;
class Text;

class GangProfileEditView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  void Listen();
  // The answer holds one poster or more.
  void Setup(const ::Home::GetGangProfile_Res& answer);
  // Of the gang that is shown, as the player has left it.
  ::common::GangProfile Poster() const;

  Ref<Button> CloseButton;

 private:
  using Mode = GangProfileModelController::Mode;

  void OnEnable() override;
  void OnDisable() override;
  void SetupPalettes(const ::Home::GetGangProfile_Res& answer) const;
  void ChangeGang(int index);
  void SetBackground(int id);
  void SetFrame(int id);
  template <class Info>
  void AddStored(const Info& info, int id, bool isStamp) const;
  Ref<GangProfileStamp> AddSticker(int id, bool isStamp) const;
  void AddSelected(int id, bool isStamp) const;
  void PutToolDown() const;
  void UnselectStamps() const;
  void ShowPalette(int index) const;
  void ShowPane(const Ref<SceneObject>& pane) const;
  void SetPaletteSize(bool isExpanded);

  Ref<Dropdown> GangSelectDropdown;
  Ref<Button> LeftButton;
  Ref<Button> RightButton;

  PictureSlot BackgroundImage;
  PictureSlot FrameImage;
  Ref<SceneObject> ContentRect;  // holds the stickers
  Ref<Qel::ModelView> ModelView;
  Ref<GangProfileModelController> ModelController;
  Ref<GangProfileStamp> DefaultStamp;

  Ref<SceneObject> PosePane;
  Ref<SceneObject> StampStatusPane;
  Ref<SceneObject> StampRemovePane;
  Ref<ButtonToggle> RotationToggle;
  Ref<ButtonToggle> ScaleToggle;
  Ref<ButtonToggle> MoveToggle;
  Ref<ButtonToggle> EyeToggle;
  Ref<Text> OwnStampNumText;
  Ref<Text> TotalStampNumText;
  Ref<Text> OwnIconNumText;
  Ref<Text> TotalIconNumText;

  Ref<TabPanels> palettes;  // poses, icons, stamps, frames, backgrounds
  Ref<GangProfilePalette> PosePalette;
  Ref<GangProfilePalette> IconPalette;
  Ref<GangProfilePalette> StampPalette;
  Ref<GangProfilePalette> FramePalette;
  Ref<GangProfilePalette> BackgroundPalette;
  Ref<ButtonToggle> PaletteExpandToggle;
  Ref<RectTransform> paletteArea;

  std::vector<::common::GangProfile> profileList;
  int current = 0;
  float paletteHeight = 0;  // before it was expanded
};

// The editor of the wanted posters, one for each of the player's gangs. Closing it saves the poster that is shown.
class GangProfileEditPresenter final : public AwaitUnitPresenter<GangProfileEditView> {
 public:
  void OnPressBackKey() override;

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  Task<> SaveGangProfile();
};

}  // namespace Qel
