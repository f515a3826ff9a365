#pragma once

#include <array>
#include <vector>

#include "core/game/CharacterId.h"
#include "home/lobby/Footer.h"
#include "proto/common.pb.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Button;
class ButtonToggle;
class CostumePartList;
class DropdownSelector;
class FillableGraphic;
class GangSelectList;
class ModelTurntable;
class ModelView;
class Text;

// One of the five values of a gang, and what the cards of the main magazine add to it.
class GangStatGauge final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(int base, int bonus) const;

 private:
  Ref<FillableGraphic> baseGauge;
  Ref<FillableGraphic> bonusGauge;  // behind the other
  Ref<Text> valueText;
};

class GangMenuView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<ModelView> model;
  Ref<ModelTurntable> turntable;
  Ref<Text> nameText;
  Ref<Text> teamText;
  PictureSlot teamLogo;
  Ref<Text> typeText;
  PictureSlot typeImage;
  Ref<Text> skillText;
  Ref<Text> actionText;
  Ref<SceneObject> presentation;  // all this, and the buttons beside the gang

  Ref<SceneObject> selection;  // the gangs, with the stats of the one that is shown
  std::vector<Ref<GangStatGauge>> statGauges;
  Ref<GangSelectList> gangList;
  Ref<Button> costumeButton;
  Ref<Button> introductionButton;

  Ref<SceneObject> costumeEditor;  // in place of the selection
  Ref<DropdownSelector> costumeSelector;
  std::vector<Ref<ButtonToggle>> partsTabs;  // by the kinds of parts; that of the face is missing
  Ref<CostumePartList> partsList;
  Ref<Button> costumeDoneButton;

  Ref<Button> closeButton;
};

// All gangs, the own ones first. An own one that the player chooses becomes the main gang when the menu closes. It can
// be dressed in the parts that the player has; its costumes are saved when that editor closes.
class GangMenuPresenter final : public UnitPresenter<GangMenuView>, public IFooterHandler {
 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  void OnPressBackKey() override;
  void OnFooterButtonOff(FooterButtonType type) override;

  void ShowGangs() const;
  void Select(const ::common::Gangster& gang, bool speaks = false);
  void ShowStats() const;
  Task<> ShowModel(bool speaks = false);
  void ShowWhatIsEdited() const;
  Task<> OpenIntroduction();

  void EditCostume(bool isEditing);
  void SelectCostume(int index);
  void ShowParts(Game::PartsKind kind);
  void Wear(int64_t partId);
  Task<> CloseEditor();
  Task<> Leave();

  ::common::Gangster shown;  // with the costumes as they are edited
  int32_t chosenGangId = 0;
  Game::PartsKind partsKind{};
};

// What a card's parameters add to a gang's value: `rate` is their sum.
int GangStatBonus(float rate, int base, float factor);

}  // namespace Qel
